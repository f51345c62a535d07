#pragma once

#include <Fennick/Export.h>

#include <QPointer>
#include <QWidget>

class QVBoxLayout;

namespace Fennick {

class FramelessHelper;

// A frameless window whose shadow the desktop's compositor draws: a title bar above a client area, both of which a
// derived window replaces by its own. Where nothing draws shadows, a thin line borders the window.
class FENNICK_API WinAeroShadowWindow : public QWidget
{
public:
    explicit WinAeroShadowWindow(QWidget *parent = nullptr, bool aeroShadow = true);
    ~WinAeroShadowWindow() override;

    QWidget *titleBar() const;
    QWidget *clientWidget() const;

    // The window takes over what it is given, and deletes what was there.
    void setTitleBar(QWidget *titleBar);
    void setTitleBarHeight(int height);
    void setClientWidget(QWidget *widget, int left, int top, int right, int bottom);

    void setRubberBandOnMove(bool on);
    void setRubberBandOnResize(bool on);

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void changeEvent(QEvent *event) override;

private:
    void replaceInLayout(QPointer<QWidget> &current, QWidget *widget, int index);

    QVBoxLayout *m_rootLayout = nullptr;
    QPointer<QWidget> m_titleBar;
    QPointer<QWidget> m_clientWidget;
    FramelessHelper *m_frameless = nullptr;
};

} // namespace Fennick
