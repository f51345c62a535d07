/*
 * Tests the windows that carry other widgets, and the loading boxes that wait for a task. The
 * loading tests hold the task on a semaphore while timers act in the event loop of the waiting
 * call, so the release has to come from such a timer or the test would hang. The overlay tests
 * compare geometry and pixels of grabbed windows. The tests of moving and resizing send mouse
 * events directly or ask for the hit area at a point.
 */
#include "core/QvCore.h"
#include "widgets/frames/CBaseDialog.h"
#include "widgets/frames/QvFramelessDialog.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/frames/Translucency.h"
#include "widgets/frames/WgtModalBase.h"
#include "widgets/frames/WgtPopup.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/QvMessageBox.h"
#include "widgets/pickers/BackPaintWidget.h"

#include <Fennick/WgtLoading.h>

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QSemaphore>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>

#include <gtest/gtest.h>

TEST(RunWithLoading, CannotBeDismissedWhileTheTaskRuns)
{
    QWidget page;
    page.setGeometry(100, 50, 600, 400);
    page.show();
    QSemaphore mayFinish;
    bool delivered = false;
    // Queued before the blocking call, so that it runs inside that call's event loop, when the box
    // is already the active modal widget.
    QTimer::singleShot(0, [&] {
        auto *box = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        QTest::keyClick(box, Qt::Key_Escape);
        box->close();
        // Escape, close() and reject() are the separate ways to end a QDialog, and the box has to
        // withstand each.
        box->reject();
        EXPECT_TRUE(box->isVisible());
        EXPECT_EQ(box->geometry().center(), page.geometry().center());
        QTimer::singleShot(0, [&] { mayFinish.release(); }); // only if the GUI thread still handles events
    });
    RunWithModalLoading("working", &page, [&] {
        mayFinish.acquire();
        // Called from the task's thread, so it is queued for the GUI thread. It has to be handled
        // before RunWithModalLoading() returns, as callers may count on what the task has posted.
        QMetaObject::invokeMethod(&page, [&] { delivered = true; });
    });
    EXPECT_TRUE(delivered);
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
}

TEST(RunWithLoading, AChangeLocksOnlyThePageThatSavesIt)
{
    // A page of the main window, and a dialog of it.
    QWidget window, dialog(&window, Qt::Dialog);
    auto *const page = new QWidget(&window), *const content = new QWidget(&dialog);
    QString clicked;
    const auto addButton = [&](QWidget *parent, const char *name) {
        auto *const button = new QPushButton(parent);
        QObject::connect(button, &QPushButton::clicked, [&clicked, name] { clicked += name; });
        return button;
    };
    QPushButton *const onPage = addButton(page, "page "), *const beside = addButton(&window, "window "),
                       *const inDialog = addButton(content, "content "), *const ofDialog = addButton(&dialog, "frame ");
    const auto clickAll = [&] {
        clicked.clear();
        // The events go straight to each button, so it does not matter that they overlap. A usable
        // button adds its name twice, once for the mouse and once for the space key.
        for (QPushButton *const button : {onPage, beside, inDialog, ofDialog}) {
            QTest::mouseClick(button, Qt::LeftButton);
            QTest::keyClick(button, Qt::Key_Space);
        }
        return clicked;
    };
    window.show();
    dialog.show();

    // With the page locked, the button beside it in the same window still works, and so does the
    // whole dialog. With the dialog's content locked, its frame button still works.
    const struct
    {
        QWidget *saving;
        const char *usable;
    } cases[] = {{page, "window window content content frame frame "},
                 {content, "page page window window frame frame "}};
    for (const auto &item : cases) {
        QSemaphore mayFinish;
        // The lock has to be there at once, while the visible box may come later; hence the clicks
        // before the wait.
        QTimer::singleShot(0, [&] {
            EXPECT_EQ(clickAll(), item.usable);
            EXPECT_TRUE(QTest::qWaitFor([&] {
                const auto *box = item.saving->findChild<Fennick::WgtLoading *>();
                return box && box->isVisible();
            }));
            // The task is still held here, yet the box has to be gone as soon as the signal
            // returns, and the page usable again. Four buttons with two clicks each make 8 names,
            // counted by their trailing spaces.
            emit QvCore::Instance()->signalLogout();
            EXPECT_EQ(item.saving->findChild<Fennick::WgtLoading *>(), nullptr);
            EXPECT_EQ(clickAll().count(' '), 8) << "the next user's";
            mayFinish.release();
        });
        RunTaskWithLoading("saving", item.saving, [&] { mayFinish.acquire(); });
        EXPECT_EQ(clickAll().count(' '), 8);
    }
}

