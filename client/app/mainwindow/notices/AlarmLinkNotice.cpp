/*
 * Holds back the warning about a lost alarm link for five seconds, so that a short loss raises
 * none. A loss starts the timer, whose timeout opens the toast; a recovery or the end of the
 * session stops the timer and deletes the toast. An event filter on the main window keeps the
 * toast centred as that window moves or changes size.
 */
#include "app/mainwindow/notices/AlarmLinkNotice.h"

#include "widgets/notices/CommonUi.h"
#include "widgets/notices/JxToastDlg.h"

#include <QEvent>

namespace {

constexpr int belowTitleBar = 86;

} // namespace

AlarmLinkNotice::AlarmLinkNotice(QWidget *mainWindow) : QObject(mainWindow), m_mainWindow(mainWindow)
{
    mainWindow->installEventFilter(this);
    m_delay.setSingleShot(true);
    m_delay.setInterval(5000);
    connect(&m_delay, &QTimer::timeout, this, &AlarmLinkNotice::show);
}

void AlarmLinkNotice::reportLost()
{
    // Repeated reports of one loss must not restart the delay, or the warning could be put off
    // again and again.
    if (!std::exchange(m_isLost, true))
        m_delay.start();
}

void AlarmLinkNotice::reportRestored()
{
    if (!m_isLost)
        return;
    forget();
    ShowToast(ToastInfo, tr("Alarms are received again. Some may have been missed."), m_mainWindow, 5);
    emit signalRestored();
}

void AlarmLinkNotice::forget()
{
    m_isLost = false;
    m_delay.stop();
    // The QPointer becomes null here, so place() does nothing until the next warning.
    delete m_notice;
}

void AlarmLinkNotice::show()
{
    m_notice = new JxToastDlg(m_mainWindow);
    m_notice->setInfo(ToastWarning, tr("No alarms can be received at the moment. The connection is being restored."),
                      JxToastDlg::untilClosed);
    place();
}

void AlarmLinkNotice::place()
{
    if (m_notice)
        m_notice->move(m_mainWindow->mapToGlobal({(m_mainWindow->width() - m_notice->width()) / 2, belowTitleBar}));
}

bool AlarmLinkNotice::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Move || event->type() == QEvent::Resize)
        place();
    return false;
}
