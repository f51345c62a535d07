#pragma once

#include "StatusDispatcher.h"

#include <Ardley/DisplayConfig.h>
#include <Ardley/GlobalConfiger.h>

namespace vosk {

class IExternalLogCallback;

// The object behind a COssory. It keeps the configuration from one source to the next, creates an engine for each
// source, and turns the engine's reports into the client's statuses. Any thread may call it; results are 1 or 0.
class CVoskWinDrosk
{
public:
    CVoskWinDrosk(WindowHandle window, COssory *owner, std::shared_ptr<DisplayConfig> displayConfig);
    virtual ~CVoskWinDrosk();

    int Open(const char *url);
    // Releases the engine. Close also ends the delivery of statuses and forgets the callback.
    int Reset();
    int Close();
    int Stop(bool force);
    int Play();
    int Pause();
    int SetVolume(int volume);
    int SetSpeed(PlayMode mode, float rate);
    int SwitchDataSource(const char *url);
    int StartRecord(const char *path, int withWaterMark);
    // Returns a client error code.
    int PushMediaData(unsigned char *data, unsigned length);
    int SetOption(unsigned id, void *value);
    int GetOption(unsigned id, void *value);
    unsigned GetPlayerStatus() const;

    void SetMediaPlayerCallback(IOssoryCallback *callback) { m_dispatcher.setCallback(callback); }
    void SetCorvaneIo(IExternalCorvaneIo *io);
    void SetExternalLogCallback(IExternalLogCallback *callback);
    void SetOnMdcTraceInfo(void (*function)(MdcFilterResult &));

    GlobalConfiger &config() { return *pConfiger; }
    // Null while no source is open.
    std::shared_ptr<IOssory> engine() const { return m_pPlayer.load(); }

private:
    int index() const { return pConfiger->GetConfigBaseData().dwPlayerIndex; }
    void ReleaseEngine();
    int StoreOption(unsigned id, void *value);
    void InternalSetGopMetaList(const std::vector<_GopMetaFile> &list);
    bool PlaysTimeline(IOssory &player);
    bool RestartAtCurrentPosition(IOssory &player);

    static void PlayerStatusCallback(_tag_player_callback_data *report, std::int64_t user);
    void HandleReport(const _tag_player_callback_data &report);
    void SendStatistics(const PlayerStatusData &status, unsigned kind, std::int32_t previousStatus);
    static void VoskMP4RecordCBEX(int type, void *data, std::int64_t user);

    // The engine refers to these two, so they are declared first.
    const std::shared_ptr<DisplayConfig> pDisplayConfig;
    const std::unique_ptr<GlobalConfiger> pConfiger = std::make_unique<GlobalConfiger>();
    COssory *const pMediaPlayer;

    std::mutex openMutex; // serialises the creation, stop and release of the engine
    Guarded<std::shared_ptr<IOssory>> m_pPlayer;
    Guarded<DisplayParam> displayParam;
    Guarded<std::string> pDataSourceUrl;
    Guarded<std::vector<_GopMetaFile>> gopMetaList;
    Guarded<PlayerMode> playerMode;
    std::atomic<float> fLastRate{0};
    std::atomic<std::int64_t> llTimelineEndTime{0};
    std::atomic<int> dwVolume{50};

    std::atomic<std::int32_t> dwLastStatus{PLAYER_STATUS_NONE};
    std::atomic<bool> bBuffering{false};
    std::atomic<std::int32_t> m_dwMp4RecordProgress{0};
    Guarded<std::string> szStartJson;
    Guarded<std::string> szStopJson;
    StatusDispatcher m_dispatcher;
};

} // namespace vosk
