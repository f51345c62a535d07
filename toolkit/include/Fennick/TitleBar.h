#pragma once

#include <Fennick/Export.h>

#include <QWidget>

#include <memory>

class QLabel;
class QPushButton;

namespace Fennick {

struct Caption;

// A complete title bar: icon, title, and buttons to minimise, maximise and close. Installed as event filter of its
// window it follows the window's title, icon and state. Moves, resizes and changes of these three do not reach the
// window itself then. Another style sheet gives it another look.
class FENNICK_API TitleBar : public QWidget
{
    Q_OBJECT

public:
    TitleBar(QWidget *parent, QWidget *window, QWidget *shadowContainer, bool canResize);
    ~TitleBar() override;

    QLabel *iconLabel() const;
    QLabel *titleLabel() const;
    QPushButton *minimizeButton() const;
    QPushButton *maximizeButton() const;
    QPushButton *closeButton() const;
    // An empty place between title and buttons.
    QWidget *customWidget() const;
    // The window's size before it was maximised.
    QSize oldSize();

    void setMaximumVisible(bool visible);
    void setMinimumVisible(bool visible);
    void setTitleHeight(int height);

signals:
    void ShowMaximized();
    void ShowNormal();
    void HeightChanged(int height);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private slots:
    void onClicked();

private:
    QPushButton *createButton(const QString &name, const QString &toolTip);
    void updateMaximize();

    const std::unique_ptr<Caption> m_caption;
    QLabel *const m_iconLabel;
    QLabel *const m_titleLabel;
};

} // namespace Fennick
