#pragma once

#include <QWidget>

class QLabel;
class QPushButton;

// The window in which a WgtFullScreenHelper fills the screen, with the exit button and the exit tip above it.
class FullScreenWindow : public QWidget
{
    Q_OBJECT

public:
    // Belongs to the content's parent, whose style sheets thus still apply, and opens on the content's screen.
    explicit FullScreenWindow(const QWidget *content);

    // Shows the window, still empty. The content may come with signalOpened.
    void open(bool showExitButton, bool showExitTip);
    void take(QWidget *content);

signals:
    void signalOpened();
    void signalExit();

protected:
    void closeEvent(QCloseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    QPushButton *m_exitButton;
    QLabel *m_exitTip;
};

// Brings up a window that may be minimised, or what fills the screen in its place. A window manager does that by itself
// only after clicks on the window.
void bringToFront(QWidget *window);
