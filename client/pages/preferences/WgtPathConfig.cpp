/*
 * Runs the preferences dialog: the constructor lays out and wires the rows, showing it rereads
 * their values, and a change is stored as soon as it is made. Local values are filled in at once,
 * while the threshold and the name are asked from the service in a queued call. After service
 * calls, the folder picker and the message box, a RequestGuard tells whether to go on.
 */
#include "pages/preferences/WgtPathConfig.h"

#include "core/QvDataCore.h"
#include "core/queue/UsageRecording.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/UsageEvents.h"
#include "pages/preferences/UserFolders.h"
#include "restmgr/JxNetManager.h"
#include "video/VideoManager.h"
#include "widgets/frames/DialogCard.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/pickers/FilePickers.h"

#include <PlatformOs/Folders.h>

#include <QButtonGroup>
#include <QDesktopServices>
#include <QGridLayout>
#include <QIntValidator>
#include <QLineEdit>
#include <QPushButton>
#include <QShowEvent>
#include <QTemporaryFile>

namespace {

// Also determines the placeholder, the field's length and the validator's range.
constexpr int largestDeviceLimit = 2000;

QString logFolder()
{
    return QString::fromStdString(os::writableFolder() + "/log");
}

void openFolder(const QString &folder)
{
    QDesktopServices::openUrl(QUrl::fromLocalFile(folder));
}

// Permission bits say nothing about read-only mounts.
bool isWritable(const QString &folder)
{
    // Opening creates a real file with a random name in the folder; the temporary object removes
    // it again at the end of the statement.
    return QTemporaryFile(folder + "/.XXXXXX").open();
}

void select(QButtonGroup *group, int id)
{
    // The id must belong to the group, since button() returns null for others. setChecked() does
    // not emit idClicked, so showing a value never stores it again.
    group->button(id)->setChecked(true);
}

} // namespace

WgtPathConfig::WgtPathConfig(QWidget *parent) : QWidget(parent, Qt::FramelessWindowHint)
{
    setObjectName("WgtPathConfig");
    setFixedSize(635, 582);
    const DialogCard card(this, tr("设置"));
    card.body->setContentsMargins(32, 14, 32, 20);
    // makeFields() and makeChoices() set the member pointers which the rest of the constructor
    // uses.
    card.body->addLayout(makeFields());
    card.body->addStretch();
    card.body->addLayout(makeChoices());
    // Found by name, as this field has no member. It is filled just once, because the dialog
    // offers no way to change the log folder.
    findChild<QLineEdit *>("editLogPath")->setText(logFolder());
    setUpNameField();

    m_deviceLimit->setPlaceholderText(tr("please enter an integer between 1 and %1").arg(largestDeviceLimit));
    m_deviceLimit->setMaxLength(QString::number(largestDeviceLimit).size());
    m_deviceLimit->setValidator(new QIntValidator(1, largestDeviceLimit, m_deviceLimit));
    // The validator treats a number with as many digits as the maximum as unfinished, so 2500 can
    // be typed; it becomes 2000 here. The textChanged that setText() emits then finds nothing to
    // correct.
    connect(m_deviceLimit, &QLineEdit::textChanged, this, [this](const QString &text) {
        if (text.toInt() > largestDeviceLimit)
            m_deviceLimit->setText(QString::number(largestDeviceLimit));
    });
    // With a validator set, Enter is reported for acceptable input only; an empty field gets its
    // warning through the button.
    connect(m_deviceLimit, &QLineEdit::returnPressed, this, &WgtPathConfig::on_pBtnChgShowTotal_clicked);

    QMetaObject::connectSlotsByName(this);
    connect(card.closeButton, &QPushButton::clicked, this, &WgtPathConfig::didClickedCloseBtn);
    connect(m_latitude, &QButtonGroup::idClicked, this, &WgtPathConfig::didClickedLatBtns);
    connect(m_deviceInfoStays, &QButtonGroup::idClicked, this, &WgtPathConfig::didClickedDeviceInfoStayBtns);
    connect(m_similarity, &QButtonGroup::idClicked, this, &WgtPathConfig::slotCurrentUpdateThreshold);
    connect(m_overloadProtection, &QButtonGroup::idClicked, this,
            [this](int id) { emit signalOverloadProtectionChanged(id == Protected); });
    // Shown until the service's value arrives.
    select(m_similarity, Medium);
    setOverloadProtection(false);
}

void WgtPathConfig::setOverloadProtection(bool isOn)
{
    select(m_overloadProtection, isOn ? Protected : Unprotected);
}

void WgtPathConfig::showEvent(QShowEvent *event)
{
    QWidget::showEvent(event);
    if (event->spontaneous()) // the window comes back after it was minimised; what was typed stays
        return;
    showLocalPreferences();
    m_name->setText({}); // clear() would count as typing, which the fetched name does not replace
    // Queued, so that the dialog appears without waiting for the service.
    QMetaObject::invokeMethod(this, &WgtPathConfig::showServicePreferences, Qt::QueuedConnection);
}

