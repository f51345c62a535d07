/*
 * Turns X events on watched windows into calls to their listeners, and answers queries about a
 * window's size, depth and visibility. Events arrive on a connection of their own, where a thread
 * blocks until something happens, while queries and drawing use the second one. The callers of
 * instance() share ownership of a single watcher, whose destructor stops the thread before it
 * closes the connections.
 */
#include "WindowWatcher.h"

#include <PlatformOs/Threads.h>

#include <xcb/xcb.h>

#include <set>
#include <sys/socket.h>

namespace display {
namespace {

template <typename Reply>
auto owned(Reply *reply)
{
    return std::unique_ptr<Reply, void (*)(void *)>(reply, free);
}

xcb_window_t windowOf(const xcb_generic_event_t &event)
{
    // The top bit only marks events that another client sent, so it is masked out before
    // comparing.
    switch (event.response_type & 0x7F) {
    case XCB_EXPOSE:
        return reinterpret_cast<const xcb_expose_event_t &>(event).window;
    case XCB_CONFIGURE_NOTIFY:
        return reinterpret_cast<const xcb_configure_notify_event_t &>(event).window;
    case XCB_UNMAP_NOTIFY:
        return reinterpret_cast<const xcb_unmap_notify_event_t &>(event).window;
    case XCB_DESTROY_NOTIFY:
        return reinterpret_cast<const xcb_destroy_notify_event_t &>(event).window;
    default:
        return XCB_NONE;
    }
}

} // namespace

std::shared_ptr<WindowWatcher> WindowWatcher::instance()
{
    static std::mutex mutex; // guards `current`
    static std::weak_ptr<WindowWatcher> current;
    const std::lock_guard lock(mutex);
    // Succeeds while somebody still owns the watcher. After the last owner is gone, the next call
    // builds a new one.
    std::shared_ptr<WindowWatcher> watcher = current.lock();
    if (watcher)
        return watcher;

    xcb_connection_t *events = xcb_connect(nullptr, nullptr), *requests = xcb_connect(nullptr, nullptr);
    // xcb_connect() returns an object even on failure, and that object has to be disconnected too.
    if (xcb_connection_has_error(events) || xcb_connection_has_error(requests)) {
        xcb_disconnect(events);
        xcb_disconnect(requests);
        return {};
    }
    watcher.reset(new WindowWatcher(events, requests));
    current = watcher;
    return watcher;
}

// The thread uses the other members at once, which works because m_thread is declared last and so
// initialised last.
WindowWatcher::WindowWatcher(xcb_connection_t *events, xcb_connection_t *requests)
    : m_events(events), m_requests(requests), m_thread(os::startThread("window-watcher", [this] { run(); }))
{
}

WindowWatcher::~WindowWatcher()
{
    shutdown(xcb_get_file_descriptor(m_events), SHUT_RD); // ends the wait for events
    // The thread still reads from m_events until it ends, so joining comes before disconnecting.
    m_thread.join();
    xcb_disconnect(m_events);
    xcb_disconnect(m_requests);
}

void WindowWatcher::watch(uint32_t window, std::weak_ptr<Listener> listener)
{
    {
        const std::lock_guard lock(m_mutex);
        // Nobody unregisters, so entries of destroyed listeners are removed here.
        for (auto entry = m_listeners.begin(); entry != m_listeners.end();)
            entry = entry->second.expired() ? m_listeners.erase(entry) : std::next(entry);
        // Registered before the events are selected, so that the first event already finds its
        // listener. The lock is released before the wait for the server below, which would
        // otherwise hold up notify().
        m_listeners.emplace(window, std::move(listener));
    }
    const uint32_t events = XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY;
    // Waits until it has taken effect: a change after the next query() must not go unnoticed.
    free(xcb_request_check(m_events,
                           xcb_change_window_attributes_checked(m_events, window, XCB_CW_EVENT_MASK, &events)));
}

std::optional<WindowWatcher::State> WindowWatcher::query(uint32_t window) const
{
    // Both requests go out before the first wait, which costs one round trip instead of two.
    const auto attributesRequest = xcb_get_window_attributes(m_requests, window);
    const auto geometryRequest = xcb_get_geometry(m_requests, window);
    const auto attributes = owned(xcb_get_window_attributes_reply(m_requests, attributesRequest, nullptr));
    const auto geometry = owned(xcb_get_geometry_reply(m_requests, geometryRequest, nullptr));
    if (!attributes || !geometry)
        return {};
    // Viewable means that the window and all its ancestors are mapped, so a hidden parent counts
    // as invisible.
    return State{{geometry->width, geometry->height}, geometry->depth, attributes->map_state == XCB_MAP_STATE_VIEWABLE};
}

void WindowWatcher::run()
{
    while (auto event = owned(xcb_wait_for_event(m_events))) {
        std::set<xcb_window_t> changed;
        // Takes in everything that has already arrived, so a burst of resizes leads to one call
        // per window.
        for (; event; event.reset(xcb_poll_for_event(m_events)))
            changed.insert(windowOf(*event));
        for (const xcb_window_t window : changed)
            notify(window);
    }
}

void WindowWatcher::notify(uint32_t window)
{
    // Strong references keep the listeners alive during the calls. These happen without the lock,
    // so a slow listener does not block watch().
    std::vector<std::shared_ptr<Listener>> listeners;
    {
        const std::lock_guard lock(m_mutex);
        for (auto [entry, end] = m_listeners.equal_range(window); entry != end; ++entry) {
            if (auto listener = entry->second.lock())
                listeners.push_back(std::move(listener));
        }
    }
    for (const auto &listener : listeners)
        listener->windowChanged();
}

} // namespace display
