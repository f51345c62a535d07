/*
 * Runs the label editor, from loading the labels to giving them to cameras. ShowWgt() resets the
 * form, and fromPlatformGetCustomLabel() adds a chip for each custom label and gives the presets
 * their ids. Typed labels are mere chips marked Label::notCreated until onBtnDetermine() has them
 * created; it then updates the organisation's record and labels the ticked cameras, in this order,
 * as cameras need real ids. Deleting, by contrast, takes effect as soon as it is confirmed.
 * Requests handle events while they wait, so a guard is tested after them before their results are
 * used.
 */
#include "WgtDeviceLabel.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "devicetree/labels/FlowLayout.h"
#include "devicetree/labels/LabelChip.h"
#include "devicetree/organisation/StoreDelegateBase.h"
#include "devicetree/organisation/StoreNodes.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/DeviceCompletion.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Tervain/Logger.h>

#include <QCheckBox>
#include <QLineEdit>
#include <QStackedWidget>

namespace {

// Page indexes of m_pStackedCustom. They must match the order in which makeAddControl() adds the
// pages.
enum AddControlPage { AddButtonPage, NamePage };

QString organisationId()
{
    return QvDataCore::Instance()->GetManagerOrgId();
}

QSharedPointer<StoreInfo> organisation()
{
    return StoreMgr::Instance()->GetStore(organisationId());
}

Labels withoutLabel(Labels labels, int labelId)
{
    labels.erase(std::remove_if(labels.begin(), labels.end(), [=](const Label &label) { return label.id == labelId; }),
                 labels.end());
    return labels;
}

// The service refuses to give a camera labels among which is a deleted one.
void takeFromCameras(int labelId)
{
    for (const auto &device : DeviceMgr::Instance()->GetDevices()) {
        const Labels labels = labelsFromJson(device->labels);
        const Labels remaining = withoutLabel(labels, labelId);
        // A smaller size shows that the camera had the label. Other cameras keep their records
        // untouched, and the change is announced once, after the loop.
        if (remaining.size() != labels.size())
            keepLabels(*device, remaining);
    }
    announceLabelChange();
}

// Takes the label from the service, and from the records of the organisation and its cameras. Reports a failure.
bool deleteLabel(int labelId)
{
    const RequestGuard guard;
    QJsonObject reply;
    BmsNetClient::delStoreCustomLabel(organisationId(), {labelId}, reply);
    // The result is no longer wanted, so nothing is reported and the records stay as they are.
    if (!guard.isWanted())
        return false;
    // Both 200 and 0 count as success. A reply without a code, such as the empty one, compares
    // unequal to both and is a failure.
    if (reply.value("code") != 200 && reply.value("code") != 0) {
        const QString reason = GetJsonString(reply, "msg");
        Log::info("WgtDeviceLabel::onConfirmDeleteLabelWgt", "Delete label failed, {}", reason.toStdString());
        if (reason.isEmpty())
            reportFailedLabelChange();
        else
            ShowToast(ToastError, reason, nullptr);
        return false;
    }
    organisation()->setLabels(labelsToJson(withoutLabel(labelsFromJson(organisation()->GetLabels()), labelId)));
    takeFromCameras(labelId);
    return true;
}

// Gives the labels to the ticked cameras, in place of those that they have. Returns false after it has reported a
// failure.
bool labelCheckedDevices(const Labels &ticked, bool hasLabelList)
{
    Log::info("WgtDeviceLabel::onBtnDetermine", "Start update device associated labels");
    const QStringList deviceIds = QvDataCore::Instance()->GetCheckedDeviceIds();
    // Without cameras or labels there is nothing to send, which counts as success and lets the
    // editor close. Ticking no label therefore doesn't clear the labels of the ticked cameras.
    if (deviceIds.isEmpty() || ticked.isEmpty())
        return true;

    const RequestGuard guard;
    const QVariantList labelIds = idsOf(ticked);
    // Sized beforehand so that each parallel task writes just its own element. No lock is needed,
    // and the order of deviceIds is kept.
    std::vector<QString> serialNos(deviceIds.size());
    waitForBackground([&] {
        requestSideBySide(guard, deviceIds.size(), [&](int i) {
            serialNos[i] = completeSerialNo(deviceIds[i]);
            return true;
        });
    });
    // True although nothing was saved: false would mean that a failure has been reported.
    if (!guard.isWanted())
        return true;
    // A preset that the service doesn't list has the id 0. Without the list, its real id is unknown.
    const bool isSaved = (hasLabelList || !labelIds.contains(0)) &&
                         BmsNetClient::updateDevRelationLabel({serialNos.begin(), serialNos.end()}, labelIds) == 200;
    if (!guard.isWanted())
        return true;
    if (!isSaved) {
        reportFailedLabelChange();
        return false;
    }
    Log::info("WgtDeviceLabel::onBtnDetermine", "Update device associated labels succeed");
    // Here the records change only after the service has accepted the labels, so nothing has to be
    // undone on failure.
    for (const QString &deviceId : deviceIds)
        keepLabels(*DeviceMgr::Instance()->GetDevice(deviceId), ticked);
    announceLabelChange();
    return true;
}

} // namespace

