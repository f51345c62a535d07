#include "pages/faces/AbnormalFaceBaseLibraryWgt.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "devicetree/upcalls/MainWindow.h"
#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "pages/faces/library/FaceBaseLibraryWgt.h"
#include "pages/faces/records/FaceRecordWgt.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Background.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <Gorrin/libGorrin.h>

#include <QButtonGroup>
#include <QComboBox>
#include <QLabel>
#include <QPainter>
#include <QPushButton>
#include <QRandomGenerator>
#include <QStackedWidget>
#include <QStyleOption>

namespace {

constexpr int blackListEntry = 0;
constexpr int whiteListEntry = 1;
constexpr int middleThresholdEntry = 1;

constexpr auto styles = R"(
AbnormalFaceBaseLibraryWgt, #pFrame_top { background: white; }
QPushButton[tab] {
    font-family: "Microsoft YaHei"; font-size: 15px; font-weight: 800; color: #b3becb;
    border: none; border-bottom: 2px solid transparent;
}
QPushButton[tab]:checked { color: #26A5FF; border-bottom-color: #26A5FF; }
#m_pTopRightWidget QLabel { background: transparent; color: #AAAFB2; font-size: 12px; }
#pLbl_OrgName { color: #AAAFB2; font-size: 14px; margin-right: 18px; }
#label_line { background: rgb(217, 224, 235); })";

// A request guard that also expires when the pages show another organisation.
class OrganisationGuard
{
public:
    explicit OrganisationGuard(const QObject *owner) : m_guard(owner) {}

    bool isWanted() const { return m_guard.isWanted() && orgId == FaceManagerCenter::Instance()->getOrgId(); }

    const QString orgId = FaceManagerCenter::Instance()->getOrgId();

private:
    RequestGuard m_guard;
};

} // namespace

AbnormalFaceBaseLibraryWgt::AbnormalFaceBaseLibraryWgt(QWidget *parent)
    : QWidget(parent)
    , m_tabs(new QButtonGroup(this))
    , m_orgName(faces::plainLabel("pLbl_OrgName", {}, Qt::AlignRight | Qt::AlignVCenter))
    , m_enabledLibrary(
          faces::comboBox("pComboBox_EnabledBaseType", {tr("Black list Library"), tr("White list Library")}))
    , m_healthCode(faces::comboBox("pComboBox_HealthCode", {tr("Close"), tr("Open")}))
    , m_threshold(faces::comboBox("pComboBox_UpdateThreshold"))
    , m_pages(form::named<QStackedWidget>("stackedWidget"))
    , m_libraryPage(form::named<FaceBaseLibraryWgt>("pWgt_BaseLib"))
    , m_recordsPage(form::named<FaceRecordWgt>("pWgt_Record"))
{
    setStyleSheet(styles);
    auto *top = form::named<QFrame>("pFrame_top");
    top->setFixedHeight(40);
    auto *bar = form::row(top, 6, {30, 0, 30, 0});
    bar->addWidget(createTabs());
    bar->addWidget(createSettings());
    auto *line = form::named<QLabel>("label_line");
    line->setFixedHeight(1);
    m_pages->addWidget(m_libraryPage);
    m_pages->addWidget(m_recordsPage);

    auto *column = form::column(this);
    column->addWidget(top);
    column->addWidget(line);
    column->addWidget(m_pages);

    using Self = AbnormalFaceBaseLibraryWgt;
    const auto activated = qOverload<int>(&QComboBox::activated);
    connect(m_enabledLibrary, activated, this, &Self::slotCurrentIndexChanged);
    connect(m_healthCode, activated, this, &Self::slotCurrentHealthChanged);
    connect(m_threshold, activated, this, &Self::slotCurrentUpdateThreshold);
    connect(m_tabs, &QButtonGroup::idClicked, this, &Self::showTab);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] {
        clearOrganisation();
        m_recordsPage->clearFilters();
    });

    mainwindow::advanceLoginProgress(5 + QRandomGenerator::global()->bounded(5));
    Gorrin::libGorrin::qWait(100, 1); // lets the progress window show it
}

