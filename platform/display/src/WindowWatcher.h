#pragma once

#include <PlatformDisplay/VideoWindow.h>

#include <map>
#include <thread>

struct xcb_connection_t;

namespace display {

// Reports when host windows are uncovered or resized, which SDL does not notice. One connection and one thread serve
// the whole process.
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
        bool isVisible = false;
    };

    // Null without a display.
    static std::shared_ptr<WindowWatcher> instance();
    ~WindowWatcher();

    // Until the listener is destroyed.
    void watch(uint32_t window, std::weak_ptr<Listener> listener);

    // Asks the X server. Nothing when the window does not exist.
    std::optional<State> query(uint32_t window) const;

private:
    explicit WindowWatcher(xcb_connection_t *connection);
    void run();
    void notify(uint32_t window);

    xcb_connection_t *const m_connection;
    std::mutex m_mutex; // guards the listeners
    std::multimap<uint32_t, std::weak_ptr<Listener>> m_listeners;
    std::thread m_thread;
};

} // namespace display
