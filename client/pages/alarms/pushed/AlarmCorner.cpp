/*
 * Computes pop-up positions from the free area of the main window's screen, or of the primary
 * screen if there is no main window.
 */
#include "pages/alarms/pushed/AlarmCorner.h"

#include "devicetree/upcalls/MainWindow.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

#include <algorithm>

namespace {

QRect freeArea()
{
    const QWidget *const mainWindow = mainwindow::widget();
    const QScreen *const screen = mainWindow ? mainWindow->screen() : QGuiApplication::primaryScreen();
    return screen->availableGeometry();
}

} // namespace

QPoint alarmCorner::deviceAlarmPosition()
{
    // QRect corners are inclusive: 1919 - 447 = 1472 on a free area 1920 wide.
    return freeArea().bottomRight() - QRect({}, deviceAlarmSize).bottomRight();
}

QPoint alarmCorner::aiAlarmPosition()
{
    constexpr int margin = 8; // as wide as the shadow of the other pop-up
    const QRect area = freeArea();
    const QPoint position = area.bottomRight() - QRect({}, aiAlarmSize).bottomRight();
    // Below a free height of 680 the AI alarm stays at the top edge and overlaps the other.
    return {position.x() - margin, std::max(position.y() - deviceAlarmSize.height(), area.top())};
}
