#pragma once

#include <QPointer>
#include <QTimer>

class JxToastDlg;

// Tells the operator when pushed alarms cannot arrive, and when they do again.
class AlarmLinkNotice : public QObject
{
    Q_OBJECT

public:
    explicit AlarmLinkNotice(QWidget *mainWindow);

    void reportLost();
    void reportRestored();
    void forget(); // at the end of the session

signals:
    void signalRestored();

private:
    void show();
    void place();
    bool eventFilter(QObject *watched, QEvent *event) override;

    QWidget *const m_mainWindow;
    QPointer<JxToastDlg> m_notice;
    QTimer m_delay; // a relay program that is replaced is back before it ends
    bool m_isLost = false;
};