QWidget *AbnormalFaceBaseLibraryWgt::createTabs()
{
    auto *tabs = form::named<QWidget>("leftWidget");
    tabs->setFixedWidth(400);
    auto *row = form::row(tabs, 6);
    const auto addTab = [&](Tab tab, const char *name, const QString &text) {
        auto *button = form::named<QPushButton>(name, text);
        button->setProperty("tab", true);
        button->setCheckable(true);
        button->setFixedSize(120, 40);
        m_tabs->addButton(button, tab);
        row->addWidget(button);
    };
    addTab(BlackListTab, "pBtn_BaseLib", tr("黑名单底库"));
    addTab(WhiteListTab, "pBtn_White", tr("白名单底库"));
    addTab(RecordsTab, "pBtn_Record", tr("监测记录"));
    row->addStretch();
    m_tabs->button(BlackListTab)->setChecked(true);
    return tabs;
}

QWidget *AbnormalFaceBaseLibraryWgt::createSettings()
{
    m_threshold->addItem(tr("High"), "1");
    m_threshold->addItem(tr("Mid"), "2");
    m_threshold->addItem(tr("Low"), "3");
    m_threshold->setCurrentIndex(middleThresholdEntry);
    m_enabledLibrary->setFixedWidth(110);
    m_healthCode->setFixedWidth(85);
    m_threshold->setFixedWidth(85);
    m_orgName->setMinimumWidth(30);

    QLabel *libraryLabel = faces::plainLabel("label_EnabledBaseType", tr("启用底库类型"));
    auto *selectors = form::named<QWidget>("m_pTopRightWidget");
    auto *selectorRow = form::row(selectors, 6);
    selectorRow->addWidget(libraryLabel);
    selectorRow->addWidget(m_enabledLibrary);

    // These two settings are not offered at present.
    for (QWidget *hidden : QWidgetList{faces::plainLabel("label_HealthCode", tr("健康码检测")), m_healthCode,
                                       faces::plainLabel("label_UpdateThreshold", tr("人脸识别相似度")), m_threshold}) {
        selectorRow->addWidget(hidden);
        hidden->hide();
    }

    auto *tools = form::named<QWidget>("rightWidget");
    auto *row = form::row(tools);
    row->addWidget(m_orgName, 1); // a narrow page cuts the name off, never the settings
    row->addWidget(selectors);
    return tools;
}

void AbnormalFaceBaseLibraryWgt::setOrganization(QString orgId, QString orgName)
{
    FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    if (orgId != hub->getOrgId())
        clearOrganisation();
    hub->setOrgInfo(orgId, orgName);
    m_orgName->setText(hub->isOwnOrg() ? orgName : orgName + ' ' + tr("currentPrimission"));
    refreshSettings();
    reloadCurrentPage();
}

void AbnormalFaceBaseLibraryWgt::clearOrganisation()
{
    m_settingsReads.cancel();
    m_libraryPage->clear();
    m_recordsPage->clear();
    m_orgName->clear();
    m_confirmedLibraryIndex = -1;
    m_enabledLibrary->setCurrentIndex(-1);
    m_enabledLibrary->setEnabled(false);
    m_threshold->setEnabled(false);
}

void AbnormalFaceBaseLibraryWgt::showTab(int tab)
{
    m_tabs->button(tab)->setChecked(true);
    if (tab == RecordsTab) {
        m_pages->setCurrentWidget(m_recordsPage);
    } else {
        m_pages->setCurrentWidget(m_libraryPage);
        FaceManagerCenter::Instance()->setLibType(tab == WhiteListTab ? "white" : "suspect");
    }
    reloadCurrentPage();
}

void AbnormalFaceBaseLibraryWgt::reloadCurrentPage()
{
    if (m_pages->currentWidget() == m_libraryPage)
        return m_libraryPage->reloadData();
    m_recordsPage->resetSearchCondition();
    m_recordsPage->fetchData(0);
}

void AbnormalFaceBaseLibraryWgt::refreshSettings()
{
    const RequestGuard guard(this, m_settingsReads);
    const QString orgId = FaceManagerCenter::Instance()->getOrgId();
    m_enabledLibrary->setEnabled(false); // the response would overwrite a switch made while it is awaited
    runInBackground([=] {
        QString library;
        const int result = JxNetManager::Instance()->fetchFaceBaseLib(orgId, library);
        QvDataCore::Instance()->Deliver(guard, [=] {
            FaceManagerCenter *const hub = FaceManagerCenter::Instance();
            if (result == 0)
                showEnabledLibrary(library);
            else if (m_confirmedLibraryIndex < 0)
                hub->setEnabledBaseType({});
            m_enabledLibrary->setEnabled(hub->isOwnOrg() && m_confirmedLibraryIndex >= 0);
        });
    });
    runInBackground([=] {
        const int threshold = JxNetManager::Instance()->getFaceSimilarityThreshold(orgId);
        QvDataCore::Instance()->Deliver(guard, [=] {
            showThreshold(threshold);
            m_threshold->setEnabled(FaceManagerCenter::Instance()->isOwnOrg());
        });
    });
}

