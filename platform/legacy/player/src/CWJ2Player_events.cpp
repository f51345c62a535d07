/*
 * Receives the engine's callbacks and hands them to the host in the older form. A status first
 * updates the restart state in followStatus, then becomes a WJ2PlayerEvent; record data goes on as
 * one of three record events. Statistics are not passed on but gathered in m_statistics, where
 * getStatistic reads them.
 */
#include "CWJ2Player.h"

#include <Ardley/Options.h>
#include <Ardley/Results.h>

#include <utility>

namespace {

constexpr int nearEnd = 32793, sourceMessage = 258;

// The current engine's errors as they were known before.
int toLegacyError(int code)
{
    // Codes that are not listed pass unchanged, among them 0, so a stop without an error keeps the
    // value 0. 60007 and 60018 both become 770, so the table cannot be read backwards.
    static constexpr std::pair<int, int> codes[] = {
        {60004, 18}, {60005, 257}, {60006, 260},   {60007, 770}, {60010, 2}, {60011, 4},     {60012, 27},
        {60013, 28}, {60014, 29},  {60016, 28674}, {60018, 770}, {60022, 8}, {60301, 20488}, {60008, 16390},
    };
    for (const auto &[current, legacy] : codes) {
        if (current == code)
            return legacy;
    }
    return code;
}

WJ2PlayerEvent translate(const vosk::PlayerStatusData &status)
{
    const int value = status.lParam;
    switch (status.wParam) {
    case vosk::PLAYER_STATUS_READY:
        return {WJ2_EVENT_READY, 0, 0, 0, 0, 0};
    case vosk::PLAYER_STATUS_PLAYING:
        return {WJ2_EVENT_PLAY, 0, value, 0, 0, 0};
    case vosk::PLAYER_STATUS_PAUSED:
        return {WJ2_EVENT_PAUSE, 0, value, 0, 0, 0};
    case vosk::PLAYER_STATUS_BUFFERING:
        return {WJ2_EVENT_BUFFERING, 0, value == vosk::BufferingStart ? 0 : 100, 0, 0, 0};
    case vosk::PLAYER_STATUS_STOPPED:
        return {WJ2_EVENT_STOP, toLegacyError(value), 0, 0, 0, 0};
    case vosk::PLAYER_STATUS_COMPLETED:
        return {WJ2_EVENT_STOP, 0, 1, 0, 0, 0};
    case vosk::PLAYER_STATUS_OPENING:
        return {WJ2_EVENT_OPENING, 0, 0, 0, 0, 0};
    case vosk::PLAYER_STATUS_STOPPING:
        return {WJ2_EVENT_STOPPING, 0, 0, 0, 0, 0};
    case vosk::PLAYER_STATUS_RENDERING_START:
        return {WJ2_EVENT_RENDERING_START, value, 0, 0, uint32_t(status.dwWidth), uint32_t(status.dwHeight)};
    case vosk::PLAYER_STATUS_RENDERER_MESSAGE:
        return {WJ2_EVENT_MESSAGE, value, 0, vosk::Vosk_OPT_RENDERER_MESSAGE, 0, 0};
    case vosk::PLAYER_STATUS_EDGE_REACHED:
        return {WJ2_EVENT_MESSAGE, value, 0, vosk::Vosk_OPT_RENDERER_EDGE_REACHED, 0, 0};
    default:
        return {WJ2_EVENT_MESSAGE,
                value == vosk::Vosk_PLAYER_MESSAGE_TIMELINE_NEAR_END ? nearEnd : value,
                0,
                sourceMessage,
                0,
                0};
    }
}

} // namespace

void CWJ2Player::onPlayerStatus(const vosk::PlayerStatusData &status)
{
    // Comes before the host hears of the status: a host that answers the end event with Play must
    // find m_hasEnded set already.
    followStatus(status.wParam);
    // The pair is copied and the lock released, since the host may answer with SetStatusCallback
    // or a statistics query, which take this same mutex.
    std::unique_lock lock(m_callbackMutex);
    const auto callback = m_onStatus;
    lock.unlock();
    const WJ2PlayerEvent event = translate(status);
    // Last, since it may release this player.
    if (callback.function)
        callback.function(&event, callback.user);
}

void CWJ2Player::onMp4Record(vosk::Mp4RecordCallbackData *data)
{
    std::unique_lock lock(m_callbackMutex);
    const auto callback = m_onRecord;
    lock.unlock();
    if (!callback.function)
        return;
    // The order decides: an error wins over a file path, and only data with neither counts as
    // progress.
    if (data->dwErrorCode != 0)
        callback.function(WJ2_RECORD_FAILED, &data->dwErrorCode, callback.user);
    else if (data->szFilePath[0])
        callback.function(WJ2_RECORD_COMPLETED, data->szFilePath, callback.user);
    else
        callback.function(WJ2_RECORD_PROGRESS, &data->dwProgress, callback.user);
}

void CWJ2Player::onDataCollection(vosk::DataCollectionData *data)
{
    // Without exceptions, malformed text gives a discarded value that is no object, and the
    // statistics stay as they were.
    const nlohmann::json document = nlohmann::json::parse(data->szJson, nullptr, false);
    const std::lock_guard lock(m_callbackMutex);
    // Merging replaces only the keys that the new document has, so values from earlier documents
    // of another kind remain readable.
    if (document.is_object())
        m_statistics.update(document);
}
