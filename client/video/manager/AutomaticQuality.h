#pragma once

#include "globals/VideoTypes.h"

#include <QObject>
#include <QSettings>
#include <QTimer>

#include <array>
#include <optional>

class VideoManager;

// Switches the live windows to SD while many of them play, and back when few do. LD is never raised, and UC is
// lowered only while many play: the user has chosen them. A window is switched when it begins to play and when
// the target changes, so a quality that the user picks afterwards stays. One whose line can't deliver its video in time
// is lowered whatever the user has chosen, and not raised again.
class AutomaticQuality : public QObject
{
public:
    explicit AutomaticQuality(VideoManager *manager);

    void onStatusChange(int window, PLAY_STATUS_E status);
    void onRecordingChange() { scheduleUpdate(); }
    void onSlowLine(int window);

    // Whether a window's quality report is the result of an automatic switch; true once per switch. One that the
    // operator's own choice has replaced may never be reported.
    bool takeSwitch(int window, VIDEO_QUALITY quality)
    {
        scheduleUpdate(); // to forget the former quality of a camera that has it again
        return std::exchange(m_windows[window].requested, std::nullopt) == quality;
    }

private:
    void scheduleUpdate();
    void apply();

    struct Window
    {
        bool hasSlowLine = false;
        std::optional<VIDEO_QUALITY> target;
        std::optional<VIDEO_QUALITY> requested; // until its result is reported
    };

    VideoManager *m_manager;
    QTimer m_settleTimer;
    std::array<Window, g_wallWindowCount> m_windows;

    // By device, of those that were lowered as many played. A file, since the client may end before they are raised.
    QSettings m_formerQualities;
};
