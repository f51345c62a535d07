#include "support/Toolbar.h"

#include <video/toolbar/WgtVideoControl.h>

#include <QAbstractButton>
#include <QApplication>

#include <atomic>

namespace tour {

namespace {

// Notices a click before the button's slots run, which may not return until a dialog is closed.
class ClickWatch : public QObject
{
public:
    explicit ClickWatch(QWidget *button) : QObject(button) { button->installEventFilter(this); }

    std::atomic<bool> isClicked{false};

private:
    bool eventFilter(QObject *button, QEvent *event) override
    {
        if (event->type() == QEvent::MouseButtonRelease && static_cast<QAbstractButton *>(button)->isDown())
            isClicked = true;
        return false;
    }
};

} // namespace

QWidget *toolbarControl(const char *name)
{
    for (QWidget *widget : QApplication::allWidgets()) {
        if (qobject_cast<WgtVideoControl *>(widget))
            return widget->findChild<QWidget *>(name);
    }
    throw TestError("There is no video toolbar.");
}

void useToolbar(User &user, const char *name)
{
    QWidget *button = inGui([=] { return toolbarControl(name); });
    const ClickWatch *watch = inGui([=] { return new ClickWatch(button); });

    // Until the click a player may report that it buffers, which disables the button, or what changes the overflow bar.
    const auto limit = std::chrono::steady_clock::now() + 3 * timeout;
    while (!watch->isClicked) {
        try {
            closePopups(user);
            user.waitUntil(QString("%1 is enabled").arg(name), [=] { return button->isEnabled(); });
            if (!inGui([=] { return button->isVisible(); }))
                user.click("moreBtn");
            user.click(QString("wgt_VideoFunction/") + name);
            if (!watch->isClicked)
                throw TestError(std::string("The click has missed ") + name + '.');
        } catch (const TestError &) {
            if (std::chrono::steady_clock::now() > limit)
                throw;
        }
    }
}

void closePopups(User &user)
{
    while (inGui([] { return QApplication::activePopupWidget() != nullptr; }))
        user.click("wgt_VideoFunction/deviceName");
}

} // namespace tour
