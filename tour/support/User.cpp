/*
 * Plays a user who works the program through the X server, with real pointer, button and key
 * events. Before a click, locate() finds the widget by name and waits until nothing moves or
 * covers it; after each input, settle() waits until window manager and GUI thread have caught up.
 * Widgets are looked at on the GUI thread only, through inGui(), while the waiting is done on the
 * user's thread. Steps wrap these actions: each ends with a screenshot and a look at the checks
 * that have failed.
 */
#include "support/User.h"

#include "support/DeadButtons.h"
#include "support/Screenshots.h"
#include "support/WholeClient.h"

#include <pages/alarms/pushed/LateClicks.h>

#include <QApplication>
#include <QScopeGuard>
#include <QStringList>
#include <QWindow>
#include <QX11Info>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <iostream>
#include <map>
#include <thread>
#include <utility>

#include <X11/keysym.h>
#include <xcb/xcb.h>

namespace tour {

namespace {

// When Qt asks for a new window's position just while the window manager takes it over, it gets 0, 0 and keeps that.
// Call this only when no move of the window is pending, or it undoes that move.
void correctPosition(QWidget *window)
{
    // Asks the X server where the window's corner lies on the root window, as Qt's own record may
    // be the wrong one.
    xcb_connection_t *connection = QX11Info::connection();
    const auto request = xcb_translate_coordinates(connection, window->winId(), QX11Info::appRootWindow(), 0, 0);
    auto *reply = xcb_translate_coordinates_reply(connection, request, nullptr);
    if (!reply)
        return;
    // The server counts physical pixels and Qt scaled ones: at a ratio of 2, an answer of 300, 200
    // is 150, 100 for Qt.
    const QPoint actual = QPoint(reply->dst_x, reply->dst_y) / window->devicePixelRatioF();
    std::free(reply);
    constexpr int roundingError = 2; // on a scaled desktop
    if ((actual - window->geometry().topLeft()).manhattanLength() > roundingError)
        window->setGeometry({actual, window->size()});
}

constexpr int stride = 10; // pixels between two pointer positions of a movement

unsigned buttonNumber(Qt::MouseButton button)
{
    switch (button) {
    case Qt::MiddleButton:
        return Button::middle;
    case Qt::RightButton:
        return Button::right;
    default:
        return Button::left;
    }
}

// X names the letters, digits and signs by their Unicode numbers, and all other keys apart.
unsigned long keySymbol(QChar character)
{
    switch (character.unicode()) {
    case '\n':
        return XK_Return;
    case '\t':
        return XK_Tab;
    default:
        // Latin-1 characters are their own key symbols, so "a" is 0x61. Others get an offset: the
        // euro sign, U+20AC, becomes 0x10020AC.
        return character.unicode() < 0x100 ? character.unicode() : 0x1000000ul + character.unicode();
    }
}

unsigned long keySymbol(int qtKey)
{
    static const std::map<int, unsigned long> special{
        {Qt::Key_Escape, XK_Escape}, {Qt::Key_Tab, XK_Tab},        {Qt::Key_Backspace, XK_BackSpace},
        {Qt::Key_Return, XK_Return}, {Qt::Key_Enter, XK_KP_Enter}, {Qt::Key_Insert, XK_Insert},
        {Qt::Key_Delete, XK_Delete}, {Qt::Key_Home, XK_Home},      {Qt::Key_End, XK_End},
        {Qt::Key_Left, XK_Left},     {Qt::Key_Up, XK_Up},          {Qt::Key_Right, XK_Right},
        {Qt::Key_Down, XK_Down},     {Qt::Key_PageUp, XK_Page_Up}, {Qt::Key_PageDown, XK_Page_Down},
    };
    if (const auto found = special.find(qtKey); found != special.end())
        return found->second;
    if (qtKey >= Qt::Key_F1 && qtKey <= Qt::Key_F12)
        return XK_F1 + unsigned(qtKey - Qt::Key_F1);
    // Qt names letter keys by their capitals. The small letter is meant here, since press() adds
    // Shift by itself when the chord has it.
    return keySymbol(QChar(qtKey).toLower());
}

bool isCalled(const QWidget *widget, QStringList path)
{
    if (widget->objectName() != path.takeLast())
        return false;
    // Climbs towards the window and strikes off the names from last to first. Widgets in between
    // may go unnamed: "a/c" also fits a "c" in a "b" in an "a".
    for (; widget && !path.isEmpty(); widget = widget->parentWidget())
        if (widget->objectName() == path.last())
            path.removeLast();
    return path.isEmpty();
}

QStringList visibleNames()
{
    QStringList names;
    for (const QWidget *widget : QApplication::allWidgets())
        if (widget->isVisible() && !widget->objectName().isEmpty())
            names << widget->objectName();
    names.sort();
    return names;
}

QString nameOf(const QWidget *widget)
{
    if (!widget)
        return "nothing of this program";
    return '"' + widget->objectName() + "\" (" + widget->metaObject()->className() + ')';
}

bool isBelow(const QWidget *widget, const QWidget *ancestor)
{
    // Ends at the ancestor or at null, so a widget also counts as below itself.
    while (widget && widget != ancestor)
        widget = widget->parentWidget();
    return widget;
}

// The name of the widget that a click there would hit instead, or an empty string.
QString obstacle(const QWidget *widget, QPoint place)
{
    const QWidget *dialog = QApplication::activeModalWidget();
    // A modal dialog blocks widgets outside it even where it doesn't cover them, so their position
    // alone would not tell. An open pop-up takes the mouse before the dialog does, so the dialog
    // is then ignored.
    if (dialog && !QApplication::activePopupWidget() && !isBelow(widget, dialog))
        return nameOf(dialog);
    const QWidget *hit = QApplication::widgetAt(place);
    // A hit on a child counts, as it lies within the widget. A widget that is transparent for the
    // mouse is never hit itself, so its ancestor may be hit instead.
    const bool reached =
        hit && (hit == widget || widget->isAncestorOf(hit) ||
                (widget->testAttribute(Qt::WA_TransparentForMouseEvents) && hit->isAncestorOf(widget)));
    return reached ? QString() : nameOf(hit);
}

} // namespace

User::User()
    : m_barrier(inGui([] { return std::make_unique<EventBarrier>(); }))
    , m_motion(inGui([] { return std::make_unique<MotionWatch>(); }))
    , m_press(inGui([] { return std::make_unique<PressWatch>(); }))
{
}

User::~User()
{
    // Made and destroyed on the GUI thread, because an event filter has to live in the thread of
    // the object that it watches.
    inGui([&] {
        m_barrier.reset();
        m_motion.reset();
        m_press.reset();
    });
}

void User::step(const char *name)
{
    // Comes first, so that a failure in the previous step ends the test before the new step is
    // announced.
    finishStep();
    m_step = name;
    std::cout << "  " << ++m_stepNumber << ". " << name << std::endl;
    m_stepTrace.emplace(__FILE__, __LINE__, std::string("In the step \"") + name + '"');
}

void User::finishStep()
{
    if (!m_step)
        return;
    saveScreenshot(screenshot(), QString("%1-%2").arg(m_stepNumber).arg(m_step));
    if (isClientRunning()) {
        EXPECT_EQ(inGui(deadButtons).join(", "), "") << "nothing receives their clicks";
    }
    // Kept until the check for dead buttons is done, so that its message still names the step.
    m_stepTrace.reset();
    // A failed EXPECT lets the code run on, so the test is stopped here, with the picture of the
    // step already saved.
    if (testing::Test::HasFailure())
        throw StepFailed();
}

QWidget *User::find(const QString &name)
{
    const QStringList path = name.split('/');
    QVector<QWidget *> found;
    for (QWidget *widget : QApplication::allWidgets())
        if (widget->isVisible() && isCalled(widget, path))
            found.append(widget);
    if (found.size() > 1)
        throw TestError(qPrintable(QString("%1 visible widgets are called \"%2\": say which with \"parent/%2\".")
                                       .arg(found.size())
                                       .arg(name)));
    // Null when nothing has matched, which the waiting callers take as "not yet".
    return found.value(0);
}

QString User::textOf(const QString &widget)
{
    return withWidget<QWidget>(widget, [](QWidget &found) { return found.property("text").toString(); });
}

void User::waitFor(const QString &name)
{
    try {
        waitUntil('"' + name + "\" can be seen", [&] {
            const QWidget *widget = find(name);
            return widget && widget->window()->windowHandle()->isExposed();
        });
    } catch (const TestError &error) {
        throw TestError(error.what() + (" There are: " + inGui(visibleNames).join(", ")).toStdString() + '.');
    }
}

void User::waitForDialogsToClose()
{
    waitUntil("no dialog is open", [] { return !QApplication::activeModalWidget(); });
}

void User::waitUntil(const QString &expectation, const std::function<bool()> &holds)
{
    WaitLimit limit;
    // Each question is a call of its own, which leaves the GUI thread free to handle events in
    // between. The condition is asked at least once, before the limit counts.
    while (!inGui(holds)) {
        if (limit.isOver())
            throw TestError(qPrintable("It was expected that " + expectation + '.'));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
}

QPoint User::locate(const Spot &spot)
{
    waitFor(spot.widget);
    QPoint place;
    QString inTheWay;
    int moveCount = 0;
    const auto reachable = [&] {
        const QWidget *widget = find(spot.widget);
        if (!widget)
            return false;
        // Any move since the previous round makes the round void, even one that is already over,
        // because positions may be out of date. If the count goes from 3 to 4, this round fails,
        // and the next can succeed if it is still 4.
        const int earlierCount = std::exchange(moveCount, m_motion->moveCount());
        if (moveCount != earlierCount || m_motion->isMoving()) {
            inTheWay = "the movement of a window";
            return false;
        }
        // Allowed only here, after the check that no window is moving. It must also precede
        // mapToGlobal(), which relies on the position that Qt has stored.
        correctPosition(widget->window());
        place = widget->mapToGlobal(spot.point.value_or(widget->rect().center()));
        inTheWay = obstacle(widget, place);
        return inTheWay.isEmpty();
    };
    // The window manager may lag behind, so the last move must precede the last settling.
    WaitLimit limit;
    // Read before the first settling, so that a move during it is noticed.
    inGui([&] { moveCount = m_motion->moveCount(); });
    for (settle(); !inGui(reachable); settle()) {
        if (limit.isOver())
            throw TestError(qPrintable(QString("\"%1\" cannot be clicked at %2, %3: %4 is in the way.")
                                           .arg(spot.widget)
                                           .arg(place.x())
                                           .arg(place.y())
                                           .arg(inTheWay)));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return place;
}

void User::moveTo(const Spot &spot)
{
    moveTo(locate(spot));
}

void User::moveTo(QPoint place)
{
    m_desktop.movePointer(place);
    settle();
}

// The window manager sees a click first, and is involved again when the program moves its windows; so wait for each of
// them twice.
void User::settle()
{
    for (int turn = 0; turn < 2; ++turn) {
        m_desktop.awaitWindowManager();
        // Every message has a new number, so that waiting for this one can't be confused with
        // waiting for an earlier one.
        m_desktop.send(m_barrier->address(), ++m_messages);
        if (!m_barrier->await(m_messages))
            giveUpOnGui();
        // Requests of the program may still lie in the buffer of its connection. Sending them now
        // lets the second turn cover what the window manager does about them.
        inGui([] { xcb_flush(QX11Info::connection()); });
    }
}

void User::glideTo(QPoint place)
{
    const QPoint start = m_desktop.pointer();
    const QPoint way = place - start;
    // The longer axis sets the number of moves. For a way of 35, -12 it is 35 / 10 = 3, with stops
    // at 12, -4, then 23, -8, then 35, -12. Multiplying before dividing makes the last stop exact,
    // and a way below 10 pixels is one move.
    const int strides = std::max(1, std::max(std::abs(way.x()), std::abs(way.y())) / stride);
    for (int i = 1; i <= strides; ++i)
        moveTo(start + way * i / strides);
}

void User::pressButton(Qt::MouseButton button)
{
    m_desktop.pressButton(buttonNumber(button));
    settle();
    // Taken after settling and so never earlier than the press itself, which makes the rest that
    // is counted from it long enough.
    m_lastPress = {m_desktop.pointer(), std::chrono::steady_clock::now()};
}

void User::releaseButton(Qt::MouseButton button)
{
    m_desktop.releaseButton(buttonNumber(button));
    settle();
}

void User::click(const Spot &spot, Qt::MouseButton button)
{
    WaitLimit limit;
    do {
        if (limit.isOver())
            throw TestError(qPrintable(QString("No click on \"%1\" reaches the program.").arg(spot.widget)));
        moveTo(locate(spot));
        // Needs the pointer in place already, as it compares that place with the last press.
        restAfterClick();
        moveTo(locate(spot)); // a toolbar may have changed during the rest
        inGui([&] { m_press->start(); });
        pressButton(button);
        // The press watch is asked only after the release, because a button that is still down by
        // then shows that the click was lost. The whole round is then repeated, including the
        // search for the widget.
        releaseButton(button);
    } while (inGui([&] { return m_press->isClickLost(); }));
}

void User::doubleClick(const Spot &spot)
{
    // Rests beforehand, so an earlier click nearby can't pair up with this one. The second press
    // follows without a new search, at the same place.
    click(spot);
    // However slow the machine is, this is still the same double-click.
    const int usual = inGui([] { return QApplication::doubleClickInterval(); });
    inGui([] { QApplication::setDoubleClickInterval(std::chrono::milliseconds(timeout).count()); });
    const auto restore = qScopeGuard([&] { inGui([&] { QApplication::setDoubleClickInterval(usual); }); });
    pressButton(Qt::LeftButton);
    releaseButton(Qt::LeftButton);
}

// Two clicks at one place are a double-click unless some time lies between them. Where an alarm's pop-up has just gone,
// the client drops clicks.
void User::restAfterClick()
{
    const int interval = inGui([] { return QApplication::doubleClickInterval(); });
    // Nearby means less than 20 pixels, both axes added: from 100, 100 to 108, 109 is 17 and has
    // to wait. If the interval has already passed, the sleep returns at once.
    if ((m_desktop.pointer() - m_lastPress.place).manhattanLength() < 2 * stride)
        std::this_thread::sleep_until(m_lastPress.time + std::chrono::milliseconds(interval));
    while (inGui([] { return lateClicks::isOne(nullptr, QCursor::pos()); }))
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
}

void User::drag(const QString &widget, const QVector<QPoint> &points, Qt::MouseButton button)
{
    const QPoint first = locate({widget, points.first()});
    // Where the widget's corner is at the start. It stays fixed during the drag, so the path is
    // right even if the widget follows the pointer. If the point 5, 5 lies at 105, 205 on the
    // screen, the corner is 100, 200, and the point 50, 5 leads to 150, 205.
    const QPoint corner = first - points.first();
    moveTo(first);
    restAfterClick();
    pressButton(button);
    for (const QPoint &point : points)
        glideTo(corner + point);
    releaseButton(button);
}

void User::wheel(const Spot &spot, int notches)
{
    moveTo(locate(spot));
    const unsigned direction = notches > 0 ? Button::wheelAway : Button::wheelBack;
    // X reports each notch of a wheel as a press and release of a button. Settling after each lets
    // the program handle them one by one; with 0 notches only the pointer moves.
    for (int i = 0; i < std::abs(notches); ++i) {
        m_desktop.pressButton(direction);
        m_desktop.releaseButton(direction);
        settle();
    }
}

void User::type(const QString &text)
{
    for (const QChar character : text) {
        const unsigned long key = keySymbol(character);
        tapKeys(m_desktop.needsShift(key) ? Keys{XK_Shift_L, key} : Keys{key});
    }
}

void User::press(const QKeySequence &keys)
{
    // Only the first chord of a sequence is pressed. Its modifiers go into the list before the
    // key, because tapKeys() presses in that order.
    const int chord = keys[0];
    Keys symbols;
    if (chord & Qt::ControlModifier)
        symbols.push_back(XK_Control_L);
    if (chord & Qt::AltModifier)
        symbols.push_back(XK_Alt_L);
    if (chord & Qt::ShiftModifier)
        symbols.push_back(XK_Shift_L);
    symbols.push_back(keySymbol(int(chord & ~Qt::KeyboardModifierMask)));
    // Qt takes a new dialog for active before the window manager gives it the focus. If the key closed it by then, Qt
    // would not notice that the window behind it has the focus, and have no active window.
    settle();
    tapKeys(symbols);
}

void User::replaceText(const QString &field, const QString &text)
{
    click(field);
    // Selecting all makes the first typed character replace the old text.
    press(QKeySequence::SelectAll);
    type(text);
}

void User::tapKeys(const Keys &keys)
{
    // All keys go down before the first comes up, so that the modifiers are held while the last
    // key is pressed.
    for (const unsigned long key : keys)
        m_desktop.pressKey(key);
    for (const unsigned long key : keys)
        m_desktop.releaseKey(key);
    settle();
}

QImage User::screenshot()
{
    constexpr int surroundings = 16;
    waitUntil("all windows may paint and none moves", [&] {
        const QWidgetList windows = QApplication::topLevelWidgets();
        // A window with updates switched off would show an old picture. Hidden ones, and those
        // that are never put on the screen, don't hold up the wait.
        return !m_motion->isMoving() && std::all_of(windows.begin(), windows.end(), [](const QWidget *window) {
            return window->updatesEnabled() || !window->isVisible() || window->testAttribute(Qt::WA_DontShowOnScreen);
        });
    });
    settle();
    return m_desktop.screenshot(inGui([] {
        QRect place;
        for (const QWidget *window : QApplication::topLevelWidgets())
            if (window->isVisible())
                place |= window->frameGeometry();
        // The area spans all visible windows with their frames, plus a margin. A single frame at
        // 100, 100 of 400 by 300 gives 84, 84 and 432 by 332.
        return place.adjusted(-surroundings, -surroundings, surroundings, surroundings);
    }));
}

} // namespace tour
