// The widgets and their places: the tab bar, the pop-up and full screen.

#include "pages/web/WgtQuorvaleHome.h"

#include "pages/web/WebViweContainer.h"
#include "widgets/FormParts.h"
#include "widgets/frames/FullScreenOwner.h"

#include <QCloseEvent>
#include <QPushButton>
#include <QScreen>
#include <QStackedWidget>
#include <QTabBar>

namespace {

// The room reserved for one tab: three tabs make layOutTabBar ask for a bar of 390 by 34 pixels.
constexpr QSize tabSize(130, 34);

// The # selectors match the object names that createWidgets gives to the widgets. If one side is
// renamed alone, the widget loses its style without an error.
constexpr auto styles = R"(
QFrame#m_pQuorvaleHome { background: white; border-radius: 5px; }
QWidget#m_pWgtTabTitle { background: rgb(230, 235, 240); }
QPushButton#m_pBtnFullScreen, QPushButton#m_pBtnExit {
    background: rgb(235, 245, 255); border: 1px solid #BAC3CC; border-radius: 4px; padding: 0;
    color: rgb(83, 187, 255); font-size: 14px; font-family: "Microsoft YaHei Regular"; }
QFrame#m_pPopupFrame { background: white; border: 1px solid #BAC3CC; }
QTabBar::tab {
    font: bold 12px "Microsoft YaHei Regular"; border: 1px solid #C4C4C3; background: rgb(230, 235, 240);
    height: 32px; padding: 0 6px; margin: 0; }
QTabBar::tab:selected { background: #ffffff; border-color: #26A5FF; }
QTabBar::tab:hover { background-color: rgb(245, 248, 250); })";

} // namespace

void WgtQuorvaleHome::createWidgets()
{
    resize(1144, 832);
    m_pQuorvaleHome = form::panel(this, "m_pQuorvaleHome");
    m_pQuorvaleHome->setStyleSheet(styles);

    m_pWgtTabTitle = form::named<QWidget>("m_pWgtTabTitle", m_pQuorvaleHome);
    auto *tabArea = form::named<QWidget>("m_pWgtBtnTab", m_pWgtTabTitle);
    tabArea->setMinimumHeight(35);
    m_pTabBar = form::named<QTabBar>("m_pTabBar", tabArea);
    m_pTabBar->setTabsClosable(true);
    m_pTabBar->setDrawBase(false);
    m_pTabBar->setElideMode(Qt::ElideRight);
    m_pBtnFullScreen = form::named<QPushButton>("m_pBtnFullScreen", QIcon(":/UICommon/Assert/Image/ico_fullscreen.png"),
                                                tr("fullScreen"), m_pWgtTabTitle);
    m_pBtnFullScreen->setFixedSize(100, 35);
    QHBoxLayout *title = form::row(m_pWgtTabTitle, 0, {0, 0, 5, 0});
    title->addWidget(tabArea, 1);
    title->addWidget(m_pBtnFullScreen);

    stackedWidget = form::named<QStackedWidget>("stackedWidget", m_pQuorvaleHome);
    // Created without a parent, because addWidget on the stack makes the stack its owner.
    m_wgtWebViewCommon = form::named<WebViweContainer>("m_wgtWebViewCommon");
    stackedWidget->addWidget(m_wgtWebViewCommon);
    QVBoxLayout *column = form::column(m_pQuorvaleHome);
    column->addWidget(m_pWgtTabTitle);
    column->addWidget(stackedWidget, 1);

    // Left out of the column layout, so it floats over the page and resizeEvent has to place it.
    m_pBtnExit = form::named<QPushButton>("m_pBtnExit", QIcon(":/UICommon/Assert/Image/icon_exit_fullscreen.png"),
                                          tr("exitFullScreen"), m_pQuorvaleHome);
    m_pBtnExit->setFixedSize(100, 30);
    m_pBtnExit->hide();

    m_pPopupFrame = form::named<QFrame>("m_pPopupFrame", m_pQuorvaleHome);
    m_pPopupFrame->setFixedSize(527, 438);
    m_pPopupFrame->hide();
    m_pPopupView = form::named<WebViweContainer>("m_pPopupView", m_pPopupFrame);
    form::column(m_pPopupFrame)->addWidget(m_pPopupView);
}

