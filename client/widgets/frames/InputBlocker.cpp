/*
 * Filters the events of the whole application and swallows those input events whose receiver lies
 * within one page. Other events and receivers pass through unchanged.
 */
#include "widgets/frames/InputBlocker.h"

#include "core/QvCore.h"

#include <QApplication>
#include <QEvent>

namespace {

// Releases and plain moves are left out, so a button that was already down when the blocker
// appeared still gets its release.
bool isInput(QEvent::Type type)
{
    switch (type) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
    case QEvent::KeyPress:
    case QEvent::ShortcutOverride: // nor is there a shortcut then
    case QEvent::InputMethod:
    case QEvent::DragEnter:
        return true;
    default:
        return false;
    }
}

} // namespace

InputBlocker::InputBlocker(QWidget *page) : m_page(page)
{
    qApp->installEventFilter(this);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] { qApp->removeEventFilter(this); });
}

bool InputBlocker::eventFilter(QObject *receiver, QEvent *event)
{
    if (!isInput(event->type()) || !m_page || !isOnPage(receiver))
        return false;
    event->accept(); // otherwise the surrounding widgets get it
    return true;
}

bool InputBlocker::isOnPage(const QObject *receiver) const
{
    const auto isOtherWindow = [](const QObject *object) {
        return object->isWidgetType() && static_cast<const QWidget *>(object)->isWindow();
    };
    // The page is compared before the window test, so a page that is itself a window is found too.
    // The walk stops at any other window, which lets a dialog opened from within the page keep its
    // input.
    while (receiver && receiver != m_page && !isOtherWindow(receiver))
        receiver = receiver->parent();
    return receiver && receiver == m_page;
}
