#pragma once

#include <QDateTime>
#include <QElapsedTimer>
#include <QWidget>

// The thin progress bar under a clip. It shows the time under the mouse, and a press asks to play from there.
class QVideoTimeBar : public QWidget
{
    Q_OBJECT

public:
    explicit QVideoTimeBar(QWidget *parent = nullptr);

    void setTimeRange(QDateTime start, QDateTime end);
    void setCurrentTime(QDateTime time);

signals:
    void signalCurrentPlaryTimeChange(QDateTime dtTime);

protected:
    void paintEvent(QPaintEvent *event) override;
    void enterEvent(QEvent *) override { setHovered(true); }
    void leaveEvent(QEvent *) override { setHovered(false); }
    void mouseMoveEvent(QMouseEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;

private:
    void setHovered(bool isHovered);
    QDateTime timeAt(int x) const;

    QDateTime m_start;
    QDateTime m_end;
    QDateTime m_position;
    bool m_isHovered = false;
    QElapsedTimer m_sinceToolTip;
};
