#include "app/startup/DoubleClickFilter.h"

#include <QApplication>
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
        show();
    }

    void mousePressEvent(QMouseEvent *) override { received << "press"; }
    void mouseDoubleClickEvent(QMouseEvent *) override { received << "double click"; }
    void mouseReleaseEvent(QMouseEvent *) override { received << "release"; }

    QStringList received;
};

// Two clicks in the same place on the screen lie `timestamp` milliseconds after the start.
void click(const QWidget &window, QPoint point, int timestamp)
{
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
        qt_handleMouseEvent(window.windowHandle(), point, {50, 50},
                            type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, Qt::LeftButton, type, {},
                            timestamp);
    }
    QCoreApplication::processEvents();
}

} // namespace

TEST(DoubleClickFilter, DropsTheSecondClickOnlyWhenTheFirstWasMeantForAnotherWindow)
{
    DoubleClickFilter filter;
    qApp->installEventFilter(&filter);
    int time = 1'000'000;
    const auto doubleClick = [&](QPoint first, bool isSameWindow) {
        Window below;
        auto above = std::make_unique<Window>();
        click(isSameWindow ? below : *above, first, time += 10'000);
        below.received.clear();
        above.reset();
        click(below, {50, 50}, time + 100);
        const QString second = below.received.join(", ");
        click(below, {50, 50}, time + 5000);
        EXPECT_TRUE(below.received.endsWith("release"));
        return second;
    };
    EXPECT_EQ(doubleClick({50, 50}, false), "");
    EXPECT_EQ(doubleClick({50, 50}, true), "double click, release");
    EXPECT_EQ(doubleClick({50, 150}, false), "double click, release") << "it has closed a pop-up from outside";
}
