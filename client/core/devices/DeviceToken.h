#pragma once

#include <QString>

#include <functional>
#include <optional>
#include <string>

class DeviceInfo;
class RequestGuard;
namespace iot::api {
class DeviceListItem;
}

struct DeviceTokenResult
{
    int status = 0;                   // of the REST facade
    std::optional<std::string> token; // nothing when the service did not list the device
};

// Fetches the access token of an own-family device, by way of its share when it has one. The token goes into the record
// and, with the device's product key, into the token store. Blocks the calling thread.
DeviceTokenResult fetchDeviceToken(const QString &deviceId, DeviceInfo &device);

// The same, for a caller that has requested the device's `item` itself. `guard` was created before that request.
DeviceTokenResult adoptDeviceToken(const std::string &deviceId, const iot::api::DeviceListItem &item,
                                   DeviceInfo &device, const RequestGuard &guard);

// Sends a request that carries the device's token, and returns its status. A token ends some time after the device was
// last watched live. When the service refuses it, `token` becomes the present or a new one, and `send` is called again.
int sendWithValidToken(const std::string &deviceId, std::string &token, const std::function<int()> &send);
