#include "cloudapi/services/GBApi.h"

#include "ClientTest.h"

using namespace iot;
using namespace testing;

namespace {

const char camera[] = "WW24014001";

class NationalStandard : public ClientTest
{
protected:
    NationalStandard() { devices.UpdateToken(signIn()); }

    GBApi devices{key, secret, host};
};

} // namespace

TEST_F(NationalStandard, PlaysAndSteersADevice)
{
    gb::GBDeviceStatusReq device;
    device.mutable_data()->set_accessid(camera);
    gb::GBDeviceStatusResp status;
    EXPECT_EQ(devices.DeviceStatus(device, status), 0);
    EXPECT_EQ(status.data().online(), "ONLINE");

    gb::GBWakeupReq wanted;
    wanted.mutable_data()->set_accessid(camera);
    wanted.mutable_data()->set_type(1);
    gb::GBWakeupResp stream;
    ASSERT_EQ(devices.Play(wanted, stream), 0);
    EXPECT_GT(stream.data().relayport(), 0);

    const auto subscribe = [&](auto &data) {
        data.set_subscribeid(stream.data().subscribeid());
        data.set_subscribetoken(stream.data().subscribetoken());
    };
    gb::GBPtzReq turn;
    subscribe(*turn.mutable_data());
    gb::GBPtzResp turned;
    EXPECT_EQ(devices.PtzControl(turn, turned), 0);
    gb::GBPlaybackCtrlReq pause;
    subscribe(*pause.mutable_data());
    gb::GBPlaybackCtrlResp paused;
    EXPECT_EQ(devices.PlaybackControl(pause, paused), 0);
    gb::GBStopReq stop;
    subscribe(*stop.mutable_data());
    gb::GBStopResp stopped;
    EXPECT_EQ(devices.Stop(stop, stopped), 0);
    EXPECT_EQ(devices.PtzControl(turn, turned), ServiceCode + 34001);
}

TEST_F(NationalStandard, ListsTheNewestRecordingFirst)
{
    gb::GBTimelineReq day;
    day.mutable_data()->set_accessid(camera);
    day.mutable_data()->set_type("time");
    day.mutable_data()->set_starttime("1700000000");
    day.mutable_data()->set_endtime("1700010000");
    gb::GBTimelineResp recordings;
    EXPECT_EQ(devices.RecordQuery(day, recordings), 0);
    std::vector<std::string> starts;
    for (const gb::GBTimelineItem &item : recordings.data().recordlist())
        starts.push_back(item.starttime());
    EXPECT_THAT(starts, ElementsAre("1700006400", "1700002800", "1699999200"));

    devices.SetHost("localhost:1");
    gb::GBTimelineResp none;
    EXPECT_EQ(devices.RecordQuery(day, none), NotSent);
    EXPECT_TRUE(none.has_data());
}
