#include <Fennick/BaseTitleBar.h>

#include "Caption.h"
#include "FramelessSettings.h"
#include "StyledWidget.h"

#include <QResizeEvent>

namespace Fennick {

BaseTitleBar::BaseTitleBar(QWidget *parent) : QWidget(parent), m_caption(std::make_unique<Caption>())
{
    m_caption->maximizedMargins = {1, 1, 1, 1};
    setFixedHeight(FramelessSettings::titleHeight);
}

BaseTitleBar::~BaseTitleBar() = default;

QPushButton *BaseTitleBar::minimizeButton() const
{
    return m_caption->minimizeButton;
}

QPushButton *BaseTitleBar::maximizeButton() const
{
    return m_caption->maximizeButton;
}

QPushButton *BaseTitleBar::closeButton() const
{
    return m_caption->closeButton;
}

QWidget *BaseTitleBar::customWidget() const
{
    return m_caption->customWidget;
}

QSize BaseTitleBar::oldSize()
{
    return m_caption->oldSize;
}

void BaseTitleBar::setMinimumBtn(const QPushButton *button)
{
    replaceButton(m_caption->minimizeButton, button);
}

void BaseTitleBar::setMaximumBtn(const QPushButton *button)
{
    replaceButton(m_caption->maximizeButton, button);
}

void BaseTitleBar::setCloseBtn(const QPushButton *button)
{
    replaceButton(m_caption->closeButton, button);
}

void BaseTitleBar::setParentWidget(const QWidget *window)
{
    m_caption->window = const_cast<QWidget *>(window);
}

void BaseTitleBar::setShadowContainerWidget(const QWidget *container)
{
    m_caption->shadowContainer = const_cast<QWidget *>(container);
}

void BaseTitleBar::setCanResize(bool canResize)
{
    m_caption->canResize = canResize;
}

void BaseTitleBar::setMaximumVisible(bool visible)
{
    if (m_caption->maximizeButton)
        m_caption->maximizeButton->setVisible(visible);
}

void BaseTitleBar::setMinimumVisible(bool visible)
{
    if (m_caption->minimizeButton)
        m_caption->minimizeButton->setVisible(visible);
}

void BaseTitleBar::setTitleHeight(int height)
{
    height = qMax(height, 0);
    setFixedHeight(height);
    emit HeightChanged(height);
}

bool BaseTitleBar::eventFilter(QObject *watched, QEvent *event)
{
    const bool isWindow = watched == m_caption->window;
    if (event->type() == QEvent::Resize) {
        if (isWindow && m_caption->isMaximized())
            m_caption->oldSize = static_cast<const QResizeEvent *>(event)->oldSize();
        emit UpdateMaximize(m_caption->isMaximized());
    } else if (event->type() == QEvent::WindowStateChange && isWindow) {
        emit UpdateMaximize(m_caption->isMaximized());
    }
    return QWidget::eventFilter(watched, event);
}

void BaseTitleBar::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (m_caption->maximizeButton)
        emit m_caption->maximizeButton->clicked(false);
    QWidget::mouseDoubleClickEvent(event);
}

void BaseTitleBar::paintEvent(QPaintEvent *)
{
    paintStyledBackground(this);
}

void BaseTitleBar::onClicked()
{
    m_caption->handleClick(sender(), window());
}

void BaseTitleBar::replaceButton(QPointer<QPushButton> &field, const QPushButton *button)
{
    if (field)
        disconnect(field, &QPushButton::clicked, this, &BaseTitleBar::onClicked);
    field = const_cast<QPushButton *>(button);
    if (field)
        connect(field, &QPushButton::clicked, this, &BaseTitleBar::onClicked);
}

} // namespace Fennick
