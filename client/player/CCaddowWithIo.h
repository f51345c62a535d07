#pragma once

#include "player/StreamUrls.h"
#include "streams/ZdrSessionManager.h"

#include <Caddow/Caddow.h>

#include <thread>

// What is to be saved. Times are milliseconds since the epoch.
struct ZdrConvertParam
{
    std::string deviceId;
    std::string shareId;
    std::string deviceToken;
    std::string mp4Path;
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::uint8_t flag = 0;
    std::int32_t gbDevice = 0;
};

// The engine's MP4 converter together with its source. It fetches cloud recordings itself; recordings on the device
// come through a session of its own, from which a thread feeds it. One object serves one save.
class CCaddowWithIo : public vosk::CCaddow
{
public:
    // `feedErrors` is told when the source fails outside the converter. Blocks for a shared device's token.
    CCaddowWithIo(const ZdrConvertParam &param, vosk::ICaddowCallback &feedErrors);
    ~CCaddowWithIo() override;

    void SetDeviceInfo(const Qv_DEVICE_INFO &device) { m_device = device; }

    // `range` is {1, start, end}. Returns 1 when the conversion runs.
    int StartConversion(const std::array<std::int64_t, 3> &range);
    // Ends the feeding and completes the file. Returns 1 on success.
    int StopConversion();

    // Continues with the next cloud region, if one is left. Any thread may call it.
    void switchToNextRegion();

private:
    bool ResolveDeviceToken();
    void InitializeRegionList(std::int64_t start, std::int64_t end);
    ZdrPlaySection GetPlayUrl(std::int64_t start, std::int64_t end);
    ZdrPlaySection takeNextRegion();
    std::string GetSourceUrl() const;

    bool startTcpbufferStreaming(std::int64_t start, std::int64_t end);
    bool refreshLinkPolicies();
    SessionPtr CreateOwnSession(GbIds ids) const;

    void StartIoLoop();
    void StopIoLoop();
    void feed();
    void ErrorCallback(int error);

    ZdrConvertParam m_param;
    vosk::ICaddowCallback &m_feedErrors;
    Qv_DEVICE_INFO m_device;
    bool tokenResolved = false;
    SessionPtr ownSession; // not in the session table

    std::mutex m_regionMutex; // guards pendingRegions; held during a switch, so that stopping waits for it
    std::deque<ZdrPlaySection> pendingRegions; // clipped to the range

    std::atomic<bool> running{false};
    std::thread ioThread;
};
