#include <Lobrey/Camera.h>

#include "exports/DeviceTable.h"
#include "http/DeviceLookup.h"

#include <Deployment/Deployment.h>

using namespace netsdk;

namespace {

int connectTypeOf(const DeviceRecord &device)
{
    switch (device.linkType) {
    case 1:
        switch (device.factoryType) {
        case 1:
        case 2:
            return COM_AVD_CONNECT_DIRECT;
        case 3:
            return COM_AVD_CONNECT_HTTP;
        default:
            return 4; // not supported
        }
    case 2:
        return COM_AVD_CONNECT_PEER;
    default:
        return 3; // not supported
    }
}

// The login that the token gives access to, and then the open.
int openWithToken(void **handle, const char *serverAddress, const char *deviceId, const char *tokenHost,
                  const char *token, int loginMode, int connectType, int streamIndex)
{
    if (!handle || !serverAddress || !deviceId || !*deviceId || !tokenHost || !token)
        return 0;
    *handle = nullptr;
    const char *const caller = connectType == COM_AVD_CONNECT_PEER ? "COM_AVD_DEV_OpenCameraByDDNSWithToken"
                                                                   : "COM_AVD_DEV_OpenCameraByDistributeWithToken";
    const auto login = withoutExceptions([&] { return findLogin(tokenHost, deviceId, token, caller); });
    if (!login)
        return 0;
    return COM_AVD_DEV_OpenCamera(handle, serverAddress, 0, "", 0, 0, 0, login->userName.c_str(),
                                  login->password.c_str(), deviceId, 0, loginMode, connectType, streamIndex);
}

} // namespace

int COM_AVD_DEV_OpenCameraByDDNS(void **handle, const char *lookupHost, const char *deviceName, int loginMode,
                                 int streamIndex)
{
    NETSDK_LOG("Enter COM_AVD_DEV_OpenP2PCamera().");
    if (!handle || !lookupHost || !deviceName || !*deviceName) {
        NETSDK_LOG("COM_AVD_DEV_OpenP2PCamera()'s parameters error, Leave COM_AVD_DEV_OpenP2PCamera().");
        return 0;
    }
    *handle = nullptr;
    std::string host;
    const auto device = withoutExceptions([&] {
        host = *lookupHost ? lookupHost : deployment::text("deviceLookupHost");
        return findDevice(host, deviceName);
    });
    if (!device)
        return 0;
    const int connectType = connectTypeOf(*device);
    const bool isPeer = connectType == COM_AVD_CONNECT_PEER;
    const int isOpen = COM_AVD_DEV_OpenCamera(
        handle, isPeer ? host.c_str() : "", 0, "", 0, 0, 0, device->userName.c_str(), device->password.c_str(),
        isPeer ? deviceName : device->address.c_str(), isPeer ? 0 : device->port, loginMode, connectType, streamIndex);
    if (isOpen)
        NETSDK_LOG("Leave COM_AVD_DEV_OpenP2PCamera().");
    return isOpen;
}

int COM_AVD_DEV_OpenCameraByDDNSWithToken(void **handle, const char *serverAddress, const char *deviceId,
                                          const char *tokenHost, const char *token, int loginMode, int streamIndex)
{
    return openWithToken(handle, serverAddress, deviceId, tokenHost, token, loginMode, COM_AVD_CONNECT_PEER,
                         streamIndex);
}

int COM_AVD_DEV_OpenCameraByDistributeWithToken(void **handle, const char *serverAddress, const char *deviceId,
                                                const char *tokenHost, const char *token, int streamIndex,
                                                int loginMode)
{
    return openWithToken(handle, serverAddress, deviceId, tokenHost, token, loginMode, COM_AVD_CONNECT_RELAY,
                         streamIndex);
}
