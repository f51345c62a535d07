/*
 * Fetches a recording from the cloud service and hands its samples to the output, with times that
 * count from the first key frame delivered. run asks for one page of the file list after another,
 * fetchPage downloads the files of a page in turn, and each file goes through the demuxer to
 * deliver, which cuts the stream to the range. Both kinds of request go through request, which
 * repeats failed transfers. The demuxer, the origin and the end flag live across files, so files
 * must be fetched in list order.
 */
#include "CloudFeed.h"

#include <Ardley/Results.h>
#include <Ardley/VoskLog.h>
#include <Deployment/Deployment.h>
#include <PlatformMedia/RawDataSignature.h>
#include <PlatformOs/Folders.h>

#include <curl/curl.h>
#include <nlohmann/json.hpp>

namespace quillan {

using namespace std::chrono;
using namespace vosk;
using Json = nlohmann::json;

namespace {

constexpr char listPath[] = "timeline/raw/list";
constexpr char downloadPath[] = "timeline/file/download";
constexpr int pageSize = 100;
constexpr size_t maxResponseSize = 256 << 20;
constexpr seconds readAhead{30};
constexpr seconds retryDelay{1};
constexpr int64_t openRangeLength = 24 * 60 * 60 * 1000;

const Json &member(const Json &object, const char *name)
{
    // The shared null value lets lookups be chained through malformed JSON: find on anything but
    // an object also gives end(). Otherwise the result refers into the object, which must outlive
    // it.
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

size_t appendToResponse(char *data, size_t, size_t size, void *user)
{
    auto &response = *static_cast<std::string *>(user);
    // Taking fewer bytes than offered makes libcurl abort the transfer, so a response above 256
    // MiB ends as a network error.
    if (response.size() + size > maxResponseSize)
        return 0;
    response.append(data, size);
    return size;
}

// Unlike curl_easy_perform, this notices a cancellation at once. The thread keeps its connections between requests.
CURLcode perform(CURL *curl, FeedOutput &output)
{
    thread_local const std::unique_ptr<CURLM, CURLMcode (*)(CURLM *)> transfers(curl_multi_init(), curl_multi_cleanup);
    // Stands when the loop ends without a finished transfer, through cancellation or an error of
    // the multi handle.
    CURLcode result = CURLE_ABORTED_BY_CALLBACK;
    curl_multi_add_handle(transfers.get(), curl);
    for (int count = 0; !output.isCancelled() && curl_multi_perform(transfers.get(), &count) == CURLM_OK;) {
        if (const CURLMsg *message = curl_multi_info_read(transfers.get(), &count)) {
            result = message->data.result;
            break;
        }
        // Returns early on network activity; the 50 ms bound how long a cancellation can go
        // unnoticed.
        curl_multi_poll(transfers.get(), nullptr, 0, 50, nullptr);
    }
    // The caller frees its easy handle after this, and that handle must have left the multi handle
    // by then.
    curl_multi_remove_handle(transfers.get(), curl);
    return result;
}

} // namespace

std::optional<CloudAccess> CloudAccess::parse(const std::string &json)
{
    // Parsing without exceptions turns invalid text into a discarded value, whose members all read
    // as missing; the empty host then rejects it.
    const Json object = Json::parse(json, nullptr, false);
    CloudAccess access{stringMember(object, "host"), stringMember(object, "clientId"),
                       stringMember(object, "secretKey"), stringMember(object, "token"),
                       integerMember(object, "cloudDid")};
    // Two of the values become header lines.
    if (access.baseUrl.empty() || (access.clientId + access.token).find_first_of("\r\n") != std::string::npos)
        return {};
    if (access.baseUrl.find("://") == std::string::npos)
        access.baseUrl.insert(0, "https://");
    // Request paths are appended directly, so the base must end in exactly the slash that they
    // lack.
    if (access.baseUrl.back() != '/')
        access.baseUrl += '/';
    return access;
}

CloudFeed::CloudFeed(CloudAccess access, TimeRange range, GlobalConfiger &config)
    : m_access(std::move(access))
    , m_range{range.start, range.hasEnd() ? range.end : range.start + openRangeLength}
    , m_config(config)
{
}

// Cancellation and reaching the end both count as success; only a failed page gives an error.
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
    const Json query{
        {"cloudDid", m_access.cloudDid}, {"startTime", pageStart}, {"endTime", m_range.end}, {"pageSize", pageSize}};
    if (const int error = request(output, listPath, query, response))
        return error;
    const Json document = Json::parse(response, nullptr, false);
    const Json &page = member(document, "data"), &files = member(page, "rawList");
    if (!files.is_array()) {
        VOSK_TRACE("[Quillan] no list of raw files: %.200s\n", response.c_str());
        return VERR_PLAYBACK_SOURCE;
    }

