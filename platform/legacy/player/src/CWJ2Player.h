#pragma once

#include <LegacyPlayer/IWJ2Player.h>
#include <Ossory/Ossory.h>
#include <StreamHandle/HandleStream.h>

#include <nlohmann/json.hpp>

#include <functional>
#include <mutex>
#include <optional>

// Plays with the current engine, and translates options, events and errors.
class CWJ2Player final : public IWJ2Player, private vosk::IOssoryCallback
{
public:
    int Open(const char *url) override;
    int Close() override;
    int GetClipInfo(int index, WJ2MediaInfo *info) override { return GetVideoInfo(index, info); }
    int GetVideoInfo(int index, WJ2MediaInfo *info) override;
    int SetStatusCallback(StatusCallback callback, void *user) override;
    int SetRecordCallback(RecordCallback callback, void *user) override;
    int StartRecord(const char *path, int withWaterMark) override;
    int StopRecord() override;
    int Play() override;
    int Pause() override;
    int Stop() override;
    int Seek(uint32_t milliseconds) override;
    int SetVolume(int volume) override;
    int GetVolume(int *volume) override;
    int GetPosition(int *milliseconds) override;
    int Snapshot(const char *path, int withWaterMark, int inOriginalSize) override;
    int SetConfig(uint32_t option, const void *value) override;
    int GetConfig(uint32_t option, void *value) override;
    int RefreshDisplay() override;
    void CancelOpening() override { m_player.CancelOpening(); }

private:
    template <typename Function>
    struct Callback
    {
        Function function = nullptr;
        void *user = nullptr;
    };

    // Where a source goes on that is opened again.
    struct Restart
    {
        uint32_t time = 0;
        bool isPlaying = false;
    };

    // After the end of a source that can be read again: opens it, and changes how it goes on. Returns nothing in any
    // other case.
    std::optional<int> restart(const std::function<void(Restart &)> &change);
    void followStatus(unsigned status);

    void setViewOption(uint32_t option, const void *value);
    void setSourceOption(uint32_t option, const void *value);
    void whenCreated(std::function<void()> action);
    void switchSource();
    bool getStatistic(uint32_t id, void *value);

    void onPlayerStatus(const vosk::PlayerStatusData &status) override;
    void onMp4Record(vosk::Mp4RecordCallbackData *data) override;
    void onDataCollection(vosk::DataCollectionData *data) override;

    std::mutex m_optionMutex; // held by SetConfig; guards the members up to m_restartMutex
    bool m_isCreated = false;
    std::vector<std::function<void()>> m_untilCreated;
    std::string m_nextUrl; // to go on with, and its timeline
    std::vector<int64_t> m_nextTimeline;
    int m_fishEyeMode = 0, m_star = 1, m_cloud = 1;
    WJ2FishEyeState m_fishEyeState{};

    std::mutex m_restartMutex; // guards the following
    std::string m_url;
    bool m_hasEnded = false;
    std::optional<Restart> m_restart; // until the source is ready

    std::mutex m_callbackMutex; // guards the following
    Callback<StatusCallback> m_onStatus;
    Callback<RecordCallback> m_onRecord;
    nlohmann::json m_statistics = nlohmann::json::object();

    std::atomic<int> m_scaleRatio{100}, m_maxScale{400}; // percent
    std::atomic<bool> m_isOpen{false};
    std::shared_ptr<HandleStream> m_stream; // the player reads it
    vosk::COssory m_player{0};              // last, since its threads use the rest
};
