#pragma once

#include "widgets/notices/WaitingPanel.h"

#include <QWidget>

// A waiting panel that is not modal. It has no Qt parent: the page that shows it owns it.
class QvWgtWaiting : public QWidget
{
    Q_OBJECT

public:
    QvWgtWaiting(QString text, int timeoutMs, QWidget *anchor);

    void startWaiting(QWidget *anchor = nullptr);
    void stopWaiting();
    void setText(const QString &text);
    void setText(const QString &text, int timeoutMs);

public slots:
    void _MoveToCenter(QWidget *pWidget);
    void slotTimeout();

signals:
    void signalTimeout();

private:
    WaitingPanel m_panel;
};
