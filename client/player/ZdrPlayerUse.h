#pragma once

#include "player/StreamUrls.h"
#include "streams/ZdrSessionManager.h"

#include <Ossory/Ossory.h>

#include <optional>

class ZdrPlayerController;

// The engine's player of one window, together with the knowledge of where its device's stream comes from. It owns its
// controller. Called by the window's thread, the controller's thread and the engine's source threads.
class ZdrPlayerUse : public vosk::COssory
{
public:
    ZdrPlayerUse(int playerIndex, ZdrPlayerController *controller);
    ~ZdrPlayerUse() override;

    // Ends the engine's player and destroys the controller. Returns 1.
    int ReleasePlayer();
    ZdrPlayerController *controller() const { return m_controller.get(); }

    // Also restarts the link plan.
    void SetDeviceInfo(const Qv_DEVICE_INFO &device);
    Qv_DEVICE_INFO device() const;
    void SetSeekParam(const QvSeekParam &param);
    void ApplyEngineSettings();

    bool IsFullDuplexTalk() const { return device().abilities.fullDuplexTalk; }
    bool IsGbDevice() const { return device().nationalStandard; }
    bool IsApMode() const { return device().apMode; }
    bool IsRelayFirst() const { return device().abilities.cloudSource; }
    std::string GetCertificatePath() const;
    std::string GetCloudIniPath() const;
    int GetEngineLogLevel() const;
    int GetReservedLevel() const;
    float GetReservedFloat() const { return 0; }

    // No camera of these families has a fish-eye lens.
    bool IsFishEye() const { return false; }
    int GetFishEyeMode() const { return 1; }
    int GetFishEyeCheckA() const { return 2; }
    int GetFishEyeCheckB() const { return 1; }

    KESH::EuChannelMode liveLinkKind() const;
    int NextLinkPlanIndex();

    // The first two connect the device's session if necessary.
    std::string GetTcpLiveUrl();
    std::string GetRtpLiveUrl();
    std::string BuildCloudUrl(std::string host) const;

    // The device's stream. Times are milliseconds since the epoch, both 0 for live view.
    void StartStream(std::int64_t start, std::int64_t end) { startTcpbufferStreaming(start, end, false); }
    void startTcpbufferStreaming(std::int64_t start, std::int64_t end, bool useOwnSession);
    void StopStream();
    // These three return 0 or false when the device has no session.
    int ReadData(std::uint8_t *buffer, int size);
    std::int64_t GetDeviceTime();
    bool SendGbPlaybackControl(bool resume);

    // Cloud recordings.
    void InitializeRegionList();
    void FillPlaySections(std::int64_t start, std::int64_t end, std::deque<ZdrPlaySection> &out);

    // The next source of a conversion: a cloud region, whose start less 1 ms goes into `start`, or a session of this
    // player's own. Empty when no region is left.
    std::string GetPlayUrl(std::int64_t &start, std::int64_t end);
    void ClearPendingRegions();
    int GetPendingRegionCount() const;
    void ReleaseOwnSession();

private:
    ZdrStreamRequest makeStreamRequest(const Qv_DEVICE_INFO &device, std::int64_t start, std::int64_t end) const;
    GbIds wakeUp(const Qv_DEVICE_INFO &device, std::int64_t start, std::int64_t end);
    std::string takeNextRegion(std::int64_t &start, std::int64_t end);
    SessionPtr openTableSession(GbIds ids = nullptr);
    SessionPtr findTableSession() const;
    SessionPtr openOwnSession(GbIds ids = nullptr);
    bool isLive() const;

    std::unique_ptr<ZdrPlayerController> m_controller;

    mutable std::mutex m_mutex; // guards the members below; never held during a request or a call of the engine
    Qv_DEVICE_INFO m_device;
    ZdrLinkPlan linkPlan;
    QvSeekParam seekParam;
    GbIds gbIds;
    std::optional<streamurls::Regions> regionList;
    std::deque<ZdrPlaySection> pendingRegions;
    SessionPtr m_tableSession; // held so that the table does not prune it before it streams
    SessionPtr ownSession;     // not in the table
};
