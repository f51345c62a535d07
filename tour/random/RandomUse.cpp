/*
 * Uses the client at random until the time is over or a failure is reported. The first action
 * signs in and plays cameras; after that each act() takes a new number from the journal, draws its
 * choices from the seed and that number, and performs one action. An action that meets a TestError
 * is given up and the next one begins. Questions about the windows go through inGui(), as the user
 * works on another thread.
 */
#include "random/Journal.h"
#include "random/LinkBlocker.h"
#include "random/RandomFaults.h"
#include "random/Targets.h"
#include "random/Watchdog.h"
#include "support/DeviceTree.h"
#include "support/Push.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvDataCore.h>

#include <QApplication>
#include <QFileDialog>

#include <algorithm>
#include <thread>

using namespace tour;

namespace {

// File dialogs reach the real files of this machine. In them only the suggested names are accepted.
class FileDialogGuard : public QObject
{
    // An application's filter sees Show before the dialog does, so the option is set before the
    // user can act in it. It keeps the dialog from renaming or deleting files.
    bool eventFilter(QObject *object, QEvent *event) override
    {
        auto *dialog = event->type() == QEvent::Show ? qobject_cast<QFileDialog *>(object) : nullptr;
        if (dialog)
            dialog->setOption(QFileDialog::ReadOnly);
        return false;
    }
};

class RandomUser
{
public:
    explicit RandomUser(User &user) : m_user(user) {}

    void act()
    {
        const unsigned number = journal::nextAction();
        Random random(journal::seed(), number);
        // The order matters: minimised windows cannot be used, and a modal file dialog blocks the
        // others, so these two come before any free choice.
        if (!inGui([] { return isAnyWindowShown(); }))
            return restoreWindow();
        if (inGui([] { return qobject_cast<QFileDialog *>(QApplication::activeModalWidget()); }))
            return answerFileDialog(random);
        if (random.happens(0.2) && inGui([] { return isSignInWanted(); }))
            return signInAgain(random);

        using Action = void (RandomUser::*)(Random &);
        // The first number is the action's weight. They add up to 992, so a click comes up in
        // about half of the draws and a close in about one of 500.
        static constexpr std::pair<int, Action> actions[] = {
            {500, &RandomUser::click},      {70, &RandomUser::doubleClick}, {60, &RandomUser::rightClick},
            {60, &RandomUser::drag},        {50, &RandomUser::turnWheel},   {40, &RandomUser::hover},
            {60, &RandomUser::type},        {60, &RandomUser::pressKey},    {30, &RandomUser::rest},
            {60, &RandomUser::injectFault}, {2, &RandomUser::close}};
        int total = 0;
        for (const auto &[share, action] : actions)
            total += share;
        int choice = random.below(total);
        for (const auto &[share, action] : actions) {
            // With a choice of 510 the click leaves 10 and the double-click -60, so the
            // double-click is done.
            if ((choice -= share) < 0)
                return (this->*action)(random);
        }
    }

    // A wall that plays makes most of the toolbar usable.
    void playCameras()
    {
        Random random(journal::seed(), journal::nextAction());
        journal::describe("sign in and play cameras");
        signIn(m_user);
        constexpr auto tree = "treeView_SelectOrg";
        openBranches(m_user, tree, {"110", "111"});
        for (int i = 0; i < 3; ++i)
            m_user.doubleClick(row(m_user, tree, QString("WW2401110%1").arg(1 + random.below(7))));
    }

private:
    static bool isAnyWindowShown()
    {
        const QWidgetList windows = QApplication::topLevelWidgets();
        return std::any_of(windows.begin(), windows.end(),
                           [](const QWidget *window) { return window->isVisible() && !window->isMinimized(); });
    }

    static bool isSignInWanted()
    {
        const QWidget *window = QApplication::activeWindow();
        return !QvDataCore::Instance()->IsUserLogin() && window && window->objectName() == "WgtLogin";
    }

