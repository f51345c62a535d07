#include "WgtFullScreenHelper.h"

#include "core/QvCore.h"
#include "widgets/video/FullScreenWindow.h"

#include <QLayout>
#include <QSplitter>

namespace {

// Puts `replacement` where `widget` is: in a splitter, in a layout or at its geometry.
void replaceWidget(QWidget *widget, QWidget *replacement)
{
    QWidget *parent = widget->parentWidget();
    const bool wasHidden = widget->isHidden();
    if (auto *splitter = qobject_cast<QSplitter *>(parent)) {
        splitter->replaceWidget(splitter->indexOf(widget), replacement);
        return;
    }
    replacement->setParent(parent);
    replacement->setGeometry(widget->geometry());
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
    if (m_isFullScreen)
        return ExitFullScreen();

    const bool wasWindow = isWindow();
    auto *const window = new FullScreenWindow(this);
    m_window = window;
    connect(window, &FullScreenWindow::signalExit, this, &WgtFullScreenHelper::ExitFullScreen);
    if (wasWindow) {
        m_windowFlags = windowFlags();
        m_windowGeometry = geometry();
    } else {
        m_standIn = new QWidget;
        m_standIn->setSizePolicy(sizePolicy());
        replaceWidget(this, m_standIn);
    }
    window->present(this, showExitButton, m_showsExitTip);
    announce(true);
}

void WgtFullScreenHelper::ExitFullScreen()
{
    if (!m_isFullScreen)
        return;
    if (m_standIn) {
        replaceWidget(m_standIn, this);
        delete m_standIn;
    } else {
        setParent(m_window->parentWidget(), m_windowFlags);
        setGeometry(m_windowGeometry);
        show();
    }
    m_window->hide();
    m_window->deleteLater();
    m_window = nullptr;
    activateWindow();
    announce(false);
}

void WgtFullScreenHelper::announce(bool isFullScreen)
{
    m_isFullScreen = isFullScreen;
    emit signalchangeToFullScreen(isFullScreen);
    emit QvCore::GetInstance()->signalChangeFeedbackNavigationState(isFullScreen);
}
