/*
 * Checks that the title bars and their window stay in step. A bar acts on the window through its
 * maximise button or a double click, and learns of changes of title, icon and state as an event
 * filter on the window. For that the tests install the filter themselves before they change the
 * window. Appearance is checked by grabbing the bar and reading a pixel.
 */
#include <Fennick/BaseTitleBar.h>
#include <Fennick/TitleBar.h>

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>

#include <gtest/gtest.h>

using Fennick::BaseTitleBar;
using Fennick::TitleBar;

namespace {

TEST(BaseTitleBar, MaximisesAndRestoresItsWindowWithTheShadow)
{
    QWidget window;
    window.resize(500, 400);
    window.setContentsMargins(7, 7, 7, 7);
    BaseTitleBar bar(&window);
    QPushButton button(&bar);
    // Set twice on purpose: if the button were connected twice, one click would maximise the
    // window and restore it again at once.
    bar.setMaximumBtn(&button);
    bar.setMaximumBtn(&button);
    bar.setCanResize(true);
    button.click();
    EXPECT_FALSE(window.isMaximized()) << "It does not know its window yet.";
    // From here the bar knows which window to maximise and which widget carries the shadow
    // margins; the click before this had no effect.
    bar.setParentWidget(&window);
    bar.setShadowContainerWidget(&window);
    window.installEventFilter(&bar);
    QSignalSpy changes(&bar, &BaseTitleBar::UpdateMaximize);
    window.show();

    bar.setCanResize(false);
    button.click();
    EXPECT_FALSE(window.isMaximized()) << "It may not be resized.";

    bar.setCanResize(true);
    button.click();
    EXPECT_TRUE(window.isMaximized());
    // The shadow of 7 shrinks to 1 while the window is maximised. The bar remembers the old
    // margins and the old size for the way back.
    EXPECT_EQ(window.contentsMargins(), QMargins(1, 1, 1, 1));
    EXPECT_EQ(bar.oldSize(), QSize(500, 400));
    EXPECT_EQ(changes.last(), QVariantList{true});

    // A double click on the bar does the same as the button.
    QTest::mouseDClick(&bar, Qt::LeftButton);
    EXPECT_FALSE(window.isMaximized());
    EXPECT_EQ(window.contentsMargins(), QMargins(7, 7, 7, 7));
    EXPECT_EQ(changes.last(), QVariantList{false});
}

TEST(TitleBar, IsWhiteUnlessTheApplicationStylesIt)
{
    QWidget window;
    TitleBar bar(&window, &window, &window, true);
    bar.setObjectName("titleBar1");
    EXPECT_EQ(bar.grab().toImage().pixelColor(2, 2), Qt::white);
    // The selector matches by object name, which is why the bar was given one above.
    qApp->setStyleSheet("#titleBar1 { background: red; }");
    EXPECT_EQ(bar.grab().toImage().pixelColor(2, 2), Qt::red);
}

TEST(BaseTitleBar, HasNoNegativeHeight)
{
    BaseTitleBar bar;
    QSignalSpy heights(&bar, &BaseTitleBar::HeightChanged);
    // A negative height is raised to 0, and the signal carries the corrected value, not the -4.
    bar.setTitleHeight(-4);
    EXPECT_EQ(heights.takeFirst(), QVariantList{0});
    EXPECT_EQ(bar.maximumHeight(), 0);
}

TEST(TitleBar, FollowsItsWindow)
{
    QWidget window;
    TitleBar bar(&window, &window, &window, true);
    window.installEventFilter(&bar);
    window.show();
    EXPECT_EQ(bar.maximizeButton()->toolTip(), "Maximize");

    window.setWindowTitle("Kestrel Yard");
    EXPECT_EQ(bar.titleLabel()->text(), "Kestrel Yard");

    QPixmap icon(32, 32);
    icon.fill(Qt::red);
    window.setWindowIcon(icon);
    // Asserted first, because reading a pixel outside the image would give no useful colour.
    ASSERT_TRUE(bar.iconLabel()->pixmap(Qt::ReturnByValue).toImage().valid(10, 10));
    EXPECT_EQ(bar.iconLabel()->pixmap(Qt::ReturnByValue).toImage().pixelColor(10, 10), Qt::red);

    window.showMaximized();
    EXPECT_EQ(bar.maximizeButton()->toolTip(), "Restore");
    // The property holds the state as a string, which style sheets can select by.
    EXPECT_EQ(bar.maximizeButton()->property("maximizeProperty"), "restore");
}

} // namespace
