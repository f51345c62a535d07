#pragma once

#include <Fennick/Export.h>

#include <QPointer>
#include <QWidget>

class QBoxLayout;

namespace Fennick {

class FramelessHelper;
class ShadowWidget;
class TitleBar;

// A frameless window that paints its own shadow: a title bar above a client area. It needs a desktop that composes
// windows. The library holds ShadowWindow<QWidget>.
template <class Base>
class ShadowWindow : public Base
{
public:
    ShadowWindow(bool canResize, int shadowSize, QWidget *parent);
    ~ShadowWindow() override;

    QWidget *rootWidget() const;
    QWidget *clientWidget() const;
    // The layout of the first client area; null once that is replaced.
    QLayout *clientLayout() const;
    TitleBar *titleBar() const;
    // The window's size before it was maximised.
    QSize oldSize();

    // The window takes over the widget, and deletes the one before.
    void setClientWidget(QWidget *widget);

    void setMovable(bool movable);
    void setResizable(bool resizable);
    void setRubberBandOnMove(bool on);
    void setRubberBandOnResize(bool on);
    void setTitleBarHeight(int height);

private:
    ShadowWidget *m_rootWidget = nullptr;
    QPointer<QWidget> m_clientWidget;
    QPointer<QLayout> m_clientLayout;
    QBoxLayout *m_innerLayout = nullptr;
    TitleBar *m_titleBar = nullptr;
    FramelessHelper *m_frameless = nullptr;
};

extern template class FENNICK_API ShadowWindow<QWidget>;

} // namespace Fennick
