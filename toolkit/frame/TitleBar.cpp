#include <Fennick/TitleBar.h>

#include "Caption.h"
#include "FramelessSettings.h"
#include "StyledWidget.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QResizeEvent>

namespace Fennick {
namespace {

const char *const look = R"(
#titleLabel {
    color: #3D5266;
    font-size: 14px;
}
#minimizeButton, #maximizeButton, #closeButton {
    border: none;
    border-radius: 4px;
    padding: 3px 5px 3px 6px;
}
#minimizeButton:hover, #maximizeButton:hover, #closeButton:hover {
    background: #ECF4F8;
}
#minimizeButton:pressed, #maximizeButton:pressed, #closeButton:pressed {
    background: #D9E0EB;
}
#minimizeButton {
    image: url(:/Fennick/TitleBar/minimize.svg);
}
#maximizeButton[maximizeProperty="maximize"] {
    image: url(:/Fennick/TitleBar/maximize.svg);
}
#maximizeButton[maximizeProperty="restore"] {
    image: url(:/Fennick/TitleBar/restore.svg);
}
#closeButton {
    image: url(:/Fennick/TitleBar/close.svg);
}
)";

} // namespace

TitleBar::TitleBar(QWidget *parent, QWidget *window, QWidget *shadowContainer, bool canResize)
    : QWidget(parent)
    , m_caption(std::make_unique<Caption>())
    , m_iconLabel(new QLabel(this))
    , m_titleLabel(new QLabel(this))
{
    m_iconLabel->setFixedSize(20, 20);
    m_iconLabel->setScaledContents(true);
    m_titleLabel->setObjectName("titleLabel");

    m_caption->minimizeButton = createButton("minimizeButton", tr("Minimize"));
    m_caption->maximizeButton = createButton("maximizeButton", tr("Maximize"));
    m_caption->closeButton = createButton("closeButton", tr("Close"));
    m_caption->customWidget = new QWidget(this);
    m_caption->customWidget->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    m_caption->window = window;
    m_caption->shadowContainer = shadowContainer;
    m_caption->canResize = canResize;

    auto *layout = new QHBoxLayout(this);
    layout->setSpacing(5);
    layout->setContentsMargins(20, 0, 10, 0);
    layout->addWidget(m_iconLabel);
    layout->addSpacing(5);
    layout->addWidget(m_titleLabel);
    layout->addWidget(m_caption->customWidget);
    layout->addWidget(m_caption->minimizeButton);
    layout->addWidget(m_caption->maximizeButton);
    layout->addWidget(m_caption->closeButton);

    setFixedHeight(FramelessSettings::titleHeight);
    // The default background is not in `look`: a widget's own style sheet would override the application's rule.
    QPalette white = palette();
    white.setColor(QPalette::Window, Qt::white);
    setPalette(white);
    setAutoFillBackground(true);
    setStyleSheet(look);
    updateMaximize();
}

TitleBar::~TitleBar() = default;

QLabel *TitleBar::iconLabel() const
{
    return m_iconLabel;
}

QLabel *TitleBar::titleLabel() const
{
    return m_titleLabel;
}

QPushButton *TitleBar::minimizeButton() const
{
    return m_caption->minimizeButton;
}

QPushButton *TitleBar::maximizeButton() const
{
    return m_caption->maximizeButton;
}

QPushButton *TitleBar::closeButton() const
{
    return m_caption->closeButton;
}

QWidget *TitleBar::customWidget() const
{
    return m_caption->customWidget;
}

QSize TitleBar::oldSize()
{
    return m_caption->oldSize;
}

void TitleBar::setMaximumVisible(bool visible)
{
    m_caption->maximizeButton->setVisible(visible);
}

void TitleBar::setMinimumVisible(bool visible)
{
    m_caption->minimizeButton->setVisible(visible);
}

void TitleBar::setTitleHeight(int height)
{
    height = qMax(height, 0);
    setFixedHeight(height);
    emit HeightChanged(height);
}

bool TitleBar::eventFilter(QObject *watched, QEvent *event)
{
    const auto *window = qobject_cast<QWidget *>(watched);
    switch (event->type()) {
    case QEvent::WindowTitleChange:
        if (window)
            m_titleLabel->setText(window->windowTitle());
        return true;
    case QEvent::WindowIconChange:
        if (window)
            m_iconLabel->setPixmap(window->windowIcon().pixmap(m_iconLabel->size()));
        return true;
    case QEvent::Resize:
        if (m_caption->isMaximized())
            m_caption->oldSize = static_cast<const QResizeEvent *>(event)->oldSize();
        updateMaximize();
        return true;
    case QEvent::WindowStateChange:
        m_caption->fitMargins();
        updateMaximize();
        return true;
    case QEvent::Move:
        updateMaximize();
        return true;
    default:
        return QWidget::eventFilter(watched, event);
    }
}

void TitleBar::mouseDoubleClickEvent(QMouseEvent *)
{
    emit m_caption->maximizeButton->clicked(false);
}

void TitleBar::paintEvent(QPaintEvent *)
{
    paintStyledBackground(this);
}

void TitleBar::onClicked()
{
    m_caption->handleClick(sender(), window());
}

QPushButton *TitleBar::createButton(const QString &name, const QString &toolTip)
{
    auto *button = new QPushButton(this);
    button->setObjectName(name);
    button->setToolTip(toolTip);
    button->setFixedSize(27, 22);
    button->setCheckable(true);
    button->setFocusPolicy(Qt::NoFocus);
    connect(button, &QPushButton::clicked, this, &TitleBar::onClicked);
    return button;
}

void TitleBar::updateMaximize()
{
    const bool maximized = m_caption->isMaximized();
    QPushButton *button = m_caption->maximizeButton;
    button->setToolTip(maximized ? tr("Restore") : tr("Maximize"));
    const QString state = maximized ? "restore" : "maximize";
    if (button->property("maximizeProperty") == state)
        return;
    button->setProperty("maximizeProperty", state);
    reapplyStyleSheet(button);
}

} // namespace Fennick
