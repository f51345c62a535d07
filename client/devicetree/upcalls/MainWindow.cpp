/*
 * Passes the panel's requests on to g_pMainWindow, testing the pointer at each request, while
 * login progress goes out as a QvDataCore signal instead.
 */
#include "MainWindow.h"

#include "app/mainwindow/Orvane.h"
#include "core/QvDataCore.h"

namespace mainwindow {

QWidget *widget()
{
    return g_pMainWindow;
}

void advanceLoginProgress(int percent)
{
    // The argument is a step: calls with 10 and then 20 raise the signalled sum by 30.
    g_loginProgress += percent;
    emit QvDataCore::Instance()->signalLoginProgress(g_loginProgress);
}

void playDevice(QString deviceId)
{
    if (g_pMainWindow)
        g_pMainWindow->slotDeviceNodeDoubleCllick(deviceId, {});
}

void addPollingTask()
{
    if (g_pMainWindow)
        g_pMainWindow->slotShowAddDevicePool();
}

void editPollingTask(const QString &taskId, const QString &name)
{
    if (g_pMainWindow)
        g_pMainWindow->showModifyPollTask(taskId, name);
}

} // namespace mainwindow
