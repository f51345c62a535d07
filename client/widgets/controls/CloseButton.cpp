/*
 * Makes Escape click the most deeply nested visible close button of a window. Each button has its
 * own shortcut, and Qt reports several equal ones as ambiguous, so both signals lead to the same
 * search.
 */
#include "widgets/controls/CloseButton.h"

#include <QShortcut>

namespace {

int depthOf(const QWidget *widget)
{
    int depth = 0;
    for (; !widget->isWindow(); widget = widget->parentWidget())
        ++depth;
    return depth;
}

} // namespace

CloseButton::CloseButton(QWidget *parent) : QPushButton(parent)
{
    const auto *escape = new QShortcut(Qt::Key_Escape, this);
    connect(escape, &QShortcut::activated, this, &CloseButton::clickInnermost);
    connect(escape, &QShortcut::activatedAmbiguously, this, &CloseButton::clickInnermost);
}

void CloseButton::clickInnermost()
{
    CloseButton *innermost = this;
    for (CloseButton *other : window()->findChildren<CloseButton *>()) {
        // findChildren() also finds buttons in child dialogs, which are windows of their own.
        if (other->isVisible() && other->window() == window() && depthOf(other) > depthOf(innermost))
            innermost = other;
    }
    innermost->click();
}
