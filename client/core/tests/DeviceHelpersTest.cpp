/*
 * Runs the code that serves a single camera against the session's test service: state queries,
 * tokens, clocks, thumbnails, on-screen text, abilities, timelines and alarm searches. A test
 * prepares a device record, and often a fault or a changed camera, then calls the client code and
 * checks its result, the record and sometimes the number of requests. The record is the shared
 * state: the status query fills it, and later calls take tokens, details and ids from it or from a
 * snapshot. Faults have to be queued before the call that is to meet them.
 */
#include "SessionTest.h"
#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/settings/SettingChanges.h"
#include "core/devices/DeviceStatusHelper.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/managers/MgrNetPavro.h"
#include "core/managers/SearchJxEventWorker.h"
#include "globals/TimelineEvents.h"
#include "restmgr/DeviceCompletion.h"

#include <Pennock/Folders.h>

#include <QUrlQuery>

#include <set>

namespace {

using Status = DeviceStatusHelper;

constexpr char liveAddress[] = "dcs/device/getLiveAddress";

// A record has to know its family before the first query, because the family decides which service
// is asked: deviceListApp for type 0, gb/device/status for type 1 and dcs/device for type 3.
class Devices : public SessionTest
{
protected:
    Devices()
    {
        // The first element names std::pair so that the type of the list can be deduced; the bare
        // braces after it could not supply one.
        for (const auto &[id, family] : {std::pair{own, 0}, {offline, 0}, {national, 1}, {cresk, 2}, {jx, 3}})
            device(id)->type = family;
    }

    // The lines that an own-family camera has now: "id text x,y green".
    QStringList osdLines(const QString &id)
    {
        // Asks the service and not the record, so the result shows what was really saved. The
        // check is an EXPECT because ASSERT needs a function that returns nothing.
        iot::api::DeviceListByUserIdReq request;
        request.set_deviceid(id.toStdString());
        request.set_token(device(id)->getToken().toStdString());
        iot::api::DeviceListByUserIdResp reply;
        EXPECT_EQ(CRestApiInterface::Instance()->DeviceListByUserId(request, reply), 0);
        QStringList lines;
        for (const auto &line : reply.devicelist(0).settingvalues().customosd().osd())
            lines << QString::asprintf("%d %s %d,%d %s", line.id(), line.name().c_str(), line.pos().location(0),
                                       line.pos().location(1), line.color(0) == 0 ? "green" : "white");
        return lines;
    }

    const QString own = "WW24011101", offline = "WW24011106", national = "WW24012105", cresk = "WW24011304",
                  jx = "WW24011107";
    // Keeps the stream address and its quality between calls. GoogleTest builds a new fixture for
    // each test, so nothing carries over.
    Status helper;
};

} // namespace

TEST_F(Devices, GetOneStatusWhateverTheirFamily)
{
    // An empty or unknown id counts as offline, not as a failed query.
    const std::pair<QString, int> expected[] = {
        {own, Status::Usable}, {offline, Status::Offline}, {national, Status::Usable},  {cresk, Status::Usable},
        {jx, Status::Usable},  {"", Status::Offline},      {"unknown", Status::Offline}};
    for (const auto &[id, status] : expected)
        EXPECT_EQ(helper.getDeviceDetailInfo(id), status) << id.toStdString();
    const std::string token = device(national)->getToken().toStdString();
    EXPECT_EQ(qv::ModifyCurrentSettingHDVideo(national.toStdString(), "", token, true), 0);

    const Qv_DEVICE_INFO record = device(own)->GetDeviceInfo();
    EXPECT_TRUE(record.detailValid && record.abilities.talk && record.abilities.ptz);
    EXPECT_EQ(record.detail.cloudStorageDays, 7);
    EXPECT_STRNE(record.detail.token, "");

    // Ten unreadable replies leave no good one for a repeated attempt. Both queries fail, yet the
    // cameras stay online in their records, and with the remote query skipped the national one is
    // usable again.
    service.addFault("pavro/service/device/deviceListApp", {Fault::NotJson, 0, 10});
    service.addFault("gb/device/status", {Fault::NotJson, 0, 10});
    EXPECT_EQ(helper.getDeviceDetailInfo(own), Status::QueryFailed);
    EXPECT_EQ(helper.getDeviceDetailInfo(national), Status::QueryFailed);
    EXPECT_TRUE(device(own)->isOnline() && device(national)->isOnline());
    helper.setSkipRemoteQuery(true);
    EXPECT_EQ(helper.getDeviceDetailInfo(national), Status::Usable);
}

