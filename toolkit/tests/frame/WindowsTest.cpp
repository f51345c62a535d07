/*
 * Checks the ready-made windows and the shadow that surrounds them. For WinAeroShadowWindow and
 * CustomWindow it covers who owns a replaced title bar or client, where these lie within the
 * margins, and how the margins change with the window state. ShadowWidget is rendered into an
 * image and judged by the alpha of single pixels. Replaced widgets are deleted later, so the tests
 * deliver those deletions by hand before they look.
 */
#include <Fennick/CustomWindow.h>
#include <Fennick/FramelessHelper.h>
#include <Fennick/ShadowWidget.h>
#include <Fennick/TitleBar.h>
#include <Fennick/WinAeroShadowWindow.h>

#include <QLabel>
#include <QLayout>
#include <QPushButton>
#include <QTest>

#include <gtest/gtest.h>

#include <functional>

using namespace Fennick;

namespace {

// deleteLater only posts an event, and no event loop runs here that would handle it. Asking for
// this type of event carries out the pending deletions.
void deleteWhatIsDueLater()
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

TEST(WinAeroShadowWindow, TakesOverTheTitleBarAndClientThatItIsGiven)
{
    WinAeroShadowWindow window;
    const QPointer<QWidget> firstBar = window.titleBar();
    const QPointer<QWidget> firstClient = window.clientWidget();
    auto *bar = new TitleBar(nullptr, &window, &window, true);
    auto *client = new QWidget;
    // The second round hands over the widgets that the window already has. It must not treat them
    // as replaced and delete them, or the checks after the loop would use dead pointers.
    for (int i = 0; i < 2; ++i) {
        window.setTitleBar(bar);
        window.setClientWidget(client, 1, 2, 3, 4);
        deleteWhatIsDueLater();
        EXPECT_FALSE(firstBar);
        EXPECT_FALSE(firstClient);
    }
    window.show();
    EXPECT_EQ(window.titleBar(), bar);
    EXPECT_EQ(window.clientWidget(), client);
    // The margins 1, 2, 3, 4 go around bar and client together: the bar starts at 1, 2 and the
    // client directly below it.
    EXPECT_EQ(client->y(), bar->geometry().bottom() + 1);
    EXPECT_EQ(bar->pos(), QPoint(1, 2));

    window.setWindowTitle("Kestrel Yard");
    EXPECT_EQ(bar->titleLabel()->text(), "Kestrel Yard");
}

TEST(WinAeroShadowWindow, KeepsThinBordersWhereNothingDrawsItsShadow)
{
    EXPECT_EQ(WinAeroShadowWindow().contentsMargins(), QMargins(1, 1, 1, 1));
}

TEST(WinAeroShadowWindow, KeepsATitleStripForMovingWhenItsBarHasNoHeight)
{
    WinAeroShadowWindow window;
    window.setTitleBarHeight(40);
    // A negative height is ignored and the 40 stays, but 0 is accepted and collapses the bar.
    window.setTitleBarHeight(-1);
    EXPECT_EQ(window.titleBar()->height(), 40);
    window.setTitleBarHeight(0);
    EXPECT_EQ(window.titleBar()->maximumHeight(), 0);
    // The collapsed bar must not take the strip for moving with it, so the helper's title height
    // is 40 still.
    EXPECT_EQ(FramelessHelper().titleHeight(), 40u);
}

TEST(CustomWindow, HasAShadowAroundTitleAndClient)
{
    CustomWindow window;
    EXPECT_EQ(window.windowTitle(), "Custom Window");
    EXPECT_EQ(window.size(), QSize(800, 600));
    auto *client = new QWidget;
    window.setClientWidget(client);
    window.setClientWidget(client);
    deleteWhatIsDueLater();
    EXPECT_EQ(window.clientWidget(), client);
    // A client set as a widget leaves the window without a client layout.
    EXPECT_FALSE(window.clientLayout());
    window.show();
    EXPECT_EQ(window.titleBar()->mapTo(&window, QPoint()), QPoint(15, 15));
    // The bottom right corner is the last pixel inside the client: 799 - 15 = 784, or 800 - 16.
    EXPECT_EQ(client->mapTo(&window, client->rect().bottomRight()), QPoint(800 - 16, 600 - 16));
}

TEST(CustomWindow, HasAShadowExceptWhileItFillsTheScreen)
{
    CustomWindow window;
    const QMargins shadow(15, 15, 15, 15);
    const auto restoreByButton = [&] { window.titleBar()->maximizeButton()->click(); };
    // The shadow has to return by whichever way the window is restored, be it its own button or a
    // call from outside.
    for (const std::function<void()> &restore :
         {std::function<void()>(restoreByButton), {[&] { window.showNormal(); }}}) {
        window.showMaximized();
        EXPECT_TRUE(window.rootWidget()->contentsMargins().isNull());
        restore();
        EXPECT_FALSE(window.isMaximized());
        EXPECT_EQ(window.rootWidget()->contentsMargins(), shadow);
    }
    for (const bool isMaximisedMeanwhile : {false, true}) {
        window.showFullScreen();
        EXPECT_TRUE(window.rootWidget()->contentsMargins().isNull());
        // Clicking maximise in full screen changes the state in between. The margins must still
        // come back to 15 and not to the zero of the state before.
        if (isMaximisedMeanwhile)
            window.titleBar()->maximizeButton()->click();
        window.showNormal();
        EXPECT_EQ(window.rootWidget()->contentsMargins(), shadow);
    }
}

QImage paint(ShadowWidget &widget)
{
    QImage image(widget.size(), QImage::Format_ARGB32_Premultiplied);
    // A new image has undefined contents, so it is cleared for the alpha to show only what the
    // widget paints.
    image.fill(Qt::transparent);
    widget.render(&image);
    return image;
}

TEST(ShadowWidget, PaintsTheSameShadowAlongEachEdge)
{
    ShadowWidget widget(15, true, nullptr);
    widget.resize(300, 200);
    const QImage image = paint(widget);
    // These fixed values prove that there is a shadow, from nothing at the outside to 71 at its
    // inner end. A widget that painted nothing would pass the comparisons below.
    EXPECT_EQ(image.pixelColor(0, 100).alpha(), 0);
    EXPECT_EQ(image.pixelColor(14, 100).alpha(), 71);
    for (int depth = 0; depth < 15; ++depth) {
        const int alpha = image.pixelColor(depth, 100).alpha();
        // The places lie clear of the corners, and the largest, 150, still fits the shorter side
        // of 200.
        for (const int along : {20, 60, 150}) {
            EXPECT_EQ(image.pixelColor(depth, along).alpha(), alpha) << depth << ", " << along;
            EXPECT_EQ(image.pixelColor(299 - depth, along).alpha(), alpha) << depth << ", " << along;
            EXPECT_EQ(image.pixelColor(along, depth).alpha(), alpha) << depth << ", " << along;
            EXPECT_EQ(image.pixelColor(along, 199 - depth).alpha(), alpha) << depth << ", " << along;
        }
    }
}

TEST(ShadowWidget, PaintsNothingWhereItsCornersDoNotFit)
{
    ShadowWidget widget(15, true, nullptr);
    // 33 is more than twice the shadow's 15, yet too narrow for two corners side by side. The
    // widget then leaves out the whole shadow, not just the corners.
    widget.resize(33, 200);
    QImage nothing(widget.size(), QImage::Format_ARGB32_Premultiplied);
    nothing.fill(Qt::transparent);
    EXPECT_EQ(paint(widget), nothing);
}

} // namespace
