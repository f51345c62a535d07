#pragma once

#include <optional>
#include <string>

// What web services know about cameras. Each call waits for the response, for up to 10 seconds.
namespace netsdk {

struct DeviceRecord
{
    std::string name;
    std::string address;
    int port = 0;
    std::string userName;
    std::string password;
    int linkType = 0;
    int factoryType = 0;
};

// Nothing when the service has no complete record of the device.
std::optional<DeviceRecord> findDevice(const std::string &lookupHost, const std::string &deviceName);

struct DeviceLogin
{
    std::string userName;
    std::string password;
};

// `caller` is the exported function that the log names.
std::optional<DeviceLogin> findLogin(const std::string &tokenHost, const std::string &deviceId,
                                     const std::string &token, const char *caller);

} // namespace netsdk
