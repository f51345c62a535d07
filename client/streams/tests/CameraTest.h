#pragma once

#include "core/devices/DeviceStatusHelper.h"
#include "core/tests/SessionTest.h"
#include "streams/ZdrSessionManager.h"

#include <Pennock/TextField.h>

// A signed-in client that knows the cameras of two branches.
class CameraTest : public SessionTest
{
protected:
    using RelayFrame = testbed::RelayFrame;
    using StreamFault = testbed::StreamFault;

    CameraTest()
    {
        for (const char *branch : {"111", "121"})
            onWorker([&] { data->RequestBmsStoreList(branch, this, true); });
    }

    // The camera's record with fresh details, as a video window gets it.
    static Qv_DEVICE_INFO record(const char *serial, const char *tag = "w0")
    {
        EXPECT_EQ(DeviceStatusHelper().getDeviceDetailInfo(serial), 0) << serial;
        Qv_DEVICE_INFO info = device(serial)->GetDeviceInfo();
        setText(info.sessionTag, tag);
        return info;
    }

    static constexpr char ownCamera[] = "WW24011101";
    static constexpr char nationalCamera[] = "WW24012105";

    testbed::Relay &relay = service.relay();
    ZdrSessionManager &sessions = *qv::GetSessionManager();
};