TEST_F(Devices, CountAsSwitchedOffOnlyWhenTheServiceSaysSo)
{
    device(own)->onlineStatus = 1; // as the tree lists it
    // Neither former status may decide the result when the reply cannot be read: with deviceStatus
    // at 0 or at 4, the query counts as failed.
    for (const int formerMode : {0, 4}) {
        device(own)->deviceStatus = formerMode;
        service.addFault("pavro/service/device/deviceListApp", {Fault::NotJson});
        EXPECT_EQ(helper.getDeviceDetailInfo(own), Status::QueryFailed) << formerMode;
    }
}

TEST_F(Devices, CountAsAsleepOnlyWhenTheServiceSaysSo)
{
    // Leaves a stale record that is online and asleep at once, and cuts off the state query that
    // would correct it. It is called again before the second query because a fault is used up.
    const auto forgetState = [&] {
        device(jx)->onlineStatus = device(jx)->sleepStatus = 1; // as it was some time ago
        service.addFault("dcs/device/getDeviceStatusMulti", {Fault::CutOff});
    };
    forgetState();
    service.addFault(liveAddress, {Fault::CutOff});
    // With the address cut off too, nothing recent tells the state, so the old sleep mark must not
    // turn the result into NotPlayable.
    EXPECT_EQ(helper.getDeviceDetailInfo(jx), Status::NotUsable);

    // A view of a camera that counts as asleep or offline would not be kept alive.
    forgetState();
    // An address that is granted outweighs the record, which is offline and asleep before the
    // query and has to be online and awake after it.
    device(jx)->onlineStatus = 0;
    EXPECT_EQ(helper.getDeviceDetailInfo(jx), Status::Usable);
    EXPECT_TRUE(device(jx)->isOnline() && !device(jx)->sleepStatus);

    // One that was offline before would be asked for its stream once a minute.
    service.changeCamera(jx.toStdString(), R"({"isAsleep":true})");
    device(jx)->onlineStatus = 0;
    EXPECT_EQ(helper.getDeviceDetailInfo(jx), Status::NotPlayable);
}

TEST_F(Devices, PassTheirLinkPoliciesOnToThePlayer)
{
    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    iot::api::SaveJsonSettingsReq request;
    request.set_device_id(own.toStdString());
    request.set_token(device(own)->getToken().toStdString());
    // Attribute 992 comes back as livePolicy and 1048 as sdPlaybackPolicy. The two values differ,
    // so a mix-up would show.
    for (const auto &[id, policy] : {std::pair{992, R"({"live":1})"}, {1048, R"({"card":1})"}}) {
        iot::api::AttributeModel &attribute = *request.add_attribute_list();
        attribute.set_id(id);
        attribute.set_value(policy);
    }
    iot::api::SaveJsonSettingsResp reply;
    ASSERT_EQ(CRestApiInterface::Instance()->UpdateJsonSettings(request, reply), 0);

    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    EXPECT_EQ(device(own)->GetDeviceInfo().detail.sdPlaybackPolicy, R"({"card":1})");
    EXPECT_EQ(device(own)->GetDeviceInfo().detail.livePolicy, R"({"live":1})");
}

