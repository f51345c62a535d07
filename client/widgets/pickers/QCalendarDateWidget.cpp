#include "widgets/pickers/QCalendarDateWidget.h"

#include "records/DeviceInfo.h"
#include "records/DeviceMgr.h"

#include <QHBoxLayout>
#include <QPointer>
#include <QPushButton>

namespace {

std::function<QString()> playbackDeviceSource;

int playbackUtcOffsetHours()
{
    const QString deviceId = playbackDeviceSource ? playbackDeviceSource() : QString();
    return deviceId.isEmpty() ? 0 : DeviceMgr::Instance()->GetDevice(deviceId)->GetDeviceInfo().detail.channelDefault;
}

} // namespace

QCalendarDateWidget::QCalendarDateWidget(QWidget *parent) : QCalendarWidgetBase(parent)
{
    QHBoxLayout *bar = addBottomBar("CalendarBottomWidget", 40, 6);
    bar->addStretch();
    connect(addBarButton(bar, "CalendarTodayBtn", tr("Now"), {48, 22}), &QPushButton::clicked, this, [this] {
        setSelectedDate(QDate::currentDate());
        showSelectedDate();
    });
    connect(addBarButton(bar, "CalendarEnsureBtn", tr("Sure"), {48, 22}), &QPushButton::clicked, this,
            &QCalendarDateWidget::confirm);
    layout()->activate();
}

void QCalendarDateWidget::setPlaybackDeviceSource(std::function<QString()> source)
{
    playbackDeviceSource = std::move(source);
}

void QCalendarDateWidget::confirm()
{
    QDateTime time = QDateTime::currentDateTime().toOffsetFromUtc(playbackUtcOffsetHours() * 3600);
    time.setDate(selectedDate());
    const QPointer<QWidget> alive(this);
    emit signalSetCalendarTime(time);
    if (alive)
        emit activated(time.date());
}
