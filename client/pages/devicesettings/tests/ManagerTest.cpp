#include "DeviceSettingsTest.h"

#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"

#include <QSemaphore>

#include <gmock/gmock.h>

#include <list>

using testing::ElementsAre;

namespace {

const char restartPath[] = "pavro/service/profile/rebootDevice";
const char removalPath[] = "pavro/service/device/deviceUnregist";
const char documentPath[] = "pavro/service/profile/saveSettingByPaths";

class Manager : public DeviceSettingsTest
{
protected:
    // Collects a result signal on the GUI thread.
    const QList<QvStatus> &results(void (MgrPcSetting::*signal)(QvStatus))
    {
        QList<QvStatus> &statuses = m_results.emplace_back();
        QObject::connect(manager, signal, &m_receiver, [&statuses](QvStatus status) { statuses << status; });
        return statuses;
    }

    qv::DEVICE_CURRENT_SETTING_NEEDED currentSettings()
    {
        finishRequests();
        std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings;
        EXPECT_TRUE(manager->GetCurrentSetting(settings));
        return settings ? *settings : qv::DEVICE_CURRENT_SETTING_NEEDED();
    }

    bool exists(const QString &id) const { return service.storedCameras().find(id.toStdString()) != std::string::npos; }

    QObject m_receiver;

private:
    std::list<QList<QvStatus>> m_results;
};

TEST_F(Manager, ChangesEachSetting)
{
    const auto &statuses = results(&MgrPcSetting::signalFinishChangeSetting);
    select(own);
    emit manager->signalModifyHDStatus(0);
    emit manager->signalModifyCameraSound(0);
    emit manager->signalModifyStatusLight(0);
    emit manager->signalModifyNightVision(qv::NIGHT_VISION_ON);
    emit manager->signalModifyCameraImageRotate(7);
    emit manager->signalModifySoundSensitivity(20);
    emit manager->signalModifyMotionSensitivity(80);
    emit manager->signalChangeRecordModel(3);
    emit manager->signalModifyTimeZone("Europe/London GMT0BST");
    emit manager->signalModifyCameraStatus(0);

    const auto settings = currentSettings();
    EXPECT_EQ(statuses.count(0), 10);
    EXPECT_FALSE(settings.HDVideo.Value || settings.CameraSound.Value || settings.StatusLight.Value);
    EXPECT_EQ(settings.NightVision.Value, qv::NIGHT_VISION_ON);
    EXPECT_EQ(settings.CameraImageRotate.Value, 180);
    EXPECT_EQ(std::pair(settings.SoundSensitivity.Value, settings.MotionSensitivity.Value), std::pair(20, 80));
    EXPECT_EQ(settings.SdCardSetting.RecordModel, 3);
    EXPECT_THAT(settings.timeZone.Value, testing::StartsWith("Europe/London"));
    EXPECT_NE(settings.Status.Value, 1);
}

TEST_F(Manager, SendsARequestToTheCameraThatWasCurrentWhenItWasMade)
{
    const QJsonValue untouched = stored(otherOwn);
    emit manager->signalModifyCameraTitle("no camera");
    manager->setDevice(own.toStdString(), {}, {});
    emit manager->signalRestartDevice(); // no token

    select(own);
    service.addFault(restartPath, {Fault::Slow, 200});
    emit manager->signalRestartDevice();
    emit manager->signalModifyCameraTitle("mine");
    select(otherOwn);
    finishRequests();
    EXPECT_EQ(requestCount(restartPath), 1);
    EXPECT_EQ(requestCount("v1/store/updateDeviceName"), 1);
    EXPECT_EQ(stored(own)["name"], "mine");
    EXPECT_EQ(stored(otherOwn), untouched);
}

TEST_F(Manager, FormatsACardOnceAndTellsOnlyTheEndThatIsWaitedFor)
{
    const QSignalSpy waits(manager, &MgrPcSetting::signalStartWaitting),
        ends(manager, &MgrPcSetting::signalFormatSdCardEnd), cards(manager, &MgrPcSetting::signalGetSdCardInfo);
    const auto format = [&](const QString &id) {
        select(id);
        emit manager->signalFormatSDCard();
        finishRequests();
    };
    const auto timeOf = [&](const QString &id) { return stored(id)["cardFormattedAt"].toDouble(); };
    format(own);
    ASSERT_TRUE(waitFor([&] { return timeOf(own) > 0; }));
    const double time = timeOf(own);
    format(own); // the operator has been on another page
    format(otherOwn);
    ASSERT_TRUE(waitFor([&] { return timeOf(otherOwn) > 0; }));
    EXPECT_EQ(timeOf(own), time);
    EXPECT_EQ(waits.size(), 3);

    ASSERT_TRUE(waitFor([&] { return !ends.isEmpty(); }));
    EXPECT_EQ(cards.size(), 1) << "that of the selected camera, which ended last";
}

TEST_F(Manager, TellsTheToolbarTheNewNameOfTheCameraThatItShows)
{
    VideoManager *const wall = VideoManager::Instance();
    wall->initAdapters();
    wall->setCurVideoIndex(1);
    wall->getVideoCtrlAdapter(1)->startPreview(own);
    wall->getVideoCtrlAdapter(0)->startPlayback(otherOwn, QDateTime::currentDateTime(), true);
    QStringList names;
    QObject::connect(wall, &VideoManager::signalCurrentDeviceNameChange, &m_receiver,
                     [&](const QString &name) { names << name; });
    for (const VIDEO_MODE mode : {VIDEO_MODE_LIVE, VIDEO_MODE_PLAYBACK}) {
        wall->setVideoMode(mode);
        for (const QString &id : {own, otherOwn}) {
            select(id);
            emit manager->signalModifyCameraTitle(id + QString::number(mode));
            finishRequests();
        }
    }
    EXPECT_THAT(names,
                ElementsAre(own + QString::number(VIDEO_MODE_LIVE), otherOwn + QString::number(VIDEO_MODE_PLAYBACK)));
}

TEST_F(Manager, KeepsTheCameraOnlyIfItsRemovalFails)
{
    const auto &statuses = results(&MgrPcSetting::signalFinishDelete);
    int announcements = 0;
    QObject::connect(manager, &MgrPcSetting::signalDeviceDelete, &m_receiver, [&] { ++announcements; });
    select(own);
    service.addFault(removalPath, {Fault::NotJson});
    emit manager->signalRemoveDevice();
    finishRequests();
    EXPECT_EQ(manager->getDeviceId(), own.toStdString());

    emit manager->signalRemoveDevice();
    emit manager->signalRestartDevice();
    finishRequests();
    EXPECT_THAT(statuses, ElementsAre(testing::Ne(0), 0));
    EXPECT_EQ(manager->getDeviceId(), "");
    EXPECT_EQ(requestCount(restartPath), 0);
    EXPECT_EQ(announcements, 1);
    EXPECT_FALSE(exists(own));
}

TEST_F(Manager, RemovalLeavesTheNextCameraAlone)
{
    QObject::connect(manager, &MgrPcSetting::signalDeviceDelete, &m_receiver, [] { ADD_FAILURE(); });
    service.addFault(removalPath, {Fault::NotJson});
    for (const bool succeeds : {false, true}) {
        select(own);
        QSemaphore gate;
        QMetaObject::invokeMethod(manager, [&] { gate.acquire(); });
        emit manager->signalRemoveDevice();
        select(otherOwn);
        gate.release();
        finishRequests();
        EXPECT_EQ(manager->getDeviceId(), otherOwn.toStdString());
        EXPECT_EQ(exists(own), !succeeds);
    }
    EXPECT_TRUE(exists(otherOwn));
}

TEST_F(Manager, ReportsAnyFailureOfThePassengerFlowSettings)
{
    const auto &statuses = results(&MgrPcSetting::signalPassengerFlowSettingResult);
    const QString withDocument = "WW24011102";
    addRecord(withDocument);
    select(withDocument);
    service.addFault(documentPath, {Fault::NotJson});
    for (int run = 0; run < 2; ++run) {
        emit manager->signalSetPassengerFlowStatus(true);
        emit manager->signalSetPassengerFlowSchedules(1000, 2000);
        emit manager->signalSetPassengerFlowRegion(1, 2, 30, 400);
    }
    const auto settings = currentSettings();
    EXPECT_THAT(statuses, ElementsAre(testing::Ne(0), 0));
    EXPECT_EQ(settings.PersonStatus.Value, 0);
    const qv::PERSON_REGION region = settings.PersonRegion.Value.at(0);
    EXPECT_EQ(QRect(region.x, region.y, region.width, region.height), QRect(1, 2, 30, 400));
}

} // namespace
