#include "records/DeviceMgr.h"
#include "records/ModelDeviceInfo.h"

#include <Pennock/TextField.h>

#include <QJsonDocument>

#include <gtest/gtest.h>

#include <future>

TEST(DeviceMgr, GivesEightThreadsOneRecordToFillAndRead)
{
    const QJsonObject item = QJsonDocument::fromJson(R"({"mac": "m1", "cameraId": "42", "cameraName": "Gate 门",
        "latitude": "31.5", "isSouth": "1", "shareId": "s1", "type": 1})")
                                 .object();
    std::vector<std::future<DeviceInfo *>> results;
    for (int thread = 0; thread < 8; ++thread) {
        results.push_back(std::async(std::launch::async, [item] {
            ModelDeviceInfo camera;
            camera.fromJson(item);
            const auto device = DeviceMgr::Instance()->GetDevice(camera.mac);
            for (int round = 0; round < 100; ++round) {
                device->setDeviceName(camera.cameraName.toUtf8());
                device->cameraId = camera.cameraId;
                device->latitude = camera.latitude;
                device->isSouth = camera.isSouth;
                device->type = camera.type;
                device->setShareId(camera.shareId.toUtf8());
                device->GetDeviceInfoPtr()->detail.cloudStorageDays++;
                EXPECT_STREQ(device->GetDeviceInfo().detail.shareId, "s1");
            }
            return device.get();
        }));
    }
    const auto device = DeviceMgr::Instance()->GetDevice("m1");
    for (auto &result : results)
        EXPECT_EQ(result.get(), device.get());

    EXPECT_EQ(device->getDeviceName(), "Gate 门");
    EXPECT_EQ(device->cameraId, 42);
    EXPECT_EQ(device->latitude, 31.5);
    EXPECT_FALSE(device->isSouth);
    EXPECT_STREQ(device->GetDeviceInfo().deviceId, "m1");
    EXPECT_EQ(device->GetDeviceInfo().detail.cloudStorageDays, 800);
    EXPECT_TRUE(device->GetDeviceInfo().nationalStandard);
}

TEST(DeviceMgr, FindsTheLowestWholeIdOfASerialNumberOrCameraId)
{
    DeviceMgr devices;
    const QString longId(90, 'a');
    for (const QString &id : {QString("c"), longId, QString("b")}) {
        devices.GetDevice(id)->serialNo = "WW1";
        devices.GetDevice(id)->cameraId = id == longId ? 1 : 2;
    }
    EXPECT_EQ(devices.GetDeviceIdBySerialNo("WW1"), longId);
    EXPECT_EQ(devices.GetDeviceIdBySerialNo("ww1"), "");
    EXPECT_EQ(devices.GetDeviceIdByCameraId(2), "b");
    EXPECT_EQ(devices.GetDeviceIdByCameraId(3), "");

    devices.GetDevice("0 has neither");
    EXPECT_EQ(devices.GetDeviceIdBySerialNo(""), "");
    EXPECT_EQ(devices.GetDeviceIdByCameraId(0), "");
}

TEST(DeviceInfo, NeedsItsDetailsAgainOnlyAfterANewToken)
{
    DeviceInfo device("m1");
    QvDeviceDetailInfo detail;
    setText(detail.token, "first");
    setText(detail.shareId, "share");
    device.setDetail(detail, {});
    EXPECT_TRUE(device.talkSupported);

    device.setDeviceToken("first");
    device.setTokenForShareId("another share", "foreign");
    EXPECT_STREQ(device.GetDeviceInfo().detail.token, "first");
    device.setTokenForShareId("share", "second");
    EXPECT_EQ(device.getToken(), "second");
    EXPECT_TRUE(device.GetDeviceInfo().detailValid);

    device.setDeviceToken(QByteArray(60, 'x'));
    EXPECT_FALSE(device.GetDeviceInfo().detailValid);
    EXPECT_EQ(textOf(device.GetDeviceInfo().detail.token), QString(49, 'x'));
}

TEST(DeviceInfo, CountsTheDaysOfFamily2InTheComputersZone)
{
    qputenv("TZ", "Here+3");
    tzset();
    DeviceInfo device("d1");
    EXPECT_EQ(device.clockTime(0).offsetFromUtc(), 8 * 3600);
    device.type = DEVICE_FACTORY_CRESK;
    EXPECT_EQ(device.clockTime(0).offsetFromUtc(), -3 * 3600);
}

TEST(PlayerDeviceRecord, KnowsWhereRecordingsComeFrom)
{
    const struct
    {
        bool apMode;
        const char *tag;
        bool cloudSource, nationalStandard;
        int timelineType;
        bool isCloud;
    } cases[] = {{0, "", 0, 0, 1, true},   {1, "t", 1, 1, 1, false}, {0, "", 1, 0, 2, false}, {0, "t", 1, 0, 2, true},
                 {0, "t", 0, 0, 2, false}, {0, "", 0, 1, 2, true},   {0, "", 1, 0, 0, true},  {0, "", 0, 0, 0, false}};
    for (const auto &given : cases) {
        Qv_DEVICE_INFO record;
        record.apMode = given.apMode;
        setText(record.sessionTag, given.tag);
        record.abilities.cloudSource = given.cloudSource;
        record.nationalStandard = given.nationalStandard;
        record.detail.timelineType = VIEW_TIMELINE_TYPE_E(given.timelineType);
        EXPECT_EQ(record.IsCloudSource(), given.isCloud) << "case " << &given - cases;
    }
}
