/*
 * Builds a splitter with the device panel on one side and a stack of pages on the other, and
 * switches that stack. The constructor makes the wall's page itself and connects the toolbar to
 * the wall. The other pages come from the factory on first request and then stay in m_pages.
 */
#include "WgtVideoMain.h"

#include "devicetree/HomeTabWidget.h"
#include "video/toolbar/WgtVideoControl.h"
#include "video/wall/WgtVideoArea.h"
#include "widgets/FormParts.h"

#include <QSplitter>
#include <QStackedWidget>

namespace {

constexpr int panelWidth = 298;

// Shared by all instances, and read as early as the constructor, which asks for the permission
// page.
WgtVideoMain::PageFactory pageFactory;

} // namespace

void WgtVideoMain::setPageFactory(PageFactory factory)
{
    pageFactory = std::move(factory);
}

WgtVideoMain::WgtVideoMain(QWidget *parent) : QWidget(parent)
{
    auto *splitter = form::named<QSplitter>("splitter", this);
    form::row(this, 0, {11, 11, 11, 11})->addWidget(splitter);

    m_pHomeMenuWidget = form::named<HomeTabWidget>("m_pHomeMenuWidget", splitter);
    m_pHomeMenuWidget->setMinimumWidth(panelWidth);
    m_stack = form::named<QStackedWidget>("stackedWidget", splitter);
    splitter->setChildrenCollapsible(false);
    splitter->setHandleWidth(8);
    // Extra width goes to the stack, at index 1, while the device panel keeps its own.
    splitter->setStretchFactor(1, 1);

    auto *videoPage = form::named<QWidget>("page_Video", m_stack);
    m_videoArea = form::named<WgtVideoArea>("wgt_VideoArea", videoPage);
    m_videoArea->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    wgt_VideoFunction = form::named<WgtVideoControl>("wgt_VideoFunction", videoPage);
    connect(wgt_VideoFunction, &WgtVideoControl::signalShowFullScreen, m_videoArea, &WgtVideoArea::onFullScreen);
    connect(wgt_VideoFunction, &WgtVideoControl::signalResetCalanderTime, m_videoArea,
            &WgtVideoArea::onResetCalanderTime);
    connect(wgt_VideoFunction, &WgtVideoControl::signalResetAreaTime, m_videoArea, &WgtVideoArea::OnResetAreaTime);
    auto *column = form::column(videoPage);
    column->addWidget(m_videoArea);
    column->addWidget(wgt_VideoFunction);
    m_stack->addWidget(videoPage);
    m_pages[VideoPage] = videoPage;

    // The main window connects to its signals right after this constructor.
    page(AuthorityPage);
}

QWidget *WgtVideoMain::page(Page page)
{
    // The reference writes a new page straight into the map. A null result leaves the entry null,
    // so the factory is asked again next time.
    QWidget *&widget = m_pages[page];
    if (!widget && pageFactory) {
        widget = pageFactory(page, this);
        if (widget)
            m_stack->addWidget(widget);
    }
    return widget;
}

void WgtVideoMain::SwitchPage(int index)
{
    // The range is tested before the cast, so a number outside 0 to 2 neither reaches page() nor
    // adds an entry.
    QWidget *widget = index >= VideoPage && index <= WebPage ? page(Page(index)) : nullptr;
    if (!widget)
        return;
    // Comes after the null check, so a failed switch leaves full screen as it is.
    if (index != VideoPage)
        m_videoArea->ExitFullScreen();
    m_stack->setCurrentWidget(widget);
}
