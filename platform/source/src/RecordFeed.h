#pragma once

#include "Feed.h"

#include <Ardley/ExternalCorvaneIo.h>

#include <condition_variable>
#include <mutex>

namespace quillan {

// Lets bytes that are pushed be read like a stream buffer. Any thread may call it.
class PushedBytes final : public vosk::IExternalCorvaneIo
{
public:
    // Waits while too much is unread. False once closed.
    bool push(const uint8_t *data, size_t size);

    int IoOpen(void *) override { return 0; }
    int IoReopen(void *) override { return 0; }
    int IoClose() override;
    int IoRead(char *buffer, int capacity) override;

private:
    std::mutex m_mutex; // guards what follows
    std::condition_variable m_hasRoom;
    media::Bytes m_bytes;
    bool m_isClosed = false;
};

// Reads the records of a stream buffer: live video, or a range of the camera's memory card.
class RecordFeed : public Feed
{
public:
    RecordFeed(std::shared_ptr<vosk::IExternalCorvaneIo> io, TimeRange range, vosk::GlobalConfiger &config)
        : m_io(std::move(io)), m_range(range), m_config(config)
    {
    }

    int run(FeedOutput &output) override;

private:
    int receive(FeedOutput &output);
    bool isPastEnd(const Sample &sample) const;
    void reportError(int error);

    const std::shared_ptr<vosk::IExternalCorvaneIo> m_io;
    const TimeRange m_range;
    vosk::GlobalConfiger &m_config;
    int m_lastError = 0;
};

} // namespace quillan
