/*
 * Keeps the play position, the shown day and the lists of recordings and events in step with
 * VideoManager. Its signals replace the lists or move m_curTime; in the other direction the step
 * buttons and the calendar end in playbackSeek(). Steps stay within the shown day, whereas
 * signalled times may change it. The bar is disabled while a list of recordings is being fetched,
 * and enabled again by its arrival, a failure or a logout. Signalled play times are ignored during
 * a drag, so that they don't pull the scale from under the pointer.
 */
#include "WgtPlaybackControl.h"

#include "core/QvCore.h"
#include "video/VideoManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/controllers/UploadDelay.h"
#include "video/toolbar/CurrentWindow.h"
#include "video/toolbar/ToolbarStyle.h"
#include "video/toolbar/timeline/WgtTimelineTip.h"
#include "widgets/FormParts.h"
#include "widgets/pickers/QCalendarDateWidget.h"

#include <Fennick/WgtZoomCtrl.h>

#include <QPushButton>

namespace {

const QDate epoch(1970, 1, 1);
constexpr int daysWhenUnknown = 30;
constexpr qint64 lastPartMs = 10'000; // of the recordings, which a step past their end plays

int localUtcOffset()
{
    return QDateTime::currentDateTime().offsetFromUtc();
}

int deviceUtcOffset()
{
    const QString deviceId = CurrentWindow(VIDEO_MODE_PLAYBACK).deviceId;
    return deviceId.isEmpty() ? 0 : deviceFacts(deviceId).utcOffset;
}

// The date depends on the offset: at 20:00 UTC, an offset of 28800 seconds already gives the next
// day.
QDate today(int utcOffset)
{
    return QDateTime::currentDateTimeUtc().toOffsetFromUtc(utcOffset).date();
}

} // namespace

WgtPlaybackControl::WgtPlaybackControl(QWidget *parent) : QWidget(parent), m_utcOffset(localUtcOffset())
{
    setObjectName("WgtPlaybackControl");
    setFixedHeight(70);
    resize(460, 70);
    // Without tracking, moves arrive only while a button is held, and events would show no tip
    // under a hovering pointer.
    setMouseTracking(true);
    // Qt then leaves out erasing the background, so paintEvent() has to fill the whole bar.
    setAttribute(Qt::WA_OpaquePaintEvent);
    // Buttons and pop-ups come first, because initConnections() uses them.
    initButtons();
    initPopups();
    initConnections();
}

void WgtPlaybackControl::initButtons()
{
    auto *row = form::row(this, 0, {0, 0, 1, 28});
    QString styles;
    const auto addButton = [&](const char *name, const char *image, const QString &toolTip = {}) {
        auto *button = form::named<QPushButton>(name);
        button->setFixedSize(40, 40);
        button->setToolTip(toolTip);
        row->addWidget(button);
        styles += toolbar::iconButtonStyle(QString("#") + name, image);
        return button;
    };
    pBtn_Backward = addButton("pBtn_Backward", "Left");
    // The stretch leaves free the space that scale() uses for the time axis.
    row->addStretch();
    pBtn_TimeSpan = addButton("pBtn_TimeSpan", "Zoom", tr("时间轴缩放"));
    pBtn_Forward = addButton("pBtn_Forward", "Right");
    pBtn_DatePicker = addButton("pBtn_DatePicker", "Date", tr("Date Selection"));
    setStyleSheet(styles);
}

void WgtPlaybackControl::initPopups()
{
    // Created at once, unlike the zoom pop-up, since resetCalendarDate() uses it without a null
    // test.
    m_pCalendarPopup = new WgtPopup<QCalendarDateWidget>(this);
    m_pTimelineTip = std::make_shared<WgtTimelineTip>();
}

