/*
 * Fills a menu with two entries that hide it and emit their own number; the second stays hidden
 * until setMenuItemVisible() allows it.
 */
#include "app/titlebar/menus/Quorvale.h"

Quorvale::Quorvale(QWidget *parent) : TitleMenu("Quorvale", parent)
{
    // Replaces the flags set by TitleMenu.
    setWindowFlags(Qt::Popup | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint);
    const auto add = [this](Entry entry, const char *name, const QString &text) {
        return addEntry(entry, name, text, [this, entry] {
            hide();
            emit signalShowQuorvale(entry);
        });
    };
    add(Home, "QuorvaleHome", tr("QuorvaleHome"));
    add(Management, "TarrowbyManage", tr("TarrowbyManage"))->setEnableVisible(false);
}

void Quorvale::setMenuItemVisible(const QString &key, const bool &visible)
{
    if (key == "tarrowbyScreen")
        m_menu[Management]->setEnableVisible(visible);
}

void Quorvale::focusOutEvent(QFocusEvent *event)
{
    // Focus lost while the pointer is over the menu is taken back, so it stays open.
    if (isUnderPointer())
        setFocus();
    else
        hide();
    TitleMenu::focusOutEvent(event);
}
