/*
 * Runs a waiting panel as a dialog. startWaiting() blocks in exec() while the panel's timer runs;
 * stopWaiting(), the time-out or a hidden page ends it.
 */
#include "widgets/notices/QvDlgWaiting.h"

#include <QHideEvent>
#include <QPointer>

QvDlgWaiting::QvDlgWaiting(QString text, int timeoutMs, QWidget *anchor) : m_panel(this, text, timeoutMs)
{
    setObjectName("QvDlgWaiting");
    connect(&m_panel, &WaitingPanel::timedOut, this, &QvDlgWaiting::slotTimeout);
    _MoveToCenter(anchor);
}

void QvDlgWaiting::startWaiting(QWidget *anchor)
{
    _MoveToCenter(anchor);
    // Must come before exec(), which returns only when the waiting is over.
    m_panel.start();
    exec();
}

void QvDlgWaiting::stopWaiting()
{
    m_panel.stop();
    close();
}

void QvDlgWaiting::setText(const QString &text)
{
    m_panel.setText(text);
}

void QvDlgWaiting::setText(const QString &text, int timeoutMs)
{
    m_panel.setText(text);
    m_panel.setTimeout(timeoutMs);
}

void QvDlgWaiting::_MoveToCenter(QWidget *pWidget)
{
    m_panel.centreOn(pWidget);
}

void QvDlgWaiting::slotTimeout()
{
    m_panel.stop();
    // A receiver of signalTimeout may delete the dialog.
    const QPointer<QWidget> alive(this);
    emit signalTimeout();
    if (alive)
        accept();
}

// Inside a page it ends when that is closed, but not when the window is minimised.
void QvDlgWaiting::hideEvent(QHideEvent *event)
{
    // Queued, so that the closing starts only after this hide event is handled.
    if (!event->spontaneous())
        QMetaObject::invokeMethod(this, &QvDlgWaiting::stopWaiting, Qt::QueuedConnection);
}
