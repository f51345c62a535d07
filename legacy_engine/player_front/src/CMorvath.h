#pragma once

#include "Settings.h"

#include <Ibberly/CIbberly.h>

#include <chrono>
#include <optional>
#include <string>

// Creates a player for each source, gives it the settings, and translates what it reports. Any thread may call it.
class CMorvath : public std::enable_shared_from_this<CMorvath>
{
public:
    CMorvath(void *window, CIbberly *parent);
    ~CMorvath() { Close(); }

    // CMorvath.cpp. Results are 1 or 0.
    int Open(const char *url, int live);
    int Stop(bool fromClose);
    int Close();
    // Closes it for good: Open fails from then on.
    void End();
    int SetConfig(uint32_t id, const void *value);
    int Play();
    int Seek(uint32_t milliseconds);
    int SetVolume(int volume);
    int SetPlayMode(WJ2PlayMode mode);
    int StartRecord(const char *path, int withWaterMark);

    // Null while no source is open.
    std::shared_ptr<IWJ2Player> player() const;

    // CMorvath_status.cpp
    void setStatusCallback(CIbberly::PlayerStatusCallback callback, unsigned long user);
    void setRecordCallback(CIbberly::Mp4RecordCallback callback, unsigned long user);
    void setDataCallback(CIbberly::DataCollectionCallback callback, unsigned long user);

private:
    using Clock = std::chrono::steady_clock;

    template <typename Function>
    struct Callback
    {
        Function function = nullptr;
        unsigned long user = 0;
    };

    std::shared_ptr<IWJ2Player> takePlayer();
    void cancelOpening();
    void forgetStop();

    static void PlaybackCB(const WJ2PlayerEvent *event, void *self);
    static void MP4RecordCBEx(int kind, const void *data, void *self);
    void report(const WJ2PlayerEvent &event);
    PLAYERSTATUSINFO translate(const WJ2PlayerEvent &event);
    void measure(const WJ2PlayerEvent &event);
    std::string preparedRecord();
    std::string stopRecord();

    CIbberly *const m_parent;
    // Held while a player is opened, stopped or taken out, but not while it is closed, which waits for callbacks.
    std::mutex m_openMutex;
    bool m_hasEnded = false; // guarded by m_openMutex

    // Guards the following three. Also held while the player is given a setting, so that it ends up with the newest
    // value. Record events must not need it, since the player may wait for one meanwhile. Status events may.
    std::mutex m_settingsMutex;
    Settings m_settings;
    WJ2PlayMode m_playMode{0, 1};
    int m_volume = 50;

    mutable std::mutex m_mutex; // guards the members below
    std::shared_ptr<IWJ2Player> m_player;
    Callback<CIbberly::PlayerStatusCallback> m_onStatus;
    Callback<CIbberly::Mp4RecordCallback> m_onRecord;
    Callback<CIbberly::DataCollectionCallback> m_onData;
    uint32_t m_lastStatus = 0;
    int m_stopError = 0; // the first one
    int m_recordProgress = 0;
    std::optional<Clock::time_point> m_firstOpen, m_bufferingStart;
    int64_t m_timeToFirstVideo = -1; // ms
    int64_t m_bufferingTime = 0;     // ms
    int m_bufferingCount = 0;
};
