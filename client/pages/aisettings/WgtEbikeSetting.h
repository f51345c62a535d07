#pragma once

#include "pages/aisettings/common/DetectionPage.h"

class QCheckBox;
class QLineEdit;

// Detection of electric bicycles and bicycles in one zone of four corners, for both device families.
class WgtEbikeSetting : public DetectionPage
{
    Q_OBJECT

public:
    enum AbilityFlag : quint64 {
        HasZone = 1,
        HasSensitivity = 2,
        HasEbikeTarget = 4,
        HasBikeTarget = 8,
        DetectsEbikes = 16,
        DetectsBikes = 32,
        HasSoundAndLight = 64
    };

    explicit WgtEbikeSetting(QWidget *parent = nullptr);

    // The zone of an own camera as {"regionList": [...]}.
    void setConfigText(std::string text);

    // Cameras of the second family may have several, set by another client. A save keeps them.
    void setZones(const Zones &zones) { m_zones = zones; }
    void setSensitivity(int value);

    // The camera's alarm schedule as JSON. A save leaves an existing schedule alone.
    void SetDefensealarm(std::string text);

    // A new camera has none.
    void setAbilityFlags(quint64 flags);

    void showDeviceName();

signals:
    // The camera keeps this zone and the perimeter alert's area in one attribute.
    void signalRegionSaved(std::string text);

public slots:
    void OnButtonClicked();
    void OnSave();   // own family
    void OnJxSave(); // all others
    void Ontips(int state);

private:
    enum Tab { AreaTab, OtherTab };

    void resetSettings() override;
    Drawing storedDrawing() const override;

    QWidget *makeOtherSettings();
    void enableControls(quint64 flags);
    bool checkOtherSettings(); // warns if they cannot be saved
    bool offersTargets() const;

    QPushButton *const m_drawButton;
    QLabel *const m_deviceName;
    QLineEdit *const m_sensitivity;
    QCheckBox *const m_ebike;
    QCheckBox *const m_bike;
    QButtonGroup *const m_alarmGroup; // hidden; 0 is on and 1 off
    std::string m_defenseAlarmText;
    Zones m_zones; // as they are stored
    bool m_initialising = true;
};
