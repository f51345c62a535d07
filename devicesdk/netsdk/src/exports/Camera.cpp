#include <Lobrey/Camera.h>

#include "exports/DeviceTable.h"
#include "exports/ResultText.h"
#include "http/DEZICamera.h"
#include "p2p/CTolvaneP2PCamera.h"
#include "tcp/CDistributeCamera.h"
#include "tcp/HBPCamera.h"
#include "tcp/TCPTransCamera.h"

#include <udt_trans/Peers.h>

using namespace netsdk;

namespace {

const char *textOrEmpty(const char *text)
{
    return text ? text : "";
}

bool isEmpty(const char *text)
{
    return !text || !*text;
}

std::shared_ptr<CVCamera> makeDevice(int connectType)
{
    switch (connectType) {
    case COM_AVD_CONNECT_PEER:
        NETSDK_LOG("Create a new Voreredovid P2P device[%d].", connectType);
        return std::make_shared<CTolvaneP2PCamera>();
    case COM_AVD_CONNECT_DIRECT:
        NETSDK_LOG("Create a new direct Serial device[%d].", connectType);
        return std::make_shared<HBPCamera>();
    case COM_AVD_CONNECT_HTTP:
        NETSDK_LOG("Create a CGI Serial device[%d].", connectType);
        return std::make_shared<DEZICamera>();
    case COM_AVD_CONNECT_DISTRIBUTE:
        NETSDK_LOG("Create a distribute device[%d].", connectType);
        return std::make_shared<CDistributeCamera>();
    case COM_AVD_CONNECT_RELAY:
        NETSDK_LOG("Create a TCP device[%d].", connectType);
        return std::make_shared<TCPTransCamera>();
    case 3:
        NETSDK_LOG("No support other P2P device.");
        return nullptr;
    case 4:
        NETSDK_LOG("Create a RTSP device[%d].", connectType);
        return nullptr;
    default:
        NETSDK_LOG("COM_AVD_DEV_OpenCamera()'s connect type is error, ensure [0, 3].");
        return nullptr;
    }
}

template <typename Open>
int openDevice(void **handle, int connectType, Open open)
{
    return withoutExceptions([&] {
        const std::shared_ptr<CVCamera> device = makeDevice(connectType);
        if (!device)
            return 0;
        if (open(*device) == -1) {
            device->close_camera();
            NETSDK_LOG("Device open_camera failed.");
            return 0;
        }
        *handle = DeviceTable::instance().add(device);
        return 1;
    });
}

} // namespace

int COM_AVD_DEV_Init()
{
    CTolvaneP2PCamera::startLibrary();
    return 1;
}

int COM_AVD_DEV_DeInit()
{
    return withoutExceptions([] {
        DeviceTable::instance().closeAll();
        CTolvaneP2PCamera::stopLibrary();
        return 1;
    });
}

const char *COM_AVD_DEV_Get_DevList()
{
    thread_local ResultText text(131072);
    char *const list = text.clear();
    return UDTT_GetDevList(list, text.size) == -1 ? nullptr : list;
}

int COM_AVD_DEV_OpenCamera(void **handle, const char *serverAddress, int serverPort, const char *directAddress,
                           int directPort, int, int, const char *userName, const char *password, const char *deviceName,
                           int port, int loginMode, int connectType, int streamIndex)
{
    NETSDK_LOG("Enter COM_AVD_DEV_OpenCamera().");
    if (!handle) {
        NETSDK_LOG("COM_AVD_DEV_OpenCamera()'s parameters error, Leave COM_AVD_DEV_OpenCamera().");
        return 0;
    }
    *handle = nullptr;
    if (connectType == COM_AVD_CONNECT_PEER && isEmpty(serverAddress)) {
        NETSDK_LOG("Create quarnel p2p device's parameters error, Leave COM_AVD_DEV_OpenCamera().");
        return 0;
    }
    const int isOpen = openDevice(handle, connectType, [&](CVCamera &device) {
        return device.open_camera(textOrEmpty(serverAddress), serverPort, textOrEmpty(directAddress), directPort, 0, 0,
                                  textOrEmpty(deviceName), textOrEmpty(userName), textOrEmpty(password), port,
                                  streamIndex, loginMode);
    });
    if (!isOpen)
        NETSDK_LOG("Leave COM_AVD_DEV_OpenCamera().");
    return isOpen;
}

int COM_AVD_DEV_OpenCameraEnc(void **handle, const char *serverAddress, int serverPort, const char *directAddress,
                              int directPort, int, int, const char *userName, const char *password,
                              const void *credentialBlock1, int credentialLength1, const void *credentialBlock2,
                              int credentialLength2, const char *deviceName, int fastPort, int loginMode,
                              int connectType, int streamIndex)
{
    if (!handle)
        return 0;
    *handle = nullptr;
    if (connectType != COM_AVD_CONNECT_PEER || isEmpty(serverAddress))
        return 0;
    return openDevice(handle, connectType, [&](CVCamera &device) {
        return device.open_camera_enc(serverAddress, serverPort, textOrEmpty(directAddress), directPort, 0, 0,
                                      textOrEmpty(deviceName), userName, password, credentialBlock1, credentialLength1,
                                      credentialBlock2, credentialLength2, fastPort, streamIndex, loginMode);
    });
}

int COM_AVD_DEV_OpenCameraByDDNSV2(void **handle, const char *serverAddress, const char *deviceName,
                                   const char *userName, const char *password, int loginMode, int streamIndex)
{
    if (!serverAddress || isEmpty(deviceName))
        return 0;
    return COM_AVD_DEV_OpenCamera(handle, serverAddress, 0, "", 0, 0, 0, userName, password, deviceName, 0, loginMode,
                                  COM_AVD_CONNECT_PEER, streamIndex);
}

int COM_AVD_DEV_OpenCameraEncByDDNSV2(void **handle, const char *serverAddress, const char *deviceName,
                                      const char *userName, const char *password, const void *credentialBlock1,
                                      int credentialLength1, const void *credentialBlock2, int credentialLength2,
                                      int loginMode, int streamIndex)
{
    if (!serverAddress || isEmpty(deviceName))
        return 0;
    return COM_AVD_DEV_OpenCameraEnc(handle, serverAddress, 0, "", 0, 0, 0, userName, password, credentialBlock1,
                                     credentialLength1, credentialBlock2, credentialLength2, deviceName, 0, loginMode,
                                     COM_AVD_CONNECT_PEER, streamIndex);
}

int COM_AVD_DEV_OpenCameraByDistribute(void **handle, const char *serverAddress, const char *deviceName,
                                       const char *userName, const char *password, int streamIndex, int loginMode)
{
    if (!serverAddress || isEmpty(deviceName))
        return 0;
    return COM_AVD_DEV_OpenCamera(handle, serverAddress, 0, "", 0, 0, 0, userName, password, deviceName, 0, loginMode,
                                  COM_AVD_CONNECT_RELAY, streamIndex);
}

int COM_AVD_DEV_CloseCamera(void *handle)
{
    return withoutExceptions([&] {
        const std::shared_ptr<CVCamera> device = DeviceTable::instance().remove(handle);
        return device && device->close_camera() != -1;
    });
}

int COM_AVD_DEV_EventNotify(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return device.get_event_notify(); });
}

int COM_AVD_DEV_Query_Camera_Status(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return device.query_camera_status(); });
}

int COM_AVD_DEV_Query_RecordPlay_Status(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return device.query_record_play_status(); });
}
