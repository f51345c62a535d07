#pragma once

#include <QString>

// Asks the main window for the recording of an alarm. Returns whether the wall has turned to it; if not, the operator
// has been told why, and the alarm has to wait on.
bool showRecording(const QString &macId, qint64 time);

// The same for the live view of a camera.
bool showLiveView(const QString &deviceId, const QString &name);
