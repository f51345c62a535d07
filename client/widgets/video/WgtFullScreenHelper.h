#pragma once

#include <QPointer>
#include <QWidget>

class FullScreenWindow;

// A widget that can fill the screen and return to its place. It moves into a separate window instead of becoming one
// itself, because that keeps the ids of the native windows in it, into which the players draw. Esc leaves full screen.
class WgtFullScreenHelper : public QWidget
{
    Q_OBJECT

public:
    explicit WgtFullScreenHelper(QWidget *parent = nullptr) : QWidget(parent) {}
    ~WgtFullScreenHelper() override;

    // Use this rather than QWidget::isFullScreen, which only knows about windows.
    bool IsFullScreen() const { return m_isFullScreen; }
    void SetShowExitTip(bool show) { m_showsExitTip = show; }

public slots:
    // Full screen begins a moment later, with signalchangeToFullScreen.
    void ToggleFullScreen(bool showExitButton);
    void ExitFullScreen();

signals:
    void signalchangeToFullScreen(bool isFullScreen);

private:
    void moveInto(FullScreenWindow *window);
    void announce(bool isFullScreen);

    bool m_isFullScreen = false;
    bool m_showsExitTip = false;
    QPointer<QWidget> m_window;  // only a QWidget is left of it while it deletes this widget
    QPointer<QWidget> m_standIn; // keeps this widget's place in its parent

    // Of a widget that was a window itself.
    Qt::WindowFlags m_windowFlags;
    QRect m_windowGeometry;
};
