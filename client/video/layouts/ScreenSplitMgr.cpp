/*
 * Looks up, switches and stores wall layouts. Custom layouts live in m_customLayouts, and their
 * sizes are mirrored in g_splitScreens beside the standard ones. A choice goes out through
 * VideoManager, while m_splitMode changes only in SetSplitMode(). Saving and removing pass through
 * store(), which writes to Pennock before it replaces the layouts in memory.
 */
#include "ScreenSplitMgr.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "core/queue/UsageRecording.h"
#include "core/session/UserRow.h"
#include "globals/GlobalObj.h"
#include "globals/SharedObjects.h"
#include "globals/UsageEvents.h"
#include "video/VideoManager.h"

#include <Pennock/Pennock.h>

#include <QJsonArray>
#include <QJsonDocument>

namespace {

// Checked on loading and on saving, so a custom layout cannot take the number of a standard one.
bool isCustom(int mode)
{
    return mode >= SPLIT_SCREEN_CUSTOM_FIRST && mode <= SPLIT_SCREEN_CUSTOM_LAST;
}

// Empty when the service knows none.
QString usageEventOf(int mode)
{
    for (const StandardLayout &layout : GlobalObj::standardLayouts()) {
        if (layout.mode == mode)
            return layout.usageEvent;
    }
    const QStringList customEvents{g_usageEvents.pc_custom_split_1_screen, g_usageEvents.pc_custom_split_2_screen,
                                   g_usageEvents.pc_custom_split_3_screen};
    // The first custom mode has index 0. QStringList::value() returns an empty string for an index
    // outside the list, negative ones included.
    return customEvents.value(mode - SPLIT_SCREEN_CUSTOM_FIRST);
}

// An earlier version remembered only the choice of the last user who signed in. For the others, this layout shows all
// cameras that they had opened.
int layoutOfSavedWindows()
{
    std::vector<StruPlayDeviceInfo> windows;
    Pennock::Instance()->QueryAllPlayDeviceInfos(qv::GetCurUserId(), windows);
    const auto windowCount = [](int mode) { return GlobalObj::Instance()->GetSplitWindowCount(mode); };
    // Also the result when no windows are saved. On a tie the earlier mode stays.
    int largest = SPLIT_SCREEN_4;
    for (const StruPlayDeviceInfo &window : windows) {
        if (windowCount(window.splitMode) > windowCount(largest))
            largest = window.splitMode;
    }
    return largest;
}

} // namespace

ScreenSplitMgr::ScreenSplitMgr(VideoManager *manager) : QObject(manager), m_manager(manager) {}

void ScreenSplitMgr::SetSplitMode(int mode)
{
    // At sign-in the layouts are asked for before the user's id is known.
    if (m_userId != qv::GetCurUserId())
        ReloadCustomLayouts({});
    m_splitMode = mode;
}

std::optional<ScreenLayout> ScreenSplitMgr::layout(int mode) const
{
    // Custom layouts have to be looked up first: g_splitScreens holds only their rows, columns and
    // window count, so the code below would return a plain grid without the merged windows.
    if (const auto custom = m_customLayouts.find(mode); custom != m_customLayouts.end())
        return custom->second;
    const auto standard = g_splitScreens.find(SPLIT_SCREEN_MODE(mode));
    if (standard == g_splitScreens.end())
        return std::nullopt;
    ScreenLayout layout = ScreenLayout::grid(standard->second.rows, standard->second.columns);
    layout.mode = mode;
    layout.name = standard->second.name;
    return layout;
}

ScreenLayout ScreenSplitMgr::currentLayout() const
{
    return layout(m_splitMode).value_or(ScreenLayout::grid(2, 2));
}

void ScreenSplitMgr::chooseSplitMode(int mode)
{
    // An unknown mode is dropped before anything is recorded, shown or stored.
    if (!layout(mode))
        return;
    if (const QString event = usageEventOf(mode); !event.isEmpty())
        RecordEventAspect::Before(event);
    m_manager->setSplitScreenMode(mode);
    QvCore::Instance()->UpdateSplitScreenMode(mode);
    QvDataCore *dataCore = QvDataCore::Instance();
    dataCore->PushContext(commands::generalStoreUserInfo(dataCore->getUserId(), mode), true);
}

