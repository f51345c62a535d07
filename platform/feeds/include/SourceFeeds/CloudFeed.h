#pragma once

#include <SourceFeeds/Feed.h>

#include <PlatformMedia/RawDemuxer.h>

#include <nlohmann/json_fwd.hpp>

#include <functional>

namespace feeds {

// The JSON object of an "ipcamera://" URL.
struct CloudAccess
{
    std::string baseUrl; // ends with a slash
    std::string clientId;
    std::string secretKey;
    std::string token;
    int64_t cloudDid = 0;

    static std::optional<CloudAccess> parse(const std::string &json);
};

// Fetches a range of a camera's cloud recordings from the raw-data service, one raw file after the other.
class CloudFeed : public Feed
{
public:
    CloudFeed(CloudAccess access, TimeRange range);

    int run(FeedOutput &output) override;

private:
    int fetchPage(FeedOutput &output, int64_t &pageStart, bool &hasMore);
    int fetchFile(FeedOutput &output, const nlohmann::json &entry);
    void deliver(FeedOutput &output, Sample sample);

    // Takes the next bytes of a response, which begin at `offset`. False when no more are wanted.
    using Receiver = std::function<bool(const std::string &bytes, size_t offset)>;

    // Repeats a request that fails on the way; the receiver then gets the response from its start again.
    int request(FeedOutput &output, const std::string &path, const nlohmann::json &data, const Receiver &receive);
    int transfer(FeedOutput &output, const std::string &path, const std::string &body, const Receiver &receive);

    const CloudAccess m_access;
    const TimeRange m_range;

    media::RawDemuxer m_demuxer{media::RawDemuxer::RawFile};
    std::vector<Sample> m_leadIn;    // from the last key frame on, until the range begins
    std::optional<int64_t> m_origin; // the demuxer's time of the first sample delivered
    bool m_hasReachedEnd = false;
};

} // namespace feeds
