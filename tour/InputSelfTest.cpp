/*
 * Tries the tour's own mouse and keyboard input on a small window before other results rest on it.
 * The handlers of EventWindow write what arrived into one label, and testInput reads that label
 * after each action. The label keeps its text until the next report, so it also shows when an
 * input had no effect.
 */
#include "support/TestCase.h"

#include <QLabel>
#include <QMenu>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QShortcut>
#include <QSlider>
#include <QVBoxLayout>

namespace {

// Checks the tour's own mouse and keyboard input: a label shows which events arrived.
class EventWindow : public QWidget
{
public:
    EventWindow()
    {
        setWindowTitle("Input");
        auto *layout = new QVBoxLayout(this);
        m_event = add(layout, new QLabel, "event");

        auto *slider = add(layout, new QSlider(Qt::Horizontal), "slider");
        connect(slider, &QSlider::valueChanged, this, [this](int value) { report(QString("slider %1").arg(value)); });

        auto *button = add(layout, new QPushButton("Delete…"), "delete");
        connect(button, &QPushButton::clicked, this, &EventWindow::confirm);

        add(layout, new QPlainTextEdit, "text");
        auto *shortcut = new QShortcut(Qt::CTRL + Qt::Key_K, this);
        connect(shortcut, &QShortcut::activated, this, [this] { report("Ctrl+K"); });
    }

protected:
    // The label doesn't handle mouse events itself, so a double click on it is passed on to this
    // window.
    void mouseDoubleClickEvent(QMouseEvent *) override { report("double-click"); }

    void contextMenuEvent(QContextMenuEvent *event) override
    {
        QMenu menu;
        menu.setObjectName("menu");
        menu.addAction("Rename");
        menu.addAction("Move");
        // exec() blocks until the menu closes and gives null if nothing was chosen; the label then
        // keeps its text.
        if (const QAction *chosen = menu.exec(event->globalPos()))
            report(chosen->text());
    }

private:
    // Returns the widget with its own type, so that it can be connected or stored straight away.
    template <class Widget>
    static Widget *add(QLayout *layout, Widget *widget, const char *name)
    {
        widget->setObjectName(name);
        layout->addWidget(widget);
        return widget;
    }

    void report(const QString &what) { m_event->setText(what); }

    void confirm()
    {
        QMessageBox question(QMessageBox::Question, "Input", "Delete it?", QMessageBox::Yes | QMessageBox::No, this);
        // The button gets a name so that the tour can wait for the dialog.
        question.button(QMessageBox::Yes)->setObjectName("yes");
        // Any answer but Yes, closing the dialog included, counts as "kept".
        report(question.exec() == QMessageBox::Yes ? "deleted" : "kept");
    }

    // Set in the constructor before any signal is connected, as report() uses it directly. The
    // layout gives it to the window, which deletes it.
    QLabel *m_event;
};

QString lastEvent(tour::User &user)
{
    return user.withWidget<QLabel>("event", [](QLabel &label) { return label.text(); });
}

void testInput(tour::User &user)
{
    user.step("a slider is dragged, then turned by the wheel");
    user.drag("slider", {{5, 8}, {400, 8}});
    // A slider goes from 0 to 99 by default, so a drag to its far end gives 99.
    EXPECT_EQ(lastEvent(user), "slider 99");
    user.wheel("slider", -2);
    // Each notch moves three single steps by default, so two notches down make 99 - 6 = 93.
    EXPECT_EQ(lastEvent(user), "slider 93");

    user.step("two clicks stay two, and a double-click is one");
    user.click("event");
    user.click("event");
    // Had the two clicks been taken for one double click, the label would say so.
    EXPECT_EQ(lastEvent(user), "slider 93");
    user.doubleClick("event");
    EXPECT_EQ(lastEvent(user), "double-click");

    user.step("a menu opens");
    user.click("event", Qt::RightButton);
    // Menu entries aren't widgets, so the second one is found by its rectangle, in the menu's own
    // coordinates.
    const auto second = [](QMenu &menu) { return menu.actionGeometry(menu.actions().at(1)).center(); };
    const QPoint move = user.withWidget<QMenu>("menu", second);

    user.step("its second entry is chosen");
    user.click({"menu", move});
    EXPECT_EQ(lastEvent(user), "Move");

    user.step("a dialog asks");
    user.click("delete");
    user.waitFor("yes");

    user.step("it is answered by keyboard");
    // Return has to press Yes, although the dialog sets no default button.
    user.press(Qt::Key_Return);
    EXPECT_EQ(lastEvent(user), "deleted");

    user.step("text is typed, and a shortcut pressed");
    user.click("text");
    // Covers capitals, quotes, a line break and characters that many keyboard layouts lack.
    user.type("Tür 3, \"Süd\"\n门店 (EUR 5 €)");
    const auto text = [](QPlainTextEdit &edit) { return edit.toPlainText(); };
    EXPECT_EQ(user.withWidget<QPlainTextEdit>("text", text), "Tür 3, \"Süd\"\n门店 (EUR 5 €)");
    // The text field still has the focus, but the shortcut belongs to the window around it.
    user.press(Qt::CTRL + Qt::Key_K);
    EXPECT_EQ(lastEvent(user), "Ctrl+K");
}

} // namespace

static const tour::TestCase inputSelfTest(
    "InputSelfTest", [] { return new EventWindow; }, testInput);
