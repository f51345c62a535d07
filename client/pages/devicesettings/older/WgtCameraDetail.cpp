#include "pages/devicesettings/older/WgtCameraDetail.h"

#include "pages/devicesettings/SettingsParts.h"
#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>

using settingsParts::valueLabel;

namespace {

const char look[] = R"(
WgtCameraDetail { background: white; }
QLabel { font-size: 14px; color: #333333; }
#fm_Title { background: #FAFAFA; border-bottom: 1px solid #E5E5E5; }
#lab_Title { font-size: 16px; })";

} // namespace

WgtCameraDetail::WgtCameraDetail(QWidget *parent)
    : QFrame(parent)
    , m_cameraType(valueLabel("lab_CameraType"))
    , m_macAddress(valueLabel("lab_MacAddress"))
    , m_deviceId(valueLabel("lab_DeviceId"))
    , m_firmware(valueLabel("lab_Firmware"))
    , m_embeddedApp(valueLabel("lab_EmbeddedApp"))
{
    setFixedSize(354, 243);
    setStyleSheet(look);

    const settingsParts::TitleBar title = settingsParts::titleBar(tr("Camera Detail"), 47);
    m_titleBar = title.frame;
    m_titleBar->layout()->setContentsMargins(12 + title.close->width(), 0, 12, 0); // centres the title
    title.title->setAlignment(Qt::AlignCenter);
    connect(title.close, &QPushButton::clicked, this, &WgtCameraDetail::signalClose);

    QVBoxLayout *const column = form::column(this, 10, {0, 0, 0, 30});
    column->addWidget(m_titleBar);
    const auto addRow = [column](const char *name, const QString &text, QLabel *value) {
        auto *const caption = form::named<QLabel>(name, text);
        caption->setMinimumWidth(120);
        QHBoxLayout *const row = form::row(nullptr, 8, {24, 0, 12, 0});
        row->addWidget(caption);
        row->addWidget(value);
        row->addStretch();
        column->addLayout(row);
        return caption;
    };
    addRow("label", tr("Camera type:"), m_cameraType);
    addRow("label_3", tr("Mac address:"), m_macAddress);
    addRow("label_5", tr("Device ID:"), m_deviceId);
    addRow("label_7", tr("Firmware:"), m_firmware);
    m_embeddedAppCaption = addRow("label_9", tr("Embedded app:"), m_embeddedApp);
}

void WgtCameraDetail::setCameraDetail(QvStatus status, std::shared_ptr<CAMERA_DETAIL> detail)
{
    const CAMERA_DETAIL shown = status == 0 && detail ? *detail : CAMERA_DETAIL();
    m_cameraType->setText(shown.cameraType);
    m_macAddress->setText(shown.macAddress);
    m_deviceId->setText(shown.deviceId);
    m_firmware->setText(shown.firmwareVersion);
    m_embeddedApp->setText(shown.appVersion);
    m_embeddedApp->hide();
    m_embeddedAppCaption->hide();
}

void WgtCameraDetail::setJxCameraDetail(QvStatus status, QJsonObject deviceFullInfo)
{
    setCameraDetail(status, std::make_shared<CAMERA_DETAIL>(cameraDetailFromFullInfo(deviceFullInfo)));
}
