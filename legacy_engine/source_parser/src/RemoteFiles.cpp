#include "RemoteFiles.h"

#include <SourceFeeds/HttpResponse.h>

#include <algorithm>
#include <cstring>

namespace ketterby {

using feeds::HttpResponse;

namespace {

constexpr std::chrono::seconds retryDelay{1};
constexpr int rangeNotSatisfiable = 416; // for what lies behind the end of a file

bool isRefusal(int result)
{
    return result >= 400 && result < 500;
}

} // namespace

class RemoteFiles::File final : public media::InputStream
{
public:
    File(RemoteFiles &files, const std::string &url) : m_files(files), m_url(url) {}

    int read(uint8_t *buffer, int capacity) override
    {
        if (!receive())
            return m_hasEnded ? 0 : -1;
        const size_t size = std::min(m_received.size() - m_readSize, size_t(capacity));
        std::memcpy(buffer, m_received.data() + m_readSize, size);
        m_readSize += size;
        return int(size);
    }

    bool seek(int64_t position) override
    {
        if (position >= m_start && position <= m_start + int64_t(m_received.size())) {
            m_readSize = size_t(position - m_start);
            return true;
        }
        m_response.reset();
        m_received.clear();
        m_readSize = 0;
        m_start = position;
        m_hasEnded = false;
        return position >= 0;
    }

    int64_t size() override { return m_size; }
    bool isSeekable() const override { return m_hasRanges && m_size >= 0; }

    // Waits until there is something to read. False at the end, and after a failure.
    bool receive()
    {
        if (m_readSize < m_received.size())
            return true;
        m_start += int64_t(m_received.size());
        m_readSize = 0;
        m_received.clear();
        for (int retries = m_files.m_output.httpOptions().retryCount; !m_hasEnded && !m_files.isInterrupted();
             --retries) {
            if (!m_response) {
                // The first response tells whether the server knows ranges. Without them, the file comes from its
                // start.
                const int64_t offset = m_hasRanges ? m_start : 0;
                const std::vector<std::string> headers(offset == 0 ? 1 : 0, "Range: bytes=0-");
                m_response =
                    std::make_unique<HttpResponse>(feeds::HttpRequest{m_url, headers, {}, offset}, m_files.m_output);
                m_unwantedSize = size_t(m_start - offset);
                m_responseStart = m_start;
            }
            while (m_response->receive(m_received)) {
                m_size = m_response->fileSize();
                m_hasRanges = m_response->canSendParts();
                m_files.m_error = 0;
                const size_t dropped = std::min(m_unwantedSize, m_received.size());
                m_received.erase(0, dropped);
                m_unwantedSize -= dropped;
                if (!m_received.empty())
                    return true;
            }
            const int result = m_response->result();
            const bool hasIgnoredOffset = m_response->hasIgnoredOffset();
            m_response.reset();
            if (hasIgnoredOffset) { // although it says that it knows ranges: a proxy may have left them out
                m_hasRanges = false;
                ++retries;
                continue;
            }
            if (result == 0 && m_start > m_responseStart && m_start < m_size) {
                ++retries; // some servers send no more than a part of what they are asked for
                continue;
            }
            m_hasEnded = result == 0 || result == rangeNotSatisfiable;
            if (m_hasEnded || m_files.isInterrupted())
                break;
            m_files.m_error = result;
            m_files.m_isLost = !isRefusal(result) && retries <= 0;
            if (isRefusal(result) || retries <= 0 || !m_files.m_output.sleep(retryDelay))
                break;
        }
        return false;
    }

private:
    RemoteFiles &m_files;
    const std::string m_url;
    std::unique_ptr<HttpResponse> m_response;
    std::string m_received;
    size_t m_readSize = 0;
    int64_t m_start = 0; // of what was received
    int64_t m_size = -1;
    bool m_hasRanges = false;
    int64_t m_responseStart = 0;
    size_t m_unwantedSize = 0; // what the response still has from before m_start
    bool m_hasEnded = false;
};

std::unique_ptr<media::InputStream> RemoteFiles::open(const std::string &url)
{
    auto file = std::make_unique<File>(*this, url);
    file->receive();
    return m_error || isInterrupted() ? nullptr : std::move(file);
}

} // namespace ketterby