TEST(RunWithLoading, OutlastsItsParent)
{
    // On the heap because it is deleted during the wait, together with any child that the box may
    // be.
    auto *page = new QWidget;
    QSemaphore mayFinish;
    QTimer::singleShot(0, [&] {
        delete page;
        // Released one turn of the event loop later, which shows that the loop goes on after the
        // page is gone.
        QTimer::singleShot(0, [&] { mayFinish.release(); });
    });
    RunWithModalLoading("", page, [&] { mayFinish.acquire(); });

    bool ran = false;
    // Without a parent there is no page to lock, but the task has to run all the same.
    RunTaskWithLoading("", nullptr, [&] { ran = true; });
    EXPECT_TRUE(ran);
}

TEST(RunWithLoading, ItsBoxEndsWithTheSession)
{
    using namespace std::chrono_literals;
    for (const auto delay : {0ms, 500ms}) { // before and after the box has appeared
        QSemaphore mayFinish;
        QTimer::singleShot(delay, [&] {
            // Without a page the box is modal from the start, even while it has yet to appear.
            EXPECT_NE(QApplication::activeModalWidget(), nullptr);
            emit QvCore::Instance()->signalLogout();
            // The check comes late so that a box that had not appeared at the logout would have
            // had time to do so. The task is released only afterwards, so its end cannot be what
            // removed the box.
            QTimer::singleShot(500ms, [&] {
                EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
                mayFinish.release();
            });
        });
        RunTaskWithLoading("", nullptr, [&] { mayFinish.acquire(); });
    }
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
}

// Such as the notice that another computer has signed in.
TEST(RunWithLoading, LeavesADialogThatOpensMeanwhileOnTop)
{
    QWidget page;
    page.show();
    QSemaphore mayFinish;
    QDialog notice(&page);
    QTimer::singleShot(0, [&] {
        // By then the box would have appeared if the notice did not hold it back. The notice is
        // the context of the timer, so the call is dropped if the notice is gone.
        QTimer::singleShot(500, &notice, [&] {
            EXPECT_EQ(QApplication::activeModalWidget(), &notice);
            notice.accept();
        });
        notice.exec();
        // The box has yet to appear.
        EXPECT_TRUE(QTest::qWaitFor([] {
            // The box is already modal before it can be seen, and WA_DontShowOnScreen marks that
            // state, so both have to be checked.
            const QWidget *box = QApplication::activeModalWidget();
            return box && !box->testAttribute(Qt::WA_DontShowOnScreen);
        }));
        mayFinish.release();
    });
    RunWithModalLoading("", &page, [&] { mayFinish.acquire(); });
}

TEST(WgtModalBase, CoversItsOwnerAndKeepsItsContent)
{
    QWidget owner;
    owner.setGeometry(20, 30, 700, 500);
    owner.show();
    WgtModalBase<QvMessageBox> frame(&owner);
    frame.content()->setFixedSize(300, 200);
    ShowOverlayOn(&frame, &owner);
    EXPECT_EQ(frame.geometry(), owner.geometry());
    // Centred in the owner's 700 x 500: (700 - 300) / 2 = 200 and (500 - 200) / 2 = 150.
    EXPECT_EQ(frame.content()->geometry(), QRect(200, 150, 300, 200));

    emit frame.content()->signalClose();
    EXPECT_FALSE(frame.isVisible());

    // Without an owner there is nothing to dim, so the corner stays fully transparent.
    WgtModalBase<QvMessageBox> orphan;
    EXPECT_EQ(orphan.grab().toImage().pixelColor(1, 1).alpha(), 0);
}

