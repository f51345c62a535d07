#include "VoskRawDataDownload.h"

#include <PlatformMedia/RawDataService.h>
#include <PlatformMedia/RawPacket.h>

#include <nlohmann/json.hpp>

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

namespace vosk {
namespace {

using namespace std::chrono;
using nlohmann::json;

const std::string listPath = "timeline/raw/list", filePath = "timeline/file/download";
constexpr int httpOk = 200, jsonResponse = 510;
constexpr std::size_t mostAtOnce = 6; // requests for raw files; the service has other clients, too
constexpr char tooLong[] = "response too long";

std::string newDownloadFileName(const RawDataDownloadParam &task)
{
    static std::atomic<std::int64_t> counter{
        duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count()};
    const bool needsSlash = !task.tmpPath.empty() && task.tmpPath.back() != '/';
    return task.tmpPath + (needsSlash ? "/+" : "+") + std::to_string(task.startTime) + '+' +
           std::to_string(task.endTime) + '+' + task.deviceId + '+' + task.cloudDid + '+' + std::to_string(++counter);
}

// Opens or creates a file for reading and writing, at its end.
File createFile(const std::string &path)
{
    const int descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    File file(descriptor < 0 ? nullptr : fdopen(descriptor, "r+b"));
    return file && fseeko(file.get(), 0, SEEK_END) == 0 ? std::move(file) : nullptr;
}

// Reads the members of a JSON object, and remembers the first that is missing or has another type.
struct Members
{
    const char *wrongKey = nullptr;