void WgtPlaybackControl::initConnections()
{
    using Self = WgtPlaybackControl;
    connect(pBtn_Backward, &QPushButton::clicked, this, &Self::onBackwardTime);
    connect(pBtn_Forward, &QPushButton::clicked, this, &Self::onForwardTime);
    connect(pBtn_TimeSpan, &QPushButton::clicked, this, &Self::showTimeSpanPopup);
    connect(pBtn_DatePicker, &QPushButton::clicked, this, &Self::onPickDate);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &Self::onLogout);
    connect(m_pCalendarPopup->content(), &QCalendarDateWidget::signalSetCalendarTime, this, &Self::onSetDateTime);

    const VideoManager *manager = VideoManager::Instance();
    connect(manager, &VideoManager::signalGetTimeSectionStart, this, [this] {
        endDrag(); // a disabled bar would miss the release
        setEnabled(false);
    });
    connect(manager, &VideoManager::signalGetTimeSectionFinish, this, &Self::onGetTimeSectionFinish);
    connect(manager, &VideoManager::signalUpdatePlaybackStatus, this, &Self::onUpdatePlaybackStatus);
    connect(manager, &VideoManager::signalUpdateTimeline, this, &Self::onUpdateTimeline);
    connect(manager, &VideoManager::signalUpdateTimelineDate, this, &Self::onUpdateTimelineData);
    connect(manager, &VideoManager::signalUpdateUtcOffset, this, &Self::onUtcOffsetChange);
    connect(manager, &VideoManager::signalSearchJxEventAllFinish, this, &Self::onGetJxEventListAllFinish);
    connect(manager, &VideoManager::signalRetryPlayback, this, &Self::onRetryPlayback);
}

// The device converts the very time it is given. m_utcOffset, which is only the present offset,
// stands in when the playback window has no device.
QDateTime WgtPlaybackControl::clockTime(qint64 time) const
{
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    return playback.deviceId.isEmpty() ? QDateTime::fromMSecsSinceEpoch(time, Qt::OffsetFromUTC, m_utcOffset)
                                       : playback.device->clockTime(time);
}

// Limits a time to the shown day. The last millisecond is taken from the start of the next day, so
// no length of 24 hours is assumed here.
qint64 WgtPlaybackControl::withinDay(qint64 time) const
{
    const QDate day = epoch.addDays(m_dayIndex);
    return qBound(startOfDay(clockTime(time), day), time, startOfDay(clockTime(time), day.addDays(1)) - 1);
}

qint64 WgtPlaybackControl::dayOf(qint64 time) const
{
    return epoch.daysTo(clockTime(time).date());
}

// Sets time and day together, so that later steps and drags are limited to the day of this time.
void WgtPlaybackControl::showTimeAndDay(qint64 time)
{
    m_curTime = time;
    showDay(dayOf(time));
    update();
}

// Touches the calendar only when the day changes, so play times within one day leave its selection
// alone.
void WgtPlaybackControl::showDay(qint64 dayIndex)
{
    if (std::exchange(m_dayIndex, dayIndex) != dayIndex)
        resetCalendarDate();
}

void WgtPlaybackControl::seekToCurrentTime()
{
    VideoManager::Instance()->playbackSeek(QDateTime::fromMSecsSinceEpoch(m_curTime), true);
}

void WgtPlaybackControl::onBackwardTime()
{
    // A step is one division, so its length follows the zoom.
    stepBy(-scale().divisionMs());
}

void WgtPlaybackControl::onForwardTime()
{
    stepBy(scale().divisionMs());
}

// Where a step past the last recording leads to.
qint64 WgtPlaybackControl::latestTime() const
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    // A playback that runs across midnight may leave the list of the day before.
    if (m_vctTimeSection.empty() || dayOf(m_vctTimeSection.back().startTime) != m_dayIndex)
        return now - lastPartMs;
    // A recording that was running when it was listed has gone on since.
    const qint64 end = m_vctTimeSection.back().endTime, grownEnd = end + m_sectionsAge.elapsed();
    // If even the grown end is further back than the longest upload delay, the recording is taken
    // as ended and its listed end counts. For example, an end at 10:00 in a list 5 minutes old
    // grows to 10:05; at 12:00 that is final for a delay of up to 115 minutes.
    if (grownEnd <= now - longestUploadDelay().count())
        return end - lastPartMs;
    // The second family's lists have whole hours, and don't tell how much of the last one is there.
    const bool isEndKnown = CurrentWindow(VIDEO_MODE_PLAYBACK).family != DEVICE_FACTORY_JX;
    // The maximum keeps a step forward from landing before the position it starts from.
    return isEndKnown ? grownEnd - lastPartMs : std::max(now - lookBackSeconds * 1000, m_curTime);
}

