#pragma once

#include <Fennick/Export.h>

#include <QPointer>
#include <QWidget>

#include <memory>

class QPushButton;

namespace Fennick {

struct Caption;

// The base of title bars that bring their own buttons. Give it the buttons, the window that they act on and the
// widget whose margins hold the window's shadow, and allow resizing. Installed as event filter of that window it
// reports whether the window is maximised.
class FENNICK_API BaseTitleBar : public QWidget
{
    Q_OBJECT

public:
    explicit BaseTitleBar(QWidget *parent = nullptr);
    ~BaseTitleBar() override;

    QPushButton *minimizeButton() const;
    QPushButton *maximizeButton() const;
    QPushButton *closeButton() const;
    QWidget *customWidget() const;
    // The window's size before it was maximised.
    QSize oldSize();

    void setMinimumBtn(const QPushButton *button);
    void setMaximumBtn(const QPushButton *button);
    void setCloseBtn(const QPushButton *button);
    void setParentWidget(const QWidget *window);
    void setShadowContainerWidget(const QWidget *container);
    void setCanResize(bool canResize);

    void setMaximumVisible(bool visible);
    void setMinimumVisible(bool visible);
    void setTitleHeight(int height);

signals:
    void ShowMaximized();
    void ShowNormal();
    void HeightChanged(int height);
    void UpdateMaximize(bool isMaximized);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private slots:
    void onClicked();

private:
    void replaceButton(QPointer<QPushButton> &field, const QPushButton *button);

    const std::unique_ptr<Caption> m_caption;
};

} // namespace Fennick