WgtDeviceLabel::WgtDeviceLabel(QWidget *parent) : QWidget(parent)
{
    _InitializeWidget();
    _InitializeConfirmDeleteWgt();
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &WgtDeviceLabel::onLoginout);
}

void WgtDeviceLabel::ShowWgt()
{
    const RequestGuard guard(this);
    Log::info("WgtDeviceLabel::ShowWgt", "Show device label widget, Load organization tree");
    // Cleared before the tree is loaded, so that no camera stays ticked from an earlier use.
    QvDataCore::Instance()->SetCheckedDeviceIds({});
    m_tree->GetModel()->clearModel();
    loadRootBranch(m_tree->GetModel());
    m_pListModel->clearModel();
    m_selectAll->setChecked(false);

    onBtnTextCancel();
    // removeChip() takes the chip out of m_chips, which ends the loop.
    while (!m_chips.isEmpty())
        removeChip(m_chips.last());
    for (QCheckBox *preset : qAsConst(m_presets))
        preset->setChecked(false);
    // Comes last because it handles events while waiting; by then the form is fully reset.
    fromPlatformGetCustomLabel(organisationId());
}

void WgtDeviceLabel::fromPlatformGetCustomLabel(const QString &storeId)
{
    const RequestGuard guard(this);
    Log::info("WgtDeviceLabel::fromPlatformGetCustomLabel", "Start getting store custom label list");
    QJsonObject reply;
    // The requests write to local variables. The members change only after the guard has been
    // tested.
    LabelLimits limits = m_limits;
    std::vector<std::function<bool()>> requests = {
        [&] { return BmsNetClient::getStoreLabelList(storeId, reply), true; }};
    // The limits are fetched when one of them is still 0, as before the first load or after
    // onLoginout() has reset them.
    if (!limits.camerasPerUpdate || !limits.labelsPerBranch || !limits.labelsPerCamera)
        requests.push_back([&] { return limits = LabelLimits::fetch(), true; });
    // Stays false if the list can't be read, which later keeps onBtnDetermine() from replacing the
    // organisation's record with an incomplete list.
    m_hasLabelList = false;
    RunTaskInside({}, this, [&] { requestSideBySide(guard, requests); });
    if (!guard.isWanted())
        return;

    m_limits = limits;
    const std::optional<Labels> list = labelsOfReply(reply);
    m_hasLabelList = list.has_value();
    const Labels labels = list.value_or(Labels());
    Log::info("WgtDeviceLabel::fromPlatformGetCustomLabel", "Get store custom label count: {}", labels.size());
    for (const Label &label : labels) {
        if (label.type != Label::Preset) {
            addCustomLabel(label.name, label.id);
            continue;
        }
        for (QCheckBox *preset : qAsConst(m_presets)) {
            // Compares the untranslated name from makePresetRow(), not the text shown. A preset
            // without a match keeps its property as it was; while that is unset, collectLabels()
            // reads the id as 0.
            if (preset->property("labelName") == label.name)
                preset->setProperty("labelId", label.id);
        }
    }
}

void WgtDeviceLabel::onLoginout()
{
    // Makes the next load ask for the limits again. Forgetting the chip makes a late confirmation
    // do nothing.
    m_limits = {};
    m_chipToDelete = nullptr;
    m_pWgtConfirmDelete->hide();
}

Labels WgtDeviceLabel::collectLabels(bool tickedOnly) const
{
    // The presets come first, then the chips in the order shown. Both are given this
    // organisation's id.
    Labels labels;
    const auto add = [&](const QCheckBox *box, Label::Type type, const QString &name) {
        if (box->isChecked() || !tickedOnly)
            labels.append({box->property("labelId").toInt(), type, name, organisationId()});
    };
    for (const QCheckBox *preset : m_presets)
        add(preset, Label::Preset, preset->property("labelName").toString());
    for (const LabelChip *chip : m_chips)
        add(chip->box(), Label::Custom, chip->name());
    return labels;
}

