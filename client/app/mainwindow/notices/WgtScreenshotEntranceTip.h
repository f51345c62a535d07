#pragma once

#include <QTimer>
#include <QWidget>

class QCheckBox;
class QLabel;

// Says for ten seconds where the folders of screenshots and recordings are set, at each sign-in until the user
// declines.
class WgtScreenshotEntranceTip : public QWidget
{
    Q_OBJECT

public:
    explicit WgtScreenshotEntranceTip(QWidget *parent = nullptr);

    // Reads the state of the user who has signed in.
    void loadUserState();

    // True when the user does not want to see the tip again.
    bool getShowFlag() const { return m_isDeclined; }

    void startCountdown() { m_timer.start(); }

private:
    void setSecondsLeft(int seconds);
    void countDown();
    void finish();
    void dismiss();

    QCheckBox *const m_noShowAnymore;
    QLabel *const m_showTime;
    QTimer m_timer;
    int m_secondsLeft = 0;
    QString m_userId;
    bool m_isDeclined = false;
};