TEST_F(Devices, TellTheTimeOfTheirZone)
{
    // The rounds build on each other: the unknown and the empty zone have to keep Tokyo's 540
    // minutes. The number in a zone text has the POSIX sign, where minus means ahead of UTC: JST-9
    // is +9 hours, IST-5:30 is +330 minutes, and XYZ-3 would show as 180 if it were accepted.
    // These zones keep one offset all year, so the instant passed to clockTime does not matter.
    for (const auto &[zone, minutes] : {std::pair{"Asia/Tokyo JST-9", 540},
                                        {"Nowhere/Land XYZ-3", 540}, // unknown ones change nothing
                                        {"", 540},
                                        {"America/Phoenix", -420},
                                        {"Asia/Kolkata IST-5:30", 330},
                                        {"Pacific/Marquesas", -570}}) {
        const QJsonObject attribute{{"dst", ""}, {"timezone", zone}};
        const QJsonObject patch{{"attributes", QJsonObject{{"2000", attribute}}},
                                {"settings", QJsonObject{{"timeZone", zone}}}}; // instead of an empty attribute
        service.changeCamera(own.toStdString(), QJsonDocument(patch).toJson().toStdString());
        ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
        EXPECT_EQ(device(own)->clockTime(0).offsetFromUtc(), minutes * 60) << zone;
    }

    service.changeCamera(own.toStdString(), R"({"attributes":{"2000":{"dst":"","timezone":"Asia/Tokyo JST-9"}}})");
    Status::readMissingDetails(own);
    EXPECT_EQ(device(own)->clockTime(0).offsetFromUtc(), -570 * 60) << "a playback need not wait for it each time";
    // Details are left alone while they are recent. Moving their time back by 24 hours, or
    // 86,400,000 ms, makes them due again, and Tokyo replaces the -570 minutes of the last round.
    device(own)->detailTime = device(own)->detailTime - 24 * 3600 * 1000;
    Status::readMissingDetails(own);
    EXPECT_EQ(device(own)->clockTime(0).offsetFromUtc(), 540 * 60);
}

TEST_F(Devices, KnowWhenTheirClockHadAnotherOffset)
{
    service.changeCamera(own.toStdString(),
                         R"({"attributes":{"2000":{"dst":"","timezone":"Europe/Berlin CET-1CEST"}}})");
    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    // The offset has to follow the instant asked about, not today's date: noon UTC is 13:00 in
    // Berlin in January and 14:00 in July.
    for (const auto &[month, hours] : {std::pair(1, 1), {7, 2}}) {
        const qint64 noon = QDateTime({2026, month, 15}, {12, 0}, Qt::UTC).toMSecsSinceEpoch();
        EXPECT_EQ(device(own)->clockTime(noon).time(), QTime(12 + hours, 0));
    }
}

TEST_F(Devices, ThatAreSharedAreQueriedWithTheTokenOfTheirShare)
{
    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    const QString ownToken = device(own)->getToken();
    // The record still holds the token it got without a share. Setting the share id has to be
    // enough to make the next query fetch another.
    device(own)->setShareId("share-11101");
    EXPECT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    EXPECT_NE(device(own)->getToken(), ownToken);
}

TEST_F(Devices, ThatWereRemovedAndAddedAgainAreLookedUp)
{
    device(own)->setShareId("share-1"); // the former one, which the service refuses
    device(own)->setCloudId("1");
    EXPECT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    EXPECT_EQ(device(own)->getShareId(), "share-11101");
    EXPECT_NE(device(own)->getCloudId(), "1");
}

TEST_F(Devices, OfTheJxFamilyYieldASignedStreamAddress)
{
    // Starts from an empty text, so a missing address reads as "" whether the helper clears the
    // argument or leaves it untouched.
    const auto videoUrl = [&] {
        QString url;
        helper.getVideoUrl(url);
        return url;
    };
    ASSERT_EQ(helper.getDeviceDetailInfo(jx), Status::Usable);
    EXPECT_TRUE(QUrlQuery(QUrl(videoUrl())).hasQueryItem("sign")) << videoUrl().toStdString();
    EXPECT_EQ(helper.getVideoQuality(), 1);
    EXPECT_TRUE(JxHttpData::Instance()->m_deviceAbilities.contains(jx));
    EXPECT_TRUE(device(jx)->ptzSupported);

    service.addFault(liveAddress, {Fault::Code, 3007});
    EXPECT_EQ(helper.getDeviceDetailInfo(jx), Status::NotPlayable);
    EXPECT_EQ(videoUrl(), "");

    // Code 3006 marks the camera as offline and 3007 as asleep. Another code, such as 77, tells
    // nothing about its state, so it stays online and awake but has no address.
    const struct
    {
        int code, result, isOnline, isAsleep;
    } refusals[] = {
        {3006, Status::Offline, 0, 0}, {3007, Status::NotPlayable, 1, 1}, {77, Status::NoLiveAddress, 1, 0}};
    for (const auto &refusal : refusals) {
        // A success first brings an address back, so that each refusal is seen to clear it. The
        // round for 77 has to end with sleepStatus 0 although 3007 has just left it at 1.
        ASSERT_EQ(helper.refreshJxVideoUrl(jx), Status::Usable);
        EXPECT_NE(videoUrl(), "");
        service.addFault(liveAddress, {Fault::Code, refusal.code});
        EXPECT_EQ(helper.refreshJxVideoUrl(jx), refusal.result);
        EXPECT_EQ(device(jx)->onlineStatus, refusal.isOnline);
        EXPECT_EQ(device(jx)->sleepStatus, refusal.isAsleep);
        EXPECT_EQ(videoUrl(), "");
    }
}

