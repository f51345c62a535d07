/*
 * Drives a frameless window with simulated mouse events and checks what FramelessHelper makes of
 * them: cursors, resizing, moving, leaving the maximised state and the rubber band outline. The
 * fixture shows a window of known geometry with the helper attached, and its press, move and
 * release take screen positions, which they convert for the window. Most tests drag from one place
 * to another and compare the geometry that results. The last test does without the fixture,
 * because there the window has to go before the helper does.
 */
#include <Fennick/FramelessHelper.h>

#include <QApplication>
#include <QDialog>
#include <QRubberBand>
#include <QTest>
#include <QWindow>

#include <gtest/gtest.h>

#include <memory>

using Fennick::FramelessHelper;

namespace {

// A window of 400x300 at 100,100 whose shadow is 10 wide: people see it from 110,110 to 490,390.
class FramelessWindow : public testing::Test
{
protected:
    FramelessWindow()
    {
        window->setWindowFlag(Qt::FramelessWindowHint);
        window->setMinimumSize(200, 150);
        window->setGeometry(100, 100, 400, 300);
        helper.setShadowWidth(10);
        helper.activateOn(window.get(), window.get());
        window->show();
        // The mouse functions need the native window, which exists only once the widget has been
        // shown.
        EXPECT_TRUE(QTest::qWaitForWindowExposed(window.get()));
    }

    // All places count from the corner of the screen.
    void press(const QPoint &place) { QTest::mousePress(handle(), Qt::LeftButton, {}, handle()->mapFromGlobal(place)); }
    void move(const QPoint &place) { QTest::mouseMove(handle(), handle()->mapFromGlobal(place)); }
    void release(const QPoint &place)
    {
        // The place is converted at the moment of the call. This matters in a drag, where the
        // window may have moved since the press and the same screen position has another place in
        // it.
        QTest::mouseRelease(handle(), Qt::LeftButton, {}, handle()->mapFromGlobal(place));
    }
    QRect drag(const QPoint &from, const QPoint &to)
    {
        press(from);
        move(to);
        release(to);
        return window->geometry();
    }

    // The helper sets the cursor in answer to a mouse move, so the move has to come before the
    // reading.
    Qt::CursorShape cursorAt(const QPoint &place)
    {
        move(place);
        return window->cursor().shape();
    }

    // A rubber band without a parent is a top-level widget, so it can be found among those of the
    // application. Gives null if there is none.
    static QWidget *outline()
    {
        for (QWidget *widget : QApplication::topLevelWidgets())
            if (qobject_cast<QRubberBand *>(widget))
                return widget;
        return nullptr;
    }

