#pragma once

#include "relay/SessionContext.h"
#include "relay/UploadFile.h"

namespace KESH {

// Sends a log file to the relay in paced chunks, one file at a time. Thread-safe.
class LogUpload
{
public:
    explicit LogUpload(const SessionContext &session);

    // 0 when the upload starts, else -1.
    int SendLogFile(const char *path);

    // For the session thread.
    bool isRunning() const;
    // The chunk or the end package that is due; empty when none is.
    std::string WriteLogFile();
    void connectionEnded();

private:
    const SessionContext &m_session;

    mutable std::mutex m_mutex; // guards all below
    UploadFile m_file;
    std::string m_name;
    Millis m_lastChunkTime = 0;
    bool m_isEndPending = false;
};

} // namespace KESH
