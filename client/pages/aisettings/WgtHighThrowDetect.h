#pragma once

#include "pages/aisettings/HighThrowConfig.h"
#include "pages/aisettings/common/ThrownObjectPageBase.h"

// Detection of objects thrown from a height, for cameras of the second family. The settings window does not offer it.
class WgtHighThrowDetect : public ThrownObjectPageBase
{
    Q_OBJECT

public:
    explicit WgtHighThrowDetect(QWidget *parent = nullptr);

    // Both return true. Nothing can be drawn before the limits are set.
    bool setLimits(const HighThrowLimits &limits);
    bool setConfig(const HighThrowConfig &config);

    void refreshPicture() override;

public slots:
    void OnSave() override;
    void OnItemTextSelected(QGraphicsItem *item) override;

private:
    void resetSettings() override;
    Drawing storedDrawing() const override;
    void switchFunction(bool on) override;
    void drawDetectionZone() override;
    void drawShieldZone() override;
    int maxFloors() const override { return m_limits.maxFloors; }

    void drawZone(ZoneType type, int maxZones, int maxCorners, const QString &refusal);

    HighThrowLimits m_limits;
    HighThrowConfig m_config; // as last given or saved
};