TEST(WgtModalBase, ItsContentCanBeDraggedByItsUpperEdge)
{
    QWidget owner;
    owner.setGeometry(20, 30, 700, 500);
    owner.show();
    WgtModalBase<QvMessageBox> frame(&owner);
    QWidget *const content = frame.content();
    content->setFixedSize(300, 200);
    ShowOverlayOn(&frame, &owner);
    const auto drag = [&](const QPoint &from, const QPoint &way) {
        // Mapped anew for each drag because the content lies elsewhere after the last one.
        const QPoint start = content->mapTo(&frame, from);
        const auto send = [&](QEvent::Type type, const QPoint &position) {
            QMouseEvent event(type, position, frame.mapToGlobal(position), Qt::LeftButton, Qt::LeftButton, {});
            QApplication::sendEvent(&frame, &event);
        };
        send(QEvent::MouseButtonPress, start);
        send(QEvent::MouseMove, start + way);
        send(QEvent::MouseButtonRelease, start + way);
        const QPoint place = content->pos();
        // Makes the layout run again. It must not put the dragged content back into the middle.
        content->updateGeometry(); // as a changed label does
        QCoreApplication::sendPostedEvents();
        EXPECT_EQ(content->pos(), place);
        return place;
    };
    // Only the upper edge is a handle, so a drag from row 100 moves nothing. From row 10 the
    // content goes from (200, 150) to (80, 180). The last drag would lead to (-220, 1080) and is
    // held at 0 and at 500 - 200 = 300.
    EXPECT_EQ(drag({150, 100}, {-50, -50}), QPoint(200, 150)) << "in its middle";
    EXPECT_EQ(drag({150, 10}, {-120, 30}), QPoint(80, 180));
    EXPECT_EQ(drag({150, 10}, {-300, 900}), QPoint(0, 300)) << "it stays inside";
    frame.hide();
    // Showing the frame again forgets the drag and centres the content.
    ShowOverlayOn(&frame, &owner);
    EXPECT_EQ(content->pos(), QPoint(200, 150));
}

TEST(Translucency, LeavesNothingTransparentWithoutACompositor)
{
    QWidget owner;
    owner.setPalette(QPalette(Qt::red, Qt::red));
    owner.setGeometry(20, 30, 700, 500);
    owner.show();
    WgtModalBase<QvMessageBox> frame(&owner);
    ShowOverlayOn(&frame, &owner);
    // The pixel has to be opaque and still clearly red: the frame shows a dimmed picture of its
    // owner instead of relying on the screen to blend the two.
    const QColor dimmed = frame.grab().toImage().pixelColor(1, 1);
    EXPECT_EQ(dimmed.alpha(), 255);
    EXPECT_GT(dimmed.red(), dimmed.green() + 100);

    QvFramelessDialog<QvMessageBox> orphan;
    BackPaintWidget picker;
    picker.makePickerPopup();
    for (QWidget *window : std::initializer_list<QWidget *>{&orphan, &picker}) {
        // Shown before the grab, as what lies below a window can only be known once it is placed
        // and opened.
        window->show();
        EXPECT_EQ(window->grab().toImage().pixelColor(0, 0).alpha(), 255);
    }
}

TEST(Translucency, ShowsThePageThatHasJustBeenOpenedBelow)
{
    QWidget main;
    main.setPalette(QPalette(Qt::red, Qt::red));
    main.setGeometry(100, 100, 300, 200);
    main.show();
    // Lets the red page reach the screen. No events are handled after the change to blue, so a
    // copy of the screen would still be red, and only rendering the page anew gives blue.
    QCoreApplication::processEvents();
    QWidget notice(nullptr, Qt::Tool | Qt::FramelessWindowHint);
    makeTranslucent(&notice);
    notice.setGeometry(150, 150, 100, 50);
    main.setPalette(QPalette(Qt::blue, Qt::blue));
    notice.show();
    EXPECT_EQ(notice.grab().toImage().pixelColor(50, 25), QColor(Qt::blue));
}

// As when a minimised client comes back with a notice that was moved meanwhile.
TEST(Translucency, SurvivesAMoveOutOfTheScreenOfWhichItsOwnerTellsIt)
{
    QWidget owner;
    owner.setGeometry(100, 100, 300, 200);
    owner.show();
    QWidget dialog(&owner, Qt::Dialog | Qt::FramelessWindowHint);
    makeTranslucent(&dialog);
    dialog.setGeometry(150, 150, 100, 50);
    dialog.show();
    dialog.move(-5000, 150);
    // Marks the move as not yet delivered. Grabbing the owner delivers such moves to its children
    // first, so the dialog hears of its new place in the middle of the owner's grab.
    dialog.setAttribute(Qt::WA_PendingMoveEvent);
    EXPECT_FALSE(owner.grab().isNull());
}

TEST(WgtPopup, FollowsTheSizeOfItsContent)
{
    WgtPopup<QWidget> popup(nullptr, 4);
    popup.show();
    // The second size is smaller, so the popup has to shrink as well as grow. A border of 4 on
    // both sides adds 8.
    for (const QSize size : {QSize(200, 300), QSize(120, 60)}) {
        popup.content()->setFixedSize(size);
        popup.adjustToContent();
        EXPECT_EQ(popup.size(), size + QSize(8, 8));
    }
}