TEST_F(Devices, GetThumbnailsFromTheSourceOfTheirFamily)
{
    ASSERT_EQ(helper.getDeviceDetailInfo(jx), Status::Usable);
    const QString folder = QString::fromStdString(qv::GetThumbnailPath()), outside = "../outside";
    QImage image(16, 9, QImage::Format_RGB32);
    image.fill(Qt::gray);
    // Both files exist, so the id alone makes the difference: one that leads out of the thumbnail
    // folder gets no image and no update, which is why four requests give three updates.
    ASSERT_TRUE(image.save(folder + national + ".jpg") && image.save(folder + outside + ".jpg"));
    device(outside)->type = DEVICE_FACTORY_GB;
    // The own camera's token has ended and the Jx snapshot is cut off once, yet both cameras still
    // have to get an image.
    device(own)->setDeviceToken("ended");
    service.addFault("dcs/device/cam/snapshot", {Fault::CutOff});

    QSignalSpy updates(data, &QvDataCore::signalUpdateThumbnail);
    for (const QString &id : {outside, own, national, jx})
        data->GetMgrDevThumbnail()->RequestThumbnail(id);
    ASSERT_TRUE(waitFor([&] { return updates.count() == 3; }));
    for (const QString &id : {own, national, jx})
        EXPECT_FALSE(device(id)->getThumbnail().isNull()) << id.toStdString();
    EXPECT_EQ(device(own)->thumbnailState, 1);
    EXPECT_EQ(device(jx)->thumbnailState, 2);
    EXPECT_EQ(device(national)->thumbnailState, 1);
    EXPECT_TRUE(device(outside)->getThumbnail().isNull());
    EXPECT_EQ(device(outside)->thumbnailState, 1);
}

TEST_F(Devices, GetTheirOnScreenTextLaidOutForTheirFamily)
{
    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    ASSERT_EQ(helper.getDeviceDetailInfo(jx), Status::Usable);
    // The characters &, % and + have a meaning of their own in URLs and form data, so this text
    // shows whether it is encoded on its way.
    data->setOsdTextMap({{OSD_LEFT_BOTTOM, {{"A&B 100%+"}}},
                         {OSD_RIGHT_BOTTOM, {{"four"}, {"正门"}, {"ab"}}},
                         {OSD_POSITIONED, {{"3F", 10, 20}}}});
    ASSERT_TRUE(core->changeOSDTextInfo(own.toStdString(), device(own)->getToken().toStdString()));
    // Lines in a bottom corner are stacked so that the last is at y 9500, with steps of 450: 8600,
    // 9050, 9500. On the right, x is 9800 less 120 per UTF-8 byte: "four" gives 9800 - 480 = 9320,
    // and two Chinese characters of three bytes each give 9800 - 720 = 9080. Ids run on from
    // corner to corner, while the positioned line gets 100.
    EXPECT_EQ(osdLines(own), (QStringList{"0 A&B 100%+ 300,9500 white", "1 four 9320,8600 white",
                                          "2 正门 9080,9050 white", "3 ab 9560,9500 white", "100 3F 10,20 green"}));
    helper.getDeviceDetailInfo(own);
    EXPECT_EQ(device(own)->customOsdText.get(), "A&B 100%+");
    EXPECT_FALSE(core->changeOSDTextInfo(own.toStdString(), ""));
    EXPECT_FALSE(core->changeOSDTextInfo(cresk.toStdString(), "token"));

    // The 7 is a number of equal lines, not a text.
    data->setOsdTextMap({{OSD_LEFT_BOTTOM, {{"A&B 100%+"}}}, {OSD_RIGHT_BOTTOM, {7, {"正门"}}}});
    ASSERT_TRUE(core->changeOSDTextInfo(jx.toStdString(), ""));
    QJsonObject reply;
    ASSERT_EQ(JxNetManager::Instance()->getAiDocumentConfig(jx, &reply), 0);
    const QJsonArray lines = reply.value("data")["channels"]["0"]["osd_text"].toArray();
    ASSERT_EQ(lines.size(), 1 + 5);
    EXPECT_EQ(lines[0]["text"], "A&B 100%+");
    // All seven lines count for the layout, but five are sent. The fifth has two below it, so it
    // stands at 9500 - 1400 = 8100 and not on the bottom line.
    EXPECT_EQ(lines[5]["pos"], (QJsonObject{{"x", 9560}, {"y", 9500 - 2 * 700}}));
}

