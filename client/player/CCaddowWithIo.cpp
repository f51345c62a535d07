#include "player/CCaddowWithIo.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/CasApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "streams/PlayerLog.h"
#include "streams/ZdrWebSocketSession.h"

#include <Ardley/Results.h>
#include <Corvane/Types.h>
#include <PlatformOs/Threads.h>

using namespace streamurls;

namespace {

constexpr char startLogName[] = "CCaddowWithIo::startTcpbufferStreaming";
constexpr std::chrono::milliseconds pollInterval{10};
constexpr int highDefinition = 1;
constexpr int feedErrorBase = -10000;

bool isFedUrl(const std::string &url)
{
    return url.rfind(tcpLivePrefix, 0) == 0 || url.rfind(rtpLivePrefix, 0) == 0;
}

} // namespace

CCaddowWithIo::CCaddowWithIo(const ZdrConvertParam &param, vosk::ICaddowCallback &feedErrors)
    : m_param(param), m_feedErrors(feedErrors)
{
    ResolveDeviceToken();
}

CCaddowWithIo::~CCaddowWithIo()
{
    StopConversion();
    Destroy(); // its callbacks may still use the members
}

int CCaddowWithIo::StartConversion(const std::array<std::int64_t, 3> &range)
{
    StopIoLoop();
    if (!ResolveDeviceToken())
        return 0;
    const ZdrPlaySection source = GetPlayUrl(range[1], range[2]);
    if (source.url.empty() || !Start(source.url.c_str(), nullptr, timeline(source.startTime, source.endTime).data(), 0))
        return 0;
    if (isFedUrl(source.url))
        StartIoLoop();
    return 1;
}

int CCaddowWithIo::StopConversion()
{
    running = false;
    {
        const std::lock_guard lock(m_regionMutex);
        pendingRegions.clear();
    }
    const int result = Stop(); // before the join: the feeding thread may be waiting for the converter
    StopIoLoop();
    return result;
}

bool CCaddowWithIo::ResolveDeviceToken()
{
    if (tokenResolved || m_param.shareId.empty())
        return tokenResolved = true;
    iot::api::ShareId2TokenReq request;
    iot::api::ShareInfo &share = *request.add_shared_user_infos();
    share.set_accesstoken(m_param.deviceToken);
    share.set_shareid(m_param.shareId);
    iot::api::ShareId2TokenResp response;
    if (CRestApiInterface::Instance()->ShareId2Token(request, response) != 0 || response.data().empty())
        return false;
    m_param.deviceToken = response.data(0).token();
    return tokenResolved = true;
}

// The first source and its part of the range. The URL is empty when there is none.
ZdrPlaySection CCaddowWithIo::GetPlayUrl(std::int64_t start, std::int64_t end)
{
    if (m_device.nationalStandard || m_device.detail.timelineType == VIEW_TIMELINE_SD_CARD || !m_device.IsCloudSource())
        return {start, end, startTcpbufferStreaming(start, end) ? GetSourceUrl() : std::string()};
    InitializeRegionList(start, end);
    const std::lock_guard lock(m_regionMutex);
    return takeNextRegion();
}

std::string CCaddowWithIo::GetSourceUrl() const
{
    if (m_device.nationalStandard)
        return liveUrl(tcpLivePrefix, ownSession->handle());
    if (m_device.detail.timelineType == VIEW_TIMELINE_SD_CARD)
        return liveUrl(rtpLivePrefix, ownSession->handle());
    return m_device.detail.cloudHost[0] != '\0' ? cloudUrl(m_device, m_device.detail.cloudHost) : std::string();
}

void CCaddowWithIo::InitializeRegionList(std::int64_t start, std::int64_t end)
{
    const Regions regions = fetchRegions(m_device, "CCaddowWithIo::InitializeRegionList").value_or(Regions());
    const std::lock_guard lock(m_regionMutex);
    pendingRegions.clear();
    for (const ZdrPlaySection &section : sectionsIn(regions, start, end)) {
        if (section.startTime < section.endTime)
            pendingRegions.push_back(section);
    }
}

// Needs m_regionMutex.
ZdrPlaySection CCaddowWithIo::takeNextRegion()
{
    if (pendingRegions.empty())
        return {};
    const ZdrPlaySection region = pendingRegions.front();
    pendingRegions.pop_front();
    return {region.startTime, region.endTime, cloudUrl(m_device, region.url)};
}