void ScreenSplitMgr::restoreSplitMode()
{
    // Without the layouts loaded, a remembered custom mode would look unknown and be replaced by
    // the fallback below.
    ReloadCustomLayouts({});
    const QString userName = QvDataCore::Instance()->getUserId();
    int mode = storedSplitMode(userName);
    if (!layout(mode)) {
        mode = layoutOfSavedWindows();
        storeSplitMode(userName, mode); // the windows may be closed before the next sign-in
    }
    m_manager->setSplitScreenMode(mode);
}

void ScreenSplitMgr::ReloadCustomLayouts(const QString &userId)
{
    m_userId = userId.isEmpty() ? qv::GetCurUserId() : userId;
    QString json;
    Pennock::Instance()->QueryLayoutElementInfo(m_userId, json);

    Layouts layouts;
    // Unreadable or empty JSON yields an empty array and so clears the custom layouts. Invalid
    // entries are skipped one by one, and of two with the same mode the later wins.
    for (const QJsonValue &value : QJsonDocument::fromJson(json.toUtf8()).object().value("layouts").toArray()) {
        if (const auto layout = ScreenLayout::fromJson(value.toObject()); layout && isCustom(layout->mode))
            layouts[layout->mode] = *layout;
    }
    setCustomLayouts(std::move(layouts));
}

bool ScreenSplitMgr::saveCustomLayout(const ScreenLayout &layout)
{
    if (!isCustom(layout.mode) || !layout.isValid())
        return false;
    // Changes a copy, so that a failed store leaves the loaded layouts as they were.
    Layouts layouts = m_customLayouts;
    layouts[layout.mode] = layout;
    if (!store(std::move(layouts)))
        return false;
    // The mode number stays the same when the shown layout is edited, so the manager is told again
    // for the new windows.
    if (layout.mode == m_splitMode)
        m_manager->setSplitScreenMode(m_splitMode);
    return true;
}

bool ScreenSplitMgr::removeCustomLayout(int mode)
{
    Layouts layouts = m_customLayouts;
    // Erasing an unknown mode returns 0, which ends the call before anything is written.
    if (!layouts.erase(mode) || !store(std::move(layouts)))
        return false;
    // The shown layout no longer exists. Going through chooseSplitMode() also replaces the
    // remembered choice.
    if (mode == m_splitMode)
        chooseSplitMode(SPLIT_SCREEN_4);
    return true;
}

bool ScreenSplitMgr::store(Layouts layouts)
{
    QJsonArray list;
    for (const auto &[mode, layout] : layouts)
        list.append(layout.toJson());
    const QByteArray json = QJsonDocument(QJsonObject{{"layouts", list}}).toJson(QJsonDocument::Compact);
    // Written for the user whose layouts are loaded, which is the id that ReloadCustomLayouts()
    // noted.
    if (!Pennock::Instance()->UpdateLayoutElementInfo(m_userId, QString::fromUtf8(json)))
        return false;
    setCustomLayouts(std::move(layouts));
    return true;
}

void ScreenSplitMgr::setCustomLayouts(Layouts layouts)
{
    m_customLayouts = std::move(layouts);
    // Clears the whole custom range first, so that removed layouts disappear as well. The bounds
    // rely on the map's ordered keys and leave the standard entries alone.
    g_splitScreens.erase(g_splitScreens.lower_bound(SPLIT_SCREEN_CUSTOM_FIRST),
                         g_splitScreens.upper_bound(SPLIT_SCREEN_CUSTOM_LAST));
    for (const auto &[mode, layout] : m_customLayouts)
        g_splitScreens[SPLIT_SCREEN_MODE(mode)] = {layout.windowCount(), layout.rows, layout.columns, layout.name};
}
