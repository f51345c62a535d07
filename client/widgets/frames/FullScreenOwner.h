#pragma once

#include <QPointer>
#include <QWidget>
#include <QWindow>

#include <vector>

// A desktop keeps a window that fills the screen above all others but its own. So that dialogs, alarms and notices of
// the main window stay visible, they belong to that window for as long as this object exists.
class FullScreenOwner : public QObject
{
public:
    // `fullScreen` takes over the windows of its parent's window, those of no window, and those that stay on top.
    explicit FullScreenOwner(QWidget *fullScreen);
    ~FullScreenOwner() override;

private:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void take(const QWidget *window);

    struct AdoptedWindow
    {
        QPointer<QWindow> handle;
        QPointer<QWindow> formerOwner;
    };

    QWidget *const m_fullScreen;
    const QPointer<QWindow> m_owner;
    std::vector<AdoptedWindow> m_adoptedWindows;
};
