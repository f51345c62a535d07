#include "WithPlatform.h"
#include "cloudapi/transport/tests/WrittenLog.h"
#include "records/JxDeviceAbilitySet.h"
#include "records/JxDeviceConfig.h"

#include <QJsonArray>

#include <functional>
#include <thread>

using testbed::Fault;

namespace {

using PlatformDevices = WithPlatform;

const char liveAddress[] = "dcs/device/getLiveAddress", statusMulti[] = "dcs/device/getDeviceStatusMulti";

} // namespace

TEST_F(PlatformDevices, ReportTheirLiveAddressAfterTheirTokenHasExpiredOrTheyHaveMoved)
{
    const struct
    {
        const char *what;
        std::function<void()> happens;
    } cases[] = {
        {"nothing", [] {}},
        {"the session's token expires", [this] { service.addFault(liveAddress, {Fault::WrongToken}); }},
        {"the camera's token expires", [this] { record->jwtoken = "old"; }},
        {"the camera moves to another region", [this] { record->dcsUrl = url + "/former"; }},
        {"the camera has just been looked up", [this] { record->dcsUrl = QString(); }},
    };
    const WrittenLog log;
    for (const auto &c : cases) {
        SCOPED_TRACE(c.what);
        c.happens();
        QString address;
        int timeout = 0;
        EXPECT_EQ(manager->fetchLiveAddress(device, address, timeout), 0);
        EXPECT_TRUE(address.startsWith(url + "/live/" + device + ".flv?token=")) << address.toStdString();
        EXPECT_EQ(timeout, 30);
        EXPECT_EQ(log.text().find(address.section("token=", 1).toStdString()), std::string::npos);
    }
    EXPECT_NE(log.text().find(liveAddress), std::string::npos);
    EXPECT_EQ(QString(record->dcsUrl), url);
}

TEST_F(PlatformDevices, ReportWhyTheyHaveNoLiveAddress)
{
    QString message;
    int timeout = 0;
    service.addFault(liveAddress, {Fault::Code, 3007});
    EXPECT_EQ(manager->fetchLiveAddress(device, message, timeout), 3007);
    EXPECT_EQ(message, "somebody asked for this fault");
}

TEST_F(PlatformDevices, AreAskedTogetherInEachRegion)
{
    const QString neighbour = "WW24011204", stranger = "WW24011304";
    ASSERT_EQ(manager->fetchCameraCurrentRegions({neighbour}), 0);
    DeviceMgr::Instance()->GetDevice(stranger)->dcsUrl = "https://localhost:1"; // nobody is there
    QJsonObject status;
    EXPECT_NE(manager->fetchDevicesStatusByRegion({device, stranger, neighbour}, status), 0);
    EXPECT_EQ(status, (QJsonObject{{device, "1"}, {neighbour, "1"}}));
    EXPECT_EQ(count(statusMulti), 1);
    EXPECT_EQ(manager->fetchDevicesStatusByRegion({device, neighbour}, status), 0);
    DeviceMgr::Instance()->GetDevice(stranger)->dcsUrl = QString();
    EXPECT_EQ(manager->fetchDevicesStatusByRegion({device, stranger}, status), -1);
    EXPECT_FALSE(status.contains(stranger));
    EXPECT_EQ(manager->fetchDevicesStatusByRegion({}, status), -1);
}

// One camera's token serves for all of a region.
TEST_F(PlatformDevices, AreAskedTogetherAlthoughOneOfThemGetsNoToken)
{
    const QString lost = "WW24011204";
    ASSERT_EQ(manager->fetchCameraCurrentRegions({lost}), 0);
    service.addFault("api/v1/cameras/refreshJxDeviceJwToken", {Fault::Code, 77, 2});
    QJsonObject status;
    EXPECT_EQ(manager->fetchDevicesStatusByRegion({device, lost}, status), 0);
    EXPECT_EQ(status[device], "1");
}

TEST_F(PlatformDevices, AreAskedInPartsOfWhichEachFitsIntoAUrl)
{
    const QString lost = "WW24011204";
    ASSERT_EQ(manager->fetchCameraCurrentRegions({lost}), 0);
    service.addFault("api/v1/cameras/refreshJxDeviceJwToken", {Fault::Code, 77, 1000});
    QStringList many;
    for (int i = 0; i < 1000; ++i)
        many << (i % 100 == 99 && i != 999 ? lost : device); // whichever camera a part begins with
    QJsonObject status;
    EXPECT_EQ(manager->fetchDevicesStatusByRegion(many, status), 0);
    EXPECT_EQ(status[device], "1");
}