void WgtPathConfig::showLocalPreferences()
{
    const UserFolders folders = UserFolders::load();
    m_capturePath->setText(folders.capture);
    m_recordPath->setText(folders.record);

    QvDataCore *data = QvDataCore::Instance();
    select(m_latitude, data->IsShowLatitude() ? On : Off);
    select(m_deviceInfoStays, data->IsDeviceInfoStay() ? On : Off);

    // A switch made by addSwitch() is in this list, and needs no further code here.
    for (const auto &[group, preference] : m_switches)
        select(group, data->preferences.isOn(preference) ? On : Off);
    const bool isTrial = VideoManager::Instance()->isTryViewMode();
    // Comes after the loop, which has selected the stored value. A trial overrides it on screen
    // only; the stored preference stays as it is.
    m_alarmPopUps->button(On)->setEnabled(!isTrial);
    if (isTrial)
        select(m_alarmPopUps, Off);

    // A stored 0 counts as no choice, and the limit in use stays. A stored 500 becomes the limit,
    // and the field shows 500.
    if (int stored = 0; data->QueryShowDevTotal(stored) && stored != 0)
        data->SetPollDeviceLimit(stored);
    m_deviceLimit->setText(QString::number(data->GetPollDeviceLimit()));
}

void WgtPathConfig::showServicePreferences()
{
    const RequestGuard guard(this);
    showThreshold();
    if (guard.isWanted())
        showApprovedName();
}

void WgtPathConfig::showThreshold()
{
    // Shares its series with slotCurrentUpdateThreshold(), so that a reading overtaken by a click
    // does not put the old value back.
    const RequestGuard guard(this, m_thresholdRequests);
    const int threshold =
        JxNetManager::Instance()->getFaceSimilarityThreshold(QvDataCore::Instance()->GetManagerOrgId());
    // Other values, such as 0, have no button and are shown as Medium.
    if (guard.isWanted())
        select(m_similarity, threshold == High || threshold == Low ? threshold : Medium);
}

void WgtPathConfig::slotCurrentUpdateThreshold(int nIndex)
{
    const RequestGuard guard(this, m_thresholdRequests);
    const int result =
        JxNetManager::Instance()->setFaceSimilarityThreshold(QvDataCore::Instance()->GetManagerOrgId(), nIndex);
    if (result == 0 || !guard.isWanted())
        return;
    // The click has already moved the check mark, so after a failure the service's value is read
    // again. The guard is asked once more because the dialog may close while the message is open.
    ShowMessageBox(MessageWarning, tr("remind"), tr("Failed to switch ai threshold"), mainwindow::widget(), false);
    if (guard.isWanted())
        showThreshold();
}

void WgtPathConfig::on_pBtnChgRecordPath_clicked()
{
    RecordEventAspect::Before(g_usageEvents.pc_set_video_storage_path);
    chooseFolder(m_recordPath, tr("Select Record Path"));
}

void WgtPathConfig::on_pBtnChgCapturePath_clicked()
{
    RecordEventAspect::Before(g_usageEvents.pc_set_photo_storage_path);
    chooseFolder(m_capturePath, tr("Select Capture Path"));
}

void WgtPathConfig::chooseFolder(QLineEdit *field, const QString &title)
{
    const RequestGuard guard(this);
    const QString folder = pickFolder(this, title, field->text());
    if (!guard.isWanted() || folder.isEmpty())
        return;
    // A refused folder leaves both the field and the stored choice unchanged.
    if (!isWritable(folder))
        return ShowToast(ToastWarning, tr("This folder cannot be written to. Please choose another one."), this);
    field->setText(folder);
    // Both paths are stored together. Changing one therefore also makes the other the user's own
    // choice, even if it was the machine's folder until now.
    UserFolders{m_capturePath->text(), m_recordPath->text()}.save();
}

void WgtPathConfig::on_pBtnOpenRecordPath_clicked()
{
    openFolder(m_recordPath->text());
}

void WgtPathConfig::on_pBtnOpenCapturePath_clicked()
{
    openFolder(m_capturePath->text());
}

void WgtPathConfig::on_pBtnOpenLogPath_clicked()
{
    openFolder(logFolder());
}

void WgtPathConfig::on_pBtnChgShowTotal_clicked()
{
    const int limit = m_deviceLimit->text().toInt();
    // An empty field converts to 0 and is refused here. The placeholder already states the range,
    // so it serves as the warning.
    if (limit < 1 || limit > largestDeviceLimit)
        return ShowToast(ToastWarning, m_deviceLimit->placeholderText(), this);
    QvDataCore::Instance()->UpdateShowDevTotal(limit);
}

void WgtPathConfig::didClickedLatBtns(int index)
{
    // Only switching it on is recorded.
    if (index == On)
        RecordEventAspect::Before(g_usageEvents.pc_set_latitude_and_longitude);
    QvDataCore::Instance()->UpdateShowLatitudeStatus(index == On);
}

void WgtPathConfig::didClickedDeviceInfoStayBtns(int index)
{
    QvDataCore::Instance()->UpdateDeviceInfoStayStatus(index == On);
}
