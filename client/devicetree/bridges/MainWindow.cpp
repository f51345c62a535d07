/*
 * Free functions through which other code reaches the main window and the login progress.
 */
#include "MainWindow.h"

#include "app/mainwindow/Orvane.h"
#include "core/QvDataCore.h"
#include "video/ProxyCheckDownloadStatus.h"

namespace mainwindow {

QWidget *widget()
{
    return g_pMainWindow;
}

// Adds to the shared total: at 30, a call with 20 announces 50, so callers pass their step.
void advanceLoginProgress(int percent)
{
    g_loginProgress += percent;
    emit QvDataCore::GetInstance()->signalLoginProgress(g_loginProgress);
}

// PLACEHOLDER: the three below call Orvane::slotDeviceNodeDoubleCllick, slotShowAddDevicePool and showModifyPollTask.
void playDevice(QString)
{
    ProxyCheckDownloadStatus::checkDownloadStatus();
}

void addPollingTask() {}

void editPollingTask(const QString &, const QString &) {}

} // namespace mainwindow
