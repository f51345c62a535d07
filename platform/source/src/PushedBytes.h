#pragma once

#include <Ardley/ExternalCorvaneIo.h>
#include <PlatformMedia/Sample.h>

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

} // namespace quillan