void WgtPlaybackControl::stepBy(qint64 duration)
{
    // Has to come before m_curTime changes, because latestTime() reads it.
    const qint64 latest = latestTime();
    m_curTime = withinDay(m_curTime + duration);
    // With recordings up to 10:00:00, latest is 09:59:50. A step to 09:59:55 is kept, while one to
    // 10:00:00 or later leads to 09:59:50. Steps back are not redirected.
    if (duration > 0 && m_curTime >= latest + lastPartMs)
        m_curTime = latest;
    update();
    seekToCurrentTime();
}

void WgtPlaybackControl::onChangeTimeSpan(int aTimeSpan)
{
    // The wheel may ask for an index beyond either end.
    m_timeSpanIndex = qBound(0, aTimeSpan, int(g_timeSpanMinutes.size()) - 1);
    // Keeps the slider in step when the change came from the wheel.
    if (m_pZoomPopup)
        m_pZoomPopup->content()->setValue(m_timeSpanIndex);
    update();
}

void WgtPlaybackControl::showTimeSpanPopup()
{
    // Created on first use, so other methods have to test the pointer for null.
    if (!m_pZoomPopup) {
        m_pZoomPopup = new WgtPopup<Fennick::WgtZoomCtrl>(this);
        connect(m_pZoomPopup->content(), &Fennick::WgtZoomCtrl::signalZoomChange, this,
                &WgtPlaybackControl::onChangeTimeSpan);
    }
    Fennick::WgtZoomCtrl *slider = m_pZoomPopup->content();
    slider->setZoomEnable(m_timeSpanIndex);
    slider->setSliderMin(0);
    slider->setSliderMax(int(g_timeSpanMinutes.size()) - 1);
    slider->setSliderPageStep(1);
    m_pZoomPopup->move(pBtn_TimeSpan->mapToGlobal({-m_pZoomPopup->width() / 2, -m_pZoomPopup->height()}));
    m_pZoomPopup->show();
}

void WgtPlaybackControl::onPickDate()
{
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    const bool isFromCloud = playback.state.timelineType != VIEW_TIMELINE_SD_CARD;
    const int days = playback.adapter && isFromCloud ? playback.adapter->cloudStorageDays() : -1;
    const QDate last = today(m_utcOffset);
    // A negative count means unknown and offers 30 days back. With 7 days of storage, the 20th
    // offers the 13th to the 20th; with 0, only today.
    m_pCalendarPopup->content()->setDateRange(last.addDays(days < 0 ? -daysWhenUnknown : -days), last);
    // The new range may leave out the shown day, so the day is selected again, which widens the
    // range if needed.
    resetCalendarDate();
    // The position is worked out from the size, so the size has to be settled first.
    m_pCalendarPopup->adjustSize();
    m_pCalendarPopup->move(pBtn_DatePicker->mapToGlobal({-m_pCalendarPopup->width(), -m_pCalendarPopup->height()}));
    m_pCalendarPopup->show();
}

// Leaves m_curTime alone; the bar moves when the manager signals a new time.
void WgtPlaybackControl::onSetDateTime(QDateTime qDateTime)
{
    m_pCalendarPopup->hide();
    VideoManager::Instance()->playbackSeek(qDateTime, false);
}

void WgtPlaybackControl::onGetTimeSectionFinish(std::vector<SPECIFIC_REGION> vctTimeSection,
                                                std::vector<SPECIFIC_REGION> vctEventSection)
{
    setEnabled(true);
    m_vctTimeSection = std::move(vctTimeSection);
    // latestTime() adds this age to the end of the last recording.
    m_sectionsAge.start();
    m_vctEventSection = std::move(vctEventSection);
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    if (playback.deviceId.isEmpty())
        return;
    // Decides whether paintRegions() colours events by type or like recordings.
    m_bEventColorByType = playback.family == DEVICE_FACTORY_JX;
    m_utcOffset = deviceUtcOffset();
    if (m_bDragging) // the playback has reached new recordings meanwhile
        return update();
    // The list is in order, so its front is the earliest recording. An empty list keeps the time.
    // The event type is looked up afterwards, as it depends on m_curTime.
    showTimeAndDay(m_vctTimeSection.empty() ? m_curTime : m_vctTimeSection.front().startTime);
    m_pTimelineTip->setEventType(eventTypeAtCurrentTime());
}