void AbnormalFaceBaseLibraryWgt::showEnabledLibrary(const QString &library)
{
    FaceManagerCenter::Instance()->setEnabledBaseType(library);
    m_confirmedLibraryIndex = library == "white" ? whiteListEntry : blackListEntry;
    m_enabledLibrary->setCurrentIndex(m_confirmedLibraryIndex);
}

void AbnormalFaceBaseLibraryWgt::showThreshold(int threshold)
{
    const int entry = m_threshold->findData(QString::number(threshold));
    m_threshold->setCurrentIndex(entry < 0 ? middleThresholdEntry : entry);
}

void AbnormalFaceBaseLibraryWgt::remind(int messageType, const QString &text)
{
    ShowMessageBox(messageType, tr("remind"), text, window(), false);
}

void AbnormalFaceBaseLibraryWgt::slotCurrentIndexChanged(int index)
{
    const OrganisationGuard guard(this);
    const QString chosen = index == whiteListEntry ? "white" : "suspect";
    const QString question = index == whiteListEntry
                                 ? tr("Enabling white list library will automatically close blacklist library")
                                 : tr("Enabling blacklist library will automatically close white list library");
    const bool isConfirmed = ShowMessageBox(MessageWarning, tr("remind"), question, window()) == MessageConfirmed;
    if (!guard.isWanted())
        return;

    m_enabledLibrary->setEnabled(false);
    if (isConfirmed) {
        const int result = JxNetManager::Instance()->setFaceBaseLib(chosen);
        if (!guard.isWanted())
            return;
        if (result == 0) {
            showEnabledLibrary(chosen);
            m_enabledLibrary->setEnabled(true);
            return remind(MessageSuccess, tr("Switch to base library succeeded"));
        }
        remind(MessageWarning, tr("Switch to base library failed"));
        if (!guard.isWanted())
            return;
    }

    m_enabledLibrary->setCurrentIndex(m_confirmedLibraryIndex);
    QString library;
    const int result = JxNetManager::Instance()->fetchFaceBaseLib(guard.orgId, library);
    if (!guard.isWanted())
        return;
    if (result == 0)
        showEnabledLibrary(library);
    m_enabledLibrary->setEnabled(true);
}

void AbnormalFaceBaseLibraryWgt::slotCurrentHealthChanged(int nIndex)
{
    const OrganisationGuard guard(this);
    if (JxNetManager::Instance()->setHealthCodeSwitch(guard.orgId, nIndex != 0) == 0 || !guard.isWanted())
        return;
    remind(MessageWarning, tr("Failed to switch health code"));
    const bool isOn = guard.isWanted() && JxNetManager::Instance()->getHealthCodeSwitch(guard.orgId);
    if (guard.isWanted())
        m_healthCode->setCurrentIndex(isOn ? 1 : 0);
}

void AbnormalFaceBaseLibraryWgt::slotCurrentUpdateThreshold(int nIndex)
{
    const OrganisationGuard guard(this);
    const int result =
        JxNetManager::Instance()->setFaceSimilarityThreshold(guard.orgId, m_threshold->itemData(nIndex).toInt());
    if (result == 0 || !guard.isWanted())
        return;
    remind(MessageWarning, tr("Failed to switch ai threshold"));
    const int threshold = guard.isWanted() ? JxNetManager::Instance()->getFaceSimilarityThreshold(guard.orgId) : 0;
    if (guard.isWanted())
        showThreshold(threshold);
}

// A QWidget subclass has to draw its style sheet's background itself.
void AbnormalFaceBaseLibraryWgt::paintEvent(QPaintEvent *event)
{
    QWidget::paintEvent(event);
    QStyleOption option;
    option.initFrom(this);
    QPainter painter(this);
    style()->drawPrimitive(QStyle::PE_Widget, &option, &painter, this);
}
