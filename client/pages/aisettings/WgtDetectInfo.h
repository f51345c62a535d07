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

    // A status that moves the switch is sent back to the camera.
    void setSwitchOn(int on);

    // -1 means that the camera lacks the setting.
    void setSensitivityLevel(int level);
    void setConfidence(int confidence);

    void setDetectSetting(const iot::api::DetectSetting &setting);

    // Saving labels replaces all on-screen texts of the camera, so it is refused when those could not be loaded.
    // True for each new camera.
    void setOsdTextsLoaded(bool loaded) { m_areOsdTextsLoaded = loaded; }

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
    bool m_areOsdTextsLoaded = true;
};