TEST_F(Devices, KeepTheirAbilitiesWhenTheQueryIsRefused)
{
    const QString kitchen = "WW24012104";
    device(kitchen)->type = DEVICE_FACTORY_JX;
    core->getDeviceAbilities(own); // its record has no serial number yet
    EXPECT_NE(service.requests("ai/package/device/getOrderState").at(0).body.find("SN11101"), std::string::npos);
    CompleteDeviceSerialAndModel(kitchen); // it has just been looked up, and its region is not known yet
    EXPECT_EQ(device(own)->getSerialNo(), "SN11101");
    EXPECT_EQ(device(kitchen)->macType.get(), "W3");

    // The first call fills the record and the second is refused. The values checked below come
    // from the first and would be lost if a refusal reset them.
    core->getDeviceAbilities(kitchen);
    service.addFault("dcs/device/macCap", {Fault::Code, 77});
    core->getDeviceAbilities(kitchen);
    const QSharedPointer<DeviceInfo> record = device(kitchen);
    EXPECT_TRUE(record->ptzSupported && record->osdTextSupported && record->alertAreaSupported);
    EXPECT_TRUE(record->getKitchenAbility().kitchenDetection && record->hasYuncunOrder);
    EXPECT_EQ(record->getKitchenAbility().alarmZone, 2);
    EXPECT_TRUE(record->ebikeDetection && !record->bikeDetection);
    EXPECT_EQ(record->getThrownObjectAbility().shieldZoneNum, 3);
    // Three calls for abilities lead to two order requests, so the refused call adds none.
    EXPECT_EQ(requestCount("ai/package/device/getOrderState"), 2);
}

TEST_F(Devices, AreAskedForASerialNumberThatTheirListLacks)
{
    device(own)->serialNo = QString();
    EXPECT_EQ(completeSerialNo(own), "SN11101");
    device(cresk)->serialNo = QString();
    EXPECT_EQ(completeSerialNo(cresk), cresk);
}

TEST_F(Devices, HaveTimelinesThatNeverShowAnotherDevice)
{
    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    device(own)->setCloudId("81000011101");
    const Qv_DEVICE_INFO record = device(own)->GetDeviceInfo(), withoutId;
    const qint64 end = QDateTime::currentMSecsSinceEpoch(), start = end - 3600 * 1000;
    MgrNetPavro lists;
    EXPECT_EQ(lists.SectionList(&record, start, end), 0);
    EXPECT_EQ(lists.EventList(&record, start, end), 0);
    EXPECT_GE(lists.GetSectionListData().section_list_size(), 5);
    EXPECT_GE(lists.GetEventListData().event_list_size(), 8);

    // A missing id is no error, but the sections of the previous camera have to go. The event list
    // fails instead and must end up just as empty.
    EXPECT_EQ(lists.SectionList(&withoutId, start, end), 0);
    service.addFault("timeline/event/list", {Fault::NotJson, 0, 10});
    EXPECT_NE(lists.EventList(&record, start, end), 0);
    EXPECT_EQ(lists.GetSectionListData().section_list_size() + lists.GetEventListData().event_list_size(), 0);
}