    // Becomes true again only after a file has moved pageStart on. A page with nothing new
    // therefore ends the run instead of being requested forever.
    hasMore = false;
    for (const Json &entry : files) {
        const int64_t end = integerMember(entry, "endTime");
        // Skips what earlier pages have covered. With pageStart at 5000, entries that end at 4000
        // or 5000 are passed over; one that ends at 7000 is fetched and moves pageStart to 7000.
        if (end <= pageStart)
            continue;
        // Leaving here can keep hasMore true, but run checks the same end flag and cancellation
        // before it asks for another page.
        if (m_hasReachedEnd || !output.waitForRoom(readAhead))
            break;
        if (const int error = fetchFile(output, entry))
            return error;
        pageStart = end;
        hasMore = member(page, "next") == true;
    }
    return VERR_NONE;
}

int CloudFeed::fetchFile(FeedOutput &output, const Json &entry)
{
    std::string file;
    const Json query{{"fileKey", integerMember(entry, "rawId")},
                     {"fileMark", stringMember(entry, "fileMark")},
                     {"encryptType", "B1"}};
    if (const int error = request(output, downloadPath, query, file))
        return error;
    // The service reports errors as JSON, and no packet begins with a brace.
    if (file.empty() || file[0] == '{') {
        VOSK_TRACE("[Quillan] no raw file: %.200s\n", file.c_str());
        return VERR_PLAYBACK_SOURCE;
    }

    // The start time comes from the service, so it is forced between 0 and the end of the range.
    m_demuxer.beginFile(std::clamp<int64_t>(integerMember(entry, "startTime"), 0, m_range.end));
    m_demuxer.append(reinterpret_cast<const uint8_t *>(file.data()), file.size());
    while (std::optional<Sample> sample = m_demuxer.next())
        deliver(output, std::move(*sample));
    return VERR_NONE;
}

// Playback can only begin at a key frame, so samples are held back from the latest one until a
// video frame reaches into the range. With a range start of 10000, 40 ms frames and key frames at
// 8000 and 9500, the frame at 9980 ends at 10020 and settles the origin: output begins with the
// key frame at 9500, now at time 0, and the frame at 9980 gets 480.
void CloudFeed::deliver(FeedOutput &output, Sample sample)
{
    const bool isVideo = sample.kind == Sample::Video;
    // Only video decides the end, and the flag is never taken back, so sound that follows the
    // first frame past the end is dropped too.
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
        // Sound held back with the key frame can be older than it, and would get a negative time.
        // Once the origin is known, this loop sees just the sample that has come in.
        if (next.time >= 0)
            output.deliver(std::move(next), m_demuxer.audioFormat());
    }
    m_leadIn.clear();
}

int CloudFeed::request(FeedOutput &output, const std::string &path, const Json &data, std::string &response)
{
    const std::string body = Json{{"data", data}}.dump();
    // The count is of repetitions: with 3, up to four transfers are made. VERR_PLAYBACK_SOURCE is
    // final, since asking again would not change the service's refusal. A cancelled sleep returns
    // the last error.
    for (int retries = m_config.GetConfigBaseData().dwReconnectCount;; --retries) {
        response.clear();
        const int result = transfer(output, path, body, response);
        if (result == VERR_NONE || result == VERR_PLAYBACK_SOURCE || retries <= 0 || !output.sleep(retryDelay))
            return result;
    }
}

int CloudFeed::transfer(FeedOutput &output, const std::string &path, const std::string &body, std::string &response)
{
    // The signature is made from the path with its leading slash and from this body, so the body
    // must be sent exactly as it is here.
    std::map<std::string, std::string> fields =
        media::signRawDataRequest(m_access.clientId, m_access.secretKey, '/' + path, body);
    if (path == listPath)
        fields["userToken"] = m_access.token;
    std::unique_ptr<curl_slist, void (*)(curl_slist *)> headers(nullptr, curl_slist_free_all);
    // Appending returns the head of the list; release and reset pass it on without freeing it in
    // between.
    for (const auto &[name, value] : fields)
        headers.reset(curl_slist_append(headers.release(), (name + ": " + value).c_str()));

    // Declared after the headers so that it is destroyed before them: libcurl does not copy the
    // header list.
    const std::unique_ptr<CURL, void (*)(CURL *)> handle(curl_easy_init(), curl_easy_cleanup);
    CURL *const curl = handle.get();
    if (!curl)
        return VERR_NO_MEMORY;
    const WJConfigerBaseData &options = m_config.GetConfigBaseData();
    curl_easy_setopt(curl, CURLOPT_URL, (m_access.baseUrl + path).c_str());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, headers.get());
    // Makes the request a POST. libcurl keeps only the pointer, so the body must outlive the
    // transfer.
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, body.c_str());
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, appendToResponse);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &response);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(options.dwConnTimeout));
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    // libcurl takes whole seconds, so the timeout is rounded up: 2500 ms become 3 s, while 0 stays
    // 0 and turns the check off. It measures a stall, not the whole transfer, so a long download
    // may go on while bytes arrive.
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, (long(options.dwRecvTimeout) + 999) / 1000);
    // Trusted in addition to the system's CAs, which libcurl finds in their own folder.
    const SharedString configured = m_config.GetHttpsCertFile();
    std::string authorities;
    for (const std::string &file : {configured ? *configured : std::string(), deployment::extraCertificateFile()}) {
        if (std::string content; os::readFile(file, content))
            authorities += content + '\n';
    }
    curl_blob blob{authorities.data(), authorities.size(), CURL_BLOB_COPY};
    if (!authorities.empty())
        curl_easy_setopt(curl, CURLOPT_CAINFO_BLOB, &blob);

    const CURLcode result = perform(curl, output);
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    if (result == CURLE_OK && status == 200)
        return VERR_NONE;
    VOSK_TRACE("[Quillan] %s: %s, status %ld\n", path.c_str(), curl_easy_strerror(result), status);
    // Server errors from 500 up may pass, so they get a code that request retries; any other
    // status gets the final one.
    if (result == CURLE_OK)
        return status >= 500 ? VERR_DATA_SOURCE : VERR_PLAYBACK_SOURCE;
    return result == CURLE_OPERATION_TIMEDOUT ? VERR_RECV_TIMEOUT : VERR_NETWORK_CONNECT;
}

} // namespace quillan
