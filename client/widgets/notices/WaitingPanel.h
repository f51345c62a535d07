#pragma once

#include <QMovie>
#include <QTimer>
#include <QWidget>

class QLabel;

// What QvDlgWaiting and QvWgtWaiting share: turns a window into a translucent panel with a spinner, a line of text
// and a time-out, and keeps Escape, Return and Enter from dismissing it. It closes when the user signs out.
class WaitingPanel : public QObject
{
    Q_OBJECT

public:
    WaitingPanel(QWidget *window, const QString &text, int timeoutMs);

    void start();
    void stop();
    void setText(const QString &text);
    void setTimeout(int timeoutMs);
    void centreOn(const QWidget *anchor);

signals:
    void timedOut();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget *const m_window;
    QLabel *const m_action;
    QTimer m_timer;
    QMovie m_spinner;
};