TEST_F(Devices, AreGivenANewTokenForTheirTimelineWhenTheFormerHasEnded)
{
    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    device(own)->setCloudId("81000011101");
    // The snapshot and the record get different tokens that have both ended, so falling back from
    // one to the other cannot help.
    device(own)->setDeviceToken("ended long ago");
    const Qv_DEVICE_INFO record = device(own)->GetDeviceInfo();
    device(own)->setDeviceToken("ended");
    const qint64 end = QDateTime::currentMSecsSinceEpoch(), start = end - 3600 * 1000;
    const int tokens = requestCount("v1/sg/get/deviceInfo");
    MgrNetPavro lists;
    EXPECT_EQ(lists.SectionList(&record, start, end), 0);
    EXPECT_EQ(lists.EventList(&record, start, end), 0);
    EXPECT_GE(lists.GetSectionListData().section_list_size(), 5);
    EXPECT_GE(lists.GetEventListData().event_list_size(), 8);
    // One new token has to serve both lists, although the snapshot passed to the second still
    // holds the oldest one.
    EXPECT_EQ(requestCount("v1/sg/get/deviceInfo"), tokens + 1);
}

TEST_F(Devices, HaveEachRecordingListedOnceWhenTheirTokenEndsBetweenTwoRegions)
{
    ASSERT_EQ(helper.getDeviceDetailInfo(own), Status::Usable);
    device(own)->setCloudId("81000011101");
    const Qv_DEVICE_INFO record = device(own)->GetDeviceInfo();
    // This token is valid and differs from the snapshot's, so it can take over when a reply calls
    // the token wrong. Sections gathered before the change must not be added twice.
    device(own)->setDeviceToken(service.openSession().c_str());
    service.addFault("timeline/section/list", {Fault::WrongToken});
    const qint64 end = QDateTime::currentMSecsSinceEpoch(), start = end - 3 * 24 * 3600 * 1000LL;
    MgrNetPavro lists;
    ASSERT_EQ(lists.SectionList(&record, start, end), 0);
    // Inserting a start time that is already there gives false, which reveals a repeated section.
    // An empty set at the end would mean that the loop had checked nothing.
    std::set<qint64> starts;
    for (const auto &section : lists.GetSectionListData().section_list())
        EXPECT_TRUE(starts.insert(section.start_time()).second) << section.start_time();
    EXPECT_FALSE(starts.empty());
}

TEST_F(Devices, HaveTheirJxEventsSearchedPageByPage)
{
    constexpr char alarms[] = "api/v1/alarm/jx/alarmList";
    const QString busy = "WW24011204"; // raises an alarm every five minutes
    // 250 alarms at five-minute steps span 1250 minutes. One more or less is accepted, as the ends
    // of the range may fall on either side of an alarm.
    const qint64 end = QDateTime::currentMSecsSinceEpoch(), start = end - 250 * 5 * 60 * 1000;
    std::vector<SPECIFIC_REGION> regions;
    SearchJxEventWorker::searchJxEventList(busy, start, end, g_timelineEventFilter, &regions);
    ASSERT_FALSE(regions.empty());
    EXPECT_NEAR(regions.size(), 250, 1);
    EXPECT_EQ(regions.back().type, g_timelineEventNumbers.at("PEOPLE"));
    EXPECT_EQ(regions.back().source, 3);
    EXPECT_EQ(requestCount(alarms), 3);

    // A service that ignores the end time gives the same full page again and again.
    service.addFault(alarms, {Fault::Slow, 0});
    // The first reply stays good, as a delay of 0 changes nothing, and repetition begins with the
    // second. The search has to stop there, after 2 requests, instead of running through all 1000.
    service.addFault(alarms, {Fault::Repeated, 0, 1000});
    SearchJxEventWorker::searchJxEventList(busy, start, end, "PEOPLE", &regions);
    EXPECT_EQ(requestCount(alarms), 3 + 2);
}
