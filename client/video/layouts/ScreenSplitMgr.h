#pragma once

#include "video/layouts/ScreenLayout.h"

#include <QObject>

#include <map>

class VideoManager;

// Knows the wall's layouts and which one is shown, and stores the user's custom layouts. GUI thread only.
class ScreenSplitMgr : public QObject
{
    Q_OBJECT

public:
    explicit ScreenSplitMgr(VideoManager *manager);

    // The layout that is shown; it follows VideoManager::signalSplitScreenModeChange.
    int GetSplitMode() const { return m_splitMode; }
    void SetSplitMode(int mode);

    // 2 x 2 while the current mode is a custom layout that is not loaded.
    ScreenLayout currentLayout() const;
    std::optional<ScreenLayout> layout(int mode) const;

    // The user's choice: shows the layout and remembers it for the next sign-in.
    void chooseSplitMode(int mode);

    // After a sign-in: shows the layout that the user chose last.
    void restoreSplitMode();

    // An empty id means the signed-in user.
    void ReloadCustomLayouts(const QString &userId);

    // Both change nothing and return false when the layouts cannot be stored.
    bool saveCustomLayout(const ScreenLayout &layout);
    bool removeCustomLayout(int mode);

private:
    using Layouts = std::map<int, ScreenLayout>;

    bool store(Layouts layouts);
    void setCustomLayouts(Layouts layouts);

    VideoManager *m_manager;
    int m_splitMode = 2;
    QString m_userId; // whose layouts are loaded
    Layouts m_customLayouts;
};
