/*
 * Acts on the X server as a user would: it fakes input through XTest, sends messages to windows
 * and to the window manager, and reads the screen. Callers' positions are multiplied by m_scale on
 * the way in and divided on the way out. Two waits make the order of things certain, both by means
 * of the beacon window: awaitWindowManager() watches for a property on it, awaitDrawing() for its
 * colour on the screen. Either throws a TestError when the time is up.
 */
#include "support/Desktop.h"

#include "support/Gui.h"

#include <QApplication>

#include <algorithm>
#include <chrono>
#include <thread>

#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <X11/extensions/XTest.h>

namespace tour {

namespace {

// Looks before it asks for the time, so a condition that holds already passes without a pause.
template <class Condition>
void awaitUntil(const char *complaint, Condition holds)
{
    WaitLimit limit;
    while (!holds()) {
        if (limit.isOver())
            throw TestError(complaint);
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}

QRect pixels(Display *display)
{
    return {0, 0, DisplayWidth(display, 0), DisplayHeight(display, 0)};
}

QImage grab(Display *display, QRect place)
{
    XImage *image = XGetImage(display, DefaultRootWindow(display), place.x(), place.y(), unsigned(place.width()),
                              unsigned(place.height()), AllPlanes, ZPixmap);
    if (!image)
        return {};
    // This image merely borrows the memory of the XImage, which XDestroyImage frees. Hence the
    // deep copy. The format needs a screen with 32 bits per pixel.
    const QImage seen(reinterpret_cast<uchar *>(image->data), image->width, image->height, image->bytes_per_line,
                      QImage::Format_RGB32);
    const QImage copy = seen.copy();
    XDestroyImage(image);
    return copy;
}

} // namespace

Desktop::Desktop() : m_display(XOpenDisplay(nullptr)), m_scale(qApp->devicePixelRatio())
{
    if (!m_display)
        throw TestError("There is no X display (DISPLAY).");

    XSetWindowAttributes attributes{};
    // Keeps the window manager from framing or placing the beacon.
    attributes.override_redirect = True;
    attributes.background_pixel = 0;
    // The last pixel inside the screen: 1919, 1079 on a screen of 1920 x 1080. The beacon covers
    // just this one.
    const QPoint corner = pixels(m_display).bottomRight();
    m_beacon = XCreateWindow(m_display, DefaultRootWindow(m_display), corner.x(), corner.y(), 1, 1, 0, CopyFromParent,
                             InputOutput, nullptr, CWOverrideRedirect | CWBackPixel, &attributes);
    XMapRaised(m_display, m_beacon);
    XSync(m_display, False);
}

Desktop::~Desktop()
{
    // The server destroys the beacon along with the connection.
    XCloseDisplay(m_display);
}

QRect Desktop::screen() const
{
    return {{}, pixels(m_display).size() / m_scale};
}

QPoint Desktop::pointer() const
{
    Window window;
    int x = 0, y = 0, ignored;
    unsigned buttons;
    // The root and child windows are of no interest and share one variable.
    XQueryPointer(m_display, DefaultRootWindow(m_display), &window, &window, &x, &y, &ignored, &ignored, &buttons);
    return QPoint(x, y) / m_scale;
}

void Desktop::movePointer(QPoint place)
{
    // With a scale of 2, the place 100, 50 becomes the pixel 200, 100.
    const QPoint pixel = place * m_scale;
    XTestFakeMotionEvent(m_display, 0, pixel.x(), pixel.y(), CurrentTime);
    // Returns when the server has processed the event, so that a later request on any connection
    // finds the pointer moved.
    XSync(m_display, False);
}

void Desktop::pressButton(unsigned button)
{
    XTestFakeButtonEvent(m_display, button, True, CurrentTime);
    XSync(m_display, False);
}

void Desktop::releaseButton(unsigned button)
{
    XTestFakeButtonEvent(m_display, button, False, CurrentTime);
    XSync(m_display, False);
}

unsigned char Desktop::keyCode(unsigned long key)
{
    if (const KeyCode code = XKeysymToKeycode(m_display, key))
        return code;

    // No key has this symbol, so the last key code is given to it. The next missing character
    // takes over the same code, so two of them cannot be held down together.
    int first = 0, last = 0;
    XDisplayKeycodes(m_display, &first, &last);
    XChangeKeyboardMapping(m_display, last, 1, &key, 1);
    XSync(m_display, False);
    XEvent event;
    // Xlib looks symbols up in its own copy of the mapping. These events, which XSync has fetched,
    // bring it up to date; otherwise releaseKey() would not find the new symbol.
    while (XCheckTypedEvent(m_display, MappingNotify, &event))
        XRefreshKeyboardMapping(&event.xmapping);
    return KeyCode(last);
}

void Desktop::pressKey(unsigned long key)
{
    XTestFakeKeyEvent(m_display, keyCode(key), True, CurrentTime);
    XSync(m_display, False);
}

void Desktop::releaseKey(unsigned long key)
{
    XTestFakeKeyEvent(m_display, keyCode(key), False, CurrentTime);
    XSync(m_display, False);
}

bool Desktop::needsShift(unsigned long key)
{
    int count = 0;
    KeySym *symbols = XGetKeyboardMapping(m_display, keyCode(key), 1, &count);
    // The first symbol of a key comes without Shift, the second with it. For a key with a and A,
    // only A needs Shift. A symbol on the spare key comes first and needs none.
    const bool shifted = count > 1 && symbols[0] != key && symbols[1] == key;
    XFree(symbols);
    return shifted;
}

void Desktop::send(unsigned long window, int message)
{
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window;
    event.xclient.message_type = XInternAtom(m_display, "_DORVIK_TOUR", False);
    event.xclient.format = 32;
    event.xclient.data.l[0] = message;
    // With an empty mask the event goes to the program that created the window, whatever events it
    // has selected.
    XSendEvent(m_display, window, False, NoEventMask, &event);
    XFlush(m_display);
}

void Desktop::restore(unsigned long window)
{
    XMapWindow(m_display, window);
    XFlush(m_display);
}

void Desktop::close(unsigned long window)
{
    requestFromWindowManager(window, "_NET_CLOSE_WINDOW");
}

void Desktop::requestFromWindowManager(unsigned long window, const char *request)
{
    XEvent event{};
    event.xclient.type = ClientMessage;
    event.xclient.window = window;
    event.xclient.message_type = XInternAtom(m_display, request, False);
    event.xclient.format = 32;
    // Goes to the root window, where the window manager listens; the window that is meant stands
    // in the event.
    XSendEvent(m_display, DefaultRootWindow(m_display), False, SubstructureNotifyMask | SubstructureRedirectMask,
               &event);
    XFlush(m_display);
}

// The window manager handles requests in order. This one asks for the beacon's frame extents.
void Desktop::awaitWindowManager()
{
    const Atom answer = XInternAtom(m_display, "_NET_FRAME_EXTENTS", False);
    // An answer from an earlier call would end the wait at once. It is deleted before the request,
    // on the same connection, so the new answer cannot be lost.
    XDeleteProperty(m_display, m_beacon, answer);
    requestFromWindowManager(m_beacon, "_NET_REQUEST_FRAME_EXTENTS");
    awaitUntil("No window manager answers.", [&] {
        int count = 0;
        Atom *properties = XListProperties(m_display, m_beacon, &count);
        const bool answered = std::count(properties, properties + count, answer) > 0;
        XFree(properties);
        return answered;
    });
}

QImage Desktop::screenshot(QRect place)
{
    awaitDrawing();
    const QRect area(place.topLeft() * m_scale, place.size() * m_scale);
    // XGetImage fails for an area that reaches beyond the screen. The picture can therefore be
    // smaller than asked for, and it is measured in pixels.
    return grab(m_display, area.intersected(pixels(m_display)));
}

// A compositor shows windows a little after they were drawn, but all in order: once it shows the beacon's new
// colour, it shows everything that was drawn before. Any other window may be raised above the beacon meanwhile.
void Desktop::awaitDrawing()
{
    // Each call changes the colour, so the one seen after the last call cannot be mistaken for the
    // new one.
    m_beaconLit = !m_beaconLit;
    XSetWindowBackground(m_display, m_beacon, m_beaconLit ? 0xffffff : 0);

    const QRect corner(pixels(m_display).bottomRight(), QSize(1, 1));
    // Starts at the clock's zero, so the first look raises and repaints the beacon; later looks do
    // so every half second.
    std::chrono::steady_clock::time_point nextRaise;
    awaitUntil("The screen does not show what is drawn.", [&] {
        if (const auto now = std::chrono::steady_clock::now(); now >= nextRaise) {
            nextRaise = now + std::chrono::milliseconds(500);
            XRaiseWindow(m_display, m_beacon);
            // A new background shows only when the window is painted again.
            XClearWindow(m_display, m_beacon);
        }
        return (qGray(grab(m_display, corner).pixel(0, 0)) > 127) == m_beaconLit;
    });
}

} // namespace tour
