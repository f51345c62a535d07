#pragma once

#include "pages/aisettings/common/KitchenPageBase.h"

class QCheckBox;
class QComboBox;
class QSpinBox;

// Kitchen hygiene detection that runs on the camera: the "kitchen_detection" section of its configuration document.
class WgtBrightKitchen : public KitchenPageBase
{
    Q_OBJECT

public:
    explicit WgtBrightKitchen(QWidget *parent = nullptr);

    // The lists are comma-separated.
    void setAbility(const QString &captureModes, const QString &clothesColors, qint16 zoneCount);

    // `sensitivity` is as stored, from 10 to 100. The colours on offer are those given to setAbility().
    void setKitchenConfig(int sensitivity, bool checksMask, bool checksCap, bool checksClothes,
                          const QString &clothesColor, const QString &clothesColors, const QJsonArray &zones);

private:
    void resetSettings() override;
    void switchFunction(bool on) override;
    int sendConfig() override;

    QSpinBox *const m_sensitivity;
    QCheckBox *const m_mask;
    QCheckBox *const m_cap;
    QCheckBox *const m_clothes;
    QComboBox *const m_color; // each entry's data is its colour key
};
