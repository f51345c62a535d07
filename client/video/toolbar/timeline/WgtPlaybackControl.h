#pragma once

#include "globals/VideoTypes.h"
#include "video/toolbar/timeline/TimeScale.h"
#include "widgets/frames/WgtPopup.h"

#include <QDateTime>
#include <QElapsedTimer>
#include <QPixmap>
#include <QVariant>
#include <QWidget>

#include <memory>

class QCalendarDateWidget;
class QPushButton;
class WgtTimelineTip;

namespace Fennick {
class WgtZoomCtrl;
}

// The bar over the playback window: a time scale that keeps the play position under its centre cursor and shows the
// recordings and events of one day. Dragging it seeks. Times are in milliseconds since the epoch; days are the
// device's.
class WgtPlaybackControl : public QWidget
{
    Q_OBJECT

public:
    explicit WgtPlaybackControl(QWidget *parent = nullptr);

    void resetTimeToToday();
    void resetCalendarDate(); // selects the shown day
    void clearTimeRegions();
    bool isTimeSpanPopupVisible() const;
    bool isCalendarPopupVisible() const;

public slots:
    void onChangeTimeSpan(int aTimeSpan); // 0 to 4, see g_timeSpanMinutes
    void onBackwardTime();
    void onForwardTime();
    void onPickDate();
    void onSetDateTime(QDateTime qDateTime);
    void onUpdateTimeline(qlonglong qTime);
    void onUpdateTimelineData(qlonglong qTime); // unlike onUpdateTimeline, it may change the day
    void onUpdatePlaybackStatus(PLAY_STATUS_E aPlayStatus, QVariant aVar);
    void onUtcOffsetChange(int utcOffset);
    void onGetTimeSectionFinish(std::vector<SPECIFIC_REGION> vctTimeSection,
                                std::vector<SPECIFIC_REGION> vctEventSection);
    void onLogout();
    void onGetJxEventListAllFinish(std::vector<SPECIFIC_REGION> aRegionEvent);
    void onRetryPlayback();

protected:
    // WgtPlaybackControl_scale.cpp
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void hideEvent(QHideEvent *) override { endDrag(); }

private:
    void initButtons();
    void initPopups();
    void initConnections();
    void showTimeSpanPopup();
    void showTimeAndDay(qint64 time);
    void showDay(qint64 dayIndex);
    void stepBy(qint64 duration);
    qint64 latestTime() const;
    void seekToCurrentTime();
    QDateTime clockTime(qint64 time) const; // on the device's clock
    qint64 withinDay(qint64 time) const;
    qint64 dayOf(qint64 time) const;

    TimeScale scale() const;
    void paintRegions(QPainter &painter) const;
    void paintScale(QPainter &painter) const;
    int eventTypeAtCurrentTime() const;
    void dragTo(int x);
    void hoverAt(int x);
    void endDrag();
    void showTipAbove(int x);

    QPushButton *pBtn_Backward, *pBtn_TimeSpan, *pBtn_Forward, *pBtn_DatePicker;

    int m_timeSpanIndex = 0;
    qint64 m_curTime = 0;   // under the centre cursor
    qint64 m_pressTime = 0; // m_curTime when the drag began
    qint64 m_dayIndex = 0;  // the shown day, counted from the epoch
    int m_utcOffset = 0;    // seconds, at present
    QPoint m_pressPos;
    QPixmap m_pixCenterLine{":/Orvane/Assets/Image/center_line.png"};
    bool m_bDragging = false;
    std::vector<SPECIFIC_REGION> m_vctTimeSection; // in order
    QElapsedTimer m_sectionsAge;
    std::vector<SPECIFIC_REGION> m_vctEventSection;
    WgtPopup<QCalendarDateWidget> *m_pCalendarPopup = nullptr;
    std::shared_ptr<WgtTimelineTip> m_pTimelineTip;
    bool m_bEventColorByType = false;
    WgtPopup<Fennick::WgtZoomCtrl> *m_pZoomPopup = nullptr;
};
