/*
 * Builds the entries of a context menu and opens the frame around them. A subclass adds its
 * buttons with addEntry. popUp then sizes the parent frame before placing it, because the
 * placement measures that size.
 */
#include "PanelMenu.h"

#include "widgets/FormParts.h"

#include <QGuiApplication>
#include <QScreen>

namespace {

constexpr int cornerRadius = 5;
constexpr int distanceFromScreenEdge = 5;

// What the panel's border and the frame's shadow take beyond the size that the toolkit reports.
constexpr QSize frameRoom(10, 6);

} // namespace

Fennick::WgtPopupButton *PanelMenu::addEntry(int id, const char *name, const QString &text, const QString &icon,
                                             std::function<void()> action, Position position)
{
    auto *button = form::named<Fennick::WgtPopupButton>(name, this, text, icon, position, cornerRadius);
    button->setFocusPolicy(Qt::NoFocus);
    pushSubMenu(button, id);
    connect(button, &QPushButton::clicked, this, std::move(action));
    return button;
}

void PanelMenu::popUp(QPoint position)
{
    fitFrame();
    showInsideScreen(parentWidget(), position);
}

void PanelMenu::fitFrame()
{
    for (const auto *button : qAsConst(m_menu))
        button->ensurePolished(); // the width depends on the font of the style sheet
    parentWidget()->setFixedSize(resizeMenuSize(5, 0) + frameRoom);
}

void PanelMenu::closeFrame()
{
    if (parentWidget())
        parentWidget()->close();
}

void showInsideScreen(QWidget *frame, QPoint position)
{
    // A position in a gap between monitors belongs to no screen; the frame's own screen serves
    // then.
    const QScreen *screen = QGuiApplication::screenAt(position);
    const QRect desktop = (screen ? screen : frame->screen())->geometry();
    QRect place(position, frame->size());
    // With a desktop bottom of 1079, a frame that would reach 1200 is moved up to end at 1074.
    if (place.bottom() > desktop.bottom())
        place.moveBottom(desktop.bottom() - distanceFromScreenEdge);
    if (place.right() > desktop.right())
        place.moveRight(desktop.right() - distanceFromScreenEdge);
    frame->move(place.topLeft());
    frame->show();
}
