/*
 * Maximises and restores a window that paints its own shadow, and compares the width of its title
 * bar with that of the window. The difference between the two is the room left for the shadow.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <Fennick/CustomWindow.h>
#include <Fennick/TitleBar.h>

#include <QLabel>

namespace {

QWidget *openWindow()
{
    auto *window = new Fennick::CustomWindow;
    window->setObjectName("window");
    window->setWindowTitle(tour::say("Kestrel Yard, camera 4", "红隼货场，4 号摄像机"));
    auto *client = new QLabel(tour::say("A window with a shadow of its own", "自带阴影的窗口"));
    client->setAlignment(Qt::AlignCenter);
    client->setStyleSheet("background: #ECF4F8; color: #3D5266; font-size: 14px;");
    window->setClientWidget(client);
    window->resize(480, 320);
    return window;
}

void useWindow(tour::User &user)
{
    user.step("it opens");
    user.waitFor("titleLabel");

    user.step("maximised it shows no shadow");
    user.click("maximizeButton");
    // Both pointers stay in use until the end, since the window lives as long as the script.
    const auto *window = user.withWidget<QWidget>("window", [](QWidget &window) { return &window; });
    const auto *bar = user.withWidget<QWidget>("titleBar1", [](QWidget &bar) { return &bar; });
    // The last condition rules out the moment in which the window is already flagged as maximised
    // but still has its old width of 480.
    user.waitUntil("the title bar is as wide as the screen",
                   [&] { return window->isMaximized() && bar->width() == window->width() && bar->width() > 480; });

    user.step("restored it has its shadow back");
    user.click("maximizeButton");
    // The shadow takes 15 pixels on either side, so the bar must be 480 - 30 = 450 wide.
    user.waitUntil("the title bar leaves room for the shadow",
                   [&] { return window->width() == 480 && bar->width() == 480 - 2 * 15; });
}

} // namespace

static const tour::TestCase paintedShadow("PaintedShadow", openWindow, useWindow);
