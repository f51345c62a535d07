/*
 * Gives the title bar's menus their shared window style, placement and closing. A derived menu
 * adds its entries in its constructor, and popUp() then sizes and shows it.
 */
#include "app/titlebar/menus/TitleMenu.h"

#include "widgets/frames/Translucency.h"

#include <QCursor>
#include <QEvent>

namespace {

constexpr int shadowWidth = 5;

} // namespace

TitleMenu::TitleMenu(const char *name, QWidget *parent) : PopupBaseFeature(parent)
{
    setObjectName(name);
    setDropShadowEffect(shadowWidth);
    makeTranslucent(this);
    // Like any menu it bypasses the window manager, which would take the focus from the main window each time.
    setWindowFlag(Qt::BypassWindowManagerHint);
    setAttribute(Qt::WA_ShowWithoutActivating);
    // Lets eventFilter() see when the parent is hidden or its window deactivated.
    if (parent)
        parent->installEventFilter(this);
}

void TitleMenu::popUp(const QPoint &position)
{
    // Measured at each call, because entries may have been shown or hidden since the last one.
    setGeometry({position, resizeMenuSize(shadowWidth, 0)});
    show();
}

bool TitleMenu::isUnderPointer() const
{
    return isVisible() && rect().contains(mapFromGlobal(QCursor::pos()));
}

Fennick::WgtPopupButton *TitleMenu::addEntry(int index, const char *name, const QString &text,
                                             std::function<void()> action, Position position, int radius)
{
    auto *button = new Fennick::WgtPopupButton(this, text, {}, position, radius);
    button->setObjectName(name);
    button->setFocusPolicy(Qt::NoFocus);
    // The derived menus find the entry again in m_menu by this index.
    pushSubMenu(button, index);
    connect(button, &QPushButton::clicked, this, std::move(action));
    return button;
}

bool TitleMenu::eventFilter(QObject *watched, QEvent *event)
{
    if (watched == parent() && (event->type() == QEvent::WindowDeactivate || event->type() == QEvent::Hide))
        hide();
    // The event is only observed, so the parent still receives it unless the base class filters
    // it.
    return PopupBaseFeature::eventFilter(watched, event);
}

void TitleMenu::leaveEvent(QEvent *event)
{
    hide();
    PopupBaseFeature::leaveEvent(event);
}
