/*
 * Hands out numbers for Port objects and passes each call on to the object behind its number. The
 * table has one lock, held for looking up, adding and removing, but not while a port works.
 * Drawing in one window therefore does not hold up calls for another.
 */
#include <H264Play/H264Play.h>

#include "Port.h"

#include <map>

namespace {

struct Ports
{
    std::mutex lock; // guards the rest
    // Only counts up, so the number of a freed port is not given out again at once and finds
    // nothing.
    int last = 0;
    std::map<int, std::shared_ptr<Port>> all;
};

// They are never destroyed, since other threads may still use them while the process exits.
Ports &ports()
{
    static Ports &ports = *new Ports;
    return ports;
}

// Shares ownership during the operation: a port that is freed meanwhile lives until the operation
// returns.
template <typename Operation>
int withPort(int number, Operation operation)
{
    std::shared_ptr<Port> port;
    {
        const std::lock_guard lock(ports().lock);
        const auto found = ports().all.find(number);
        if (found == ports().all.end())
            return 0;
        port = found->second;
    }
    return operation(*port);
}

} // namespace

int H264Play_GetPort(int *port)
{
    if (!port)
        return 0;
    const std::lock_guard lock(ports().lock);
    *port = ++ports().last;
    ports().all[*port] = std::make_shared<Port>();
    return 1;
}

int H264Play_FreePort(int port)
{
    // Removed under the lock, but destroyed outside it.
    const auto removed = [&] {
        const std::lock_guard lock(ports().lock);
        // For an unknown number the result is empty, and the function returns 0.
        return ports().all.extract(port);
    }();
    return !removed.empty();
}

int H264Play_SetStreamMode(int port, int mode)
{
    return withPort(port, [&](Port &) { return mode == 0; });
}

int H264Play_OpenStream(int port, const void *, int, int)
{
    return withPort(port, [](Port &port) {
        port.openStream();
        return 1;
    });
}

int H264Play_SetText(int port, const H264Play_Text *text)
{
    return withPort(port, [&](Port &port) {
        if (text)
            port.setText(*text);
        return text != nullptr;
    });
}

int H264Play_Play(int port, uintptr_t window)
{
    return withPort(port, [&](Port &port) { return port.play(window); });
}

int H264Play_ShowPicture(int port, const void *picture, int width, int height)
{
    return withPort(port, [&](Port &port) {
        // The checks come first, so Port::show gets only positive sizes.
        return picture && width > 0 && height > 0 && port.show(static_cast<const uint8_t *>(picture), width, height);
    });
}
