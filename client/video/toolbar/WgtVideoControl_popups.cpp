/*
 * Opens the toolbar's pop-ups, places them and applies what the operator chooses in them. The
 * opening slots end in showAt(), directly or through showAbove() and showList(), which notes the
 * pop-up and its button in m_popup and m_popupButton. eventFilter() relies on that pair to reset
 * the button when the pop-up hides and to hand a press outside it to whatever lies under the
 * mouse. Settings are read through a new CurrentWindow at each use, because the operator may have
 * chosen another video window since the pop-up was made.
 */
#include "WgtVideoControl.h"

#include "core/queue/UsageRecording.h"
#include "globals/GlobalObj.h"
#include "globals/UsageEvents.h"
#include "video/VideoManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/layouts/WgtSplitCustomScreenMode.h"
#include "video/toolbar/CurrentWindow.h"
#include "video/toolbar/VideoControlForm.h"
#include "video/toolbar/WgtVideoControlSub.h"
#include "video/toolbar/popups/WgtFocusZoom.h"
#include "video/toolbar/popups/WgtPtz.h"
#include "video/toolbar/popups/WgtSelectTimeLine.h"
#include "video/toolbar/popups/WgtSelectVideoQuality.h"
#include "video/toolbar/popups/WgtSelectVideoSpeed.h"
#include "video/wall/WgtVideoItem.h"

#include <Fennick/WgtVolumeCtrl.h>

#include <QAbstractItemView>
#include <QApplication>
#include <QCoreApplication>
#include <QMouseEvent>
#include <QTimer>

namespace {

WgtVideoItem *videoWindowAt(const QWidget *window, QPoint position)
{
    QWidget *widget = window->childAt(window->mapFromGlobal(position));
    // childAt() finds the innermost widget, so the search climbs to the video window around it. It
    // ends with null if there is none, and the cast below keeps that null.
    while (widget && !qobject_cast<WgtVideoItem *>(widget))
        widget = widget->parentWidget();
    return static_cast<WgtVideoItem *>(widget);
}

// The viewport of a tree or list.
QWidget *rowsAt(const QWidget *window, QPoint position)
{
    QWidget *const widget = window->childAt(window->mapFromGlobal(position));
    // An item view gets its mouse events through its viewport, a direct child, hence the test on
    // the parent.
    return widget && qobject_cast<QAbstractItemView *>(widget->parentWidget()) ? widget : nullptr;
}

} // namespace

void WgtVideoControl::showAt(QPoint position, QWidget *popup, QWidget *button)
{
    // Both are set before show(), so that the event filter knows the pair from the first event on.
    // Installing the filter again at each opening is harmless: Qt keeps a single entry for it.
    m_popup = popup;
    m_popupButton = button;
    popup->installEventFilter(this);
    popup->move(position);
    popup->show();
}

void WgtVideoControl::showAbove(QWidget *popup, QWidget *button, int gap)
{
    // Centred over the button: 40 wide under a pop-up of 100 gives x = -30. The pop-up needs its
    // final size before this call, or it ends up off centre or at the wrong height.
    showAt(button->mapToGlobal({(button->width() - popup->width()) / 2, -popup->height() - gap}), popup, button);
}

// An open pop-up gets all mouse events. Its button would not learn that the mouse has left it, and a click on another
// one, on a video window or in the tree would do nothing but close the pop-up.
bool WgtVideoControl::eventFilter(QObject *object, QEvent *event)
{
    if (object == m_popup && event->type() == QEvent::Hide) {
        QEvent leave(QEvent::Leave);
        // Sent rather than posted, so the event may live on the stack and the button has lost its
        // hover state before it is repainted.
        QCoreApplication::sendEvent(m_popupButton, &leave);
        m_popupButton->update();
    } else if (event->type() == QEvent::MouseButtonPress && (object == m_popup || object == m_pWgtControlSub)) {
        const auto *press = static_cast<QMouseEvent *>(event);
        if (press->button() == Qt::LeftButton)
            passPressOn(static_cast<QWidget *>(object), press->globalPos());
    } else if (event->type() == QEvent::MouseButtonDblClick && (object == ui->pBtn_Talk || object == ui->pBtn_Record)) {
        return true; // the second click would undo the first one
    }
    return QWidget::eventFilter(object, event);
}

