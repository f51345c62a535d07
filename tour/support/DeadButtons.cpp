/*
 * Lists the paths of buttons that a user could click without effect. A button counts as alive when
 * a signal of its own class or of its button group is connected, whatever that signal is.
 */
#include "support/DeadButtons.h"

#include <QApplication>
#include <QButtonGroup>
#include <QCheckBox>
#include <QMetaMethod>
#include <QRadioButton>

namespace tour {

namespace {

// No object of this type is made. The using declaration makes the address of the protected method
// accessible, and that pointer works on any QObject.
struct Signals : QObject
{
    using QObject::isSignalConnected; // otherwise protected
};

bool hasReceiver(const QObject &sender)
{
    const QMetaObject *type = sender.metaObject();
    // Starts behind QObject's own methods, so that a connection to destroyed() does not count as a
    // receiver.
    for (int i = QObject::staticMetaObject.methodCount(); i < type->methodCount(); ++i) {
        const QMetaMethod method = type->method(i);
        if (method.methodType() == QMetaMethod::Signal && (sender.*(&Signals::isSignalConnected))(method))
            return true;
    }
    return false;
}

// Forms read these when they are saved.
bool isInput(const QAbstractButton &button)
{
    return qobject_cast<const QCheckBox *>(&button) || qobject_cast<const QRadioButton *>(&button);
}

QString pathOf(const QWidget *widget)
{
    QStringList names;
    for (; widget; widget = widget->parentWidget())
        names.prepend(widget->objectName().isEmpty() ? widget->metaObject()->className() : widget->objectName());
    return names.join('/');
}

} // namespace

QStringList deadButtons()
{
    QStringList dead;
    for (const QWidget *widget : QApplication::allWidgets()) {
        const auto *button = qobject_cast<const QAbstractButton *>(widget);
        // Clicks pass through a button that is transparent for the mouse, so it needs no receiver.
        if (!button || !button->isVisible() || !button->isEnabled() || isInput(*button) ||
            button->testAttribute(Qt::WA_TransparentForMouseEvents))
            continue;
        // A group emits signals for its buttons, so a receiver there is enough.
        if (!hasReceiver(*button) && !(button->group() && hasReceiver(*button->group())))
            dead << pathOf(button);
    }
    return dead;
}

} // namespace tour
