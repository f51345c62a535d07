#include <Fennick/ShadowWindow.h>

#include <Fennick/FramelessHelper.h>
#include <Fennick/ShadowWidget.h>
#include <Fennick/TitleBar.h>

#include <QVBoxLayout>

namespace Fennick {
namespace {

QVBoxLayout *createLayout(QWidget *widget)
{
    auto *layout = new QVBoxLayout(widget);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    return layout;
}

} // namespace

template <class Base>
ShadowWindow<Base>::ShadowWindow(bool canResize, int shadowSize, QWidget *parent)
    : Base(parent), m_rootWidget(new ShadowWidget(shadowSize, canResize, this)), m_frameless(new FramelessHelper(this))
{
    this->setAttribute(Qt::WA_TranslucentBackground);
    this->setWindowFlags(Qt::Window | Qt::FramelessWindowHint);
    this->setContentsMargins(0, 0, 0, 0);

    m_rootWidget->setContentsMargins(shadowSize, shadowSize, shadowSize, shadowSize);
    m_rootWidget->setAutoFillBackground(true);
    createLayout(this)->addWidget(m_rootWidget);

    auto *panel = new QWidget(m_rootWidget);
    panel->setAutoFillBackground(true);
    createLayout(m_rootWidget)->addWidget(panel);

    m_titleBar = new TitleBar(panel, this, m_rootWidget, canResize);
    m_titleBar->setObjectName("titleBar1");
    this->installEventFilter(m_titleBar);
    m_clientWidget = new QWidget(panel);
    m_clientLayout = new QVBoxLayout(m_clientWidget);
    m_innerLayout = createLayout(panel);
    m_innerLayout->addWidget(m_titleBar);
    m_innerLayout->addWidget(m_clientWidget);

    m_frameless->setShadowWidth(shadowSize);
    m_frameless->activateOn(this, m_rootWidget);
    m_frameless->setTitleHeight(m_titleBar->height());
    QObject::connect(m_titleBar, &TitleBar::HeightChanged, m_frameless, &FramelessHelper::setTitleHeight);
}

template <class Base>
ShadowWindow<Base>::~ShadowWindow() = default;

template <class Base>
QWidget *ShadowWindow<Base>::rootWidget() const
{
    return m_rootWidget;
}

template <class Base>
QWidget *ShadowWindow<Base>::clientWidget() const
{
    return m_clientWidget;
}

template <class Base>
QLayout *ShadowWindow<Base>::clientLayout() const
{
    return m_clientLayout;
}

template <class Base>
TitleBar *ShadowWindow<Base>::titleBar() const
{
    return m_titleBar;
}

template <class Base>
QSize ShadowWindow<Base>::oldSize()
{
    return m_titleBar->oldSize();
}

template <class Base>
void ShadowWindow<Base>::setClientWidget(QWidget *widget)
{
    if (!widget || widget == m_clientWidget)
        return;
    if (m_clientWidget) {
        m_innerLayout->removeWidget(m_clientWidget);
        m_clientWidget->deleteLater();
    }
    m_clientLayout = nullptr;
    m_clientWidget = widget;
    m_innerLayout->addWidget(widget);
}

template <class Base>
void ShadowWindow<Base>::setMovable(bool movable)
{
    m_frameless->setWidgetMovable(movable);
}

template <class Base>
void ShadowWindow<Base>::setResizable(bool resizable)
{
    m_frameless->setWidgetResizable(resizable);
}

template <class Base>
void ShadowWindow<Base>::setRubberBandOnMove(bool on)
{
    m_frameless->setRubberBandOnMove(on);
}

template <class Base>
void ShadowWindow<Base>::setRubberBandOnResize(bool on)
{
    m_frameless->setRubberBandOnResize(on);
}

template <class Base>
void ShadowWindow<Base>::setTitleBarHeight(int height)
{
    if (height < 0)
        return;
    m_titleBar->setFixedHeight(height);
    m_frameless->setTitleHeight(height);
}

template class ShadowWindow<QWidget>;

} // namespace Fennick
