/*
 * Tests message boxes, toasts, tips and waiting dialogs. The calls that open a box or a waiting
 * dialog block until it ends, so each test first queues what is to happen and then makes the call.
 * That queued step also has to end the wait, unless a time limit does. Toasts do not block and are
 * checked right after the call.
 */
#include "core/QvCore.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/JxToastDlg.h"
#include "widgets/notices/QvDlgWaiting.h"
#include "widgets/notices/QvTip.h"

#include <QApplication>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QScreen>
#include <QSignalSpy>
#include <QTest>
#include <QTextDocumentFragment>

#include <gtest/gtest.h>

namespace {

void whenModal(std::function<void(QWidget *)> act)
{
    // The modal widget is looked up when the timer fires, inside the event loop of the call that
    // follows; at this point there is none yet. The action is copied because the timer outlives
    // this function.
    QTimer::singleShot(0, [act] { act(QApplication::activeModalWidget()); });
}

} // namespace

TEST(MessageBox, ConfirmsOnlyThroughItsConfirmButton)
{
    const auto click = [](const char *name) {
        return [name](QWidget *box) { QTest::mouseClick(box->findChild<QPushButton *>(name), Qt::LeftButton); };
    };
    const std::pair<std::function<void(QWidget *)>, int> cases[] = {
        {click("pBtn_Confirm"), 0},
        {click("pBtn_Cancel"), 1},
        {click("pBtn_Close"), 1},
        {[](QWidget *box) { QTest::keyClick(box, Qt::Key_Escape); }, 1},
        {[](QWidget *box) { delete box->parentWidget(); }, 1},
    };
    for (const auto &[act, result] : cases) {
        // A guarded pointer, because one case deletes the page itself; the delete below then gets
        // null and does nothing.
        const QPointer<QWidget> page = new QWidget;
        whenModal(act);
        EXPECT_EQ(ShowMessageBox(MessageWarning, "Remove", "Are you sure?", page, true, true), result);
        delete page;
    }
}

TEST(MessageBox, ReturnClosesANoticeButAnswersNoQuestion)
{
    for (const bool isQuestion : {false, true}) {
        // Starts as true so that a notice whose action never ran fails the test.
        bool isOpen = true;
        whenModal([&](QWidget *box) {
            QTest::keyClick(box, Qt::Key_Return);
            isOpen = box->isVisible();
            // Ends the call for the question, which Return has left open.
            box->close();
        });
        ShowMessageBox(MessageWarning, "Sign-in", "Another computer has signed in.", nullptr, isQuestion);
        EXPECT_EQ(isOpen, isQuestion);
    }
}

TEST(MessageBox, GrowsForALongText)
{
    whenModal([](QWidget *box) {
        const auto *label = box->findChild<QLabel *>("lab_Desc");
        // The height that the wrapped text needs at the label's width must not exceed the height
        // it got.
        EXPECT_GE(label->height(), label->heightForWidth(label->width()));
        box->close();
    });
    ShowMessageBox(MessageError, "Title", QString("many words ").repeated(30), nullptr, false, true);
}

TEST(Toast, ShowsMarkupAsTextAndIsDeletedWhenItCloses)
{
    QWidget page;
    const QString text = "<b>a</b> & b < c";
    ShowToast(ToastError, text, &page, 0);
    const QPointer<JxToastDlg> toast = page.findChild<JxToastDlg *>();
    ASSERT_TRUE(toast && toast->isVisible());
    EXPECT_EQ(toast->width(), 300);
    // The label holds markup, so it is turned back into plain text before the comparison. This
    // shows that the tags were escaped and not interpreted.
    EXPECT_EQ(QTextDocumentFragment::fromHtml(toast->findChild<QLabel *>("label_text")->text()).toPlainText(), text);
    // The first toast has to be gone before the next one, or findChild() could return the old one.
    EXPECT_TRUE(QTest::qWaitFor([&] { return !toast; }));

    // An unknown kind still gives a toast. A short text makes it narrower than the 300 above: the
    // label's width plus 120.
    ShowToast(7, "13 characters", &page, 0);
    EXPECT_EQ(page.findChild<JxToastDlg *>()->width(), page.findChild<QLabel *>("label_text")->width() + 120);
}

TEST(Toast, TakesThePlaceOfItsLikeAndCoversNoOther)
{
    QWidget page;
    for (const char *text : {"The disk is full", "The disk is full", "No alarms arrive"})
        ShowToast(ToastError, text, &page, 5);
    QList<QRect> places;
    for (const auto *toast : page.findChildren<JxToastDlg *>()) {
        // A replaced toast may still exist as a child for a while, so only visible ones count:
        // three calls, two places.
        if (toast->isVisible())
            places << toast->geometry();
    }
    ASSERT_EQ(places.size(), 2);
    EXPECT_FALSE(places[0].intersects(places[1]));
}