// Requests wait in a nested event loop.
TEST_F(PlatformDevices, AreNotAskedForAUserWhoSignsOutMeanwhile)
{
    record->jwtoken = QString(); // so that the first request is for a new one
    QMetaObject::invokeMethod(
        session, [this] { session->clear(); }, Qt::QueuedConnection);
    QJsonObject status;
    EXPECT_EQ(manager->fetchDevicesStatusByRegion({device}, status), -1);
    EXPECT_EQ(count(statusMulti), 0);

    QMetaObject::invokeMethod(
        session, [this] { session->clear(); }, Qt::QueuedConnection);
    EXPECT_EQ(manager->refreshDeviceOrderState(device), -1);
    EXPECT_EQ(count("ai/package/order/deviceList"), 0);
}

TEST_F(PlatformDevices, KeepTheirSettingsForTheSession)
{
    service.changeCamera(device.toStdString(), R"({"configuration": {"auto_reboot": {"start": "03:00"},
        "channels": {"0": {"switch_schedule": {"repeat": ["1", "2", "3", "4", "5"]}}}}})");
    JxDeviceConfig config;
    ASSERT_EQ(manager->getDeviceConfigInfo(device, &config), 0);
    ASSERT_EQ(config.channels.size(), 1u);
    EXPECT_EQ(config.channels[0]->channelKey, "0");
    EXPECT_EQ(config.channels[0]->videoEncoding->quality, "hd");
    EXPECT_EQ(config.channels[0]->alarms->motion->sensitivity, 50);
    EXPECT_EQ(config.channels[0]->alarms->cry, nullptr);
    EXPECT_EQ(config.channels[0]->switchSchedule->repeat.size(), 5);

    const std::shared_ptr<JxDeviceConfig> first = session->getDeviceConfig(device);
    ASSERT_EQ(manager->getDeviceConfigInfo(device, &config), 0);
    EXPECT_EQ(session->m_deviceConfigs.size(), 1);
    ASSERT_TRUE(first);
    EXPECT_EQ(first->autoReboot->start, "03:00"); // still held by whoever uses it

    JxDeviceAbilitySet abilities;
    ASSERT_EQ(manager->fetchDeviceCapability(device, &abilities), 0);
    EXPECT_TRUE(abilities.ptz && abilities.alarmMotion && !abilities.alarmCry);
    EXPECT_EQ(abilities.videoQuality, (QStringList{"ld", "sd", "hd"}));
    EXPECT_TRUE(session->m_deviceAbilities.contains(device));
}

TEST_F(PlatformDevices, ReportWhatElseTheyHave)
{
    QJsonObject answer;
    EXPECT_EQ(manager->getDeviceCapability(device, &answer), 0);
    EXPECT_EQ(answer["media_protocol"], "flv");
    EXPECT_EQ(manager->getDeviceFullInfo(device, &answer), 0);
    EXPECT_EQ(answer["mac_id"], device);
    EXPECT_EQ(manager->getAiDocumentConfig(device, &answer), 0);
    EXPECT_EQ(answer["data"].toObject()["led"], true);
    EXPECT_EQ(manager->getVoiceList(device, &answer), 0);
    EXPECT_EQ(answer["data"].toArray().size(), 1);
    EXPECT_EQ(manager->getCloudBrightKitchenConfig(device, &answer), 0);
    EXPECT_EQ(answer["smoke"], true);

    QString text;
    EXPECT_EQ(manager->fetchProductId(device, &text), 0);
    EXPECT_EQ(text, "W3");
    EXPECT_EQ(QString(record->productId), "W3");

    EXPECT_EQ(manager->fetchCameraCloudStorage({device}, &text), 0);
    EXPECT_TRUE(text.contains(device));

    const QPixmap whole = manager->getDeviceSnapshot(device, &text, false);
    const QPixmap small = manager->getDeviceSnapshot(device, &text, true);
    EXPECT_TRUE(text.startsWith(url + "/snapshots/"));
    EXPECT_EQ(whole.width(), 704);
    EXPECT_EQ(small.size(), QSize(350, whole.height() * 350 / 704));
}