    const std::unique_ptr<QWidget> window = std::make_unique<QWidget>();
    FramelessHelper helper;

private:
    QWindow *handle() const { return window->windowHandle(); }
};

TEST_F(FramelessWindow, ReportsByTheCursorWhereItCanBeResized)
{
    // The border reaches 5 pixels to either side of the visible edge at 110, so it covers 105 to
    // 115.
    EXPECT_EQ(cursorAt({104, 250}), Qt::ArrowCursor);
    EXPECT_EQ(cursorAt({105, 250}), Qt::SizeHorCursor);
    EXPECT_EQ(cursorAt({115, 250}), Qt::SizeHorCursor);
    EXPECT_EQ(cursorAt({116, 250}), Qt::ArrowCursor);
    EXPECT_EQ(cursorAt({490, 250}), Qt::SizeHorCursor);
    EXPECT_EQ(cursorAt({300, 110}), Qt::SizeVerCursor);
    EXPECT_EQ(cursorAt({300, 390}), Qt::SizeVerCursor);
    EXPECT_EQ(cursorAt({110, 110}), Qt::SizeFDiagCursor);
    EXPECT_EQ(cursorAt({490, 390}), Qt::SizeFDiagCursor);
    EXPECT_EQ(cursorAt({490, 110}), Qt::SizeBDiagCursor);
    EXPECT_EQ(cursorAt({110, 390}), Qt::SizeBDiagCursor);

    // A width of 0 is ignored and the 10 stays: 120 is still border. Only the top keeps its 5
    // pixels, up to 115, to leave the title strip free.
    helper.setBorderWidth(10);
    helper.setBorderWidth(0);
    EXPECT_EQ(cursorAt({120, 250}), Qt::SizeHorCursor);
    EXPECT_EQ(cursorAt({300, 115}), Qt::SizeVerCursor);
    EXPECT_EQ(cursorAt({300, 116}), Qt::ArrowCursor) << "The title strip begins there.";
}

TEST_F(FramelessWindow, PutsTheVisibleEdgeUnderTheMouse)
{
    // The first drag moves the mouse from 110 to 130, so the window's left side goes to 130 - 10 =
    // 120, the shadow being outside the visible edge. An edge ignores movement along itself, here
    // the 10 downwards. The expected rectangles are given by their corners, whose last pixel is
    // included: 509 + 10 = 519.
    struct
    {
        QPoint from, to;
        QRect expected;
    } const drags[] = {
        {{110, 250}, {130, 260}, {QPoint(120, 100), QPoint(499, 399)}},
        {{489, 250}, {509, 260}, {QPoint(100, 100), QPoint(519, 399)}},
        {{300, 110}, {320, 130}, {QPoint(100, 120), QPoint(499, 399)}},
        {{300, 389}, {320, 409}, {QPoint(100, 100), QPoint(499, 419)}},
        {{110, 110}, {130, 140}, {QPoint(120, 130), QPoint(499, 399)}},
        {{489, 110}, {509, 140}, {QPoint(100, 130), QPoint(519, 399)}},
        {{110, 389}, {130, 419}, {QPoint(120, 100), QPoint(499, 429)}},
        {{489, 389}, {509, 419}, {QPoint(100, 100), QPoint(519, 429)}},
    };
    for (const auto &[from, to, expected] : drags) {
        window->setGeometry(100, 100, 400, 300);
        EXPECT_EQ(drag(from, to), expected) << "from " << from.x() << ',' << from.y();
    }
}

TEST_F(FramelessWindow, KeepsAnEdgeThatWouldMakeItTooSmallOrTooLarge)
{
    // The width would become 400 - 289 = 111, below the minimum of 200, so it stays as it is. The
    // height is judged on its own and shrinks by 40 to 260.
    EXPECT_EQ(drag({489, 389}, {200, 349}), QRect(100, 100, 400, 260));
    window->setFixedSize(400, 260);
    EXPECT_EQ(drag({110, 250}, {60, 250}), QRect(100, 100, 400, 260)) << "It must not slide to the left.";
}

TEST_F(FramelessWindow, IsMovedByItsTitleOnly)
{
    // The title strip ends 40 pixels below the top of the window. 139 is 39 below the top at 100
    // and still moves it; 160 is 40 below the new top at 120 and does not.
    EXPECT_EQ(drag({300, 139}, {350, 159}), QRect(150, 120, 400, 300));
    EXPECT_EQ(drag({350, 160}, {400, 200}), QRect(150, 120, 400, 300));
    helper.setWidgetMovable(false);
    EXPECT_EQ(drag({300, 140}, {350, 160}), QRect(150, 120, 400, 300));
}

TEST_F(FramelessWindow, LeavesAMaximisedScreenWithTheMouseAtTheSamePlaceOfItsTitle)
{
    const int screenWidth = 800;
    struct
    {
        // Near the left side the distance to the left is kept, 100. Near the right side the
        // distance to the right is kept: 800 - 700 = 100, which is 300 from the left of a window
        // 400 wide.
        int pressedAt, expectedOffset;
    } const grips[] = {{100, 100}, {400, 205}, {700, 400 - (screenWidth - 700)}};
    for (const auto &[pressedAt, expectedOffset] : grips) {
        // The click happens while the margins are in place. They are then cleared as for a window
        // that fills the screen, and leaving the maximised state has to bring back the 10.
        window->setContentsMargins(10, 10, 10, 10);
        press({150, 130});
        release({150, 130});
        window->setContentsMargins(0, 0, 0, 0);
        window->showMaximized();
        ASSERT_TRUE(QTest::qWaitFor([&] { return window->width() == screenWidth; }));

        const QRect place = drag({pressedAt, 20}, {pressedAt, 220});
        // The press was 20 below the top of the screen. The restored window has 10 of shadow above
        // its visible part, so its top is at 220 - 20 - 10 = 190.
        EXPECT_EQ(place, QRect(pressedAt - expectedOffset, 190, 400, 300));
        EXPECT_FALSE(window->isMaximized());
        EXPECT_EQ(window->contentsMargins(), QMargins(10, 10, 10, 10));
        window->setGeometry(100, 100, 400, 300);
    }
}

TEST_F(FramelessWindow, TakesThePlaceOfItsOutlineOnRelease)
{
    helper.setRubberBandOnMove(true);
    helper.setRubberBandOnResize(true);
    ASSERT_TRUE(outline());
    struct
    {
        QPoint from, to;
        QRect expected;
    } const drags[] = {{{300, 130}, {340, 150}, {140, 120, 400, 300}}, {{489, 389}, {539, 419}, {100, 100, 450, 330}}};
    for (const auto &[from, to, expected] : drags) {
        window->setGeometry(100, 100, 400, 300);
        press(from);
        move(to);
        EXPECT_EQ(window->geometry(), QRect(100, 100, 400, 300));
        // The outline follows the visible part, so it is smaller than the coming geometry by the
        // shadow of 10 on each side. The window itself waits for the release.
        EXPECT_EQ(outline()->geometry(), expected.adjusted(10, 10, -10, -10));
        release(to);
        EXPECT_EQ(window->geometry(), expected);
        EXPECT_FALSE(outline()->isVisible());
    }

    helper.setRubberBandOnMove(false);
    helper.setRubberBandOnResize(false);
    // The rubber band lasts as long as one of the two settings needs it.
    EXPECT_FALSE(outline());
}

TEST_F(FramelessWindow, LetsGoOfTheMouseWhenADialogOpensDuringADrag)
{
    press({300, 130});
    move({310, 140});
    QDialog dialog;
    dialog.setModal(true);
    dialog.show();
    // The modal dialog blocks the window, so this release doesn't reach it. If the drag were still
    // on after the dialog closes, the next move would carry the window along.
    release({310, 140});
    dialog.close();
    move({200, 250});
    EXPECT_EQ(window->geometry(), QRect(110, 110, 400, 300));
}

// The window is destroyed in the middle of a drag, and the calls after that must not touch it.
// There is nothing to compare: the test passes if they return. Positions count from the corner of
// the window here.
TEST(FramelessHelper, OutlivesItsWindows)
{
    FramelessHelper helper;
    auto window = std::make_unique<QWidget>();
    helper.activateOn(window.get(), nullptr);
    window->show();
    QTest::mousePress(window->windowHandle(), Qt::LeftButton, {}, {100, 20});
    QTest::mouseMove(window->windowHandle(), {120, 40});
    window.reset();
    helper.setShadowWidth(5);
    helper.setRubberBandOnMove(true);
}

} // namespace
