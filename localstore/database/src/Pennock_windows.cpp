/*
 * Stores which device plays in which window, one row per user and window, and the split layouts of
 * each user as one text. Inserting a window replaces the row with the same userId and windowIndex.
 * Rows whose userId is NULL are out of reach for the statements that select by user, because a
 * comparison with NULL is never true in SQL.
 */
#include <Pennock/Pennock.h>

#include "Row.h"

namespace {

constexpr std::int32_t windowCount = 64;

} // namespace

bool Pennock::InsertPlayDeviceInfo(const StruPlayDeviceInfo &window)
{
    return change("insert or replace into PlayDeviceInfo (windowIndex, deviceId, userId, brandId, productType, "
                  "splitMode, currentSplitMode, IsAudioPlaying) values (?, ?, ?, ?, ?, ?, ?, ?)",
                  {window.windowIndex, textOf(window.deviceId), textOf(window.userId), textOf(window.brandId),
                   window.productType, window.splitMode, window.currentSplitMode, window.IsAudioPlaying});
}

bool Pennock::UpdatePlayDeviceInfo(const StruPlayDeviceInfo &window)
{
    // IsAudioPlaying isn't among the columns, so it keeps its stored value; InsertPlayDeviceInfo
    // writes it.
    return change("update PlayDeviceInfo set deviceId = ?, brandId = ?, productType = ?, splitMode = ?, "
                  "currentSplitMode = ? where windowIndex = ? and userId = ?",
                  {textOf(window.deviceId), textOf(window.brandId), window.productType, window.splitMode,
                   window.currentSplitMode, window.windowIndex, textOf(window.userId)});
}

bool Pennock::UpdateSplitScreenMode(std::int32_t mode, QString userId)
{
    // Applies to all stored windows of the user. Their splitMode stays.
    return change("update PlayDeviceInfo set currentSplitMode = ? where userId = ?", {mode, userId});
}

bool Pennock::QueryAllPlayDeviceInfos(QString userId, std::vector<StruPlayDeviceInfo> &windows)
{
    const auto append = [&](const QSqlQuery &query) {
        StruPlayDeviceInfo &window = windows.emplace_back();
        // Must follow the column order of the select below.
        Row(query) >> window.windowIndex >> window.deviceId >> window.userId >> window.brandId >> window.productType >>
            window.splitMode >> window.currentSplitMode >> window.IsAudioPlaying;
        // Valid indexes are 0 to 63: 63 stays, while 64 and -1 become 0. The entry isn't dropped,
        // so index 0 can occur more than once, and the sort order refers to the stored index, not
        // to this one.
        if (window.windowIndex < 0 || window.windowIndex >= windowCount)
            window.windowIndex = 0;
    };
    return read("select windowIndex, deviceId, userId, brandId, productType, splitMode, currentSplitMode, "
                "IsAudioPlaying from PlayDeviceInfo where userId = ? order by windowIndex",
                {userId}, append) == Answer::Rows;
}

bool Pennock::DeletePlayDeviceInfo(std::int32_t windowIndex, QString userId)
{
    return change("delete from PlayDeviceInfo where windowIndex = ? and userId = ?", {windowIndex, userId});
}

bool Pennock::DeletePlayDeviceInfos(QString userId)
{
    return change("delete from PlayDeviceInfo where userId = ?", {userId});
}

bool Pennock::UpdateLayoutElementInfo(QString userId, QString layouts)
{
    return change("insert or replace into LayoutElementConfig (user_id, customSplitJson, updatetime) "
                  "values (?, ?, datetime('now', 'localtime'))",
                  {userId, layouts});
}

bool Pennock::QueryLayoutElementInfo(QString userId, QString &layouts)
{
    // Without a row for the user, layouts keeps its value and the result is false.
    return read("select customSplitJson from LayoutElementConfig where user_id = ?", {userId},
                [&](const QSqlQuery &query) { Row(query) >> layouts; }) == Answer::Rows;
}
