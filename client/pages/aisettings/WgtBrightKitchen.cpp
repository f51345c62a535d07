#include "pages/aisettings/WgtBrightKitchen.h"

#include "pages/aisettings/common/ZoneJson.h"
#include "widgets/FormParts.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QSpinBox>

using form::named;

namespace {

constexpr int sensitivityStep = 10;
constexpr int initialSensitivity = 5;

const QStringList colorKeys = {
    QT_TRANSLATE_NOOP("WgtBrightKitchen", "white"), QT_TRANSLATE_NOOP("WgtBrightKitchen", "black"),
    QT_TRANSLATE_NOOP("WgtBrightKitchen", "red"), QT_TRANSLATE_NOOP("WgtBrightKitchen", "blue"),
    QT_TRANSLATE_NOOP("WgtBrightKitchen", "green")};

int sendSection(const QString &deviceId, const QJsonObject &section)
{
    return sendDocumentSection(deviceId, "AI", "kitchen_detection", section);
}

} // namespace

WgtBrightKitchen::WgtBrightKitchen(QWidget *parent)
    : KitchenPageBase("WgtBrightKitchen", tr("阳光厨房功能"), parent)
    , m_sensitivity(named<QSpinBox>("m_SpinBoxSensity"))
    , m_mask(named<QCheckBox>("m_checkBoxMask", tr("口罩")))
    , m_cap(named<QCheckBox>("m_checkBoxCap", tr("帽子")))
    , m_clothes(named<QCheckBox>("m_checkBoxClothes", tr("衣服颜色")))
    , m_color(named<QComboBox>("m_comboBoxColor"))
{
    m_sensitivity->setRange(1, 10);
    m_sensitivity->setValue(initialSensitivity);
    m_sensitivity->setFixedSize(80, 30);
    m_color->setMinimumWidth(110);
    m_parameters->addRow(named<QLabel>("label_3", tr("灵敏度：")), leftAligned({m_sensitivity}));
    m_parameters->addRow(named<QLabel>("label_5", tr("检测类型：")), leftAligned({m_mask, m_cap, m_clothes, m_color}));
}

// The capture modes could only enable check boxes, and nothing disables those.
void WgtBrightKitchen::setAbility(const QString & /*captureModes*/, const QString &clothesColors, qint16 zoneCount)
{
    m_color->clear();
    for (const QString &key : clothesColors.split(',')) {
        if (colorKeys.contains(key))
            m_color->addItem(tr(qPrintable(key)), key);
    }
    if (zoneCount == 0)
        showTab(ParameterTab);
}

void WgtBrightKitchen::setKitchenConfig(int sensitivity, bool checksMask, bool checksCap, bool checksClothes,
                                        const QString &clothesColor, const QString & /*clothesColors*/,
                                        const QJsonArray &zones)
{
    m_sensitivity->setValue(sensitivity / sensitivityStep);
    m_mask->setChecked(checksMask);
    m_cap->setChecked(checksCap);
    m_clothes->setChecked(checksClothes);
    if (const int index = m_color->findData(clothesColor); index >= 0)
        m_color->setCurrentIndex(index);
    m_arrZones = zones;
}

void WgtBrightKitchen::resetSettings()
{
    m_color->clear();
    setKitchenConfig(initialSensitivity * sensitivityStep, false, false, false, {}, {}, {});
}

void WgtBrightKitchen::switchFunction(bool on)
{
    const QString id = deviceId();
    requestAnnouncedSwitch(on, id, [&] { return sendSection(id, {{"on", on}}); });
}

int WgtBrightKitchen::sendConfig()
{
    return sendSection(deviceId(), {{"on", isSwitchOn()},
                                    {"alarm_zone", m_arrZones},
                                    {"alarm_sensitivity", m_sensitivity->value() * sensitivityStep},
                                    {"mask_on", m_mask->isChecked()},
                                    {"cap_on", m_cap->isChecked()},
                                    {"clothes_on", m_clothes->isChecked()},
                                    {"clothes_color", m_color->currentData().toString()}});
}