void WgtVideoControl::passPressOn(QWidget *popup, QPoint position)
{
    const auto isOver = [&](const QWidget *widget) {
        return widget->isVisible() && widget->rect().contains(widget->mapFromGlobal(position));
    };
    // A press inside the pop-up is its own business and needs no help.
    if (isOver(popup))
        return;
    const QWidget *const bar = isOver(m_pWgtControlSub) ? m_pWgtControlSub : static_cast<QWidget *>(this);
    const QWidget *const top = QApplication::topLevelAt(position);
    const bool isCovered = top != window() && top != m_pWgtControlSub->window(); // by an alarm
    // The targets are looked up before the overflow bar is hidden below, since hiding it moves
    // buttons away from the mouse position.
    auto *const button =
        isCovered ? nullptr : qobject_cast<QAbstractButton *>(bar->childAt(bar->mapFromGlobal(position)));
    WgtVideoItem *const video = isCovered ? nullptr : videoWindowAt(window(), position);
    QWidget *const rows = isCovered ? nullptr : rowsAt(window(), position);
    // On some platforms Qt repeats a press that has closed the last pop-up, wherever it was.
    popup->setAttribute(Qt::WA_NoMouseReplay, button || video || rows);
    if (bar == this)
        m_pWgtControlSub->hide(); // its controls return to this bar, which then moves others for a moment
    // A click on the opener would open again what the press has just closed.
    const QWidget *const opener = popup == m_pWgtControlSub ? ui->moreBtn : m_popupButton;
    // Runs from the event loop, once the current press has been dealt with. With the button as
    // context, the call is dropped if the button is deleted before then.
    if (button && button != opener) // that one only closes its pop-up
        QTimer::singleShot(0, button, &QAbstractButton::click);
    if (video)
        QTimer::singleShot(0, video, &WgtVideoItem::choose);
    // postEvent() takes ownership of the event, so it has to come from the heap.
    if (rows) // a branch opens at the press; the release arrives by itself
        QCoreApplication::postEvent(rows, new QMouseEvent(QEvent::MouseButtonPress, rows->mapFromGlobal(position),
                                                          position, Qt::LeftButton, Qt::LeftButton, {}));
}

// Lists stand on the toolbar's top edge, or above their button while that is in the overflow bar.
void WgtVideoControl::showList(QWidget *popup, QWidget *button, int height, int gap)
{
    popup->setFixedHeight(height);
    // If the button starts 8 pixels below the toolbar's top edge, a gap of 5 grows to 13 and the
    // list ends 5 above that edge. In the overflow bar, which stands higher, y is negative and
    // counts as 0.
    showAbove(popup, button, gap + std::max(0, mapFromGlobal(button->mapToGlobal({0, 0})).y()));
}

void WgtVideoControl::onShowVolume()
{
    const CurrentWindow current;
    if (!current.adapter)
        return;
    delete m_pPopupVolume;
    m_pPopupVolume = new WgtPopup<Fennick::WgtVolumeCtrl>(this);
    Fennick::WgtVolumeCtrl *slider = m_pPopupVolume->content();
    connect(slider, &Fennick::WgtVolumeCtrl::signalVolumeChange, this, &WgtVideoControl::slotVolumeChange);
    connect(slider, &Fennick::WgtVolumeCtrl::signalMute, this, &WgtVideoControl::slotVolumeMute);
    slider->setVolEnable(current.adapter->isMute(current.mode), current.adapter->getVolume(current.mode));
    // showAbove() calculates with the size, so it has to fit the new slider first.
    m_pPopupVolume->adjustSize();
    showAbove(m_pPopupVolume, ui->pBtn_Volume, 10);
}

void WgtVideoControl::slotVolumeChange(int nVol)
{
    const CurrentWindow current;
    RecordEventAspect::Before(current.isLive() ? g_usageEvents.pc_live_volume : g_usageEvents.pc_replay_volume);
    // Values outside 0 to 100 are dropped here, although the use has already been recorded.
    if (nVol >= 0 && nVol <= 100)
        VideoManager::Instance()->setVolume(nVol, current.mode, current.index);
}

void WgtVideoControl::slotVolumeMute(bool bMute, int nVol)
{
    const CurrentWindow current;
    RecordEventAspect::Before(current.isLive() ? g_usageEvents.pc_live_mute : g_usageEvents.pc_replay_mute);
    VideoManager::Instance()->setMute(bMute, current.mode, current.index);
    if (bMute)
        return;
    if (nVol > 0)
        VideoManager::Instance()->setVolume(nVol, current.mode, current.index);
    else if (m_pPopupVolume && current.adapter) // the slider was at 0: show the volume that setMute has restored
        m_pPopupVolume->content()->setVolEnable(current.adapter->isMute(current.mode),
                                                current.adapter->getVolume(current.mode));
}

void WgtVideoControl::onShowWgtSelectVideoQuality()
{
    RecordEventAspect::Before(g_usageEvents.pc_live_clarity);
    if (!m_pPopupQuality) {
        m_pPopupQuality = new WgtPopup<WgtSelectVideoQuality>(this);
        connect(m_pPopupQuality->content(), &WgtSelectVideoQuality::signalSwitchVideoQuality, this,
                [this](VIDEO_QUALITY quality) {
                    m_pPopupQuality->hide();
                    ui->pBtn_Quality->setText(GlobalObj::Instance()->GetVideoQualityName(quality));
                    // The window is looked up again, as this runs long after the connection was
                    // made. Without an adapter only the button's text changes.
                    if (const auto adapter = CurrentWindow(VIDEO_MODE_LIVE).adapter)
                        adapter->setVideoQuality(quality);
                });
    }
    m_pPopupQuality->content()->updateSupportQuality();
    const CurrentWindow live(VIDEO_MODE_LIVE);
    if (!live.adapter)
        return;
    m_pPopupQuality->content()->setVideoQuality(live.state.quality);
    // Counts at least one row, so that a window with no reported qualities doesn't get a list of
    // height 0.
    const int count = std::max(1, VideoManager::getSupportVideoQualities(live.index).size());
    showList(m_pPopupQuality, ui->pBtn_Quality, count * choiceHeight);
}

