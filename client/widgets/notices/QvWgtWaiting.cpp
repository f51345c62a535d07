/*
 * Shows a waiting panel without blocking the caller: startWaiting() returns at once, and the page
 * learns of a time-out through signalTimeout. Both stopWaiting() and the time-out stop the panel
 * before closing the window.
 */
#include "widgets/notices/QvWgtWaiting.h"

#include <QPointer>

QvWgtWaiting::QvWgtWaiting(QString text, int timeoutMs, QWidget *anchor) : m_panel(this, text, timeoutMs)
{
    setObjectName("QvWgtWaiting");
    connect(&m_panel, &WaitingPanel::timedOut, this, &QvWgtWaiting::slotTimeout);
    _MoveToCenter(anchor);
}

void QvWgtWaiting::startWaiting(QWidget *anchor)
{
    _MoveToCenter(anchor);
    m_panel.start();
    show();
}

void QvWgtWaiting::stopWaiting()
{
    m_panel.stop();
    close();
}

void QvWgtWaiting::setText(const QString &text)
{
    m_panel.setText(text);
}

void QvWgtWaiting::setText(const QString &text, int timeoutMs)
{
    m_panel.setText(text);
    m_panel.setTimeout(timeoutMs);
}

void QvWgtWaiting::_MoveToCenter(QWidget *pWidget)
{
    m_panel.centreOn(pWidget);
}

void QvWgtWaiting::slotTimeout()
{
    m_panel.stop();
    // A receiver may delete this widget, which must then not be touched again.
    const QPointer<QWidget> alive(this);
    emit signalTimeout();
    if (alive)
        close();
}
