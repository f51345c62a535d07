/*
 * Feeds mouse events with chosen times and places to Qt and compares what a window receives while
 * the filter is installed. The first test destroys a window between two clicks; the second closes
 * real alarms in a signed-in client and clicks around the place where they were. A Window records
 * the handlers that are called, and its record is cleared before the click that matters. The clock
 * of the events is made up: steps of ten seconds keep clicks from counting as double ones.
 */
#include "app/startup/DoubleClickFilter.h"
#include "app/tests/ApplicationTest.h"
#include "pages/alarms/pushed/CPopMsgTipsDlg.h"
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "records/PushPopupMsg.h"

#include <PlatformPush/QvGrpc.h>

#include <QApplication>
#include <QCursor>
#include <QMouseEvent>
#include <QTest>
#include <QWidget>

#include <gtest/gtest.h>

namespace {

struct Window : QWidget
{
    Window()
    {
        resize(200, 100);
        // click() needs the window handle, which a widget gets when it is shown.
        show();
    }

    void mousePressEvent(QMouseEvent *) override { received << "press"; }
    void mouseDoubleClickEvent(QMouseEvent *) override { received << "double click"; }
    void mouseReleaseEvent(QMouseEvent *) override { received << "release"; }

    QStringList received;
};

// `place` is the one on the screen, `timestamp` in milliseconds.
void click(const QWidget &window, QPoint point, int timestamp, QPoint place = {50, 50})
{
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
        // Enters Qt as if from the window system, so that Qt itself recognises double clicks and
        // the application's filters see the events. The first button argument is the state after
        // the event, hence none on release.
        qt_handleMouseEvent(window.windowHandle(), point, place,
                            type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton, type, {},
                            timestamp);
    }
    // The events may still be queued, and callers read the record right after this.
    QCoreApplication::processEvents();
}

// Waits until it takes clicks, and returns its place. The pointer stays on the button.
template <class Popup>
QRect closeAlarm(const char *name)
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        const auto *const popup = qobject_cast<Popup *>(window);
        if (!popup || !popup->isVisible())
            continue;
        EXPECT_TRUE(QTest::qWaitFor([=] { return popup->takesClicks(); }));
        // Taken before the click, which closes the pop-up.
        const QRect place = popup->geometry();
        auto *const button = popup->template findChild<QAbstractButton *>(name);
        QCursor::setPos(button->mapToGlobal(button->rect().center()));
        button->click();
        return place;
    }
    ADD_FAILURE() << "no alarm is shown";
    return {};
}

class ClickAfterAnAlarm : public ApplicationTest
{
protected:
    DoubleClickFilter filter;
};

} // namespace

TEST(DoubleClickFilter, DropsTheSecondClickOnlyWhenTheFirstWasMeantForAnotherWindow)
{
    DoubleClickFilter filter;
    qApp->installEventFilter(&filter);
    int time = 1'000'000;
    const auto doubleClick = [&](QPoint first, bool isSameWindow) {
        Window below;
        auto above = std::make_unique<Window>();
        // The two windows exist together, and the choice decides whether the second click comes to
        // the window of the first.
        click(isSameWindow ? below : *above, first, time += 10'000);
        below.received.clear();
        above.reset();
        // 100 milliseconds later, Qt takes this for the second half of a double click.
        click(below, {50, 50}, time + 100);
        const QString second = below.received.join(", ");
        // After a dropped click the record is still empty, so this shows that the next one gets
        // through.
        click(below, {50, 50}, time + 5000);
        EXPECT_TRUE(below.received.endsWith("release"));
        return second;
    };
    EXPECT_EQ(doubleClick({50, 50}, false), "");
    EXPECT_EQ(doubleClick({50, 50}, true), "double click, release");
    // The window is 100 high, so y = 150 lies outside it; m_wasInside is then false and the second
    // click is kept.
    EXPECT_EQ(doubleClick({50, 150}, false), "double click, release") << "it has closed a pop-up from outside";
}

TEST_F(ClickAfterAnAlarm, PressesNothingThatWasBelowIt)
{
    qApp->installEventFilter(&filter);
    signIn();
    Window below;
    int time = 1'000'000;
    // The point in the window stays the same and only the place on the screen changes, which is
    // what the filter passes to lateClicks::isOne(). As the clicks are ten seconds apart, the rule
    // for double clicks cannot be what drops them.
    const auto clickAt = [&](QPoint place) {
        below.received.clear();
        ::click(below, {50, 50}, time += 10'000, place);
        return below.received.join(", ");
    };
    const auto expectDropped = [&](const QRect &popup) {
        // A little beside the pointer, since a hand moves between clicks.
        EXPECT_EQ(clickAt(QCursor::pos() + QPoint(-10, 5)), "");
        EXPECT_EQ(clickAt(popup.center()), "press, release") << "for what the pop-up has covered";
        // The dropping has to end by itself, within the five seconds that qWaitFor() allows by
        // default. This also lets the next alarm start without a leftover from this one.
        EXPECT_TRUE(QTest::qWaitFor([&] { return clickAt(QCursor::pos()) == "press, release"; }));
    };
    auto *const hub = Base::CSingleton<QvGrpc>::Instance();
    emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", "WW24011101"}, {"eventTime", "1700000000000"}});
    expectDropped(closeAlarm<CPopMsgTipsDlg>("m_pBtnClose"));
    emit hub->signalShowAlarm({{"macName", "Lift 2"}}, PushedEbike);
    expectDropped(closeAlarm<JxSuspectAlertDlg>("pBtn_Close"));
}
