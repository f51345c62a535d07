#pragma once

#include "video/adapters/VideoCtrlAdapter.h"

// The adapter of a window outside the wall, such as an alarm's live panel or clip player. When it is held in a shared
// pointer, give it no parent.
class VideoCtrlSingleAdapter : public VideoCtrlAdapter
{
    Q_OBJECT

public:
    explicit VideoCtrlSingleAdapter(int windowIndex, QObject *parent = nullptr);

    // Plays the recording from `start`, and fails when no section holds that time. `which` chooses the player: 1 the
    // own family's, 2 the second family's, any other value by the device.
    void startPlayback(const QString &deviceId, const QDateTime &start, const QDateTime &end, int which = 0);
};
