#pragma once

#include "pages/aisettings/common/ThrownObjectPageBase.h"

namespace iot::api {
class DetectSetting;
}

// Detection of objects thrown from a height, for cameras of the own family. Zones and levels are attributes of the
// camera; floor labels are among its on-screen texts, which the data core holds.
class WgtDetectInfo : public ThrownObjectPageBase
{
    Q_OBJECT

public:
    explicit WgtDetectInfo(QWidget *parent = nullptr);

    void setSwitchOn(int on) { showSwitch(on != 0); }

    // -1 means that the camera lacks the setting.
    void setSensitivityLevel(int level);
    void setConfidence(int confidence);

    void setDetectSetting(const iot::api::DetectSetting &setting);

public slots:
    void OnSave() override;
    void OnAddFloorEdit(const QString &text, int x, int y) { addFloorItem(x, y, text); }
    void OnItemRemoved(QGraphicsItem *item);

private:
    void resetSettings() override;
    Drawing storedDrawing() const override;
    void switchFunction(bool on) override;
    void drawDetectionZone() override;
    void drawShieldZone() override;
    int maxFloors() const override { return 8; }

    int sendStatus(bool on) const;

    // The steps of a save. Each reports its own failure, and returns whether it succeeded. Nothing when the page has
    // been deleted or shows another camera.
    std::optional<bool> updateFloorEditInfo();
    std::optional<bool> updateDetectEditInfo();
    std::optional<bool> updateDetectSettingInfo();

    QLineEdit *const m_confidence;
    Drawing m_stored; // without the floor labels
    bool m_supportsSensitivity = true;
};
