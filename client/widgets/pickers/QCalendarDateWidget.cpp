/*
 * Emits a picked day with the time of day that the playback device's clock shows now. One source
 * of the device id serves all instances, and nowAtPlaybackDevice() asks it anew at each use, so a
 * change of device needs no notice.
 */
#include "widgets/pickers/QCalendarDateWidget.h"

#include "records/DeviceInfo.h"
#include "records/DeviceMgr.h"

#include <QHBoxLayout>
#include <QPushButton>

namespace {

std::function<QString()> playbackDeviceSource;

QDateTime nowAtPlaybackDevice()
{
    const QString deviceId = playbackDeviceSource ? playbackDeviceSource() : QString();
    const QDateTime now = QDateTime::currentDateTimeUtc();
    // Without a source, or with an empty id, the clock is UTC.
    return deviceId.isEmpty() ? now : DeviceMgr::Instance()->GetDevice(deviceId)->clockTime(now.toMSecsSinceEpoch());
}

} // namespace

QCalendarDateWidget::QCalendarDateWidget(QWidget *parent) : QCalendarWidgetBase(parent)
{
    QHBoxLayout *bar = addBottomBar("CalendarBottomWidget", 40, 6);
    bar->addStretch();
    connect(addBarButton(bar, "CalendarTodayBtn", tr("Now"), {48, 22}), &QPushButton::clicked, this, [this] {
        setSelectedDate(today());
        showSelectedDate();
    });
    addConfirmButton(bar, tr("Sure"), {48, 22});
    connect(this, &QCalendarWidget::activated, this, [this](const QDate &date) {
        QDateTime time = nowAtPlaybackDevice();
        // Replaces the date only: at 14:30 a click on 3 May gives 3 May, 14:30.
        time.setDate(date);
        emit signalSetCalendarTime(time);
    });
    layout()->activate();
}

void QCalendarDateWidget::setPlaybackDeviceSource(std::function<QString()> source)
{
    playbackDeviceSource = std::move(source);
}

QDate QCalendarDateWidget::today() const
{
    // The base class also paints with this, so the highlighted day is the device's and may differ
    // from the local one.
    return nowAtPlaybackDevice().date();
}