void WgtVideoControl::onShowWgtSelectVideoSpeed()
{
    RecordEventAspect::Before(g_usageEvents.pc_replay_speed_selection);
    if (!m_pPopupSpeed) {
        m_pPopupSpeed = new WgtPopup<WgtSelectVideoSpeed>(this);
        connect(m_pPopupSpeed->content(), &WgtSelectVideoSpeed::signalSwitchVideoSpeed, this,
                [this](VIDEO_SPEED speed) {
                    m_pPopupSpeed->hide();
                    onUpdatePlaybackSpeed(speed);
                    if (const auto adapter = CurrentWindow(VIDEO_MODE_PLAYBACK).adapter)
                        adapter->setPlaybackSpeed(speed);
                });
    }
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    if (!playback.adapter)
        return;
    // The list is kept between openings, so selection and 4x support have to be set for the
    // current window each time. 4x is withheld from the DEVICE_FACTORY_GB family.
    m_pPopupSpeed->content()->setVideoSpeed(playback.state.speed);
    m_pPopupSpeed->content()->setSupport4x(playback.family != DEVICE_FACTORY_GB);
    showList(m_pPopupSpeed, ui->pBtn_Speed, int(g_videoSpeedFactors.size()) * choiceHeight);
}

void WgtVideoControl::onShowWgtSelectTimeLine()
{
    m_pPopupTimeLine->content()->setTimeLineType(m_timelineType);
    showList(m_pPopupTimeLine, ui->pBtn_SwitchTimeLine, 2 * choiceHeight);
}

void WgtVideoControl::onTimeLineTypeChanged(VIEW_TIMELINE_TYPE_E enumTimeLineType)
{
    m_pPopupTimeLine->hide();
    const CurrentWindow playback(VIDEO_MODE_PLAYBACK);
    if (playback.deviceId.isEmpty())
        return;
    const bool isCard = enumTimeLineType == VIEW_TIMELINE_SD_CARD;
    showTimelineType(enumTimeLineType);
    emit signalResetCalanderTime();
    storeTimelineType(playback.deviceId, enumTimeLineType);
    playback.adapter->switchTimelineType(enumTimeLineType);
    // Changing to the SD card switches the download button off at once; changing back leaves it as
    // it is.
    if (isCard)
        ui->pBtn_Download->setEnabled(false);
    UsageEventAspect::After(isCard ? g_usageEvents.pc_replay_sd_card : g_usageEvents.pc_replay_cloud, 0,
                            playback.deviceId);
}

void WgtVideoControl::onShowWgtPtz()
{
    RecordEventAspect::Before(g_usageEvents.pc_live_ptz);
    if (!m_pWgtPtz) {
        m_pWgtPtz = new WgtPtz(this);
        connect(m_pWgtPtz, &WgtPtz::signalChangePtz, VideoManager::Instance(), &VideoManager::onChangePtz);
    }
    // The panel's own flag makes the button a toggle. showAbove() doesn't set it, so WgtPtz has to
    // keep it up to date.
    if (m_pWgtPtz->getShowFlag())
        m_pWgtPtz->setShowFlag(false);
    else
        showAbove(m_pWgtPtz, ui->pBtn_Ptz, 10);
}

void WgtVideoControl::onFocusZoom()
{
    // Copied, because the CurrentWindow is a temporary that is gone after this line.
    const QvDeviceAbilities abilities = CurrentWindow(VIDEO_MODE_LIVE).device->GetDeviceInfo().abilities;
    auto *panel = new WgtFocusZoom(this);
    panel->setAbility(WgtFocusZoom::Zoom, abilities.supportZoom);
    panel->setAbility(WgtFocusZoom::Focus, abilities.supportFocus);
    showAbove(panel, ui->m_btnFocusZoom, 21);
}

void WgtVideoControl::onShowWgtSplit()
{
    m_pWgtSplitMode->refreshSplitModes();
    const QPoint corner = mapToGlobal(rect().topRight());
    // Lines the panel up with the toolbar's right end instead of centring it on the button. With a
    // toolbar 1000 wide and a panel of 300 by 200, it starts at 999 - 302 = 697 and 200 above the
    // top edge.
    showAt(corner - QPoint(m_pWgtSplitMode->width() + 2, m_pWgtSplitMode->height()), m_pWgtSplitMode, ui->pBtn_Split);
}
