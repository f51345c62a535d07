#include <PlatformCompositor/OwnAppearance.h>

#include "XServer.h"

#include <QAbstractNativeEventFilter>
#include <QCoreApplication>
#include <QWindow>
#include <QX11Info>

#include <algorithm>

namespace {

// Values of _NET_WM_STATE.
constexpr uint32_t removeState = 0;
constexpr uint32_t fromProgram = 1;

constexpr uint32_t allWorkspaces = 0xffffffff; // a value of _NET_WM_DESKTOP

// The fields of WM_HINTS.
constexpr size_t hintFlags = 0, hintGroup = 8, hintCount = 9;
constexpr uint32_t groupFlag = 1 << 6;

// Plasma hides a group's windows together.
void giveOwnGroup(xcb_window_t window)
{
    std::vector<uint32_t> hints = xserver::property(window, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS);
    hints.resize(hintCount);
    hints[hintFlags] |= groupFlag;
    hints[hintGroup] = window;
    xcb_change_property(QX11Info::connection(), XCB_PROP_MODE_REPLACE, window, XCB_ATOM_WM_HINTS, XCB_ATOM_WM_HINTS, 32,
                        hintCount, hints.data());
}

// Sees to it each time the window appears. Qt may have replaced the X window then, without an event that tells so: it
// does after WindowStaysOnTopHint has changed.
class Appearance : public QObject, public QAbstractNativeEventFilter
{
public:
    explicit Appearance(QWindow *window) : QObject(window), m_window(xcb_window_t(window->winId()))
    {
        giveOwnGroup(m_window);
        window->installEventFilter(this);
        QCoreApplication::instance()->installNativeEventFilter(this);
    }

    bool eventFilter(QObject *object, QEvent *event) override
    {
        const auto *window = static_cast<QWindow *>(object);
        if (event->type() != QEvent::Expose || !window->isExposed())
            return false;
        if (window->winId() != m_window) {
            m_window = xcb_window_t(window->winId());
            giveOwnGroup(m_window);
            refuseAttention();
        }
        // The user may change to another workspace afterwards.
        xserver::askWindowManager(m_window, m_workspace, {allWorkspaces, fromProgram});
        return false;
    }

    bool nativeEventFilter(const QByteArray &, void *message, long *) override
    {
        const auto *event = static_cast<const xcb_generic_event_t *>(message);
        if ((event->response_type & 0x7f) != XCB_PROPERTY_NOTIFY)
            return false;
        const auto *change = static_cast<const xcb_property_notify_event_t *>(message);
        if (change->window == m_window && change->atom == m_state)
            refuseAttention();
        return false;
    }

private:
    // GNOME marks the window when it appears, and shows a banner unless the mark is taken away at once.
    void refuseAttention() const
    {
        const xcb_atom_t attention = xserver::atom("_NET_WM_STATE_DEMANDS_ATTENTION");
        const std::vector<uint32_t> states = xserver::property(m_window, m_state, XCB_ATOM_ATOM);
        if (std::find(states.begin(), states.end(), attention) != states.end())
            xserver::askWindowManager(m_window, m_state, {removeState, attention, 0, fromProgram});
    }

    xcb_window_t m_window;
    const xcb_atom_t m_state = xserver::atom("_NET_WM_STATE"), m_workspace = xserver::atom("_NET_WM_DESKTOP");
};

} // namespace

void compositor::letAppearByItself(QWindow *window)
{
    if (!QX11Info::isPlatformX11())
        return;
    new Appearance(window);
}
