#pragma once

#include <QGuiApplication>
#include <QScreen>

#include <algorithm>

// Where alarms pop up: in the lower right corner of the screen, AI alarms above device alarms, so that neither covers
// the other.
namespace alarmCorner {

constexpr QSize deviceAlarmSize(448, 280);
constexpr QSize aiAlarmSize(584, 411);

inline QRect screen()
{
    return QGuiApplication::primaryScreen()->availableGeometry();
}

inline QPoint deviceAlarmPosition()
{
    return screen().bottomRight() - QRect({}, deviceAlarmSize).bottomRight();
}

inline QPoint aiAlarmPosition()
{
    constexpr int margin = 8; // as wide as the shadow of the other pop-up
    const QPoint position = screen().bottomRight() - QRect({}, aiAlarmSize).bottomRight();
    return {position.x() - margin, std::max(position.y() - deviceAlarmSize.height(), screen().top())};
}

} // namespace alarmCorner
