// The window's own events, and the places of the windows that float above it.

#include "app/mainwindow/Orvane.h"

#include "app/SharedActions.h"
#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/notices/WgtFeedBackNavigation.h"
#include "app/mainwindow/notices/WgtScreenshotEntranceTip.h"
#include "app/titlebar/CTitleWidget.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "pages/alarms/pushed/AlarmVideo.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "pages/faces/FaceManagerCenter.h"
#include "pages/preferences/update/WgtUpdateManagerLowerRight.h"
#include "pages/recordings/WgtRecordDown.h"
#include "pages/web/WebViweContainer.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/video/FullScreenWindow.h"

#include <QApplication>
#include <QCloseEvent>
#include <QScreen>
#include <QTimer>
#include <QWindow>

namespace {

constexpr QSize smallestSize(1120, 700);

} // namespace

// A window that is larger than the free part of its screen would have the video toolbar below the edge. A tenth is left
// for panels, of which Qt does not know when there are several screens. Besides, GNOME maximises only windows that
// could be smaller than that part.
void Orvane::fitToScreen()
{
    const QSize room = screen()->availableSize() * 0.9;
    setMinimumSize(smallestSize.boundedTo(room));
    connect(screen(), &QScreen::availableGeometryChanged, this, &Orvane::fitToScreen, Qt::UniqueConnection);
    emit QvCore::Instance()->signalmove_event();
}

void Orvane::_ResizeAndShowWidget(QWidget *widget, bool show)
{
    if (QvDataCore::Instance()->IsUserLogin()) {
        widget->move(mapToGlobal({0, 0}));
        widget->setFixedSize(sizeToCover(this));
    } else {
        MoveToDesktopCenter(widget);
    }
    widget->setVisible(show);
}

void Orvane::fitBigScreen()
{
    WebViweContainer *view = m_pClientWidget->GetWebViewBigScreen();
    view->setAutoResize(false);
    view->resizeWebView(m_pClientWidget->width(), m_pClientWidget->height());
}

void Orvane::placeFeedbackNavigation()
{
    if (!m_pFeedBackNavigation)
        return;
    m_pFeedBackNavigation->move(mapToGlobal(rect().topRight()) + QPoint(-m_pFeedBackNavigation->width() - 36, 20));
    bool isClosed = false;
    const bool isEnabled = m_pFeedBackNavigation->getShowState(isClosed);
    // Some desktops minimise it with the main window, and would show it again in that state.
    m_pFeedBackNavigation->setWindowState(Qt::WindowNoState);
    const bool isFree = currentPage() == ClientWidget::VideoPage; // other pages have buttons there
    m_pFeedBackNavigation->setVisible(isVisible() && !isMinimized() && m_bLoggedIn && !m_bHideFeedbackNavigation &&
                                      isEnabled && !isClosed && isFree &&
                                      QApplication::applicationState() == Qt::ApplicationActive);
}

void Orvane::placeUpdateNotice()
{
    if (m_pUpdateNotice)
        m_pUpdateNotice->move(mapToGlobal(rect().bottomRight()) -
                              QPoint(m_pUpdateNotice->width() + 5, m_pUpdateNotice->height()));
}

void Orvane::placeScreenshotTip()
{
    if (!m_pScreenshotTip || !m_pScreenshotTip->isVisible())
        return;
    if (!m_bLoggedIn || m_pScreenshotTip->getShowFlag())
        m_pScreenshotTip->hide();
    else
        m_pScreenshotTip->move(rect().right() - m_pScreenshotTip->width() - 150, 100);
}

void Orvane::onShowApplication()
{
    if (isMinimized())
        showMaximized();
}

void Orvane::onShowFullScreen()
{
    m_pClientWidget->ToggleFullScreen(false);
}

void Orvane::onSessionLockChanged(bool isLocked)
{
    emit signalOptPollTask(isLocked || isMinimized() || isHidden());
    if (isLocked) {
        VideoManager::Instance()->switchTalk(false); // whoever locks the computer walks away from the microphone
        emit signalSetVideoItemHideFlag(true);
    } else if (!isMinimized()) {
        emit signalSetVideoItemHideFlag(false);
        emit signalUpdateVideoItemPos();
    }
}

