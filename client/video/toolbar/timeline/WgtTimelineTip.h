#pragma once

#include <QDateTime>
#include <QMap>
#include <QPixmap>
#include <QWidget>

class QLabel;

// The bubble above the playback timeline: a time, and the icon of the event at that time.
class WgtTimelineTip : public QWidget
{
    Q_OBJECT

public:
    explicit WgtTimelineTip(QWidget *parent = nullptr);

    void setEventType(int type); // 0 and unknown types hide the icon
    void setTime(const QDateTime &time);

private:
    QLabel *m_type;
    QLabel *m_time;
    QMap<int, QPixmap> m_icons;
};
