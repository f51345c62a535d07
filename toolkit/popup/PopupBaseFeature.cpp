/*
 * Stacks menu entries in a frameless, translucent popup. A map finds entries by index for removal,
 * while the layout shows them in the order they were pushed. resizeMenuSize() works out what the
 * visible entries need and returns it without resizing the popup, which is left to the caller.
 */
#include <Fennick/PopupBaseFeature.h>

#include <Fennick/WgtPopupButton.h>

#include "ui_PopupBaseFeature.h"

#include <QGraphicsDropShadowEffect>

namespace Fennick {
namespace {

constexpr int entryHeight = 30;
constexpr int narrowest = 120;
// The space that an entry needs beside its text: icon, insets and padding.
constexpr int widthBesideText = 50;

} // namespace

PopupBaseFeature::PopupBaseFeature(QWidget *parent) : QWidget(parent), m_ui(std::make_unique<Ui::PopupBaseFeature>())
{
    m_ui->setupUi(this);
    setMouseTracking(true);
    setAttribute(Qt::WA_Hover);
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowFlags(Qt::FramelessWindowHint);
}

PopupBaseFeature::~PopupBaseFeature() = default;

void PopupBaseFeature::pushSubMenu(WgtPopupButton *button, int index)
{
    m_menu[index] = button;
    m_ui->verticalLayout_2->addWidget(button);
}

void PopupBaseFeature::removeSubMenu(int index)
{
    // take() yields null for an unknown index, and deleting null does nothing.
    delete m_menu.take(index);
}

void PopupBaseFeature::removeAllMenu()
{
    qDeleteAll(m_menu);
    m_menu.clear();
}

QSize PopupBaseFeature::resizeMenuSize(int vMargin, int hMargin)
{
    int height = 2 * vMargin;
    int width = 2 * hMargin;
    for (WgtPopupButton *button : qAsConst(m_menu)) {
        if (button->isHidden())
            continue;
        button->setFixedHeight(entryHeight);
        height += entryHeight;
        width = qMax(width, button->fontMetrics().horizontalAdvance(button->text()));
    }
    // Three visible entries with a vMargin of 5 give a height of 2 * 5 + 3 * 30 = 100.
    return {qMax(narrowest, width + widthBesideText), height};
}

void PopupBaseFeature::setDropShadowEffect(int radius)
{
    setAttribute(Qt::WA_TranslucentBackground);
    // Changing the window flags hides the widget, so it has to be shown again after this.
    setWindowFlags(Qt::Tool | Qt::FramelessWindowHint);
    // The blur spreads outwards and needs this much room inside the window, or it would be cut
    // off.
    m_ui->verticalLayout->setContentsMargins(radius, radius, radius, radius);
    auto *shadow = new QGraphicsDropShadowEffect(this);
    shadow->setOffset(0, 0);
    shadow->setColor(Qt::lightGray);
    shadow->setBlurRadius(radius);
    setGraphicsEffect(shadow);
}

} // namespace Fennick
