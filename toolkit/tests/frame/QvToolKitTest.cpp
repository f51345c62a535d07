/*
 * Checks how QvToolKit scales pages by the resolution of the screen, taking 96 dots per inch as a
 * factor of 1. Each test first sets the resolution through Qt's platform interface, since the
 * setting outlasts the test that made it, and then scales a page or a single number.
 */
#include <Fennick/QvToolKit.h>

#include <QGuiApplication>
#include <QPushButton>
#include <QScreen>
#include <qpa/qwindowsysteminterface.h>

#include <gtest/gtest.h>

using Fennick::QvToolKit;

namespace {

void setDotsPerInch(double dots)
{
    QWindowSystemInterface::handleScreenLogicalDotsPerInchChange(QGuiApplication::primaryScreen(), dots, dots);
    // The change is only queued by the call before; flushing delivers it, so the new value holds
    // on return.
    QWindowSystemInterface::flushWindowSystemEvents();
}

} // namespace

TEST(QvToolKit, ScalesGeometryStyleSheetsAndIconsOfAFinerScreen)
{
    setDotsPerInch(144);
    QWidget page;
    page.resize(400, 300);
    QPushButton button(&page);
    button.setGeometry(10, 20, 100, 30);
    button.setIconSize({16, 16});
    button.setStyleSheet("font-size:14px; padding:4px 0px -5px; border-image:url(:/ico_24px.png)");

    // The factor is 144 / 96 = 1.5 and reaches the child through the page. In the style sheet -5px
    // becomes -7.5 and is cut to -7, while the 24px within the file name stays.
    QvToolKit::resetByHighDpiScaling(&page);

    EXPECT_EQ(page.size(), QSize(600, 450));
    EXPECT_EQ(button.geometry(), QRect(15, 30, 150, 45));
    EXPECT_EQ(button.iconSize(), QSize(24, 24));
    EXPECT_EQ(button.styleSheet(), "font-size:21px; padding:6px 0px -7px; border-image:url(:/ico_24px.png)");
}

TEST(QvToolKit, LeavesPagesAloneOnAnOrdinaryScreen)
{
    setDotsPerInch(96);
    QWidget page;
    page.setGeometry(0, 0, 333, 111);
    QvToolKit::resetByHighDpiScaling(&page);
    EXPECT_EQ(page.size(), QSize(333, 111));
}

// The factor is 120 / 96 = 1.25 and 7 becomes 8.75. The fraction is dropped towards zero, so -7
// gives -8 and not -9.
TEST(QvToolKit, CutsScaledPixelsToWholeOnes)
{
    setDotsPerInch(120);
    EXPECT_EQ(QvToolKit::dynamicPixelUI(7), 8);
    EXPECT_EQ(QvToolKit::dynamicPixelUI(-7), -8);
}
