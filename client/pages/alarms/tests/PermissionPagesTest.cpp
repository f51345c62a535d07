/*
 * Checks that two permission windows report how they were left, the message box through
 * isCancelled() and the request page through signalClose.
 */
#include "pages/alarms/AuthMessageBox.h"
#include "pages/alarms/WgtRequestAuth.h"

#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

TEST(AuthMessageBox, EscapeCancelsEvenAfterAnEarlierConfirmation)
{
    AuthMessageBox box;
    QTimer::singleShot(0, box.findChild<QPushButton *>("pBtn_Confirm"), &QPushButton::click);
    box.exec();
    EXPECT_FALSE(box.isCancelled());
    // The box is reused, so the earlier confirmation must not survive into this run.
    QTimer::singleShot(0, &box, [&] { QTest::keyClick(&box, Qt::Key_Escape); });
    box.exec();
    EXPECT_TRUE(box.isCancelled());
}

TEST(WgtRequestAuth, ReportsThatItWasHiddenOrClosed)
{
    WgtRequestAuth page;
    QSignalSpy closed(&page, &WgtRequestAuth::signalClose);
    emit page.signalShowWindow(true);
    EXPECT_TRUE(page.isVisible() && closed.isEmpty());
    emit page.signalShowWindow(false);
    EXPECT_TRUE(page.isHidden());
    page.close();
    // Hiding counts once, and close() counts again although the page is already hidden.
    EXPECT_EQ(closed.size(), 2);
}
