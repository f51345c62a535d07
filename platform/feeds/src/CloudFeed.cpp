#include <SourceFeeds/CloudFeed.h>

#include <Ardley/Results.h>
#include <PlatformMedia/RawDataService.h>
#include <SourceFeeds/HttpResponse.h>

#include <nlohmann/json.hpp>

#include <algorithm>

namespace feeds {

using namespace std::chrono;
using namespace vosk;
using Json = nlohmann::json;

namespace {

constexpr char listPath[] = "timeline/raw/list";
constexpr char downloadPath[] = "timeline/file/download";
constexpr int pageSize = 100;
constexpr seconds readAhead{30};
constexpr minutes longestFile{30};
constexpr seconds retryDelay{1};
constexpr seconds minReserve{2}; // longer than what readers wait for before they play
constexpr int64_t openRangeLength = 24 * 60 * 60 * 1000;

const Json &member(const Json &object, const char *name)
{
    static const Json missing;
    const auto found = object.find(name);
    return found == object.end() ? missing : *found;
}

std::string stringMember(const Json &object, const char *name)
{
    const Json &value = member(object, name);
    return value.is_string() ? value.get<std::string>() : std::string();
}

int64_t integerMember(const Json &object, const char *name)
{
    const Json &value = member(object, name);
    return value.is_number_integer() ? value.get<int64_t>() : 0;
}

} // namespace

std::optional<CloudAccess> CloudAccess::parse(const std::string &json)
{
    const Json object = Json::parse(json, nullptr, false);
    CloudAccess access{stringMember(object, "host"), stringMember(object, "clientId"),
                       stringMember(object, "secretKey"), stringMember(object, "token"),
                       integerMember(object, "cloudDid")};
    // Two of the values become header lines.
    if (access.baseUrl.empty() || (access.clientId + access.token).find_first_of("\r\n") != std::string::npos)
        return {};
    if (access.baseUrl.find("://") == std::string::npos)
        access.baseUrl.insert(0, "https://");
    if (access.baseUrl.back() != '/')
        access.baseUrl += '/';
    return access;
}

CloudFeed::CloudFeed(CloudAccess access, TimeRange range)
    : m_access(std::move(access)), m_range{range.start, range.hasEnd() ? range.end : range.start + openRangeLength}
{
}

int CloudFeed::run(FeedOutput &output)
{
    int64_t pageStart = m_range.start;
    for (bool hasMore = true; hasMore && !m_hasReachedEnd && !output.isCancelled();) {
        if (const int error = fetchPage(output, pageStart, hasMore))
            return error;
    }
    return VERR_NONE;
}

int CloudFeed::fetchPage(FeedOutput &output, int64_t &pageStart, bool &hasMore)
{
    std::string response;
    const auto receive = [&](const std::string &bytes, size_t offset) {
        response.replace(offset, response.npos, bytes);
        return true;
    };
    const Json query{
        {"cloudDid", m_access.cloudDid}, {"startTime", pageStart}, {"endTime", m_range.end}, {"pageSize", pageSize}};
    if (const int error = request(output, listPath, query, receive))
        return error;
    const Json document = Json::parse(response, nullptr, false);
    const Json &page = member(document, "data"), &files = member(page, "rawList");
    if (!files.is_array()) {
        output.log("no list of raw files: " + response.substr(0, 200));
        return VERR_PLAYBACK_SOURCE;
    }

    hasMore = false;
    const bool isLastPage = member(page, "next") != true;
    for (const Json &entry : files) {
        const int64_t end = integerMember(entry, "endTime");
        if (end <= pageStart)
            continue;
        if (m_hasReachedEnd || !output.waitForRoom(readAhead))
            break;
        if (isLastPage && &entry == &files.back())
            output.beginLastRecording();
        if (const int error = fetchFile(output, entry))
            return error;
        pageStart = end;
        hasMore = !isLastPage;
    }
    return VERR_NONE;
}

// Delivers the file while it arrives: a minute of sharp video may take longer to fetch than an operator wants to wait.
int CloudFeed::fetchFile(FeedOutput &output, const Json &entry)
{
    m_demuxer.beginFile(std::clamp<int64_t>(integerMember(entry, "startTime"), 0, m_range.end));
    size_t demuxedSize = 0;
    const auto receive = [&](const std::string &bytes, size_t offset) {
        const size_t known = demuxedSize > offset ? std::min(bytes.size(), demuxedSize - offset) : 0;
        m_demuxer.append(reinterpret_cast<const uint8_t *>(bytes.data()) + known, bytes.size() - known);
        demuxedSize = std::max(demuxedSize, offset + bytes.size());
        while (!m_hasReachedEnd && output.queuedLength() < longestFile) {
            std::optional<Sample> sample = m_demuxer.next();
            if (!sample)
                break;
            deliver(output, std::move(*sample));
        }
        return !m_hasReachedEnd;
    };
    const Json query{{"fileKey", integerMember(entry, "rawId")},
                     {"fileMark", stringMember(entry, "fileMark")},
                     {"encryptType", "B1"}};
    if (const int error = request(output, downloadPath, query, receive))
        return error;

    // A few bytes that announce a static period become a minute of video, so the file may hold more than fits.
    for (std::optional<Sample> sample; output.waitForRoom(longestFile) && (sample = m_demuxer.next());)
        deliver(output, std::move(*sample));
    return VERR_NONE;
}

void CloudFeed::deliver(FeedOutput &output, Sample sample)
{
    const bool isVideo = sample.kind == Sample::Video;
    m_hasReachedEnd |= isVideo && sample.utc >= m_range.end;
    if (m_hasReachedEnd)
        return;

    if (!m_origin && sample.isKey)
        m_leadIn.clear();
    const bool isInRange = isVideo && sample.utc + sample.duration > m_range.start;
    m_leadIn.push_back(std::move(sample));
    if (!m_origin && isInRange)
        m_origin = m_leadIn.front().time;
    if (!m_origin)
        return;

    for (Sample &next : m_leadIn) {
        next.time -= *m_origin;
        if (next.time >= 0)
            output.deliver(std::move(next), m_demuxer.audioFormat());
    }
    m_leadIn.clear();
}

int CloudFeed::request(FeedOutput &output, const std::string &path, const Json &data, const Receiver &receive)
{
    const std::string body = Json{{"data", data}}.dump();
    for (int retries = output.httpOptions().retryCount;; --retries) {
        const int result = transfer(output, path, body, receive);
        const bool isFinal = result == VERR_NONE || result == VERR_PLAYBACK_SOURCE || result / 100 == 4;
        // The outage may be over before the queued video has been played.
        const bool isStillPlaying = !output.isPaused() && output.queuedLength() >= minReserve;
        if (isFinal || (retries <= 0 && !isStillPlaying) || !output.sleep(retryDelay))
            return result;
    }
}

int CloudFeed::transfer(FeedOutput &output, const std::string &path, const std::string &body, const Receiver &receive)
{
    HttpRequest request{m_access.baseUrl + path, {}, body};
    for (const auto &[name, value] : media::signRawDataRequest(m_access.clientId, m_access.secretKey, '/' + path, body))
        request.headers.push_back(name + ": " + value);
    if (path == listPath)
        request.headers.push_back("userToken: " + m_access.token);

    const bool isFile = path == downloadPath;
    HttpResponse received(request, output);
    size_t size = 0;
    std::string bytes;
    while (received.receive(bytes)) {
        if (size == 0) {
            // The service reports errors as JSON, and no packet begins with a brace.
            if (isFile && bytes[0] == '{') {
                output.log("no raw file: " + bytes.substr(0, 200));
                return media::isTemporaryRefusal(bytes) ? VERR_DATA_SOURCE : VERR_PLAYBACK_SOURCE;
            }
            if (isFile && bytes.size() < media::RawHeader::byteCount)
                continue;
            // A gateway may respond in place of the service.
            const size_t textStart = bytes.find_first_not_of(" \t\r\n");
            if (isFile ? !media::beginsRawFile(bytes) : textStart == bytes.npos || bytes[textStart] != '{')
                break;
        }
        if (!receive(bytes, size))
            return VERR_NONE;
        size += bytes.size();
        if (size > (isFile ? media::maxRawFileSize : media::maxRawListSize)) {
            output.log(path + ": response too long");
            return VERR_PLAYBACK_SOURCE;
        }
        bytes.clear();
    }
    int result = received.result();
    if (result == VERR_NONE && size == 0) {
        output.log("unexpected response to " + path + ": " + bytes.substr(0, 200));
        result = VERR_DATA_SOURCE;
    }
    if (result != VERR_NONE)
        output.log(path + " failed with " + std::to_string(result));
    return result;
}

} // namespace feeds