    const json &get(const json &object, const char *key, bool (json::*hasType)() const noexcept)
    {
        static const json null;
        if (const auto member = object.find(key); member != object.end() && ((*member).*hasType)())
            return *member;
        wrongKey = wrongKey ? wrongKey : key;
        return null;
    }
};

} // namespace

int VoskRawDataDownload::start(const RawDataDownloadParam &task, const Callback &callback)
{
    m_task = task;
    m_callback = callback;
    const bool isDownloaded = !task.rawList.empty() && std::size_t(task.currentIndex) >= task.rawList.size();
    if (isDownloaded || (!isStopped() && m_task.checkValid() == 0 && openFiles() && downloadRawFiles()))
        onComplete();
    else if (m_task.errorCode != 0 && !isStopped())
        onFailure();
    m_http.dropPrepared();
    m_downloadFile.reset();
    m_taskFile.reset();
    return m_task.errorCode == 0 ? 0 : -1;
}

void VoskRawDataDownload::stop()
{
    {
        const std::lock_guard lock(m_mutex);
        m_isStopped = true;
        m_recentBytes = 0;
    }
    m_stopped.notify_all();
    m_http.stop();
}

unsigned VoskRawDataDownload::getSpeed()
{
    const std::lock_guard lock(m_mutex);
    const auto now = steady_clock::now();
    if (const auto elapsed = duration_cast<seconds>(now - m_speedTime).count(); elapsed >= 1) {
        m_speed = unsigned(std::exchange(m_recentBytes, 0) / elapsed);
        m_speedTime = now;
    }
    return m_speed;
}

// Also fetches the list of raw files, unless the task has it already.
bool VoskRawDataDownload::openFiles()
{
    const bool isNew = m_task.configFileName.empty() || m_task.saveFileName.empty();
    if (isNew) {
        m_task.saveFileName = newDownloadFileName(m_task);
        m_task.configFileName = m_task.saveFileName + RawDataDownloadParam::taskFileSuffix;
    }
    if (m_task.filePos == 0)
        std::remove(m_task.saveFileName.c_str());
    if (!(m_taskFile = createFile(m_task.configFileName)))
        return fail("download config file open fail");
    if (!(m_downloadFile = createFile(m_task.saveFileName)))
        return fail("download file open fail");
    if (!dropPartialRawFile())
        return false;
    if (!m_task.rawList.empty() || getRawDataList())
        return true;
    if (isNew) { // the caller has not heard of these names, and could neither resume nor delete the files
        removeFile(m_task.saveFileName);
        removeFile(m_task.configFileName);
    }
    return false;
}

bool VoskRawDataDownload::getRawDataList()
{
    std::vector<RawDataRegion> &regions = m_task.regions;
    if (regions.empty())
        return fail("regions null");
    auto first = regions.end(), last = regions.begin();
    for (; last != regions.end(); ++last) {
        if (last->startTime <= m_task.startTime)
            first = last;
        if (last->endTime >= m_task.endTime)
            break;
    }
    if (first == regions.end() || last == regions.end())
        return fail("regions no current video");

    for (auto region = first; region <= last; ++region) {
        if (!listRegion(*region, region == first ? m_task.startTime : region->startTime,
                        region == last ? m_task.endTime : region->endTime))
            return false;
    }
    return m_task.rawList.empty() ? fail("get raw list null") : m_task.saveRawDataParam(m_taskFile.get()) == 0;
}

bool VoskRawDataDownload::listRegion(RawDataRegion &region, std::int64_t from, std::int64_t to)
{
    if (region.urlBase.back() != '/')
        region.urlBase += '/';
    for (;;) {
        HttpDownloadParam request =
            signedRequest(region.urlBase, listPath,
                          R"({"data":{"cloudDid":)" + m_task.cloudDid + R"(,"startTime":)" + std::to_string(from) +
                              R"(,"endTime":)" + std::to_string(to) + R"(,"pageSize":1000}})");
        request.headers["userToken"] = m_task.userToken;
        receive(request, true);
        if (isStopped() || m_task.errorCode != 0)
            return false;
        if (m_task.httpCode == 0 || m_task.contentLength == 0 || std::size_t(m_task.contentLength) != m_response.size())
            return fail("get raw list connect fail");

        const std::size_t countBefore = m_task.rawList.size();
        bool hasNext = false;
        if (!readListPage(m_response, region.urlBase, hasNext))
            return false;
        if (!hasNext || m_task.rawList.size() == countBefore)
            return true;
        const std::int64_t end = m_task.rawList.back().endTime;
        if (end <= from || end > to)
            return true;
        from = end;
    }
}

bool VoskRawDataDownload::readListPage(const std::string &page, const std::string &urlBase, bool &hasNext)
{
    const json response = json::parse(page, nullptr, false);
    if (response.is_discarded())
        return fail("get raw list parse json fail");
    Members members;
    const auto failForKey = [&] { return fail(std::string("json get param error key: ") + members.wrongKey); };
    const json &data = members.get(response, "data", &json::is_object);
    hasNext = members.get(data, "next", &json::is_boolean) == true;
    members.get(data, "encryptType", &json::is_string);
    const json &list = members.get(data, "rawList", &json::is_array);
    if (members.wrongKey)
        return failForKey();
    if (m_task.rawList.size() + list.size() > std::size_t(m_task.maxRawCount))
        return fail("get raw list max size");

    for (const json &element : list) {
        const json &id = members.get(element, "rawId", &json::is_number_integer);
        const json &mark = members.get(element, "fileMark", &json::is_string);
        const json &start = members.get(element, "startTime", &json::is_number_integer);
        const json &end = members.get(element, "endTime", &json::is_number_integer);
        if (members.wrongKey)
            return failForKey();
        RawDataItem item{id, {}, {}, start, end};
        if (mark.get<std::string>().copy(item.fileMark, sizeof item.fileMark) == sizeof item.fileMark)
            return fail("get raw list raw mark too long");
        urlBase.copy(item.urlBase, sizeof item.urlBase - 1);
        m_task.rawList.push_back(item);
    }
    return true;
}

bool VoskRawDataDownload::downloadRawFiles()
{
    std::size_t requested = 0;   // raw files up to this one
    std::size_t countAtOnce = 1; // until one has arrived
    for (unsigned retries = 0; std::size_t(m_task.currentIndex) < m_task.rawList.size();) {
        if (m_task.save(m_taskFile.get()) == 0)
            m_callback(m_task);
        m_task.errorCode = RawDataDownloadParam::NoError; // only the resuming suffers from an outdated task file

        const std::size_t index = m_task.currentIndex, end = std::min(index + countAtOnce, m_task.rawList.size());
        for (requested = std::max(requested, index); countAtOnce > 1 && requested < end; ++requested)
            m_http.prepare(fileRequest(m_task.rawList[requested]));
        receive(fileRequest(m_task.rawList[index]));
        if (isStopped() || m_task.errorCode != 0)
            return false;
        if (m_task.recvSize == m_task.contentLength && m_task.httpCode != jsonResponse &&
            media::beginsRawFile(m_fileStart)) {
            m_task.filePos += m_task.contentLength;
            ++m_task.currentIndex;
            countAtOnce = retries == 0 ? mostAtOnce : 1; // not over a line or at a service that has had trouble
            continue;
        }

        const bool isRefused = m_task.httpCode == jsonResponse;
        const std::string reason = isRefused ? "http code 510: " + m_response : "recv data error";
        if ((isRefused && !media::isTemporaryRefusal(m_response)) || ++retries > unsigned(m_task.maxRetry))
            return fail(reason);
        m_http.dropPrepared(); // each of them may have suffered, too, and would count as another retry
        requested = 0;
        countAtOnce = 1;
        if (!prepareRetry(reason))
            return false;
    }
    return true;
}

// Cuts the download file after the last complete raw file, where the next one is to be written.
bool VoskRawDataDownload::dropPartialRawFile()
{
    return (fseeko(m_downloadFile.get(), m_task.filePos, SEEK_SET) == 0 &&
            ftruncate(fileno(m_downloadFile.get()), m_task.filePos) == 0) ||
           fail("start change download file size fail");
}

bool VoskRawDataDownload::prepareRetry(const std::string &reason)
{
    if (!dropPartialRawFile())
        return false;
    onError(reason, RawDataDownloadParam::WillRetry);
    m_task.errorCode = RawDataDownloadParam::NoError;
    std::unique_lock lock(m_mutex);
    return !m_stopped.wait_for(lock, 1s, [this] { return m_isStopped; });
}

bool VoskRawDataDownload::fail(const std::string &text)
{
    m_task.setError(text);
    return false;
}

HttpDownloadParam VoskRawDataDownload::signedRequest(const std::string &urlBase, const std::string &path,
                                                     const std::string &body) const
{
    HttpDownloadParam request{urlBase + path, m_task.caFile, m_task.timeout, m_task.headers, body, {}, {}};
    for (const auto &[key, value] : media::signRawDataRequest(m_task.accessKey, m_task.secretKey, '/' + path, body))
        request.headers[key] = value;
    return request;
}

HttpDownloadParam VoskRawDataDownload::fileRequest(const RawDataItem &item) const
{
    return signedRequest(item.urlBase, filePath,
                         R"({"data":{"fileKey":)" + std::to_string(item.rawId) + R"(,"fileMark":)" +
                             json(item.fileMark).dump(-1, ' ', false, json::error_handler_t::replace) +
                             R"(,"encryptType":"B1"}})");
}

// The response goes to the download file when it is raw data, else to m_response.
void VoskRawDataDownload::receive(HttpDownloadParam request, bool isList)
{
    request.onHeader = [this](const std::string &key, const std::string &value) { onHttpHeader(key, value); };
    request.onResponse = [this, isList](const char *data, std::size_t length) {
        onHttpResponse(data, length, !isList && m_task.httpCode == httpOk);
    };
    m_task.httpCode = m_task.contentLength = m_task.recvSize = 0;
    m_response.clear();
    m_fileStart.clear();
    m_http.download(request);
}

void VoskRawDataDownload::onHttpHeader(const std::string &key, const std::string &value)
{
    if (key == "__status_code") {
        m_response.clear();
        m_task.httpCode = isDecimal(value, 8) ? std::stoi(value) : 0;
        if (m_task.httpCode != httpOk && m_task.httpCode != jsonResponse)
            fail(isDecimal(value, 8) ? "http error code error" : "http error code format error");
    } else if (key == "content-length") {
        if (!isDecimal(value, 17))
            fail("http file len format error");
        else if (std::stoull(value) > media::maxRawFileSize)
            fail(tooLong);
        else
            m_task.contentLength = std::stoi(value);
    } else if (key == "content-type" && m_task.httpCode == httpOk &&
               value.find("application/json") != std::string::npos) {
        m_task.httpCode = jsonResponse; // the service sends its errors with the status 200
    }
    if (m_task.errorCode != 0)
        m_http.stop();
}

void VoskRawDataDownload::onHttpResponse(const char *data, std::size_t length, bool isRawFile)
{
    m_task.recvSize = std::int32_t(m_task.recvSize + length);
    m_fileStart.append(data, std::min(length, media::RawHeader::byteCount - m_fileStart.size()));
    if (std::size_t(m_task.recvSize) > (isRawFile ? media::maxRawFileSize : media::maxRawListSize)) {
        fail(tooLong);
        m_http.stop();
    } else if (!isRawFile) {
        m_response.append(data, length);
    } else if (std::fwrite(data, 1, length, m_downloadFile.get()) != length || std::fflush(m_downloadFile.get()) != 0) {
        fail("download file save fwrite error");
        m_http.stop();
    }
    const std::lock_guard lock(m_mutex);
    m_recentBytes += length;
}

void VoskRawDataDownload::onError(const std::string &text, int code)
{
    m_task.errorCode = code;
    if (!text.empty())
        m_task.errorMsg = text;
    LOG_ERROR("VoskRawDataDownload::onError %s", m_task.errorMsg.c_str());
    m_callback(m_task);
}

// Leaves complete raw files only, for a task that is resumed later.
void VoskRawDataDownload::onFailure()
{
    const std::string reason = m_task.errorMsg;
    if (m_downloadFile)
        dropPartialRawFile();
    onError(reason, RawDataDownloadParam::Failed);
}

// A task file that cannot be written reaches the callback as an error.
void VoskRawDataDownload::onComplete()
{
    m_task.configFileName.clear();
    if (m_taskFile)
        m_task.save(m_taskFile.get());
    m_callback(m_task);
}

bool VoskRawDataDownload::isStopped()
{
    const std::lock_guard lock(m_mutex);
    return m_isStopped;
}

} // namespace vosk
