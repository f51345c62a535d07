#pragma once

#include <Ketterby/Records.h>
#include <SourceFeeds/Feed.h>

#include <mutex>

namespace ketterby {

// The options of a parser. Any thread may call it; callbacks are called without a lock, on the calling thread.
class Settings
{
public:
    void set(uint32_t option, const void *value);

    std::vector<feeds::TimeRange> timeline() const;
    // The address that follows the current one, once; "" when there is none.
    std::string takeNextAddress();
    feeds::Timeouts timeouts() const;
    feeds::HttpOptions httpOptions() const;

    void sendEvent(uint32_t value) const;
    void sendFrame(const WJ2SPLITTERRECORDCBDATA &frame) const;

private:
    mutable std::mutex m_mutex; // guards everything below
    std::vector<feeds::TimeRange> m_timeline;
    std::string m_nextAddress;
    std::string m_caFile;
    std::string m_headers;
    std::string m_requestId;
    feeds::Timeouts m_timeouts;
    int m_retryCount = feeds::HttpOptions().retryCount;
    WJ2SPLITERCALLBACK m_eventCallback{};
    WJ2SPLITTERRECORDCALLBACK m_recordCallback{};
};

} // namespace ketterby