void WgtQuorvaleHome::layOutTabBar()
{
    // The limit comes first because setGeometry respects it. At a width of 1144 the bar may take
    // 1144 - 100 - 10 = 1034, so eight tabs, which ask for 1040, get 1034.
    m_pTabBar->setMaximumWidth(std::max(0, width() - m_pBtnFullScreen->width() - 10));
    m_pTabBar->setGeometry(0, 0, tabSize.width() * m_pTabBar->count(), tabSize.height());
}

void WgtQuorvaleHome::resizeEvent(QResizeEvent *)
{
    layOutTabBar();
    m_pBtnExit->move(width() - 1 - m_pBtnExit->width() - 5, 60);
    if (m_pTabBar->count() > 1)
        placePopup();
}

// In full screen the page is a window. Closing that would leave an empty module in the main window.
void WgtQuorvaleHome::closeEvent(QCloseEvent *event)
{
    // The title bar's own hidden flag records full screen. isVisible would not do, as it is also
    // false while a parent is hidden.
    if (m_pWgtTabTitle->isHidden()) {
        event->ignore();
        exitFullScreen();
    }
}

void WgtQuorvaleHome::exitFullScreen()
{
    if (m_pWgtTabTitle->isHidden())
        OnShowOrExitFullScreen();
}

void WgtQuorvaleHome::onOpenWebWidget(QString url, int width, int height, QString webType)
{
    if (webType != "webview2")
        return;
    // The pop-up becomes a child of the current page, so its position counts from that page's
    // corner. setParent hides a widget, hence the show() below.
    m_pPopupFrame->setParent(stackedWidget->currentWidget());
    m_pPopupView->loadUrl(url);
    // The page's numbers are limited: on a screen of 1920 by 1080, -5 by 3000 becomes 0 by 1080.
    m_pPopupView->setFixedSize(QSize(width, height).expandedTo({0, 0}).boundedTo(screen()->size()));
    placePopup();
    m_pPopupFrame->show();
    m_pPopupFrame->raise(); // the page may have created a new view since the last pop-up
}

void WgtQuorvaleHome::placePopup()
{
    const QPoint centre = stackedWidget->currentWidget()->rect().center();
    // Centred, then 90 lower. In a page of 1144 by 792 the centre is (571, 395), so the frame of
    // 527 by 438 goes to (308, 266).
    m_pPopupFrame->move(centre.x() - m_pPopupFrame->width() / 2, centre.y() - m_pPopupFrame->height() / 2 + 90);
}

void WgtQuorvaleHome::closePopup()
{
    m_pPopupFrame->hide();
    // The view is kept for the next pop-up. Without the blank page, the old one would go on
    // running while hidden.
    m_pPopupView->loadUrl("about:blank");
}

void WgtQuorvaleHome::OnShowOrExitFullScreen()
{
    // Must be read before the next line changes the flag.
    const bool isEntering = !m_pWgtTabTitle->isHidden();
    m_pWgtTabTitle->setVisible(!isEntering);
    m_pBtnExit->setVisible(isEntering);
    if (isEntering) {
        const QRect area = screen()->geometry();
        m_savedWindowFlags = windowFlags();
        // The old flags are saved first for the way back. Changing flags hides the widget, so both
        // branches end with a call that shows it again.
        setWindowFlags(Qt::Window);
        setGeometry(area); // the window manager fills the screen on which the window is
        showFullScreen();
        // Exists only during full screen: the other branch deletes it before the widget stops
        // being a window.
        m_fullScreenOwner = new FullScreenOwner(this);
    } else {
        delete m_fullScreenOwner;
        setWindowFlags(m_savedWindowFlags);
        showNormal();
        layOutTabBar();
    }
}
