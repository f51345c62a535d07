#pragma once

#include "Worker.h"

#include <functional>
#include <string>

struct AVPacket;

// The key of one protected camera, from the security kit. Creating it starts the fetch. One thread at a time decrypts.
class StreamKey
{
public:
    using Logger = std::function<void(const std::string &line)>;
    enum Outcome {
        Decrypted,
        Damaged,  // concerns this packet only
        Rejected, // most likely the wrong key
        NoKey
    };

    StreamKey(std::string userId, std::string macId, const std::string &deviceId, const std::string &token,
              Logger logger);
    ~StreamKey();
    StreamKey(const StreamKey &) = delete;

    // The kit's result for the first fetch.
    int StartResult() const { return m_startResult; }
    const std::string &Request() const { return m_request; }

    // Called before a stream is opened. Fetches a rejected key again, and lets Decrypt wait again after a time-out.
    void ForgetFailures();

    // Waits up to 50 seconds for the key, or until `isStopped`. Unless it is Decrypted, the packet must be dropped.
    Outcome Decrypt(AVPacket &packet, const std::function<bool()> &isStopped);

private:
    int StartFetch();
    bool ReleaseIfRejected();

    const std::string m_userId;
    const std::string m_macId;
    const std::string m_request;
    const Logger m_logger;
    int m_startResult = 0;
    Clock::time_point m_lastFetch;
    bool m_hasTimedOut = false;
    bool m_wasRejected = false;
    std::basic_string<uint8_t> m_plain;
};
