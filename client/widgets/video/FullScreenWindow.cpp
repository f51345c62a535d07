/*
 * Puts a widget on a black, frameless window over its screen and keeps a button and a tip above
 * it. open shows the window empty and emits signalOpened one step later; take then adopts the
 * content. Escape, the button and a close request all lead to signalExit, and moving the content
 * back out is left to whoever receives it.
 */
#include "FullScreenWindow.h"

#include "widgets/FormParts.h"
#include "widgets/frames/FullScreenOwner.h"
#include "widgets/frames/LatePainting.h"

#include <QCloseEvent>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QShortcut>
#include <QTimer>

FullScreenWindow::FullScreenWindow(const QWidget *content)
    : QWidget(content->parentWidget(), Qt::Window | Qt::FramelessWindowHint)
    , m_exitButton(form::named<QPushButton>("pBtn_ExitFullScreen", this))
    , m_exitTip(form::named<QLabel>("lab_ExitTip", tr("Press Esc to exit full screen"), this))
{
    setObjectName("wgt_FullScreen");
    setWindowTitle(content->window()->windowTitle());
    // Native children can only move between windows of the same colour depth.
    setAttribute(Qt::WA_TranslucentBackground, content->window()->testAttribute(Qt::WA_TranslucentBackground));
    setAttribute(Qt::WA_OpaquePaintEvent);
    setGeometry(content->screen()->geometry());

    m_exitButton->setIcon(QIcon(":/Orvane/Assets/Image/Video/wall_exit_fullscreen.svg"));
    m_exitButton->setIconSize({22, 22});
    m_exitButton->setToolTip(tr("Exit full screen"));
    m_exitButton->setFocusPolicy(Qt::NoFocus);
    m_exitButton->setStyleSheet("QPushButton { background: #2B3644; border: none; border-radius: 0; padding: 0; }"
                                "QPushButton:hover { background: #26A5FF; }");
    m_exitButton->setFixedSize(40, 40);
    m_exitTip->setStyleSheet("background: #2B3644; color: white; font-size: 15px; padding: 12px 24px;");

    connect(m_exitButton, &QPushButton::clicked, this, &FullScreenWindow::signalExit);
    connect(new QShortcut(Qt::Key_Escape, this), &QShortcut::activated, this, &FullScreenWindow::signalExit);
}

void FullScreenWindow::open(bool showExitButton, bool showExitTip)
{
    // Only native windows can lie above the video.
    m_exitButton->setAttribute(Qt::WA_NativeWindow);
    m_exitTip->setAttribute(Qt::WA_NativeWindow);
    m_exitButton->setVisible(showExitButton);
    m_exitTip->setVisible(showExitTip);
    QTimer::singleShot(3000, m_exitTip, &QWidget::hide);
    setUpdatesEnabled(false); // until the content is there
    showFullScreen();
    activateWindow();
    new FullScreenOwner(this);
    // Bound to this window, so the signal does not come if the window is deleted first.
    QTimer::singleShot(stepInterval, this, &FullScreenWindow::signalOpened);
}

void FullScreenWindow::take(QWidget *content)
{
    // A change of parent hides a widget, hence the show below.
    content->setParent(this);
    form::column(this)->addWidget(content);
    content->show();
    layout()->activate(); // whoever hears of the change finds the content in its new size
    paintInNextStep(this);
    // The newly adopted content lies above its older siblings, so the button and the tip must be
    // raised again.
    m_exitButton->raise();
    m_exitTip->raise();
}

void FullScreenWindow::closeEvent(QCloseEvent *event)
{
    event->accept();
    emit signalExit();
}

void FullScreenWindow::paintEvent(QPaintEvent *)
{
    // WA_OpaquePaintEvent promises Qt that each pixel gets painted, so the fill has to cover the
    // whole window.
    QPainter(this).fillRect(rect(), Qt::black);
}

void FullScreenWindow::resizeEvent(QResizeEvent *)
{
    // On a window 1920 wide the 40 wide button lands at x = 1875, and a tip 320 wide at x = 800.
    m_exitButton->move(width() - m_exitButton->width() - 5, 60);
    m_exitTip->adjustSize();
    m_exitTip->move((width() - m_exitTip->width()) / 2, 60);
}

void bringToFront(QWidget *window)
{
    // Clears just the minimised bit, so a maximised window stays maximised.
    window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
    // A full-screen window is a child of its content's parent, so it is found among the
    // descendants of the window that holds the content.
    QWidget *const fullScreen = window->findChild<FullScreenWindow *>();
    QWidget *const front = fullScreen && fullScreen->isVisible() ? fullScreen : window;
    front->raise();
    front->activateWindow();
}
