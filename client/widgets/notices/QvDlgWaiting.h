#pragma once

#include "widgets/notices/WaitingPanel.h"

#include <QDialog>

// A waiting panel: startWaiting() returns after stopWaiting() or the time-out. It is modal unless it lies inside a
// page. Pages use ShowDlgWaiting().
class QvDlgWaiting : public QDialog
{
    Q_OBJECT

public:
    QvDlgWaiting(QString text, int timeoutMs, QWidget *anchor);

    void startWaiting(QWidget *anchor = nullptr);
    void stopWaiting();
    void setText(const QString &text);
    void setText(const QString &text, int timeoutMs);

public slots:
    void _MoveToCenter(QWidget *pWidget);
    void slotTimeout();

signals:
    void signalTimeout();

protected:
    void hideEvent(QHideEvent *event) override;

private:
    WaitingPanel m_panel;
};
