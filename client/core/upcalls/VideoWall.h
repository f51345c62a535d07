#pragma once

#include <QString>

// What the core needs of the video wall, which lies above it.
namespace videowall {

// Creates the video manager, which must live on the GUI thread, before a worker asks for it.
void create();

// Any thread may call these.
int splitMode();
bool isInPlaybackMode();
int playingWindowCount();
bool isInWindow(const QString &deviceId, int windowIndex); // in live view, started or not
bool isPolling();

// These belong to the GUI thread.
void stopEverything();                            // polling, live view and playback
int stopPreviewOfDevice(const QString &deviceId); // returns the window that showed it, or -1
void addHistoryRecord(const QString &deviceId);

} // namespace videowall
