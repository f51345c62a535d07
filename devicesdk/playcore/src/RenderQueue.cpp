/*
 * Copies decoded pictures into a bounded queue and draws them through H264Play on a thread of its
 * own, so that slow drawing does not hold up the decoder. push() adds at the back and
 * render_thread() takes from the front, both under m_lock, while the drawing itself happens
 * without it. open() must come first, as it gets the port that the other calls use.
 */
#include "RenderQueue.h"

#include <H264Play/H264Play.h>
#include <PlatformOs/Threads.h>

extern "C" {
#include <libavutil/frame.h>
#include <libavutil/imgutils.h>
}

#include <chrono>
#include <cstring>

namespace playcore {
namespace {

constexpr std::chrono::milliseconds pictureTime{50};
constexpr size_t mostWaiting = 3;

} // namespace

// Problems of the display never reach the caller: recording goes on without it.
void RenderQueue::open(uintptr_t window)
{
    H264Play_GetPort(&m_port);
    H264Play_SetStreamMode(m_port, 0);
    const char header = 0;
    H264Play_OpenStream(m_port, &header, 1, 25'600'000);
    H264Play_Play(m_port, window);
}

void RenderQueue::showText(const char *text)
{
    H264Play_Text description;
    description.left = description.top = 10;
    std::strncpy(description.text, text, sizeof description.text - 1);
    description.colour = 0xFF00;
    H264Play_SetText(m_port, &description);
}

void RenderQueue::push(const AVFrame &frame)
{
    const int size = av_image_get_buffer_size(AV_PIX_FMT_YUV420P, frame.width, frame.height, 1);
    Picture picture{frame.width, frame.height, size_t(size), std::unique_ptr<uint8_t[]>(new uint8_t[size])};
    av_image_copy_to_buffer(picture.data.get(), size, frame.data, frame.linesize, AV_PIX_FMT_YUV420P, frame.width,
                            frame.height, 1);

    const std::lock_guard lock(m_lock);
    if (m_byteCount + picture.size > capacity) {
        m_pictures.clear();
        m_byteCount = 0;
    }
    m_byteCount += picture.size;
    m_pictures.push_back(std::move(picture));
    if (!m_isRunning) {
        // The new thread begins by taking m_lock, which is held here, so it cannot find
        // m_isRunning still false and end at once.
        m_thread = os::startThread("render", [this] { render_thread(); });
        m_isRunning = true;
    }
    m_changed.notify_all();
}

void RenderQueue::close()
{
    {
        const std::lock_guard lock(m_lock);
        m_isRunning = false;
        m_changed.notify_all();
    }
    // Joined without the lock, because the thread must take it again to see that it should end.
    if (m_thread.joinable())
        m_thread.join();
    m_pictures.clear();
    H264Play_FreePort(m_port);
}

void RenderQueue::render_thread()
{
    std::unique_lock lock(m_lock);
    for (;;) {
        m_changed.wait(lock, [this] { return !m_isRunning || !m_pictures.empty(); });
        // Paces the drawing: this waits 50 ms, but ends at once when four pictures are queued, so
        // a backlog shrinks to three without pauses.
        m_changed.wait_for(lock, pictureTime, [this] { return !m_isRunning || m_pictures.size() > mostWaiting; });
        if (!m_isRunning)
            return;
        const Picture picture = std::move(m_pictures.front());
        m_pictures.pop_front();
        m_byteCount -= picture.size;
        lock.unlock();
        H264Play_ShowPicture(m_port, picture.data.get(), picture.width, picture.height);
        lock.lock();
    }
}

} // namespace playcore
