#pragma once

#include <QMargins>
#include <QPointer>
#include <QPushButton>
#include <QWidget>

#include <optional>

namespace Fennick {

// What every title bar has: three buttons and the window that they act on.
struct Caption
{
    QPointer<QPushButton> minimizeButton;
    QPointer<QPushButton> maximizeButton;
    QPointer<QPushButton> closeButton;
    QPointer<QWidget> customWidget;

    QPointer<QWidget> window;
    QPointer<QWidget> shadowContainer;
    bool canResize = false;
    // The window's size before it was maximised.
    QSize oldSize;
    // The shadow container's margins before the window was last maximised.
    std::optional<QMargins> savedMargins;
    QMargins maximizedMargins;

    bool isMaximized() const { return window && window->isMaximized(); }
    void handleClick(const QObject *button, QWidget *topLevelWidget);

    // For windows that the program itself maximises or restores: a maximised one shows no shadow.
    void fitMargins();

private:
    void toggleMaximized();
};

} // namespace Fennick
