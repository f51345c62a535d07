#include "Settings.h"

#include <Ketterby/Options.h>
#include <Onnery/Trace.h>

#include <algorithm>
#include <cstring>
#include <sstream>
#include <utility>

namespace ketterby {

using std::chrono::milliseconds;

namespace {

constexpr int64_t latestTime = int64_t(1) << 48;

std::string textAt(const void *value)
{
    return value ? static_cast<const char *>(value) : "";
}

template <typename Record>
Record recordAt(const void *value)
{
    Record record{};
    if (value)
        std::memcpy(&record, value, sizeof record);
    return record;
}

int countAt(const void *value)
{
    return std::max(0, recordAt<int>(value));
}

std::vector<feeds::TimeRange> timelineAt(const void *value)
{
    std::vector<feeds::TimeRange> timeline;
    const auto *bytes = static_cast<const char *>(value);
    const auto count = recordAt<int64_t>(value);
    for (int64_t i = 0; i < count; ++i) {
        const auto span = recordAt<WJ2TimelineSpan>(bytes + sizeof count + i * sizeof(WJ2TimelineSpan));
        const int64_t start = std::clamp<int64_t>(span.start, 0, latestTime);
        if (start > 0)
            timeline.push_back({start, std::clamp<int64_t>(span.end, 0, latestTime)});
    }
    return timeline;
}

} // namespace

void Settings::set(uint32_t option, const void *value)
{
    const std::lock_guard lock(m_mutex);
    switch (option) {
    case WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE:
        m_timeline = timelineAt(value);
        break;
    case WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL:
        m_nextAddress = textAt(value);
        break;
    case WJ2_CFG_SPLITTER_HTTPS_CERT_FILE:
        m_caFile = textAt(value);
        break;
    case WJ2_CFG_HTTPHEADERS:
        m_headers = textAt(value);
        break;
    case WJ2_CFG_SPLITTER_REQUEST_ID:
        m_requestId = textAt(value);
        break;
    case WJ2_CFG_SPLITTER_EVENT_CALLBACK:
        m_eventCallback = recordAt<WJ2SPLITERCALLBACK>(value);
        break;
    case WJ2_CFG_SPLITTER_RECORD_CALLBACK:
    case WJ2_CFG_SPLITTER_RECORD_CALLBACK_2:
        m_recordCallback = recordAt<WJ2SPLITTERRECORDCALLBACK>(value);
        break;
    case WJ2_CFG_SPLITER_CONN_TIMEOUT:
        m_timeouts.connect = milliseconds(countAt(value));
        break;
    case WJ2_CFG_SPLITER_RECV_TIMEOUT:
        m_timeouts.receive = milliseconds(countAt(value));
        break;
    case WJ2_CFG_SPLITTER_RECONNECT_COUNT:
        m_retryCount = countAt(value);
        break;
    case WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL:
        WJ2TraceSetLevel(countAt(value));
        break;
    }
}

std::vector<feeds::TimeRange> Settings::timeline() const
{
    const std::lock_guard lock(m_mutex);
    return m_timeline;
}

std::string Settings::takeNextAddress()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_nextAddress, {});
}

feeds::Timeouts Settings::timeouts() const
{
    const std::lock_guard lock(m_mutex);
    return m_timeouts;
}

feeds::HttpOptions Settings::httpOptions() const
{
    const std::lock_guard lock(m_mutex);
    feeds::HttpOptions options{m_retryCount, {}, {}};
    if (!m_caFile.empty())
        options.caFiles.push_back(m_caFile);
    std::istringstream lines(m_headers);
    for (std::string line; std::getline(lines, line);) {
        line.erase(line.find_last_not_of('\r') + 1);
        if (!line.empty())
            options.headers.push_back(line);
    }
    if (!m_requestId.empty())
        options.headers.push_back("X-Request-Id: " + m_requestId);
    return options;
}

void Settings::sendEvent(uint32_t value) const
{
    std::unique_lock lock(m_mutex);
    const WJ2SPLITERCALLBACK callback = m_eventCallback;
    lock.unlock();
    const WJ2SplitterEvent event{WJ2_EVENT_SPLITTER, value};
    if (callback.function)
        callback.function(&event, callback.user);
}

void Settings::sendFrame(const WJ2SPLITTERRECORDCBDATA &frame) const
{
    std::unique_lock lock(m_mutex);
    const WJ2SPLITTERRECORDCALLBACK callback = m_recordCallback;
    lock.unlock();
    if (callback.function)
        callback.function(&frame, callback.user);
}

} // namespace ketterby
