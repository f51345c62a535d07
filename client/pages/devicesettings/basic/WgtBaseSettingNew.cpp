#include "pages/devicesettings/basic/WgtBaseSettingNew.h"

#include "core/QvDataCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/SettingsParts.h"
#include "pages/devicesettings/basic/CameraNameRow.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/tools/Background.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <Tervain/Logger.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTextDocument>

using settingsParts::valueLabel;

namespace {

const char look[] = R"(
QLabel, QLineEdit, QPushButton { font-size: 14px; }
QLabel { color: #2B3A4A; }
QLabel[caption="true"] { color: #7D8B99; }
#lab_StaticCameraDetail { font-weight: 600; })";

constexpr int rowHeight = 25;
constexpr int locationTries = 3;

QLabel *caption(const char *name, const QString &text)
{
    auto *const label = form::named<QLabel>(name, text);
    label->setProperty("caption", true);
    label->setFixedSize(120, rowHeight);
    return label;
}

} // namespace

WgtBaseSettingNew::WgtBaseSettingNew(QWidget *parent)
    : QFrame(parent)
    , m_name(new CameraNameRow({tr("Modify name"), tr("Save"), tr("Name is empty")}, R"([^\\/:*?"<>|()%]*$)", this))
    , m_cameraType(valueLabel("lab_CameraType"))
    , m_macAddress(valueLabel("lab_MacAddress"))
    , m_serialNumber(valueLabel("lab_DeviceId"))
    , m_pBtnCopy(settingsParts::linkButton("m_pBtnCopy", tr("复制")))
    , m_firmware(valueLabel("lab_Firmware"))
    , m_embeddedApp(valueLabel("lab_EmbeddedApp"))
    , m_labelLocation(valueLabel("m_labelLocation"))
{
    setStyleSheet(look);
    m_name->editor()->setMaxLength(32);
    layOut();
    showDetail({});

    const MgrPcSetting *const manager = MgrPcSetting::Instance();
    connect(manager, &MgrPcSetting::signalJxFinishGetCameraDetail, this, &WgtBaseSettingNew::slotJxGetCameraDetail);
    connect(manager, &MgrPcSetting::signalFinishGetCameraDetail, this, &WgtBaseSettingNew::slotGetCameraDetail);
    connect(manager, &MgrPcSetting::signalFinishChangeSetting, this, [this] {
        if (!m_name->isEditing())
            showDeviceName(); // takes back a name that was refused
    });
    connect(m_name->button(), &QPushButton::clicked, this, &WgtBaseSettingNew::slotChangeName);
    connect(m_pBtnCopy, &QPushButton::clicked, this, &WgtBaseSettingNew::onCopyDevId);
}

void WgtBaseSettingNew::layOut()
{
    for (QLabel *const value : {m_cameraType, m_macAddress, m_firmware, m_embeddedApp})
        value->setMinimumSize(300, rowHeight);
    m_labelLocation->setMinimumSize(500, rowHeight);
    auto *const heading = form::named<QLabel>("lab_StaticCameraDetail", tr("设备详情:"));
    heading->setFixedHeight(rowHeight);
    m_embeddedAppCaption = caption("label_9", tr("嵌入式应用程序:"));

    QVBoxLayout *const column = form::column(this, 14, {40, 24, 40, 10});
    const auto addRow = [column](QLabel *caption, QWidget *value, int stretch = 1) {
        QHBoxLayout *const row = form::row(nullptr, 8);
        row->addWidget(caption);
        row->addWidget(value, stretch);
        column->addLayout(row);
        return row;
    };
    addRow(caption("lab_StaticCameraName", tr("设备名称")), m_name);
    column->addSpacing(6);
    column->addWidget(heading);
    addRow(caption("label", tr("设备类型：")), m_cameraType);
    addRow(caption("label_4", tr("MAC地址:")), m_macAddress);
    QHBoxLayout *const idRow = addRow(caption("label_5", tr("设备ID:")), m_serialNumber, 0);
    idRow->addWidget(m_pBtnCopy);
    idRow->addStretch();
    addRow(caption("label_7", tr("固件:")), m_firmware);
    addRow(m_embeddedAppCaption, m_embeddedApp);
    addRow(caption("label_10", tr("device location:")), m_labelLocation);
    column->addStretch();
}

void WgtBaseSettingNew::setDevice(const std::string &deviceId, const std::string &)
{
    if (m_deviceId.toStdString() == deviceId)
        return;
    m_deviceId = QString::fromStdString(deviceId);
    m_locationRequests.cancel();
    resetNameEditor();
    showDetail({});
    showLocation({});
}

void WgtBaseSettingNew::showDeviceName()
{
    m_name->setName(DeviceMgr::Instance()->GetDevice(m_deviceId)->getDeviceName());
}

void WgtBaseSettingNew::resetNameEditor()
{
    m_name->setEditing(false);
}

void WgtBaseSettingNew::slotGetCameraDetail(QvStatus status, std::shared_ptr<CAMERA_DETAIL> aResp)
{
    showDetail(status == 0 && aResp ? *aResp : CAMERA_DETAIL());
    finishDetail();
}

void WgtBaseSettingNew::slotJxGetCameraDetail(QvStatus status, QJsonObject deviceFullInfo)
{
    CAMERA_DETAIL detail;
    if (status == 0)
        detail = cameraDetailFromFullInfo(deviceFullInfo);
    else
        detail.deviceId = m_deviceId;
    showDetail(detail);
    finishDetail();
}

void WgtBaseSettingNew::showDetail(const CAMERA_DETAIL &detail)
{
    m_cameraType->setText(detail.cameraType);
    m_macAddress->setText(detail.macAddress);
    m_serialNumber->setText(detail.deviceId);
    m_firmware->setText(detail.firmwareVersion);
    m_embeddedApp->setText(detail.appVersion);

    // The copy button follows the text directly.
    m_serialNumber->ensurePolished();
    const int textWidth = m_serialNumber->fontMetrics().boundingRect(detail.deviceId).width();
    m_serialNumber->setFixedWidth(detail.deviceId.isEmpty() ? 0 : textWidth + 3);
    m_pBtnCopy->setVisible(!detail.deviceId.isEmpty());
}

void WgtBaseSettingNew::finishDetail()
{
    m_embeddedAppCaption->hide();
    m_embeddedApp->hide();
    for (QLabel *const value : {m_cameraType, m_macAddress, m_firmware}) {
        if (value->text().isEmpty())
            value->setText("-");
    }
}

void WgtBaseSettingNew::setOrganizationPath()
{
    const RequestGuard guard(this, m_locationRequests);
    const auto device = DeviceMgr::Instance()->GetDevice(m_deviceId);
    showLocation(device->branchLocation);
    if (!QString(device->branchLocation).isEmpty())
        return;
    runInBackground([this, guard, device] {
        QString location;
        for (int tries = 0; location.isEmpty() && tries < locationTries && guard.isWanted(); ++tries) {
            QString branch;
            BmsNetClient::fetchBranchInfo(device->getBranchId(), branch);
            location = GetJsonString(JsonObjectFromString(branch), "location");
        }
        QvDataCore::Instance()->Deliver(guard, [this, device, location] {
            device->branchLocation = location;
            showLocation(location);
            if (!location.isEmpty())
                return;
            ShowToast(ToastWarning, tr("Failed to obtain the organization path!"), nullptr, 3);
            Log::info("WgtBaseSettingNew::setOrganizationPath", "getCameraLocation error: {}",
                      m_deviceId.toStdString());
        });
    });
}

void WgtBaseSettingNew::showLocation(const QString &location)
{
    const QString shown = m_labelLocation->fontMetrics().elidedText(location, Qt::ElideRight, m_labelLocation->width());
    const QString plainTip = Qt::mightBeRichText(location) ? Qt::convertFromPlainText(location) : location;
    m_labelLocation->setText(shown);
    m_labelLocation->setToolTip(shown == location ? QString() : plainTip);
}

void WgtBaseSettingNew::slotChangeName()
{
    const QString &event = g_usageEvents.pc_live_right_click_set_save;
    RecordEventAspect::Before(event);
    if (m_name->isEditing())
        m_name->saveName();
    else
        m_name->setEditing(true);
    RecordEventAspect::After(event);
}

void WgtBaseSettingNew::onCopyDevId()
{
    m_pBtnCopy->setEnabled(false);
    QGuiApplication::clipboard()->setText(m_serialNumber->text());
    m_pBtnCopy->setEnabled(true);
}
