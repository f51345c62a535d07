#pragma once

#include "pages/aisettings/common/DetectionPage.h"
#include "restmgr/RequestGuard.h"

#include <QJsonObject>
#include <QMap>

class AttributeRequest;
class QComboBox;
class QSlider;
class QSpinBox;
class QTimeEdit;

namespace iot::api {
class DefenseSchedule;
class DeviceListByUserIdResp;
} // namespace iot::api

// The perimeter alert: an area, a daily period, and the voice and light that an intrusion sets off. Cameras of the own
// family keep these as attributes (WgtAlertSetting_attributes.cpp), those of the second family in the "alertarea"
// section of their configuration document (WgtAlertSetting_document.cpp).
class WgtAlertSetting : public DetectionPage
{
    Q_OBJECT

public:
    explicit WgtAlertSetting(QWidget *parent = nullptr);

    // These show the stored settings and write nothing. The voices to choose from may follow later.
    void setAlertSetting(const iot::api::DeviceListByUserIdResp &response, bool resetTab);
    void setJxAlertSetting(const QJsonObject &section, bool resetTab);

    // The stored area as {"regionList": [...]}.
    void setRegionText(const std::string &text);

signals:
    // On cameras of the own family the e-bike detection uses the same attributes.
    void signalRegionSaved(std::string text);
    void signalDefenseAlarmSaved(std::string text);

public slots:
    void slotAlertSettingOpen(bool isCheck);
    void slotTimeSettingSave();
    void slotAlarmSettingSave();
    void slotBtnSaveArea();
    void slotChangeVoiceValue(int value);

private:
    enum Tab { AreaTab, PeriodTab, LinkageTab };

    // WgtAlertSetting_form.cpp
    QWidget *makeAreaPage();
    QWidget *makePeriodPage();
    QWidget *makeLinkagePage();

    void resetSettings() override;
    Drawing storedDrawing() const override;
    void switchFunction(bool on) override { slotAlertSettingOpen(on); }

    bool usesDocument() const;
    void showPeriod(QTime start, QTime end);
    void showLinkageTabs(bool visible);
    void resetAlertArea();
    void finishSave(std::optional<int> status);
    void updateCurrentDeviceInfo();

    void loadVoiceList();
    void showVoices(const QJsonArray &voices);
    void selectVoice(const QString &url);

    // Without a stored voice it is the first of the list, for which this waits: the page may be gone afterwards.
    // Nothing when the user has signed out meanwhile, or the list could not be loaded.
    std::optional<QString> voiceToSave();

    // The functions that write return 0 for success.

    // WgtAlertSetting_attributes.cpp
    AttributeRequest newRequest() const;
    void showSchedule(const iot::api::DefenseSchedule &schedule);
    void reloadAttributes();
    int SaveLarrowArea(const Zones &areas);
    std::optional<int> saveAlertSettings(bool isPeriodChosen);
    int saveVolumeValue();
    int saveSwitchAttribute(bool on);

    // WgtAlertSetting_document.cpp
    void reloadDocument();
    int SaveJxArea(const Zones &areas);
    int saveJxAlertSettings(bool withPeriod);
    int saveJxSwitch(bool on);

    int switchAlertSettings(bool on);

    QButtonGroup *const m_pWeekGroup; // Monday is 0
    QTimeEdit *const m_start;
    QTimeEdit *const m_end;
    QSpinBox *const m_repeatCount;
    QComboBox *const m_voice;
    QSlider *const m_volume;
    QSpinBox *const m_flashDuration;

    Zones m_areas;                  // as they are stored
    bool m_hasStoredPeriod = false; // in the document
    std::string m_storedAlarm;      // a serialized DefenseAlarmDeployment
    RequestSeries m_voiceRequests;
    QMap<int, QString> m_voiceUrls; // by the index of m_voice
    QString m_storedVoiceUrl;       // is sent back if the voice list lacks it or could not be loaded
};
