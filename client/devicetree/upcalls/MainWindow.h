#pragma once

#include <QString>

class QWidget;

// What the panel needs of the main window, which lies above it. GUI thread only; without a main window these do
// nothing.
namespace mainwindow {

// The parent of questions and waiting boxes. May be null.
QWidget *widget();

void advanceLoginProgress(int percent);

// Plays the device in the current video window, unless the operator prefers to keep a running download.
void playDevice(QString deviceId);

void addPollingTask();
void editPollingTask(const QString &taskId, const QString &name);

} // namespace mainwindow