void WgtDeviceLabel::onClickedLabel()
{
    auto *box = qobject_cast<QCheckBox *>(sender());
    // The box that was just clicked is already counted: with a limit of 3, the fourth tick gives 4
    // > 3 and is taken back. setChecked() doesn't emit clicked, so this slot isn't called again.
    if (box && box->isChecked() && collectLabels(true).size() > m_limits.labelsPerCamera) {
        box->setChecked(false);
        ShowToast(ToastWarning, tr("Use up to %1 labels device").arg(m_limits.labelsPerCamera), nullptr);
    }
}

void WgtDeviceLabel::onBtnCustomClicked()
{
    m_pStackedCustom->setCurrentIndex(NamePage);
    m_newName->setFocus();
}

void WgtDeviceLabel::onBtnTextCancel()
{
    m_pStackedCustom->setCurrentIndex(AddButtonPage);
    m_newName->clear();
}

void WgtDeviceLabel::onBtnTextDetermine()
{
    // Copied first, as onBtnTextCancel() clears the field.
    const QString name = m_newName->text();
    if (name.isEmpty())
        return;
    onBtnTextCancel();
    // Presets count towards the limit: with a limit of 10, 4 presets and 6 chips leave no room for
    // another.
    if (m_presets.size() + m_chips.size() >= m_limits.labelsPerBranch)
        return ShowToast(ToastWarning, tr("Currently up to %1 labels are used").arg(m_limits.labelsPerBranch), this, 3);

    Log::info("WgtDeviceLabel::onBtnTextDetermine", "Clicked text determine pushbutton add custom label");
    addCustomLabel(name, Label::notCreated);
    adjustWgtLabelHeight();
}

void WgtDeviceLabel::addCustomLabel(const QString &name, int labelId)
{
    // Only typed names are checked; labels from the service are taken as they are. A name must be
    // unique because keepCreated() finds the chip for a new id by its name.
    if (labelId == Label::notCreated) {
        const Labels labels = collectLabels(false);
        const auto hasName = [&](const Label &label) { return label.name == name; };
        const auto showsName = [&](const QCheckBox *preset) { return preset->text() == name; }; // translated
        if (std::any_of(labels.begin(), labels.end(), hasName) ||
            std::any_of(m_presets.begin(), m_presets.end(), showsName))
            return ShowToast(ToastWarning, tr("Current name used, Please re-enter"), this, 3);
    }
    auto *chip = new LabelChip(name, labelId, m_labelArea);
    connect(chip->box(), &QCheckBox::clicked, this, &WgtDeviceLabel::onClickedLabel);
    connect(chip, &LabelChip::deleteClicked, this, &WgtDeviceLabel::onDeleteLabel);
    m_chips.append(chip);

    // The add control is the last item of the layout. It is taken out and put back so that it
    // stays behind the new chip.
    QLayoutItem *addControl = m_pFlowLayout->takeAt(m_pFlowLayout->count() - 1);
    m_pFlowLayout->addWidget(chip);
    m_pFlowLayout->addItem(addControl);
    chip->show();
}

void WgtDeviceLabel::removeChip(LabelChip *chip)
{
    m_chips.removeOne(chip);
    m_pFlowLayout->removeWidget(chip);
    // Hidden at once, since deleteLater() destroys the chip only when control is back in the event
    // loop.
    chip->hide();
    chip->deleteLater();
}

void WgtDeviceLabel::removeNewChips()
{
    // Iterates over a copy, because removeChip() changes m_chips.
    for (LabelChip *chip : QList<LabelChip *>(m_chips)) {
        if (chip->labelId() == Label::notCreated)
            removeChip(chip);
    }
}

void WgtDeviceLabel::adjustWgtLabelHeight()
{
    // The layout wraps a chip that ends exactly at the edge.
    const int rows = m_pFlowLayout->rowCountForWidth(m_labelArea->width() - 1);
    // Spacing lies only between rows: 3 rows of 30 with a spacing of 15 need 90 + 30 = 120.
    m_labelArea->setFixedHeight(rows * LabelChip::rowHeight + (rows - 1) * m_pFlowLayout->verticalSpacing());
    m_pFlowLayout->setGeometry(m_labelArea->rect());
}

