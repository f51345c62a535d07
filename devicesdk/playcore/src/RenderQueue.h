#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

struct AVFrame;

namespace playcore {

// Shows the pictures of a decoder, on a thread that starts with the first. Each is on the screen for at least 50 ms,
// unless several wait: the stream is faster then.
class RenderQueue
{
public:
    static constexpr size_t capacity = 80 << 20; // bytes

    ~RenderQueue() { close(); }

    void open(uintptr_t window);
    void showText(const char *text);

    // Copies a picture of YUV 4:2:0. One that finds no room empties the queue.
    void push(const AVFrame &frame);

    // Returns when nothing is drawn any more.
    void close();

private:
    struct Picture
    {
        int width, height;
        size_t size;
        std::unique_ptr<uint8_t[]> data; // without padding
    };

    void render_thread();

    int m_port = 0;
    std::thread m_thread;

    std::mutex m_lock; // guards the rest
    std::condition_variable m_changed;
    bool m_isRunning = false;
    std::deque<Picture> m_pictures;
    size_t m_byteCount = 0; // of m_pictures
};

} // namespace playcore