void CCaddowWithIo::switchToNextRegion()
{
    std::unique_lock lock(m_regionMutex);
    const ZdrPlaySection next = takeNextRegion();
    if (next.url.empty() || UpdateRegion(next.url.c_str(), timeline(next.startTime, next.endTime).data()))
        return;
    lock.unlock();
    PlayerLog::error("CCaddowWithIo::switchToNextRegion", "the converter refused {}", describe(next.url));
    m_feedErrors.ErrorCallback(vosk::toClientCode(vosk::VERR_DATA_SOURCE));
}

// False when no stream has started.
bool CCaddowWithIo::startTcpbufferStreaming(std::int64_t start, std::int64_t end)
{
    GbIds ids;
    if (m_param.gbDevice == 1) {
        ids = gbstream::wakePlayback(m_param.deviceId, start, end);
        if (!ids)
            PlayerLog::error(startLogName, "gb wakeup failed");
    } else if (!refreshLinkPolicies()) {
        return false;
    }
    qv::GetSessionManager()->GetWebSocketSession()->sendStartPlayMessage(m_device.deviceId);

    const bool hasPolicy = !m_device.detail.livePolicy.empty();
    PlayerLog::info(startLogName, hasPolicy ? "live play support auto-policy." : "live play not support auto-policy.");
    if (!ownSession)
        ownSession = CreateOwnSession(ids);
    ownSession->startStreaming({hasPolicy ? KESH::CHANNEL_MODE_AUTO_SELECT : KESH::CHANNEL_MODE_RELAY,
                                start,
                                playbackParam({highDefinition, start, end}),
                                {},
                                ZdrPeriod{start, end}});
    if (ids)
        gbstream::control(*ids, "speed", "1");
    return !ownSession->isIdle();
}

// False when the device is not online.
bool CCaddowWithIo::refreshLinkPolicies()
{
    iot::api::DeviceListByUserIdReq request;
    request.set_deviceid(m_param.deviceId);
    request.set_token(m_param.deviceToken);
    iot::api::DeviceListByUserIdResp response;
    if (CRestApiInterface::Instance()->DeviceListByUserId(request, response) != 0 || response.devicelist().empty())
        return false;
    const auto &entry = response.devicelist(0);
    if (entry.onlinestatus() != "available")
        return false;
    if (entry.settingvalues().has_liveplayp2prelaypolicy())
        m_device.detail.livePolicy = entry.settingvalues().liveplayp2prelaypolicy();
    if (entry.settingvalues().has_sdplaybackbyrelaypolicy())
        m_device.detail.sdPlaybackPolicy = entry.settingvalues().sdplaybackbyrelaypolicy();
    if (entry.supportvalues().has_bsdplaybackbyrelay())
        m_device.abilities.hasSdPlaybackPolicy = entry.supportvalues().bsdplaybackbyrelay();
    return true;
}

SessionPtr CCaddowWithIo::CreateOwnSession(GbIds ids) const
{
    ZdrSessionParam param = ZdrSessionParam::forDevice(m_device);
    param.deviceId = m_param.deviceId;
    param.cloudToken = m_param.deviceToken;
    auto session = std::make_shared<ZdrTcpbufferSession>(param, std::move(ids));
    if (!m_device.nationalStandard)
        session->connect();
    return session;
}

void CCaddowWithIo::StartIoLoop()
{
    running = true;
    ioThread = os::startThread("mp4 feed", [this] { feed(); });
}

void CCaddowWithIo::StopIoLoop()
{
    running = false;
    if (ioThread.joinable())
        ioThread.join();
}

void CCaddowWithIo::feed()
{
    // A read gives everything that is buffered or nothing, so it needs room for the stream's whole buffer.
    std::vector<unsigned char> buffer(KESH::MEDIA_BUFFER_SIZE);
    long previous = 0;
    while (running) {
        const long count = ownSession->readData(buffer.data(), static_cast<int>(buffer.size()));
        if (count < KESH::ERR_FAILED) {
            const int error = feedErrorBase - static_cast<int>(count);
            ErrorCallback(error);
            PlayerLog::error("CCaddowWithIo::StartIoLoop", "read error {} ", error);
            ownSession->stopStreaming();
            m_feedErrors.ErrorCallback(error);
            return;
        }
        if (count == KESH::ERR_FAILED && previous != count) {
            ownSession->stopStreaming();
            ErrorCallback(0);
        }
        previous = count;
        if (count > 0)
            PushMediaData(buffer.data(), static_cast<unsigned>(count));
        else
            std::this_thread::sleep_for(pollInterval);
    }
}

void CCaddowWithIo::ErrorCallback(int error)
{
    PlayerLog::error("CCaddowWithIo::ErrorCallback", "{}", error);
}
