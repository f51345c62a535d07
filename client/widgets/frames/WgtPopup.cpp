/*
 * Builds a frameless pop-up whose layout margins leave room for the shadow on all four sides of
 * the content.
 */
#include "widgets/frames/WgtPopup.h"

#include "widgets/frames/Translucency.h"

#include <QVBoxLayout>

PopupWindow::PopupWindow(QWidget *parent, int shadowWidth)
    : QWidget(parent, Qt::Popup | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint), m_shadowWidth(shadowWidth)
{
    makeTranslucent(this);
}

void PopupWindow::wrap(QWidget *content)
{
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(0);
    layout->setContentsMargins(m_shadowWidth, m_shadowWidth, m_shadowWidth, m_shadowWidth);
    layout->addWidget(content);
    resizeAround(content);
    addFrameShadow(content, m_shadowWidth);
}

void PopupWindow::resizeAround(const QWidget *content)
{
    // A content of 200 by 100 with a shadow of 5 needs 210 by 110. The layout must already exist
    // here, so wrap() creates it first.
    const QSize size = content->size() + 2 * QSize(m_shadowWidth, m_shadowWidth);
    // The minimum size of a former, larger content holds until the layout has run again.
    layout()->activate();
    resize(size);
}