// The day only moves forward here: with day 19000 shown, a time on day 18999 keeps it, and one on
// day 19001 changes it.
void WgtPlaybackControl::onUpdateTimeline(qlonglong qTime)
{
    if (m_bDragging)
        return;
    m_curTime = qTime;
    // A playback may run across midnight. It may also begin shortly before the time that was chosen.
    showDay(std::max(m_dayIndex, dayOf(qTime)));
    update();
}

void WgtPlaybackControl::onUpdateTimelineData(qlonglong qTime)
{
    if (!m_bDragging)
        showTimeAndDay(qTime);
}

void WgtPlaybackControl::onUpdatePlaybackStatus(PLAY_STATUS_E aPlayStatus, QVariant)
{
    pBtn_DatePicker->setEnabled(aPlayStatus != PLAY_STATUS_STOPPED);
    // The list that would enable the bar may not arrive after a failure.
    if (aPlayStatus == PLAY_STATUS_FAILED)
        setEnabled(true);
}

void WgtPlaybackControl::onUtcOffsetChange(int utcOffset)
{
    clearTimeRegions(); // those of the playback before
    // Has to be set before resetTimeToToday(), which works out the date and noon with it.
    m_utcOffset = utcOffset;
    resetTimeToToday();
}

void WgtPlaybackControl::onGetJxEventListAllFinish(std::vector<SPECIFIC_REGION> aRegionEvent)
{
    m_vctEventSection = std::move(aRegionEvent);
    update();
}

void WgtPlaybackControl::onRetryPlayback()
{
    // With recordings listed, a seek is enough; otherwise the playback is started anew.
    if (!m_vctTimeSection.empty())
        return seekToCurrentTime();
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    // The same time would find no recording again, so an empty day is left for a time shortly
    // before now. After other errors m_curTime is tried again.
    const bool isEmptyDay =
        playback.adapter && playback.adapter->playState(playback.mode).errorCode == PLAY_ERROR_NO_RECORDING;
    const QDateTime time =
        isEmptyDay ? QDateTime::currentDateTime().addSecs(-lookBackSeconds) : QDateTime::fromMSecsSinceEpoch(m_curTime);
    VideoManager::Instance()->startPlayback(playback.deviceId, time, true);
}

void WgtPlaybackControl::onLogout()
{
    // A fetch that the logout cuts short could leave the bar disabled.
    setEnabled(true);
    clearTimeRegions();
    m_utcOffset = localUtcOffset();
    resetTimeToToday();
}

void WgtPlaybackControl::resetTimeToToday()
{
    // Noon keeps the date the same even if clockTime() applies an offset that differs by some
    // hours.
    const QDateTime noon(today(m_utcOffset), QTime(12, 0), Qt::OffsetFromUTC, m_utcOffset);
    showTimeAndDay(noon.toMSecsSinceEpoch());
}

void WgtPlaybackControl::resetCalendarDate()
{
    // An alarm's recording can be older than the days that are offered, and a calendar selects no date outside them.
    const QDate date = epoch.addDays(m_dayIndex);
    QCalendarDateWidget *calendar = m_pCalendarPopup->content();
    // Only ever widens the range, and has to come before the selection. A date within the range
    // leaves it as it is.
    calendar->setDateRange(std::min(date, calendar->minimumDate()), std::max(date, calendar->maximumDate()));
    calendar->setSelectedDate(date);
    calendar->showSelectedDate();
}

void WgtPlaybackControl::clearTimeRegions()
{
    m_vctTimeSection.clear();
    m_vctEventSection.clear();
    update();
}

bool WgtPlaybackControl::isTimeSpanPopupVisible() const
{
    return m_pZoomPopup && m_pZoomPopup->isVisible();
}

bool WgtPlaybackControl::isCalendarPopupVisible() const
{
    return m_pCalendarPopup->isVisible();
}