TEST(FramelessWindow, FindsEdgesCornersAndCaption)
{
    using W = FramelessWindow;
    W window;
    window.resize(200, 100);
    auto *title = new QWidget(&window);
    title->setGeometry(0, 0, 200, 30);
    (new QPushButton(title))->setGeometry(160, 10, 20, 15);
    auto *label = new QLabel(title);
    label->setGeometry(10, 10, 40, 15);
    window.setTitleBar(title);
    window.addCaptionWidget(label);
    window.show();

    // The border is 5 pixels wide: column 4 belongs to it and column 5 does not, and on the right
    // it starts at 200 - 5 = 195. Where two borders meet, the corner wins, and borders go before
    // the title bar. In the title bar the label counts as caption because it was added as such,
    // while the button keeps its clicks.
    const std::pair<QPoint, W::HitArea> cases[] = {
        {{4, 50}, W::HitLeft},      {{5, 50}, W::HitNothing},    {{195, 50}, W::HitRight},
        {{100, 4}, W::HitTop},      {{100, 95}, W::HitBottom},   {{0, 0}, W::HitTopLeft},
        {{199, 0}, W::HitTopRight}, {{0, 99}, W::HitBottomLeft}, {{199, 99}, W::HitBottomRight},
        {{100, 15}, W::HitCaption}, {{20, 15}, W::HitCaption},   {{170, 15}, W::HitNothing},
    };
    for (const auto &[point, area] : cases)
        EXPECT_EQ(window.hitTest(point), area) << point.x() << "," << point.y();

    // A negative width still leaves a border of one pixel, column 0.
    window.setResizeBorderWidth(-3);
    EXPECT_EQ(window.hitTest({0, 50}), W::HitLeft);
    EXPECT_EQ(window.hitTest({1, 50}), W::HitNothing);
    // With a fixed width only the height can change, so the corner becomes a plain top edge.
    // Without resizing at all, the same point falls to the title bar.
    window.setFixedWidth(200);
    EXPECT_EQ(window.hitTest({0, 0}), W::HitTop);
    window.setResizable(false);
    EXPECT_EQ(window.hitTest({0, 0}), W::HitCaption);
    // The window must not go on using a title bar that was deleted elsewhere.
    delete title;
    EXPECT_EQ(window.hitTest({100, 15}), W::HitNothing);
}

TEST(QvFramelessDialog, LosesItsShadowMarginWhileMaximised)
{
    QvFramelessDialog<QvMessageBox> dialog;
    QSignalSpy maximised(&dialog, &FramelessWindow::signalMax);
    dialog.showMaximized();
    EXPECT_EQ(dialog.layout()->contentsMargins().left(), 0);
    dialog.showNormal();
    EXPECT_EQ(dialog.layout()->contentsMargins().left(), 20);
    // signalMax comes on the way back too, once for each change.
    EXPECT_EQ(maximised.size(), 2);
}

TEST(CBaseDialog, ReturnsIntoItsParentAfterADragAcrossTheEdge)
{
    struct Limited : CBaseDialog
    {
        explicit Limited(QWidget *parent) : CBaseDialog(parent, Qt::Dialog | Qt::FramelessWindowHint)
        {
            m_limitToParent = true;
        }
    };
    QWidget parent(nullptr, Qt::FramelessWindowHint);
    parent.setGeometry(100, 100, 300, 300);
    Limited dialog(&parent);
    dialog.setGeometry(110, 110, 50, 50);
    dialog.show();
    const auto send = [&](QEvent::Type type, int x) {
        // Only the global position varies; the local one stays empty, so the dialog has to work
        // with the global one.
        QMouseEvent event(type, {}, QPointF(x, 120), Qt::LeftButton, Qt::LeftButton, {});
        QApplication::sendEvent(&dialog, &event);
        return dialog.x();
    };
    // Without a button press before it, a move does not drag.
    EXPECT_EQ(send(QEvent::MouseMove, 130), 110);
    send(QEvent::MouseButtonPress, 120);
    // The pointer goes from 120 to 30, so the dialog goes from 110 to 20. During the drag it may
    // leave the parent, whose left edge is at 100.
    EXPECT_EQ(send(QEvent::MouseMove, 30), 20);
    send(QEvent::MouseButtonRelease, 30);
    EXPECT_EQ(send(QEvent::MouseMove, 130), 20);
    // The return does not happen within the release, so it is waited for. The offset is relative
    // to the parent: (100, 110) less (100, 100) is (0, 10).
    EXPECT_TRUE(QTest::qWaitFor([&] { return dialog.m_ptOffset == QPoint(0, 10); }));
    EXPECT_EQ(dialog.pos(), QPoint(100, 110));
}