    // As the task bar would.
    static void restoreWindow()
    {
        journal::describe("the window is restored");
        inGui([] {
            for (QWidget *window : QApplication::topLevelWidgets()) {
                if (window->isMinimized())
                    window->showNormal();
            }
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }

    void answerFileDialog(Random &random)
    {
        const bool accepts = random.happens(0.6);
        journal::describe(accepts ? "the file dialog is accepted" : "the file dialog is cancelled");
        m_user.press(accepts ? Qt::Key_Return : Qt::Key_Escape);
    }

    void signInAgain(Random &random)
    {
        // The second branch can give the usual number too, so that one is used in 0.7 + 0.3/6 = 75
        // % of these sign-ins.
        const QString phone = random.happens(0.7) ? "13800000001" : QString("1380000000%1").arg(1 + random.below(6));
        journal::describe(phone + " signs in");
        submitSignIn(m_user, phone, random.happens(0.9) ? "246810" : "111111");
    }

    // Moves the pointer there.
    bool pointAt(Random &random, const char *action, Targets::Kind kind = Targets::AnyWidget)
    {
        const auto target =
            inGui([&] { return random.happens(0.1) ? Targets::blind(random) : m_targets.widget(random, kind); });
        // The action keeps its number, but the journal then has no text for it.
        if (!target)
            return false;
        journal::describe(QString("%1 %2").arg(action, target->name));
        m_desktop.movePointer(target->place);
        // In three of ten cases the next press comes without waiting, while the client may still
        // be busy with the movement.
        if (random.happens(0.7))
            m_user.settle();
        // Asked after the move, as what lies below the pointer may have changed meanwhile; on
        // false the callers press nothing.
        return inGui([&] { return Targets::isAllowed(target->place); });
    }

    // A turn of the wheel is a press and release of a button as well, so the number of times is
    // then that of the notches, 1 to 8.
    void press(unsigned button, int times = 1)
    {
        for (int i = 0; i < times; ++i) {
            m_desktop.pressButton(button);
            m_desktop.releaseButton(button);
        }
    }

    void click(Random &random)
    {
        if (pointAt(random, "click"))
            press(Button::left);
    }

    void doubleClick(Random &random)
    {
        if (pointAt(random, "double-click", random.happens(0.5) ? Targets::RowsOfLists : Targets::AnyWidget))
            press(Button::left, 2);
    }

    void rightClick(Random &random)
    {
        if (pointAt(random, "right click", random.happens(0.5) ? Targets::RowsOfLists : Targets::AnyWidget))
            press(Button::right);
    }

    void turnWheel(Random &random)
    {
        if (pointAt(random, "wheel"))
            press(random.happens(0.5) ? Button::wheelAway : Button::wheelBack, 1 + random.below(8));
    }

    void hover(Random &random) { pointAt(random, "hover"); }

    void drag(Random &random)
    {
        if (!pointAt(random, "drag", random.happens(0.3) ? Targets::RowsOfLists : Targets::AnyWidget))
            return;
        m_desktop.pressButton(Button::left);
        const QPoint start = m_desktop.pointer();
        const auto target =
            inGui([&] { return random.happens(0.7) ? m_targets.widget(random) : Targets::blind(random); });
        // Without a target the way is -100 to 99 in each direction.
        const QPoint way = target ? target->place - start : QPoint(random.below(200) - 100, random.below(200) - 100);
        constexpr int steps = 12;
        for (int i = 1; i <= steps; ++i) {
            // Multiplied before divided: a way of 120 goes on by 10 at each step, and step 12
            // reaches its end exactly.
            m_desktop.movePointer(start + way * i / steps);
            m_user.settle();
        }
        m_desktop.releaseButton(Button::left);
    }

    void type(Random &random)
    {
        const QString texts[] = {"1",  "13800000002", "a",      "前门 2", "%1 %s %n",       "'; --", "<b>x</b>",
                                 "-1", "99999999999", "willow", "../x",   QString(40, 'w'), "\"\\",  "2026-02-30"};
        const QString text = random.oneOf(texts);
        journal::describe("type " + text);
        m_user.type(text);
    }

    void pressKey(Random &random)
    {
        // Keys listed more than once come up more often: Esc in 3 of 24 draws.
        static const char *const keys[] = {"Esc",    "Esc",       "Esc",    "Return",    "Return", "Tab",
                                           "Del",    "Backspace", "Up",     "Down",      "Left",   "Right",
                                           "PgDown", "Home",      "F1",     "F5",        "Ctrl+A", "Ctrl+C",
                                           "Ctrl+V", "Ctrl+X",    "Ctrl+Z", "Shift+Tab", "F11",    "Space"};
        const char *key = random.oneOf(keys);
        journal::describe(QString("press ") + key);
        m_user.press(QKeySequence(key));
    }

    void rest(Random &random)
    {
        journal::describe("rest");
        std::this_thread::sleep_for(std::chrono::milliseconds(random.below(2000)));
    }

    void injectFault(Random &random)
    {
        // This text stays in the journal if the client ends before the next line has the details.
        journal::describe("inject a fault");
        journal::describe(tour::injectFault(random));
    }

    void close(Random &)
    {
        journal::describe("the client is closed");
        // Comes before the clicks, since the process may be gone once the last one is handled.
        expectExit();
        m_user.click(inGui([] { return g_pMainWindow && g_pMainWindow->isVisible(); }) ? "Orvane/pBtnClose"
                                                                                       : "WgtLogin/pBtnClose");
        m_user.click("pBtn_Confirm");
    }

    User &m_user;
    Desktop m_desktop;
    Targets m_targets;
};

void useAtRandom(User &user)
{
    inGui([] {
        // Both are made on the GUI thread, because an event filter must live in the thread of the
        // object it watches, and are left alive until the process ends.
        new LinkBlocker;
        qApp->installEventFilter(new FileDialogGuard);
    });
    const Watchdog watchdog;
    RandomUser randomUser(user);
    // isFirst turns false after an error too, so a failed sign-in is not tried again here but
    // followed by ordinary actions.
    for (bool isFirst = true; !journal::isTimeOver() && !testing::Test::HasFailure(); isFirst = false) {
        try {
            isFirst ? randomUser.playCameras() : randomUser.act();
        } catch (const TestError &) {
            // What was wanted is not there, or something is in the way: so the next action is another one.
        }
    }
    // Without this, a successful exit makes the supervisor start another client while time
    // remains.
    journal::finish();
}

} // namespace

// superviseClients() forks, so it has to run before the process has threads: the child gets only
// the one that called fork().
static const TestCase randomUse("RandomUse", useAtRandom, nullptr, journal::superviseClients);
