#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"

using namespace streamurls;

std::string ZdrPlayerUse::BuildCloudUrl(std::string host) const
{
    return cloudUrl(device(), host);
}

void ZdrPlayerUse::InitializeRegionList()
{
    std::optional<Regions> regions = fetchRegions(device(), "ZdrPlayerUse::InitializeRegionList");
    const std::lock_guard lock(m_mutex);
    regionList = std::move(regions);
}

void ZdrPlayerUse::FillPlaySections(std::int64_t start, std::int64_t end, std::deque<ZdrPlaySection> &out)
{
    std::unique_lock lock(m_mutex);
    if (!regionList) {
        lock.unlock();
        InitializeRegionList();
        lock.lock();
    }
    out = sectionsIn(regionList.value_or(Regions()), start, end);
}

std::string ZdrPlayerUse::GetPlayUrl(std::int64_t &start, std::int64_t end)
{
    std::unique_lock lock(m_mutex);
    const Qv_DEVICE_INFO record = m_device;
    const bool hasOwnSession = ownSession != nullptr;
    lock.unlock();

    if (record.nationalStandard && !hasOwnSession)
        startTcpbufferStreaming(start, end, true);
    const std::string url = record.IsCloudSource() ? takeNextRegion(start, end) : m_controller->getPlayPath();
    if (record.nationalStandard)
        return liveUrl(tcpLivePrefix, openOwnSession()->handle());
    for (const char *prefix : {tcpLivePrefix, rtpLivePrefix}) {
        if (url.find(prefix) != std::string::npos)
            return liveUrl(prefix, openOwnSession()->handle());
    }
    return url;
}

std::string ZdrPlayerUse::takeNextRegion(std::int64_t &start, std::int64_t end)
{
    std::unique_lock lock(m_mutex);
    if (pendingRegions.empty() && regionList)
        pendingRegions = regionsIn(*regionList, start, end);
    if (pendingRegions.empty())
        return {};
    const ZdrPlaySection region = pendingRegions.front();
    pendingRegions.pop_front();
    lock.unlock();
    start = region.startTime - 1;
    return BuildCloudUrl(region.url);
}

void ZdrPlayerUse::ClearPendingRegions()
{
    const std::lock_guard lock(m_mutex);
    pendingRegions.clear();
}

int ZdrPlayerUse::GetPendingRegionCount() const
{
    const std::lock_guard lock(m_mutex);
    return static_cast<int>(pendingRegions.size());
}
