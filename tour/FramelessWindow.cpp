/*
 * Opens the client's frameless window around a plain label and handles it as a user would, by its
 * title, its edges and its buttons. After each action the tour works out the exact rectangle that
 * should result and waits until the window has it. Most steps start from the place that the step
 * before has left, so their order matters.
 */
#include "support/Language.h"
#include "support/SystemMoves.h"
#include "support/TestCase.h"

#include <Fennick/WinAeroShadowWindow.h>

#include <QIcon>
#include <QLabel>
#include <QScreen>

namespace {

const char *const windowName = "WinAeroShadowWindow";

QWidget *openWindow()
{
    auto *window = new Fennick::WinAeroShadowWindow;
    window->setWindowTitle(tour::say("Kestrel Yard, camera 3", "红隼货场，3 号摄像机"));
    window->setWindowIcon(QIcon(":/images/logo.jpg"));
    auto *client = new QLabel(tour::say("Drag the title or an edge", "拖动标题栏或边缘"));
    client->setAlignment(Qt::AlignCenter);
    client->setStyleSheet("background: #ECF4F8; color: #3D5266; font-size: 14px;");
    window->setClientWidget(client, 0, 0, 0, 0);
    window->setMinimumSize(320, 200);
    window->setGeometry(500, 300, 640, 400);
    return window;
}

// The geometry is in screen coordinates, whereas the points for drags and clicks count from the
// window's corner.
QRect placeOf(tour::User &user)
{
    return user.withWidget<QWidget>(windowName, [](QWidget &window) { return window.geometry(); });
}

void waitForPlace(tour::User &user, const QRect &place)
{
    const QWidget *window = user.withWidget<QWidget>(windowName, [](QWidget &window) { return &window; });
    const QString expectation = QString("the window takes the place %1,%2 %3x%4")
                                    .arg(place.x())
                                    .arg(place.y())
                                    .arg(place.width())
                                    .arg(place.height());
    // Only an exact match ends the wait, so a window that is one pixel off fails.
    user.waitUntil(expectation, [&] { return window->geometry() == place; });
}

void resizeAtEveryEdge(tour::User &user)
{
    // Each drag goes 40 right and 30 down. Left and top edges shrink the window and the opposite
    // ones enlarge it again, so from 640x400 it gets no smaller than 520x370, which stays above
    // the minimum size, and ends at 640x400.
    const QPoint way(40, 30);
    for (const int column : {-1, 0, 1}) {
        for (const int row : {-1, 0, 1}) {
            if (column == 0 && row == 0)
                continue;
            QRect place = placeOf(user);
            // The grip lies one pixel inside the border: at a width of 640 the last column is 639
            // and the grip 638. In the middle of a side, half the length is used.
            const QPoint grip(column < 0    ? 1
                              : column == 0 ? place.width() / 2
                                            : place.width() - 2,
                              row < 0    ? 1
                              : row == 0 ? place.height() / 2
                                         : place.height() - 2);
            user.drag(windowName, {grip, grip + way});
            // Only the dragged sides move. For the top left corner, (540, 330) with 640x400
            // becomes (580, 360) with 600x370.
            place.adjust(column < 0 ? way.x() : 0, row < 0 ? way.y() : 0, column > 0 ? way.x() : 0,
                         row > 0 ? way.y() : 0);
            waitForPlace(user, place);
        }
    }
}

void useWindow(tour::User &user)
{
    user.step("it opens");
    const QRect start = placeOf(user);

    user.step("it is dragged by its title");
    // Has to exist before the drag, whose single move it is asked for afterwards.
    tour::SystemMoves systemMoves;
    user.drag(windowName, {{200, 15}, {240, 45}});
    waitForPlace(user, start.translated(40, 30));
    EXPECT_EQ(systemMoves.take(), 1);

    user.step("every edge and corner resizes it");
    resizeAtEveryEdge(user);
    const QRect normal = placeOf(user);

    user.step("a double click on the title maximises it");
    user.doubleClick({windowName, QPoint(200, 15)});
    // This is the whole screen, not just the area beside panels.
    const QRect screen =
        user.withWidget<QWidget>(windowName, [](QWidget &window) { return window.screen()->geometry(); });
    waitForPlace(user, screen);

    user.step("dragged away from there it takes its size back, with the mouse still on the title");
    const QPoint middle(screen.width() / 2, 15);
    const QPoint end = middle + QPoint(0, 200);
    user.drag(windowName, {middle, end});
    // The restored window hangs by the middle of its title. On a screen 1920 wide the drag ends at
    // (960, 215), so a window of 640x400 has its corner at (640, 199).
    waitForPlace(user, {end - QPoint(normal.width() / 2, 16), normal.size()});

    user.step("the buttons maximise and restore it");
    const QRect dropped = placeOf(user);
    user.click("maximizeButton");
    waitForPlace(user, screen);
    // The same button restores the window when it is maximised.
    user.click("maximizeButton");
    waitForPlace(user, dropped);
    user.moveTo("closeButton");
}

} // namespace

static const tour::TestCase framelessWindow("FramelessWindow", openWindow, useWindow);
