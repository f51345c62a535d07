#include "WithPlatform.h"
#include "records/JxPermissionsManager.h"

using testbed::Fault;

namespace {

constexpr qint64 start = 1700000000; // a second in 2023
constexpr int alarms = 1, voices = 2;

class PlatformRecordings : public WithPlatform
{
protected:
    PlatformRecordings() { JxPermissionsManager::Instance()->userId = 501; }

    std::vector<JxTimeSection> found{JxTimeSection()}; // what was found before stays
};

} // namespace

TEST_F(PlatformRecordings, AreListedInMillisecondsWithTheOldestFirst)
{
    ASSERT_EQ(manager->fetchLiveChannel(device, start * 1000, (start + 7200) * 1000, found), 0);
    ASSERT_EQ(found.size(), 4u);
    EXPECT_EQ(found[1].startTime, 1699999200000);
    EXPECT_EQ(found[1].endTime, found[2].startTime);
    EXPECT_EQ(found[3].sourceType, JxTimeSection::OnDevice);
    service.addFault("camera/playback/getLiveChannel", {Fault::Empty, 1}); // null in place of an empty list
    for (int request = 0; request < 2; ++request)
        EXPECT_EQ(manager->fetchLiveChannel(device, start, start - 7200, found), 0) << "there may be none";

    ASSERT_EQ(manager->getDeviceTFInfo(device, start, start + 60, &found), 0);
    ASSERT_EQ(found.size(), 5u);
    EXPECT_EQ(found[4].startTime, 1699999200000);
}

TEST_F(PlatformRecordings, HaveAllEventsOfADay)
{
    ASSERT_EQ(manager->fetchAllCreskEvents(device, alarms, start, found), 0);
    ASSERT_EQ(found.size(), 1 + 96u); // in three pages
    EXPECT_EQ(found[1].eventKind, alarms);
    EXPECT_EQ(found[1].startTime, 1700000100000);
    EXPECT_EQ(found[1].endTime, 1700000120000);

    ASSERT_EQ(manager->fetchAllCreskEvents(device, voices, start, found), 0); // in one full page
    EXPECT_EQ(found.size(), 1 + 96 + 35u);

    const char path[] = "camera/felmarsh/v3/bi/get_event_list";
    service.addFault(path, {Fault::Slow, 1});
    service.addFault(path, {Fault::NotJson});
    EXPECT_EQ(manager->fetchAllCreskEvents(device, alarms, start, found), -1);
    EXPECT_EQ(found.size(), 1 + 96 + 35u);

    ASSERT_EQ(manager->fetchCreskEventList(device, voices, start, 0, 0, found), 0); // the first one
    EXPECT_EQ(found.size(), 1 + 96 + 36u);
}

TEST_F(PlatformRecordings, ArePlayedFromAddressesThatProveWhoAsks)
{
    const QString list = manager->createPlayListUrl(device, start * 1000, (start + 7200) * 1000);
    EXPECT_TRUE(manager->getFileRequest(list).contains(QByteArray::number(start) + ".ts"));
    EXPECT_TRUE(manager->getFileRequest(QString(list).replace(device, "WW24011204")).contains("401"));
    EXPECT_TRUE(manager->getTFLiveAddress(device).startsWith(url + "/card/"));
    service.addFault("dcs/device/getTFLiveAddress", {Fault::Code, 7});
    EXPECT_EQ(manager->getTFLiveAddress(device), "");
}

TEST_F(PlatformRecordings, AreAskedForByTheCamera)
{
    QJsonObject playback;
    EXPECT_EQ(manager->closeTFLiveTransfer(device), 0);
    EXPECT_EQ(manager->fetchPlaybackCalendar(device, start, start + 60), 0);
    EXPECT_EQ(manager->fetchSnapshotV2(device, start), 0);
    EXPECT_EQ(manager->createPlayback(device, start, start + 60, playback), 0);
    EXPECT_EQ(playback["startTime"], start);
}
