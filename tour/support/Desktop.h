#pragma once

#include <QImage>
#include <QPoint>
#include <QRect>

#include <memory>

struct _XDisplay;

namespace tour {

// The buttons of a mouse as X numbers them.
namespace Button {
constexpr unsigned left = 1, middle = 2, right = 3, wheelAway = 4, wheelBack = 5;
}

// The screen, mouse and keyboard of the simulated user. It has its own X connection, so that it works while the program
// hangs. Positions are Qt's, which a scaled desktop multiplies. Used by one thread at a time.
class Desktop
{
public:
    Desktop();
    ~Desktop();

    QPoint pointer() const;
    void movePointer(QPoint place);

    void pressButton(unsigned button);
    void releaseButton(unsigned button);

    // `key` is a key symbol of X. A character that the keyboard lacks is put on a spare key.
    void pressKey(unsigned long key);
    void releaseKey(unsigned long key);
    bool needsShift(unsigned long key);

    // Sends a message to a window, which comes to its program after all earlier events.
    void send(unsigned long window, int message);

    // Brings a minimised window back, as the task bar does.
    void restore(unsigned long window);

    // Closes a window, as the task bar does.
    void close(unsigned long window);

    // Returns when the window manager has dealt with all that it was asked before, passing clicks on to windows too.
    void awaitWindowManager();

    // Includes all that was drawn before this call.
    QImage screenshot(QRect place);
    QRect screen() const;

private:
    void requestFromWindowManager(unsigned long window, const char *request);
    void awaitDrawing();
    unsigned char keyCode(unsigned long key);

    _XDisplay *m_display;
    const double m_scale;
    unsigned long m_beacon = 0; // a window of one pixel, see awaitDrawing()
    bool m_beaconLit = false;
};

} // namespace tour
