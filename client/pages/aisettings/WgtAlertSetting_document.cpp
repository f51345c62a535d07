/*
 * Reads and writes the alert settings that a camera keeps in the "alertarea" section of its
 * configuration document. A reload fetches the section in the background and hands it to
 * setJxAlertSetting, which fills the page. The saves build a section of just the keys they are
 * about and send it. An empty section on reading, like a status other than 0 on writing, counts as
 * a failure.
 */
#include "pages/aisettings/WgtAlertSetting.h"
#include "pages/aisettings/common/ZoneJson.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"
#include "widgets/frames/RunWithLoading.h"

#include <Tervain/Logger.h>

#include <QAbstractButton>
#include <QButtonGroup>
#include <QSlider>
#include <QSpinBox>
#include <QTimeEdit>

namespace {

// Indexed by the button ids of the week group, where Monday is 0. The document stores these same
// names, so neither their order nor their spelling may change alone.
constexpr const char *dayNames[] = {"Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"};
constexpr char timeFormat[] = "HH:mm:ss";

QTime timeIn(const QJsonObject &period, const char *key)
{
    const QTime time = QTime::fromString(GetJsonString(period, key), timeFormat);
    // A missing or malformed time becomes midnight, so a document without a period shows 00:00:00
    // for both ends.
    return time.isValid() ? time : QTime(0, 0);
}

// Empty when the request fails or the document lacks the section.
QJsonObject fetchSection(const QString &deviceId)
{
    const char function[] = "WgtAlertSetting::updateCurrentDeviceInfo";
    QJsonObject response;
    JxNetManager::Instance()->getAiDocumentConfig(deviceId, &response);
    const QJsonObject document = GetJsonObject(response, "data");
    const QJsonObject channels = GetJsonObject(document, "channels");
    const QJsonObject channel = GetJsonObject(channels, "0");
    // Names the level that is absent: "channelsObj" if there are no channels, "cIndexObj" if only
    // channel "0" is missing or empty. An empty document is not logged here.
    if (!document.isEmpty() && channel.isEmpty())
        Log::info(function, "ShowSetting {} empty", channels.isEmpty() ? "channelsObj" : "cIndexObj");
    return GetJsonObject(GetJsonObject(channel, "alarms"), "alertarea");
}

int sendSection(const QString &deviceId, const QJsonObject &section)
{
    return sendDocumentSection(deviceId, "alarms", "alertarea", section);
}

int sendAndLog(const QString &deviceId, const QJsonObject &section, const char *function)
{
    const int status = sendSection(deviceId, section);
    if (status != 0)
        Log::error(function, "{} UpdateJsonSettings error: {}", __LINE__, status);
    return status;
}

} // namespace

void WgtAlertSetting::setJxAlertSetting(const QJsonObject &section, bool resetTab)
{
    if (resetTab)
        resetSettings();
    showSwitch(GetJsonBool(section, "on"));
    // Reads the switch that the line before has just set, so the two can't be swapped.
    showLinkageTabs(isSwitchOn());
    // A section without areas leaves m_areas alone, which is empty only if the reset has run or
    // nothing was stored before.
    if (const Zones areas = zonesFromJson(GetJsonArray(section, "zone")); !areas.isEmpty())
        m_areas = areas;
    if (resetTab)
        showTab(AreaTab);
    loadVoiceList();

    const QJsonObject period = GetJsonObject(section, "alerttime");
    // slotAlarmSettingSave uses this to decide whether the period may be sent along with the
    // linkage.
    m_hasStoredPeriod = !period.isEmpty();
    showPeriod(timeIn(period, "starttime"), timeIn(period, "endtime"));
    const QJsonArray days = GetJsonArray(period, "repeat");
    for (QAbstractButton *day : m_pWeekGroup->buttons())
        day->setChecked(days.contains(dayNames[m_pWeekGroup->id(day)]));

    const QJsonObject linkage = GetJsonObject(section, "linkage_strategy");
    // Voice, repeat count, flash duration and volume then keep what the page showed before.
    if (linkage.isEmpty())
        return;
    const QJsonObject speech = GetJsonObject(linkage, "speech");
    m_flashDuration->setValue(GetJsonInt(GetJsonObject(linkage, "light"), "dur"));
    selectVoice(GetJsonString(speech, "url"));
    m_repeatCount->setValue(GetJsonInt(speech, "repeat"));
    if (GetJsonBool(speech, "on"))
        m_volume->setValue(GetJsonInt(speech, "vol"));
}

void WgtAlertSetting::reloadDocument()
{
    // Taken before the background task starts, so that it works on a copy.
    const QString id = deviceId();
    QJsonObject section;
    const std::optional<int> status = load([&] {
        RunTaskInside(tr("getting setting info."), this, [&] { section = fetchSection(id); });
        // Turns the empty section into a failure, so the page isn't overwritten with defaults.
        return section.isEmpty() ? -1 : 0;
    });
    if (status == 0)
        setJxAlertSetting(section, false);
}

int WgtAlertSetting::SaveJxArea(const Zones &areas)
{
    const int status = sendSection(deviceId(), {{"zone", zonesToJson(areas, AreaIds::AllZero)}});
    if (status != 0)
        Log::info("WgtAlertSetting::SaveJxArea", "UpdateDetectInfo error. ret  is {}", status);
    return status;
}

int WgtAlertSetting::saveJxAlertSettings(bool withPeriod)
{
    // All fields of the page are read before voiceToSave, since the page may be gone when it
    // returns. What follows it uses only local variables.
    QJsonArray days;
    for (QAbstractButton *day : m_pWeekGroup->buttons()) {
        if (day->isChecked())
            days.append(dayNames[m_pWeekGroup->id(day)]);
    }
    const QJsonObject period{{"on", true},
                             {"starttime", m_start->time().toString(timeFormat)},
                             {"endtime", m_end->time().toString(timeFormat)},
                             {"repeat", days}};
    QJsonObject speech{{"on", true}, {"vol", m_volume->value()}, {"repeat", m_repeatCount->value()}};
    const QJsonObject light{{"on", true}, {"mode", 1}, {"dur", m_flashDuration->value()}};
    QJsonObject section{{"on", isSwitchOn()}};
    // Without a period the key is left out altogether, rather than sent with an empty list of
    // days.
    if (withPeriod)
        section["alerttime"] = period;
    const QString id = deviceId();
    const std::optional<QString> url = voiceToSave();
    // Without a known voice nothing is sent, and the save counts as failed.
    if (!url)
        return -1;
    speech["url"] = *url;
    section["linkage_strategy"] = QJsonObject{{"speech", speech}, {"light", light}};
    return sendAndLog(id, section, "WgtAlertSetting::saveJxAlertSettings");
}

// The section holds only the switch, so this call sends no area, period or linkage.
int WgtAlertSetting::saveJxSwitch(bool on)
{
    return sendAndLog(deviceId(), {{"on", on}}, "WgtAlertSetting::switchAlertSettings");
}
