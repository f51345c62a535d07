/*
 * Copies the device, family and control state of the toolbar's window once, so later changes do
 * not reach an existing object.
 */
#include "CurrentWindow.h"

#include "records/DeviceMgr.h"
#include "video/VideoManager.h"

CurrentWindow::CurrentWindow() : CurrentWindow(VideoManager::Instance()->videoMode()) {}

CurrentWindow::CurrentWindow(VIDEO_MODE mode)
    : mode(mode)
    , index(isLive() ? VideoManager::Instance()->curVideoIndex() : 0)
    , adapter(VideoManager::Instance()->getVideoCtrlAdapter(index))
{
    if (adapter) {
        deviceId = adapter->getDeviceId(mode);
        family = adapter->deviceFactoryType(mode);
        adapter->getPlayControlState(mode, state);
    }
    // Without an id a blank record stands in, so readers need no null check.
    device =
        deviceId.isEmpty() ? QSharedPointer<DeviceInfo>::create(deviceId) : DeviceMgr::Instance()->GetDevice(deviceId);
}
