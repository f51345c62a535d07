#include "relay/LogUpload.h"

#include "protocol/Builders.h"

#include <utility>

namespace KESH {

namespace {

constexpr std::size_t chunkSize = 5120;
constexpr Millis chunkInterval = 50;

// Progress is reported for every tenth chunk of the process.
std::atomic<unsigned> chunkCounter{0};

} // namespace

LogUpload::LogUpload(const SessionContext &session) : m_session(session) {}

int LogUpload::SendLogFile(const char *file)
{
    if (m_session.isStopping())
        return -1;
    if (!file) {
        SESSION_LOG(m_session, "The path of log file is null.\n");
        return -1;
    }
    const std::string path = file;
    if (path.empty() || path.size() > UploadFile::longestPath) {
        SESSION_LOG(m_session, "The path of log file is invalid: %s.\n", file);
        return -1;
    }
    const std::lock_guard lock(m_mutex);
    if (m_file.isOpen() || m_isEndPending) {
        SESSION_LOG(m_session, "In log file sending proc.\n");
        return -1;
    }
    const std::size_t slash = path.rfind('/');
    if (slash == std::string::npos || slash + 1 == path.size()) {
        SESSION_LOG(m_session, "Cannot get file name of %s.\n", file);
        return -1;
    }
    if (!m_file.open(path, "log"))
        return -1;
    m_name = path.substr(slash + 1);
    m_lastChunkTime = 0;
    SESSION_LOG(m_session, "log file %s added, size %lld, name %s\n", file, m_file.size(), m_name.c_str());
    m_session.wake();
    return 0;
}

bool LogUpload::isRunning() const
{
    const std::lock_guard lock(m_mutex);
    return m_file.isOpen() || m_isEndPending;
}

std::string LogUpload::WriteLogFile()
{
    UplinkPackage package;
    package.type = PACKAGE_LOG_FILE;

    std::unique_lock lock(m_mutex);
    if (std::exchange(m_isEndPending, false)) {
        lock.unlock();
        SESSION_LOG(m_session, "read log package from file finished and send\n");
        m_session.DealWithTypeCallback(NOTIFY_LOG_END, 0);
        package.number2 = PACKAGE_LOG_FILE;
        return SetMediaPackageCmd(package);
    }
    if (!m_file.isOpen() || (m_lastChunkTime != 0 && GetTickMs() - m_lastChunkTime <= chunkInterval))
        return {};

    const std::string chunk = m_file.read(chunkSize);
    m_lastChunkTime = GetTickMs();
    if (chunk.size() < chunkSize) {
        m_file.close();
        m_isEndPending = true;
    }
    const long long size = m_file.size(), offset = m_file.offset();
    package.payload = chunk;
    package.fileName = m_name;
    lock.unlock();

    if (chunk.empty())
        return {};
    if (++chunkCounter % 10 == 0 || offset == size) {
        SESSION_LOG(m_session, "read log package from file, size %zu, offset %lld, total %lld\n", chunk.size(), offset,
                    size);
        m_session.notifyProgress(NOTIFY_LOG_PROGRESS, size, offset);
    }
    return SetMediaPackageCmd(package);
}

void LogUpload::connectionEnded()
{
    std::unique_lock lock(m_mutex);
    const bool wasRunning = std::exchange(m_isEndPending, false) || m_file.isOpen();
    m_file.close();
    lock.unlock();
    if (wasRunning)
        m_session.DealWithTypeCallback(NOTIFY_LOG_END, ERR_CONNECT);
}

} // namespace KESH