void WgtDeviceLabel::onDeleteLabel()
{
    // Only remembers the chip. The dialog doesn't block, and onConfirmDeleteLabelWgt() does the
    // deleting.
    m_chipToDelete = qobject_cast<LabelChip *>(sender());
    MoveToCenterOf(m_pWgtConfirmDelete, this);
    m_pWgtConfirmDelete->show();
}

void WgtDeviceLabel::onConfirmDeleteLabelWgt()
{
    m_pWgtConfirmDelete->hide();
    // Taking the pointer out of the member makes a second confirmation do nothing. The local
    // QPointer becomes null if the chip is destroyed during the request.
    const QPointer<LabelChip> chip = std::exchange(m_chipToDelete, nullptr);
    if (!chip)
        return;

    Log::info("WgtDeviceLabel::onConfirmDeleteLabelWgt", "Clicked confirm delete label");
    setEnabled(false); // a confirmation during the request would give the vanishing label to cameras
    // A chip that was never created is unknown to the service, so it is merely removed from the
    // form.
    const bool isDeleted = chip->labelId() == Label::notCreated || deleteLabel(chip->labelId());
    if (!chip) // gone with the editor
        return;
    setEnabled(true);
    if (isDeleted) {
        removeChip(chip);
        adjustWgtLabelHeight();
    }
}

void WgtDeviceLabel::onBtnCancel()
{
    Log::info("WgtDeviceLabel::onBtnCancel", "Clicked cancel pushbutton, close device label widget");
    removeNewChips();
    emit signalClose();
}

void WgtDeviceLabel::onBtnDetermine()
{
    if (!m_newName->text().isEmpty()) // typed but not confirmed: first it becomes a label that can be ticked
        return onBtnTextDetermine();
    // Two separate questions: self tells whether the editor still exists and must be enabled
    // again, guard whether the work is still wanted.
    const QPointer<WgtDeviceLabel> self(this);
    const RequestGuard guard(this);
    setEnabled(false); // the requests handle events, and nothing may change or start again meanwhile

    bool isDone = createNewLabels();
    if (isDone && guard.isWanted()) {
        Log::info("WgtDeviceLabel::onBtnDetermine", "Update device labels");
        removeNewChips(); // those that the service has not created
        // Without the service's list the chips may lack existing labels, and storing them would
        // drop those from the record.
        if (m_hasLabelList)
            organisation()->setLabels(labelsToJson(collectLabels(false)));
        isDone = labelCheckedDevices(collectLabels(true), m_hasLabelList);
    }
    if (self) {
        setEnabled(true);
        // After a failure the editor stays open with its ticks, so the user can try again.
        if (isDone)
            emit signalClose();
    }
}

bool WgtDeviceLabel::createNewLabels()
{
    const char *const function = "WgtDeviceLabel::onBtnDetermine";
    const RequestGuard guard(this);
    // The last creation may have succeeded although its reply was unreadable. Fetching the list
    // first gives such chips their ids: if A and B were sent and the list contains A, only B is
    // sent again.
    if (m_mayHaveCreated) {
        QJsonObject reply;
        BmsNetClient::getStoreLabelList(organisationId(), reply);
        if (!guard.isWanted())
            return true;
        if (!keepCreated(reply))
            return false;
    }

    QStringList names;
    for (const LabelChip *chip : qAsConst(m_chips)) {
        if (chip->labelId() == Label::notCreated)
            names.append(chip->name());
    }
    Log::info(function, "Clicked determine button, custom label count: {}, close device label widget.", names.size());
    Log::info(function, "Add custom label to the platform: {}", names.size());
    if (names.isEmpty())
        return true;

    QJsonObject reply;
    BmsNetClient::addStoreCustomLabel(organisationId(), names, reply);
    Log::info(function, "Add store custom label result: {}",
              JsonObjectToString(reply, QJsonDocument::Compact).toStdString());
    return !guard.isWanted() || keepCreated(reply);
}

bool WgtDeviceLabel::keepCreated(const QJsonObject &reply)
{
    const std::optional<Labels> labels = labelsOfReply(reply);
    // Set by an unreadable reply, cleared by the next readable one.
    m_mayHaveCreated = !labels;
    if (!labels) {
        reportFailedLabelChange();
        return false;
    }
    for (const Label &created : *labels) {
        for (LabelChip *chip : qAsConst(m_chips)) {
            // Chips that already have an id are left alone. A chip whose name is not in the reply
            // stays marked as not created, and onBtnDetermine() removes it.
            if (chip->labelId() == Label::notCreated && chip->name() == created.name)
                chip->setLabelId(created.id);
        }
    }
    return true;
}
