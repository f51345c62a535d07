#pragma once

#include <PlatformDisplay/VideoWindow.h>

#include <map>
#include <mutex>
#include <thread>

struct xcb_connection_t;

namespace display {

// Reports when host windows are uncovered or resized. One thread serves the whole process.
class WindowWatcher
{
public:
    class Listener
    {
    public:
        // Called on the watcher's thread.
        virtual void windowChanged() = 0;

    protected:
        ~Listener() = default;
    };

    struct State
    {
        Size size;
        int depth = 0; // bits per pixel
        bool isVisible = false;
    };

    // Null without a display.
    static std::shared_ptr<WindowWatcher> instance();
    ~WindowWatcher();

    // Until the listener is destroyed.
    void watch(uint32_t window, std::weak_ptr<Listener> listener);

    // Asks the X server. Nothing when the window does not exist.
    std::optional<State> query(uint32_t window) const;

    // For drawing, on any thread.
    xcb_connection_t *connection() const { return m_requests; }

private:
    WindowWatcher(xcb_connection_t *events, xcb_connection_t *requests);
    void run();
    void notify(uint32_t window);

    // Replies on the connection for events would wake its thread.
    xcb_connection_t *const m_events, *const m_requests;
    std::mutex m_mutex; // guards the listeners
    std::multimap<uint32_t, std::weak_ptr<Listener>> m_listeners;
    std::thread m_thread;
};

} // namespace display
