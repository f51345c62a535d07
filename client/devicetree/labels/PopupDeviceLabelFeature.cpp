/*
 * Shows the label menu in two passes and saves the choice when the menu hides. prepare() first
 * draws rows from the local records with the mouse blocked, then asks the service, and fill()
 * replaces them with clickable rows. Clicks change only m_selection. hideEvent() writes it to the
 * records, and for a camera also sends it to the service, undoing the record if that fails.
 * m_opening links the steps: only fill() sets it, after a successful read, so a menu that is
 * closed earlier saves nothing.
 */
#include "PopupDeviceLabelFeature.h"

#include "core/QvDataCore.h"
#include "core/models/DevSortRole.h"
#include "devicetree/menus/MenuRequests.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/DeviceCompletion.h"
#include "restmgr/tools/SideBySide.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <Tervain/Logger.h>

#include <QCheckBox>
#include <QLabel>
#include <QScrollArea>
#include <QtConcurrentRun>

namespace {

constexpr QSize rowSize(225, 30);
constexpr int rowsWithoutScrolling = 7;
// The margin of 3 and the border of 1 in the style sheet, above and below the list: 2 * (3 + 1) =
// 8.
constexpr int borderHeight = 8;

const char styleSheetText[] = R"(
#widget { background: white; border: 1px solid #D0D3D6; border-radius: 10px; }
#scrollArea, #scrollAreaWidget { background: white; border: none; }
QCheckBox { background: white; border: none; padding-left: 5px; font-size: 14px; color: #3D5266; outline: none; }
QCheckBox:hover { background: #F3F6F9; }
QCheckBox:disabled { color: #ADB9C7; }
QLabel { font-size: 14px; color: #3D5266; }
)";

QSharedPointer<StoreInfo> organisation()
{
    return StoreMgr::Instance()->GetStore(QvDataCore::Instance()->GetManagerOrgId());
}

std::optional<Labels> readReply(const char *subject, const QJsonObject &reply)
{
    Log::info("PopupDeviceLabelFeature", "get {} label: {}", subject,
              JsonObjectToString(reply, QJsonDocument::Compact).toStdString());
    return labelsOfReply(reply);
}

// These ask the service each time, since other operators change labels, too. Nothing when they could not be read.
std::optional<Labels> fetchDeviceLabels(const QString &deviceId, const RequestGuard &guard)
{
    QJsonObject reply;
    // The initialiser runs before the test, so a guard that lapses while the serial number is
    // completed still prevents the label request.
    if (const QString serialNo = completeSerialNo(deviceId); guard.isWanted())
        BmsNetClient::getDevLabel(serialNo, reply);
    return readReply("device", reply);
}

std::optional<Labels> fetchOrganisationLabels(const QString &organisationId)
{
    QJsonObject reply;
    BmsNetClient::getStoreLabelList(organisationId, reply);
    return readReply("store", reply);
}

// Keeps the order of the ids: 5, 9, 2 with only 2 and 5 existing becomes 5, 2.
QVariantList withoutDeleted(QVariantList ids, const Labels &existing)
{
    const QVariantList existingIds = idsOf(existing);
    ids.erase(std::remove_if(ids.begin(), ids.end(), [&](auto &id) { return !existingIds.contains(id); }), ids.end());
    return ids;
}

} // namespace

PopupDeviceLabelFeature::PopupDeviceLabelFeature(QWidget *parent)
    : QWidget(parent), m_list(form::named<QWidget>("scrollAreaWidget"))
{
    setObjectName("PopupDeviceLabelFeature");
    setStyleSheet(styleSheetText);
    QFrame *panel = form::panel(this, "widget");
    auto *scrollArea = form::named<QScrollArea>("scrollArea", panel);
    form::column(panel, 0, {3, 3, 3, 3})->addWidget(scrollArea);
    scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // The list follows the width of the viewport; its height is fixed by fitToRows().
    scrollArea->setWidgetResizable(true);
    scrollArea->setWidget(m_list);
    form::column(m_list);
    // The width is final. The height is that of one row until fitToRows() replaces it.
    setFixedSize(rowSize + QSize(0, borderHeight));
}

bool PopupDeviceLabelFeature::leftClickedShowWgt(const QString &devId)
{
    return prepare(Purpose::OwnLabels, devId);
}

bool PopupDeviceLabelFeature::rightClickedShowWgt(const QString &devId)
{
    return prepare(Purpose::AllLabels, devId);
}

bool PopupDeviceLabelFeature::labelSortShowWgt()
{
    return prepare(Purpose::SortOrder, {});
}

bool PopupDeviceLabelFeature::prepare(Purpose purpose, const QString &deviceId)
{
    const RequestGuard guard(this, m_openings);
    // Must be clear while the labels from the records are shown, since hideEvent() takes a set
    // m_opening as leave to save.
    m_opening.reset();
    m_deviceId = deviceId;
    showKnown(purpose);

    // The request works on copies taken now, so it isn't affected when the members change for a
    // later opening. What it returns is the step that updates the widget.
    const MenuRequest request = [=, saving = m_saving, maximum = m_maxLabels,
                                 organisationId = organisation()->storeId]() mutable {
        saving.waitForFinished(); // the service must have the last choice before it is asked for the labels
        Found found;
        found.maximum = maximum;
        std::vector<std::function<bool()>> requests;
        // A camera's own labels need only its list, the sort order only the organisation's, and
        // the full choice for a camera needs both. Each request writes its own member of found, so
        // they don't clash side by side. They return true even when nothing could be read; fill()
        // deals with that.
        if (purpose != Purpose::SortOrder)
            requests.push_back([&] { return found.ofDevice = fetchDeviceLabels(deviceId, guard), true; });
        if (purpose != Purpose::OwnLabels)
            requests.push_back([&] { return found.ofOrganisation = fetchOrganisationLabels(organisationId), true; });
        // Asked for only while the maximum is unknown. Once fill() has kept a number other than 0,
        // later openings reuse it.
        if (maximum == 0)
            requests.push_back([&] { return found.maximum = LabelLimits::fetch().labelsPerCamera, true; });
        requestSideBySide(guard, requests);
        return [=] { fill(purpose, found, guard); };
    };
    sendMenuRequests(guard, {request});
    return guard.isWanted();
}

// From the records. Nothing can be chosen yet, as another operator may have changed the labels.
void PopupDeviceLabelFeature::showKnown(Purpose purpose)
{
    m_rows = labelsFromJson(organisation()->GetLabels());
    if (purpose == Purpose::SortOrder) {
        m_selection = organisation()->GetLabelList();
    } else {
        const auto device = DeviceMgr::Instance()->GetDevice(m_deviceId);
        m_selection = device->GetLabelList();
        if (purpose == Purpose::OwnLabels)
            m_rows = labelsFromJson(device->labels);
    }
    clearRows();
    for (const Label &label : qAsConst(m_rows))
        addRow(label, purpose);
    if (m_rows.isEmpty())
        addMessage("label_loading", tr("Data loading..."));
    // Blocks clicks on the rows without greying them out as disabling would. fill() lifts this.
    m_list->setAttribute(Qt::WA_TransparentForMouseEvents);
    fitToRows();
}

void PopupDeviceLabelFeature::fill(Purpose purpose, const Found &found, const RequestGuard &opening)
{
    m_list->setAttribute(Qt::WA_TransparentForMouseEvents, false);
    if (found.ofDevice)
        keepLabels(*DeviceMgr::Instance()->GetDevice(m_deviceId), *found.ofDevice);
    if (found.ofOrganisation)
        organisation()->setLabels(labelsToJson(*found.ofOrganisation));
    // For a camera, its own list is indispensable: if only the organisation's list was read, rows
    // is empty and the failure message appears. Otherwise the menu would show every label as
    // unticked, and saving would replace labels that the user never saw.
    const bool lacksDevice = purpose != Purpose::SortOrder && !found.ofDevice;
    const std::optional<Labels> rows =
        purpose == Purpose::OwnLabels || lacksDevice ? found.ofDevice : found.ofOrganisation;

    m_opening = rows ? std::optional(opening) : std::nullopt;
    m_rows = rows.value_or(Labels());
    m_deviceLabels = found.ofDevice.value_or(Labels());
    m_maxLabels = found.maximum;
    // Deleted labels are dropped from the sort order because they have no row to untick, yet would
    // count towards the maximum.
    m_selection =
        purpose == Purpose::SortOrder ? withoutDeleted(organisation()->GetLabelList(), m_rows) : idsOf(m_deviceLabels);

    clearRows();
    for (const Label &label : qAsConst(m_rows))
        addRow(label, purpose);
    if (!rows)
        addMessage("label_failure", tr("The labels could not be loaded"));
    fitToRows();
}

void PopupDeviceLabelFeature::clearRows()
{
    // Deleting a widget also takes its item out of the layout, so fitToRows() counts just the rows
    // added afterwards. The deletion is immediate, so don't call this from a row's own signal.
    qDeleteAll(m_list->findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly));
}

void PopupDeviceLabelFeature::fitToRows()
{
    const int rowCount = m_list->layout()->count();
    m_list->setFixedHeight(rowCount * rowSize.height());
    // Ten rows give a list of 300 pixels in a menu of 7 * 30 + 8 = 218, which scrolls. Two rows
    // give 60 and 68. Without rows only the 8 pixels of the border remain.
    setFixedHeight(std::min(rowCount, rowsWithoutScrolling) * rowSize.height() + borderHeight);
    emit signalResized();
}

void PopupDeviceLabelFeature::addMessage(const char *name, const QString &text)
{
    auto *message = form::named<QLabel>(name, text, m_list);
    message->setAlignment(Qt::AlignCenter);
    message->setFixedHeight(rowSize.height());
    m_list->layout()->addWidget(message);
    message->show(); // the menu may be open
}

void PopupDeviceLabelFeature::addRow(const Label &label, Purpose purpose)
{
    // A single ampersand would be taken as the mark of a keyboard shortcut and vanish from the
    // name.
    auto *row = new QCheckBox(labelText(label.name).replace('&', "&&"), m_list);
    row->setObjectName(QString("label_%1").arg(label.id));
    row->setProperty("labelId", label.id);
    row->setProperty("labelType", label.type);
    row->setProperty("branchId", label.branchId);
    row->setFixedHeight(rowSize.height());
    // A long name must not widen the list, as there is no horizontal scroll bar.
    row->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    if (label.type == Label::Preset) {
        row->setIcon(QIcon(presetLabelIcon(label.id)));
        row->setIconSize({18, 18});
    } else {
        row->setIcon(QIcon(":/DevLabel/Assets/Image/DevLabel/icon_zdy.png"));
        row->setIconSize({30, 14});
    }
    row->setChecked(m_selection.contains(label.id));
    // A disabled row can't be clicked, so another organisation's label stays in m_selection and is
    // saved along with the others.
    row->setEnabled(!label.isForeign());
    if (label.isForeign() && purpose == Purpose::OwnLabels) {
        row->setToolTip(tr("Only the labels created by the current level organization can be canceled, and the labels "
                           "of other organizations cannot be canceled"));
    }
    m_list->layout()->addWidget(row);
    row->show();
    // The signal is clicked, not toggled, so that setChecked() in code doesn't call the slot.
    connect(row, &QCheckBox::clicked, this, &PopupDeviceLabelFeature::onClickedLabel);
}

void PopupDeviceLabelFeature::onClickedLabel()
{
    auto *row = static_cast<QCheckBox *>(sender());
    const QVariant id = row->property("labelId");
    if (!row->isChecked()) {
        m_selection.removeOne(id);
    } else if (m_selection.size() < m_maxLabels) {
        m_selection.append(id);
    } else {
        row->setChecked(false);
        const QString text = m_deviceId.isEmpty() ? tr("Use up to %1 labels") : tr("Use up to %1 labels per device");
        ShowToast(ToastWarning, text.arg(m_maxLabels), nullptr);
    }
}

void PopupDeviceLabelFeature::hideEvent(QHideEvent *event)
{
    if (m_opening && m_opening->isWanted()) {
        if (m_deviceId.isEmpty())
            saveSortOrder();
        else
            saveDeviceLabels();
    }
    QWidget::hideEvent(event);
}

std::optional<Label> PopupDeviceLabelFeature::findLabel(int id) const
{
    // The camera's labels are searched as well, since one that it already has may lack a row.
    for (const Label &label : m_rows + m_deviceLabels) {
        if (label.id == id)
            return label;
    }
    return {};
}

void PopupDeviceLabelFeature::saveDeviceLabels()
{
    const auto device = DeviceMgr::Instance()->GetDevice(m_deviceId);
    // The order counts: unticking and reticking the first of 5, 9 gives 9, 5, which is saved as a
    // change.
    if (device->GetLabelList() == m_selection)
        return;

    // In the order of the selection, from which the next opening rebuilds it.
    Labels chosen;
    for (const QVariant &id : qAsConst(m_selection))
        chosen.append(findLabel(id.toInt()).value_or(Label{id.toInt(), Label::Custom, {}, {}}));
    // The records change before the service has answered, so the tree needn't wait. A failure is
    // undone below.
    keepLabels(*device, chosen);
    announceLabelChange();
    // The task holds copies and a guard without an owner, so it doesn't depend on this menu, which
    // may meanwhile serve another camera. The next opening waits for m_saving before it reads the
    // labels.
    m_saving = QtConcurrent::run(
        [device, deviceId = m_deviceId, ids = m_selection, former = m_deviceLabels, guard = RequestGuard()] {
            if (!guard.isWanted() || BmsNetClient::updateDevRelationLabel({completeSerialNo(deviceId)}, ids) == 200)
                return;
            QvDataCore::Instance()->Deliver(guard, [=] {
                // If 5 was refused but the user has since chosen 5, 9, the newer choice must stay;
                // only the failure is reported.
                if (device->GetLabelList() == ids) { // not changed again meanwhile
                    keepLabels(*device, former);
                    announceLabelChange();
                }
                reportFailedLabelChange();
            });
        });
}

void PopupDeviceLabelFeature::saveSortOrder()
{
    if (m_selection.isEmpty() && organisation()->GetLabelList().isEmpty())
        return;
    organisation()->setLabelList(m_selection);
    QvDataCore *const data = QvDataCore::Instance();
    // Choosing labels switches the tree to the order by label. Clearing them restores the default
    // only if that order was active, so another chosen order is left alone.
    if (!m_selection.isEmpty())
        data->SetDevSortRole(DEV_SORT_LABEL);
    else if (data->GetDevSortRole() == DEV_SORT_LABEL)
        data->SetDevSortRole(DEV_SORT_DEFAULT);
    announceLabelChange();
}
