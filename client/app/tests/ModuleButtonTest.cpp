/*
 * Checks that a key typed into a line edit still reaches that field while also making the button
 * emit its hide signal.
 */
#include "app/titlebar/CTiltlePushButton.h"

#include <QApplication>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>

#include <gtest/gtest.h>

TEST(ModuleButton, ClosesTheMenuOnAKeyPressThatAnotherWidgetGets)
{
    QWidget window;
    QLineEdit field(&window);
    CTiltlePushButton button(&window);
    QSignalSpy closed(&button, &CTiltlePushButton::signalHideBigScreenSetting);
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    field.setFocus();
    QEnterEvent enter({}, {}, {});
    QApplication::sendEvent(&button, &enter);
    // Sent to the native window rather than to a widget, so Qt delivers it to the focused field.
    QTest::keyClick(window.windowHandle(), Qt::Key_A);
    EXPECT_EQ(field.text(), "a");
    EXPECT_FALSE(closed.isEmpty());
}
