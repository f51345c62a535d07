/*
 * Drives the passenger flow page through its own widgets and counts the manager's signals, to show
 * when a request goes out and when it must not. Both tests start with own selected.
 */
#include "DeviceSettingsTest.h"
#include "pages/devicesettings/passengerflow/WgtPassengerFlowSetting.h"

#include <QLineEdit>
#include <QMovie>
#include <QSignalSpy>

namespace {

class PassengerFlow : public DeviceSettingsTest
{
protected:
    PassengerFlow() { select(own); }

    WgtPassengerFlowSetting page;
};

TEST_F(PassengerFlow, SendsNothingForABackwardPeriodOrAfterAChangeOfCamera)
{
    const QSignalSpy requests(manager, &MgrPcSetting::signalSetPassengerFlowStatus);
    the<QLineEdit>(page, "editStartTime").setText("18:00");
    the<QLineEdit>(page, "editEndTime").setText("09:00");
    the(page, "pBtnSure").click();
    EXPECT_EQ(boxes.texts.value(1), "Start time can not bigger than end time!");
    EXPECT_EQ(requests.size(), 0);

    // Only an end before the start is refused: 18:00 to 18:00 is accepted and sends one request.
    the<QLineEdit>(page, "editEndTime").setText("18:00");
    the(page, "pBtnSure").click();
    EXPECT_EQ(requests.size(), 1);

    // The selection changes while the message box is still open, so the count has to stay at 1.
    boxes.beforeAnswer = [this] { select(otherOwn); };
    the(page, "pBtnSure").click();
    EXPECT_EQ(requests.size(), 1);
    finishRequests();
}

TEST_F(PassengerFlow, AsksOnceForTheMissingSnapshotOfItsOwnCamera)
{
    const QSignalSpy requests(manager, &MgrPcSetting::signalGetThumbnail);
    device(own)->thumbnail = QPixmap();
    device(otherOwn)->thumbnail = QPixmap();
    page.show();
    emit data->signalUpdateThumbnail(otherOwn);
    EXPECT_EQ(requests.size(), 0);
    emit data->signalUpdateThumbnail(own);
    // The repeated update arrives while the first snapshot is awaited and must not ask again.
    emit data->signalUpdateThumbnail(own);
    EXPECT_EQ(requests.size(), 1);
    finishRequests();

    const auto isTurning = [this] { return page.findChild<QMovie *>()->state() == QMovie::Running; };
    EXPECT_TRUE(isTurning()) << "the sign that it is awaited";
    page.hide();
    EXPECT_FALSE(isTurning());
}

} // namespace
