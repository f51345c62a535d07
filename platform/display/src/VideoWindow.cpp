#include <PlatformDisplay/VideoWindow.h>

#include "Composer.h"
#include "HostWindow.h"
#include "WindowWatcher.h"

#include <atomic>
#include <chrono>
#include <mutex>
#include <utility>

namespace display {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

// No event reports that a parent of the host was hidden, so the X server is asked now and then.
constexpr auto stateLifetime = 1s;

// Players draw a paused frame many times a second. Repeating it now and then repairs what the toolkit painted over it.
constexpr auto repeatInterval = 200ms;

std::atomic<uint64_t> shownFrames{0};

// The last frame of a host window. Shared with the watcher's thread, which may hold it beyond close().
class Surface : public WindowWatcher::Listener
{
public:
    Surface(uintptr_t host, const WindowWatcher &watcher) : m_host(uint32_t(host)), m_watcher(watcher) {}
    virtual ~Surface() = default;

    bool open()
    {
        const std::lock_guard lock(m_mutex);
        if (updateState())
            m_window.emplace(m_watcher.connection(), m_host, m_state.depth);
        return m_window.has_value();
    }

    void close()
    {
        forget();
        const std::lock_guard lock(m_mutex);
        m_window.reset();
    }

    Size size()
    {
        const std::lock_guard lock(m_mutex);
        updateState();
        return m_state.size;
    }

    bool show(const AVFrame &frame, LayoutFunction layout)
    {
        const std::lock_guard lock(m_mutex);
        // While we hold a reference, the decoder cannot put another frame at the same address.
        if (!m_frame || m_frame->data[0] != frame.data[0]) {
            m_frame.reset(av_frame_clone(&frame));
            m_isComposed = false;
            m_isFrameNew = true;
        }
        m_layoutFunction = std::move(layout);
        return m_frame && draw();
    }

    bool redraw()
    {
        const std::lock_guard lock(m_mutex);
        return draw();
    }

    void forget()
    {
        const std::lock_guard lock(m_mutex);
        m_frame.reset();
        m_layoutFunction = nullptr;
    }

    void windowChanged() override
    {
        const std::lock_guard lock(m_mutex);
        m_stateTime = m_presentTime = {};
        draw();
        m_presentTime = {}; // the toolkit handles the same event, perhaps after us
    }

private:
    bool updateState()
    {
        const std::optional<WindowWatcher::State> state = m_watcher.query(m_host);
        m_state = state.value_or(WindowWatcher::State{});
        m_stateTime = Clock::now();
        return state.has_value();
    }

    bool draw()
    {
        if (!m_frame || !m_window)
            return true;
        const Clock::time_point now = Clock::now();
        if (now - m_stateTime > stateLifetime)
            updateState();
        if (!m_state.isVisible)
            return !m_state.size.isEmpty();

        Layout layout = layoutFor(*m_frame, m_state.size, m_layoutFunction);
        if (!m_isComposed || m_composedSize != m_state.size || !(layout == m_layout)) {
            m_layout = std::move(layout);
            m_composedSize = m_state.size;
            m_isComposed = m_composer.compose(*m_frame, m_layout, m_window->canvas(m_state.size));
        } else if (now - m_presentTime < repeatInterval) {
            return true;
        }
        m_presentTime = now;
        if (!m_isComposed)
            return false;
        m_window->present();
        shownFrames += std::exchange(m_isFrameNew, false);
        return true;
    }

    const uint32_t m_host;
    const WindowWatcher &m_watcher;

    std::mutex m_mutex; // guards everything below
    std::optional<HostWindow> m_window;
    WindowWatcher::State m_state;
    Clock::time_point m_stateTime, m_presentTime;
    media::Owned<AVFrame> m_frame;
    LayoutFunction m_layoutFunction;
    Composer m_composer;
    Layout m_layout;
    Size m_composedSize;
    bool m_isFrameNew = false; // m_frame has not been on the screen yet
    bool m_isComposed = false; // the window's canvas shows m_frame in m_layout and m_composedSize
};

} // namespace

uint64_t shownFrameCount()
{
    return shownFrames;
}

struct VideoWindow::Impl
{
    std::shared_ptr<WindowWatcher> watcher;
    std::shared_ptr<Surface> surface;
};

std::unique_ptr<VideoWindow> VideoWindow::attach(uintptr_t host)
{
    const std::shared_ptr<WindowWatcher> watcher = WindowWatcher::instance();
    if (!watcher)
        return {};
    const auto surface = std::make_shared<Surface>(host, *watcher);
    std::unique_ptr<VideoWindow> window(new VideoWindow(std::make_unique<Impl>(Impl{watcher, surface})));
    watcher->watch(uint32_t(host), surface);
    return surface->open() ? std::move(window) : nullptr;
}

VideoWindow::VideoWindow(std::unique_ptr<Impl> impl) : m_impl(std::move(impl)) {}

VideoWindow::~VideoWindow()
{
    m_impl->surface->close();
}

Size VideoWindow::size() const
{
    return m_impl->surface->size();
}

bool VideoWindow::show(const AVFrame &frame, LayoutFunction layout)
{
    return m_impl->surface->show(frame, std::move(layout));
}

bool VideoWindow::redraw()
{
    return m_impl->surface->redraw();
}

void VideoWindow::forget()
{
    m_impl->surface->forget();
}

} // namespace display
