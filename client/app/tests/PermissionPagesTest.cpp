/*
 * Drives three permission widgets through their calls and signals and checks the resulting state;
 * each test builds its own widget, but the JxPermissionsManager singleton keeps what is written to
 * it.
 */
#include "app/rights/AuthMessageBox.h"
#include "app/rights/WgtAuthority.h"
#include "app/rights/WgtRequestAuth.h"
#include "records/JxPermissionsManager.h"

#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

TEST(AuthMessageBox, EscapeCancelsEvenAfterAnEarlierConfirmation)
{
    AuthMessageBox box;
    // exec() blocks, so the click must be queued beforehand to run inside the dialog's event loop.
    QTimer::singleShot(0, box.findChild<QPushButton *>("pBtn_Confirm"), &QPushButton::click);
    box.exec();
    EXPECT_FALSE(box.isCancelled());
    QTimer::singleShot(0, &box, [&] { QTest::keyClick(&box, Qt::Key_Escape); });
    box.exec();
    EXPECT_TRUE(box.isCancelled());
}

TEST(WgtAuthority, ShowsWhenThePermissionStartsOrWhatIsUnderReview)
{
    WgtAuthority page;
    const auto shows = [&](const char *name, const QString &text) {
        const auto *label = page.findChild<QLabel *>(name);
        // isVisibleTo() works although the page itself is never shown.
        return label->isVisibleTo(&page) && label->text() == text;
    };
    JxPermissionsManager::Instance()->videoValidTime = "2030-01-02 03:04:05";
    page.setCurrentIndex(WgtAuthority::NotValidYet, "ignored");
    // The expected text comes from the singleton, not from the "ignored" argument.
    EXPECT_TRUE(shows("label_validTime", "2030-01-02 03:04:05"));
    page.setCurrentIndex(WgtAuthority::UnderReview, "Please wait");
    EXPECT_TRUE(shows("label_7", "Please wait"));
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
    // Showing emitted nothing, so both signals come from the hide and the close.
    EXPECT_EQ(closed.size(), 2);
}
