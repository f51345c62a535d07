#pragma once

#include "support/Desktop.h"
#include "support/EventBarrier.h"
#include "support/Gui.h"
#include "support/MotionWatch.h"
#include "support/PressWatch.h"

#include <QKeySequence>
#include <QVector>
#include <QWidget>

#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <optional>
#include <ostream>
#include <vector>

// Lets GoogleTest show texts as they are.
inline void PrintTo(const QString &text, std::ostream *stream)
{
    *stream << '"' << text.toStdString() << '"';
}

namespace tour {

// A place on a widget, found by its object name: "close", or "toolbar/close" for the one that "toolbar" holds.
// Its middle, unless a point is given.
struct Spot
{
    Spot(const char *widget) : widget(widget) {}
    Spot(const QString &widget, std::optional<QPoint> point = {}) : widget(widget), point(point) {}

    QString widget;
    std::optional<QPoint> point;
};

// Ends a test after a step in which a check failed.
struct StepFailed
{
};

// A simulated user with mouse, keyboard and screen. Lives on its own thread, since a click may open a modal dialog on
// the GUI thread. Each action waits until the program has handled it, and throws a TestError when it cannot be carried
// out.
class User
{
public:
    User();
    ~User();

    // Names the following step, such as "a zone is drawn". A screenshot is taken at the end of each step, and a failed
    // step ends the test.
    void step(const char *name);
    void finishStep();

    void moveTo(const Spot &spot);
    void click(const Spot &spot, Qt::MouseButton button = Qt::LeftButton);
    void doubleClick(const Spot &spot);

    // Holds the button from the first point to the last. Points count from the widget's corner at the start, and may
    // lie outside.
    void drag(const QString &widget, const QVector<QPoint> &points, Qt::MouseButton button = Qt::LeftButton);

    // Turns the wheel; positive is away from the user.
    void wheel(const Spot &spot, int notches);

    void type(const QString &text);
    void press(const QKeySequence &keys);

    // Types over what a field holds.
    void replaceText(const QString &field, const QString &text);

    // Waits for a condition that is asked on the GUI thread; `expectation` ends the sentence "It was expected that".
    void waitUntil(const QString &expectation, const std::function<bool()> &holds);

    // Calls a function with a widget on the GUI thread, as soon as it can be seen, and returns the result:
    //
    //     user.withWidget<QLabel>("status", [](auto &label) { return label.text(); })
    template <class Widget, class Function>
    auto withWidget(const QString &name, Function function)
    {
        waitFor(name);
        return inGui([&] {
            auto *widget = qobject_cast<Widget *>(find(name));
            if (!widget)
                throw TestError(qPrintable('"' + name + "\" is no " + Widget::staticMetaObject.className() + '.'));
            return function(*widget);
        });
    }

    // Of a label, button or field.
    QString textOf(const QString &widget);

    // Waits until the widget can be seen.
    void waitFor(const QString &name);

    // Waits until no dialog is open, such as the one that says that data is loading.
    void waitForDialogsToClose();

    // Waits until program and window manager have dealt with all that has happened. Actions end with it.
    void settle();

    // Of the part of the screen where the program's windows are.
    QImage screenshot();

private:
    // On the GUI thread: the visible widget of that name, or null.
    static QWidget *find(const QString &name);

    QPoint locate(const Spot &spot);
    void moveTo(QPoint place);
    void glideTo(QPoint place);
    void pressButton(Qt::MouseButton button);
    void releaseButton(Qt::MouseButton button);
    void restAfterClick();

    using Keys = std::vector<unsigned long>;
    void tapKeys(const Keys &keys);

    Desktop m_desktop;
    // These live on the GUI thread.
    std::unique_ptr<EventBarrier> m_barrier;
    std::unique_ptr<MotionWatch> m_motion;
    std::unique_ptr<PressWatch> m_press;
    int m_messages = 0;
    const char *m_step = nullptr;
    int m_stepNumber = 0;
    std::optional<testing::ScopedTrace> m_stepTrace; // names the step in the message of a failed check
    struct
    {
        QPoint place;
        std::chrono::steady_clock::time_point time;
    } m_lastPress;
};

} // namespace tour