bool Orvane::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == this && event->type() == QEvent::WindowActivate) {
        if (isActiveWindow() && QApplication::applicationState() == Qt::ApplicationActive) {
            m_bHideFeedbackNavigation = false;
            placeFeedbackNavigation();
            placeUpdateNotice();
        } else if (m_pFeedBackNavigation) {
            m_pFeedBackNavigation->hide();
        }
    }
    return WinAeroShadowWindow::eventFilter(watched, event);
}

void Orvane::showEvent(QShowEvent *event)
{
    connect(windowHandle(), &QWindow::screenChanged, this, &Orvane::fitToScreen, Qt::UniqueConnection);
    if (!isMinimized()) {
        resumeAfterHiding();
    } else {
        m_hasToResume = true;
        emit signalSetVideoItemHideFlag(true);
    }
    WinAeroShadowWindow::showEvent(event);
}

// Some window managers, such as that of Xfce, show a window before it stops being minimised. With others, such as
// openbox, it is hidden once more after that, and the old state doesn't tell.
void Orvane::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::WindowStateChange && m_hasToResume && isVisible() && !isMinimized())
        resumeAfterHiding();
    WinAeroShadowWindow::changeEvent(event);
}

void Orvane::resumeAfterHiding()
{
    m_hasToResume = false;
    emit signalSetVideoItemHideFlag(false);
    emit QvCore::Instance()->signalmove_event();
    m_bHideFeedbackNavigation = false;
    placeFeedbackNavigation();
    placeUpdateNotice();
    emit signalOptPollTask(false);
}

void Orvane::hideEvent(QHideEvent *event)
{
    m_hasToResume = true;
    if (m_pFeedBackNavigation)
        m_pFeedBackNavigation->hide();
    emit signalOptPollTask(true);
    emit signalSetVideoItemHideFlag(true);
    WinAeroShadowWindow::hideEvent(event);
}

void Orvane::moveEvent(QMoveEvent *event)
{
    emit QvCore::Instance()->signalmove_event();
    m_pTitleWidget->Move();
    placeFeedbackNavigation();
    placeUpdateNotice();
    WinAeroShadowWindow::moveEvent(event);
}

void Orvane::resizeEvent(QResizeEvent *event)
{
    emit QvCore::Instance()->signalmove_event();
    stopWebPlay();
    closeFrames();
    if (m_pWebPopup->isVisible())
        MoveToCenterOf(m_pWebPopup, this);
    if (!m_strBigScreenUrl.isEmpty())
        fitBigScreen();
    placeFeedbackNavigation();
    placeUpdateNotice();
    placeScreenshotTip();
    WinAeroShadowWindow::resizeEvent(event);
}

int Orvane::waitingAlarmCount() const
{
    return FireAlarmInfos::Instance()->unseenCount() + m_pSuspectAlertDlg->alertCount() +
           isRecordingAwaited(m_pSuspectAlertDlg.get());
}

// Whether the end of the client would take something from the operator.
bool Orvane::isBusy() const
{
    return waitingAlarmCount() > 0 || VideoManager::Instance()->isRecording() || ProxyCheckDownloadStatus::isSaving() ||
           m_pClientWidget->GetRecordDown()->isDownloading() || FaceManagerCenter::Instance()->m_photoUploads > 0;
}

// The title bar's button always asks. The desktop closes the window without a question unless the client is busy, since
// Alt+F4 may have been meant for an alarm's pop-up, which doesn't get the keys. At the end of the desktop's session, Qt
// closes the window in the same way. Nothing holds that up.
void Orvane::closeEvent(QCloseEvent *event)
{
    if (event->spontaneous() && !qApp->isSavingSession() && isBusy()) {
        event->ignore();
        // After this event, within which Qt could not close the window when the session ends during the question.
        QTimer::singleShot(0, m_pTitleWidget, [this] {
            if (QApplication::activeModalWidget())
                return;
            bringToFront(this); // GNOME shows no dialog of a minimised window
            m_pTitleWidget->OnClose();
        });
        return;
    }
    hide();
    endProcess();
}
