/*
 * Builds a bar of tab buttons above a stack of pages and passes double clicks in the trees on as
 * its own signals. The number of a page ties everything together: it is the button's id, the index
 * in the stack and the index into the tables of usage events. A click records the visit, shows the
 * page and, if the page changed, reports the time spent on the previous one.
 */
#include "HomeTabWidget.h"

#include "core/queue/UsageRecording.h"
#include "devicetree/follow/WgtFollow.h"
#include "devicetree/history/WgtHistory.h"
#include "devicetree/organisation/WgtSelectOrganization.h"
#include "devicetree/polling/WgtPollingTask.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/UsageEvents.h"
#include "widgets/FormParts.h"

#include <Gorrin/libGorrin.h>

#include <QButtonGroup>
#include <QPushButton>
#include <QRandomGenerator>
#include <QStackedWidget>

namespace {

constexpr int videoMenu = 1;

const char styleSheetText[] = R"(
#m_pHomeTabWidget { background: white; border: none; }
#m_pTitleWidget { background: #EDF1F3; border: none; }
#m_pTitleWidget QPushButton {
    background: transparent; border: none; border-bottom: 4px solid transparent; border-radius: 0; padding: 0;
    color: #3E3E3E; font-size: 14px;
}
#m_pTitleWidget QPushButton:hover { color: #26A5FF; }
#m_pTitleWidget QPushButton:checked {
    color: #26A5FF; background: white; border-bottom-color: #26A5FF;
    border-top-left-radius: 4px; border-top-right-radius: 4px;
}
)";

} // namespace

HomeTabWidget::HomeTabWidget(QWidget *parent)
    : QWidget(parent)
    , m_titleBar(form::named<QFrame>("m_pTitleWidget", this))
    , m_tabs(new QButtonGroup(this))
    , m_stack(form::named<QStackedWidget>("stackedWidget", this))
    , m_organisation(form::named<WgtSelectOrganization>("m_pOriganizationWidget", m_stack))
    , m_polling(form::named<WgtPollingTask>("m_pPollingTaskWidget", m_stack))
{
    _InitializeWidget();
    _InitializeConnect();
    mainwindow::advanceLoginProgress(5 + QRandomGenerator::global()->bounded(2));
    Gorrin::libGorrin::qWait(100, 1);
}

void HomeTabWidget::_InitializeWidget()
{
    setStyleSheet(styleSheetText);
    m_titleBar->setFixedHeight(50);
    form::row(m_titleBar, 0, {0, 6, 0, 0});
    // The order of these calls is the order on screen, which differs from that of the page
    // numbers: polling is shown second but is page 3.
    addTab(OrganisationPage, "m_pBtnOriganization", tr("组织"))->setChecked(true);
    addTab(PollingPage, "m_pBtnPolling", tr("轮巡"));
    addTab(FollowPage, "m_pBtnFollow", tr("关注"))->setToolTip(tr("我的关注"));
    addTab(HistoryPage, "m_pBtnHistory", tr("足迹"));

    // Must follow the order of the Page enum, because a button's id is used directly as the index:
    // organisation 0, follow 1, history 2, polling 3.
    m_stack->addWidget(m_organisation);
    m_stack->addWidget(form::named<WgtFollow>("m_pFollowWidget", m_stack));
    m_stack->addWidget(form::named<WgtHistory>("m_pHistoryWidget", m_stack));
    m_stack->addWidget(m_polling);

    auto *column = form::column(form::panel(this, "m_pHomeTabWidget"));
    column->addWidget(m_titleBar);
    column->addWidget(m_stack);
    // Started here so that the first change of page has a time to report.
    m_timeOnPage.start();
}

QAbstractButton *HomeTabWidget::addTab(Page page, const char *name, const QString &text)
{
    auto *button = form::named<QPushButton>(name, text, m_titleBar);
    button->setCheckable(true);
    button->setFixedHeight(44);
    m_tabs->addButton(button, page);
    m_titleBar->layout()->addWidget(button);
    return button;
}

void HomeTabWidget::_InitializeConnect()
{
    using Self = HomeTabWidget;
    connect(m_tabs, qOverload<QAbstractButton *>(&QButtonGroup::buttonClicked), this, &Self::OnSwitchTabWidget);
    connect(m_polling, &WgtPollingTask::signalDeviceNodeDoubleCllick, this, &Self::signalDeviceNodeDoubleCllick);
    connect(m_organisation, &WgtSelectOrganization::signalDeviceNodeDoubleCllick, this,
            &Self::signalDeviceNodeDoubleCllick);
    connect(m_organisation, &WgtSelectOrganization::signalStoreNodeDoubleClick, this,
            &Self::signalStoreNodeDoubleClick);
}

void HomeTabWidget::SwitchOrgMenu()
{
    m_organisation->SwitchOrgMenu();
}

void HomeTabWidget::OnSwitchTabWidget(QAbstractButton *button)
{
    // By page. The service has no events for the organisation page, and counts its time with the follow page's.
    const UsageEvents &events = g_usageEvents;
    const QString visits[] = {{}, events.pc_follow_visit, events.pc_record_visit, events.pc_inspect_visit};
    const QString durations[] = {events.pc_follow_duration, events.pc_follow_duration, events.pc_record_duration,
                                 events.pc_inspect_duration};

    const int page = m_tabs->id(button);
    // The group returns -1 for a button it does not hold, which must not index the tables.
    if (page < 0)
        return;
    if (page != OrganisationPage)
        RecordEventAspect::Before(visits[page]);
    m_stack->setCurrentIndex(page);
    // Refreshed on each click, even if the page is already shown.
    if (page == PollingPage)
        m_polling->refresh();
    // The exchange yields the page being left and restart() the milliseconds spent there. After
    // 5000 on the follow page, a click on history reports 5000 for follow and starts timing
    // history.
    if (page != m_lastPage)
        RecordEventAspect::Before(durations[std::exchange(m_lastPage, page)], m_timeOnPage.restart());
}

void HomeTabWidget::OnSwitchHomeMenu(int menu, int /*page*/)
{
    if (menu != videoMenu)
        return;
    m_titleBar->show();
    // A button is checked from the start, so there is a valid page to return to.
    m_stack->setCurrentIndex(m_tabs->checkedId());
}
