#pragma once

#include "Published.h"

#include <Ardley/DisplayConfig.h>
#include <Ardley/GlobalConfiger.h>
#include <Ardley/IOssory.h>

namespace vosk {

class CVoskDemuxer;
class CVoskPlayerMain;

// The player of one window. It owns the demuxer and the player thread of the current source, and routes options to
// them. Any thread may call it: operations take turns, and queries never wait for an operation.
class CVoskDrosk : public IOssory
{
public:
    CVoskDrosk();
    ~CVoskDrosk() override;

    void GlobalConfigObserverUpdate(unsigned id, void *value) override;
    int Open(void *url) override;
    int Close() override;
    int GetClipInfo(_tag_clip_info *info) override;
    int GetAudioInfo(_tag_audio_info *info) override;
    int GetVideoInfo(_tag_video_info *info) override;
    int RegisterPlayerCallback(PlayerCallback callback, std::int64_t user) override;
    int RegisterMp4MuxCallBack(RecordCallback callback, std::int64_t user) override;
    int StartRecord(const char *path) override;
    int StopRecord() override;
    int Play() override;
    int Pause() override;
    int Stop(int wait) override;
    int Seek(unsigned position) override;
    int GetVolume(int *volume) override;
    int GetPosition(int *position) override;
    int GetPlaybackStatus(unsigned *state) override;
    int Snapshot(_tagVoskSnapshotInfo **request) override;
    int SetConfig(unsigned id, void *value) override;
    int GetConfig(unsigned id, void *value) override;
    int SetStereoVolume(int left, int right) override;
    int GetBufferingPercent(unsigned *percent) override;
    void GetLogCollectionStopped(char *buffer, int switched) override;
    void GetLogCollectionRenderingStart(char *buffer, unsigned kind) override;
    int SwitchDataSource(char *url) override;
    int PushMediaData(unsigned char *data, unsigned length) override;
    int GetPositionUTC(std::int64_t *time) override;
    void setUIDisplay() override;
    void setLastError(int code) override;

private:
    int CreateNewDemuxer(const char *url);
    int OpenPlayer(std::int64_t openTime);
    int CloseSource();
    int GetPlayerPosition(std::int64_t &position);

    int SetPlayerConfig(unsigned id, void *value);
    int SetDisplayOption(unsigned id, void *value);
    int SetCommonConfig(unsigned id, void *value);
    int SetCodecConfig(unsigned id, void *value);
    bool GetStatistic(unsigned id, void *value);
    void ObserveDisplayMode(DisplayConfig *config);
    int onDisplayModeChange(DisplayConfigUserData &registration);

    std::atomic<GlobalConfiger *> m_pConfiger{nullptr};
    std::atomic<DisplayConfig *> m_pDisplayConfig{nullptr};
    DisplayConfigUserData *m_displayModeObserver = nullptr;
    std::shared_ptr<DisplayConfigKit> displayKit; // guarded by the lock of the observed key
    Guarded<DisplayParam> displayParam;
    Guarded<std::pair<PlayerCallback, std::int64_t>> pendingCallback;
    std::atomic<int> leftVolume{100};
    std::atomic<int> rightVolume{100};

    // What queries and options use.
    Published<CVoskDemuxer> m_publishedDemuxer;
    Published<CVoskPlayerMain> m_publishedPlayer;

    std::recursive_mutex apiMutex; // held for a whole operation; guards what follows
    std::unique_ptr<CVoskDemuxer> m_pVoskDemuxer;
    std::unique_ptr<CVoskPlayerMain> m_pPlayer;
    std::uint32_t codecErrSet = 0;
};

} // namespace vosk
