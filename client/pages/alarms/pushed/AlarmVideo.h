#pragma once

#include <QString>

#include <functional>

class QObject;

// Asks the main window for the recording of an alarm. Returns whether the wall has turned to it; if not, the operator
// has been told why, and the alarm has to wait on.
//
// A new recording may take a while to reach the cloud. `finish` gets true once the operator has had time to see a
// picture or a failure, and false when something else has taken its place or hidden the wall before. It is not called
// without `popup`.
bool showRecording(const QString &macId, qint64 time, QObject *popup, std::function<void(bool)> finish);

// Whether `popup` has opened a recording that the operator has not seen yet.
bool isRecordingAwaited(const QObject *popup);

// The same as showRecording for the live view of a camera.
bool showLiveView(const QString &deviceId, const QString &name, QObject *popup, std::function<void(bool)> finish);
