#pragma once

#include <QPoint>
#include <QSize>

// Where alarms pop up: in the lower right corner of the main window's screen, AI alarms above device alarms, so that
// neither covers the other. QvCore::signalmove_event tells that this may have changed.
namespace alarmCorner {

constexpr QSize deviceAlarmSize(448, 280);
constexpr QSize aiAlarmSize(584, 400);

QPoint deviceAlarmPosition();
QPoint aiAlarmPosition();

} // namespace alarmCorner