TEST_F(PlatformDevices, NoteWhichServicesWereBought)
{
    EXPECT_EQ(manager->refreshDeviceOrderState(device), 0);
    EXPECT_TRUE(record->hasYuncunOrder);
    EXPECT_EQ(record->kitchenServiceEnabled, 0);
    EXPECT_EQ(count("ai/package/order/deviceList"), 0);

    record->kitchenAbility = KitchenAbility{0, {}, {}, true}; // in the camera itself
    service.addFault("ai/package/device/getOrderState", {Fault::Code, 7});
    EXPECT_EQ(manager->refreshDeviceOrderState(device), 0);
    EXPECT_EQ(count("ai/package/order/deviceList"), 1);
    EXPECT_EQ(record->kitchenServiceEnabled, 1);
}

// Most callers show what they have and don't look at the result.
TEST_F(PlatformDevices, LeaveTheCallersDataAloneWhenTheServiceFails)
{
    record->productId = "old";
    QJsonObject object;
    QString text;
    int number = 1;
    JxDeviceConfig config;
    const struct
    {
        const char *path;
        std::function<int()> ask;
    } cases[] = {
        {statusMulti, [&] { return manager->fetchDeviceStatusMulti({device}, object); }},
        {"dcs/device/getConfigInfo", [&] { return manager->getDeviceConfigInfo(device, &config); }},
        {"dcs/device/getConfigInfo", [&] { return manager->getAiDocumentConfig(device, &object); }},
        {"dcs/device/macCap", [&] { return manager->getDeviceCapability(device, &object); }},
        {"dcs/device/fullInfo", [&] { return manager->getDeviceFullInfo(device, &object); }},
        {liveAddress, [&] { return manager->fetchLiveAddress(device, text, number); }},
        {"ai/app/voiceList", [&] { return manager->getVoiceList(device, &object); }},
        {"ai/third/cloud/queryConfig", [&] { return manager->getCloudBrightKitchenConfig(device, &object); }},
        {"ai/package/device/getOrderState", [&] { return manager->fetchDeviceOrderState(device); }},
        {"api/v1/cameras/getProductIdInfo", [&] { return manager->fetchProductId(device, &text); }},
        {"api/v1/cameras/getJxDeviceCameraCloudStorage",
         [&] { return manager->fetchCameraCloudStorage({device}, &text); }},
        {"fusion/appManage/getCameraCurrentRegions", [&] { return manager->fetchCameraCurrentRegions({device}); }},
    };
    for (const auto &c : cases) {
        for (const Fault::Kind fault : {Fault::Empty, Fault::NotJson, Fault::CutOff, Fault::Code /* 0, no data */}) {
            if (fault == Fault::Code && c.path == std::string("ai/app/voiceList"))
                continue; // an empty list
            SCOPED_TRACE(testing::Message() << c.path << " with fault " << fault);
            object = {{"old", true}};
            text = "old";
            service.addFault(c.path, {fault});
            EXPECT_NE(c.ask(), 0);
            EXPECT_EQ(object, (QJsonObject{{"old", true}}));
            EXPECT_EQ(text, "old");
        }
    }
    EXPECT_EQ(QString(record->productId), "old");
    EXPECT_EQ(QString(record->dcsUrl), url);
    EXPECT_TRUE(session->m_deviceConfigs.isEmpty());
}

TEST_F(PlatformDevices, ServeManyThreadsWhileTokensExpire)
{
    service.addFault(liveAddress, {Fault::WrongToken, 0, 8});
    std::vector<std::thread> threads;
    std::atomic<int> successes{0};
    for (int i = 0; i < 16; ++i) {
        threads.emplace_back([&] {
            for (int round = 0; round < 3; ++round) {
                QString address;
                int timeout = 0;
                JxDeviceConfig config;
                successes += manager->fetchLiveAddress(device, address, timeout) == 0;
                EXPECT_EQ(manager->getDeviceConfigInfo(device, &config), 0);
            }
        });
    }
    for (std::thread &thread : threads)
        thread.join();
    EXPECT_GE(successes, 16 * 3 - 4); // one that meets the fault twice gives up
}