TEST(Tip, ClosesItselfInTheMiddleOfTheScreenWithoutAParent)
{
    QvTip tip(QvTip::Error, "Failed", 10);
    EXPECT_EQ(tip.exec(), QDialog::Accepted);
    EXPECT_EQ(tip.geometry().center(), tip.screen()->geometry().center());
}

TEST(Placement, KeepsAWideWindowRightOfTheAnchorsEdge)
{
    QWidget anchor, window;
    anchor.setGeometry(100, 100, 50, 50);
    window.resize(200, 150);
    MoveToCenterOf(&window, &anchor);
    // Plain centring would give x = 125 - 100 = 25, but x is held 10 right of the anchor's left
    // edge. The height has no such limit: y = 125 - 75 = 50.
    EXPECT_EQ(window.pos(), QPoint(110, 50));
    // Before it starts waiting, this dialog has its upper left corner at the anchor's middle, 100
    // + 25.
    EXPECT_EQ(QvDlgWaiting("", 1, &anchor).pos(), QPoint(125, 125));
}

TEST(WaitingDialog, IgnoresKeysAndTimesOutOnce)
{
    QvDlgWaiting dialog("Wait", 20, nullptr);
    QSignalSpy timeouts(&dialog, &QvDlgWaiting::signalTimeout);
    whenModal([](QWidget *panel) {
        for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return, Qt::Key_Enter})
            QTest::keyClick(panel, key);
        EXPECT_TRUE(panel->isVisible());
    });
    // Returns only through the time limit, as the keys change nothing.
    dialog.startWaiting();
    EXPECT_EQ(timeouts.size(), 1);
    EXPECT_EQ(dialog.size(), QSize(160, 132));
}

TEST(WaitingDialog, EndsWithTheSession)
{
    QvDlgWaiting dialog("Wait", 5000, nullptr);
    const QSignalSpy timeouts(&dialog, &QvDlgWaiting::signalTimeout);
    whenModal([](QWidget *) { emit QvCore::Instance()->signalLogout(); });
    dialog.startWaiting();
    // A logout ends the wait without counting as a timeout, which callers could take for a
    // failure.
    EXPECT_EQ(timeouts.size(), 0);
}

TEST(WaitingDialog, LocksOnlyThePageThatItIsIn)
{
    QWidget page;
    page.resize(600, 400);
    QPushButton button(&page);
    page.show();
    const QSignalSpy clicks(&button, &QPushButton::clicked);
    QTimer::singleShot(0, [&] {
        EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
        const auto *const dialog = page.findChild<QvDlgWaiting *>();
        EXPECT_TRUE(dialog->isVisible());
        // The dialog is a child of the page, so its geometry is compared with the page's own
        // rectangle and not with its place on the screen.
        EXPECT_EQ(dialog->geometry().center(), page.rect().center());
        QTest::mouseClick(&button, Qt::LeftButton);
        EXPECT_EQ(clicks.size(), 0);
        HideDlgWaiting();
    });
    ShowDlgWaiting("Restarting", 1800000, &page);
    QTest::mouseClick(&button, Qt::LeftButton);
    EXPECT_EQ(clicks.size(), 1);

    // Hiding the page has to end the wait as well. The time limit is far too long to end it within
    // the test.
    QTimer::singleShot(0, &page, &QWidget::hide);
    ShowDlgWaiting("Restarting", 1800000, &page);
    EXPECT_FALSE(page.isVisible());
}

TEST(WaitingDialog, GoesOnWhileItsWindowIsMinimised)
{
    QWidget page;
    page.show();
    QTimer::singleShot(0, [&] {
        const auto *const dialog = page.findChild<QvDlgWaiting *>();
        page.setWindowState(Qt::WindowMinimized);
        QCoreApplication::processEvents();
        // isHidden() tells whether the dialog itself was hidden, whatever the state of its window.
        // Minimising must not end the wait, unlike hiding the page.
        EXPECT_FALSE(dialog->isHidden());
        HideDlgWaiting();
    });
    ShowDlgWaiting("Restarting", 1800000, &page);
}

TEST(WaitingDialog, ASecondOneEndsTheFirst)
{
    // Must do nothing while no dialog is open, here and again after both have ended.
    HideDlgWaiting();
    whenModal([](QWidget *) {
        // Queued inside the first dialog's loop, so it fires in the loop of the second, which
        // opens on the next line. Once the second is hidden, both calls have to return.
        whenModal([](QWidget *) { HideDlgWaiting(); });
        ShowDlgWaiting("second", 1800000, nullptr);
    });
    ShowDlgWaiting("first", 1800000, nullptr);
    HideDlgWaiting();
    // Neither dialog may be left behind undeleted. This also fails if an earlier test leaves a
    // top-level widget.
    EXPECT_TRUE(QApplication::topLevelWidgets().isEmpty());
}
