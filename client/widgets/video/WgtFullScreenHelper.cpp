/*
 * Moves a widget into a full-screen window and back, in separate steps. ToggleFullScreen creates
 * the window, signalOpened leads to moveInto, and ExitFullScreen undoes as much as has happened.
 * m_window is set from the request on, but m_isFullScreen only once the widget has moved, so
 * leaving in between announces nothing.
 */
#include "WgtFullScreenHelper.h"

#include "core/QvCore.h"
#include "widgets/frames/LatePainting.h"
#include "widgets/video/FullScreenWindow.h"

#include <QLayout>
#include <QSplitter>

namespace {

// Puts `replacement` where `widget` is: in a splitter, in a layout or at its geometry.
void replaceWidget(QWidget *widget, QWidget *replacement)
{
    QWidget *parent = widget->parentWidget();
    // isHidden rather than !isVisible, so that a widget whose parent is not shown yet still counts
    // as shown.
    const bool wasHidden = widget->isHidden();
    if (auto *splitter = qobject_cast<QSplitter *>(parent)) {
        splitter->replaceWidget(splitter->indexOf(widget), replacement);
        return;
    }
    replacement->setParent(parent);
    replacement->setGeometry(widget->geometry());
    // The layout hands back the old widget's layout item, which the caller has to delete.
    if (parent->layout())
        delete parent->layout()->replaceWidget(widget, replacement);
    replacement->setVisible(!wasHidden);
}

} // namespace

WgtFullScreenHelper::~WgtFullScreenHelper()
{
    if (m_standIn)
        m_standIn->deleteLater();
    if (m_window)
        m_window->deleteLater();
}

void WgtFullScreenHelper::ToggleFullScreen(bool showExitButton)
{
    if (m_window)
        return ExitFullScreen();

    auto *const window = new FullScreenWindow(this);
    m_window = window;
    connect(window, &FullScreenWindow::signalExit, this, &WgtFullScreenHelper::ExitFullScreen);
    connect(window, &FullScreenWindow::signalOpened, this, [this, window] { moveInto(window); });
    window->open(showExitButton, m_showsExitTip);
}

void WgtFullScreenHelper::moveInto(FullScreenWindow *window)
{
    // Esc or a second toggle before signalOpened clears m_window, and a further toggle sets
    // another window. The late signal of the first must then move nothing.
    if (m_window != window) // left again meanwhile
        return;
    if (isWindow()) {
        m_windowFlags = windowFlags();
        m_windowGeometry = geometry();
    } else {
        m_standIn = new QWidget;
        m_standIn->setSizePolicy(sizePolicy());
        replaceWidget(this, m_standIn);
    }
    window->take(this);
    announce(true);
}

void WgtFullScreenHelper::ExitFullScreen()
{
    if (!m_window)
        return;
    if (m_standIn) {
        replaceWidget(m_standIn, this);
        delete m_standIn;
    } else if (m_isFullScreen) {
        setParent(m_window->parentWidget(), m_windowFlags);
        setGeometry(m_windowGeometry);
        show();
    }
    // Painting this widget and deleting the window take long too, so both wait for the next step.
    paintInNextStep(this);
    // The timer holds the window itself, so m_window can be cleared at once and a new toggle can
    // open another window.
    QTimer::singleShot(stepInterval, m_window, &QObject::deleteLater);
    m_window = nullptr;
    activateWindow();
    if (m_isFullScreen)
        announce(false);
}

void WgtFullScreenHelper::announce(bool isFullScreen)
{
    m_isFullScreen = isFullScreen;
    emit signalchangeToFullScreen(isFullScreen);
    emit QvCore::Instance()->signalChangeFeedbackNavigationState(isFullScreen);
}
