/*
 * Reads and writes the alert settings of cameras that keep them as attributes. setAlertSetting
 * fills the page from a device response and keeps the alarm in serialized form, and
 * saveAlertSettings later merges the page's values into that copy, so that periods and actions the
 * page doesn't show survive. Area, alarm, volume and switch are sent as separate requests. The
 * writing functions give 0 for success, and a reload changes the page only if its query succeeded.
 */
#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/transport/MessageJson.h"
#include "pages/aisettings/WgtAlertSetting.h"
#include "pages/aisettings/common/AttributeRequest.h"
#include "records/DeviceInfo.h"
#include "widgets/frames/RunWithLoading.h"

#include <Tervain/Logger.h>

#include <QAbstractButton>
#include <QButtonGroup>
#include <QSlider>
#include <QSpinBox>
#include <QTimeEdit>

#include <algorithm>

namespace {

// The type decides which fields of an action count here: the light uses tm as its flash duration,
// the voice uses url and cnt, and the timed action uses tm alone.
enum ActionType { LightAction = 2, TimedAction = 3, VoiceAction = 4 };
enum RepeatKind { EveryDay = 1, ChosenDays = 2 };
constexpr int allWeekdays = 0x7F;
constexpr int timedActionSeconds = 10;
constexpr int intrusionTrigger = 2048;

// The mask starts with Sunday, the check boxes with Monday.
int weekdayBit(int dayFromMonday)
{
    // Monday, 0, gives 1 << 1 = 2, Saturday, 5, gives 64, and Sunday, 6, wraps round to 1. Monday
    // to Friday together make 62.
    return 1 << (dayFromMonday + 1) % 7;
}

bool isEditedHere(const iot::api::DefenseAction &action)
{
    return action.tp() == LightAction || action.tp() == TimedAction || action.tp() == VoiceAction;
}

int sendAndLog(AttributeRequest &change, const char *function)
{
    const int status = change.send();
    if (status != 0)
        Log::error(function, "{} UpdateJsonSettings error: {}, {}", __LINE__, status, change.responseText());
    return status;
}

} // namespace

void WgtAlertSetting::setAlertSetting(const iot::api::DeviceListByUserIdResp &response, bool resetTab)
{
    // A response without a device leaves the page as it was.
    if (response.devicelist_size() == 0)
        return;
    const iot::api::SettingValues &settings = response.devicelist(0).settingvalues();
    const iot::api::SupportValues &support = response.devicelist(0).supportvalues();
    if (resetTab)
        resetSettings();
    showSwitch(settings.regionintrusionareaswitch() != 0);
    const iot::api::RegionIntrusionArea &area = settings.regionintrusionarea();
    // Without a stored region the text is empty rather than the JSON of an empty message.
    setRegionText(area.regionlist().empty() ? std::string() : ProtoToJson(area, false));
    m_storedAlarm = settings.defensealarm().SerializeAsString();
    showLinkageTabs(support.supportdefensealarm());
    if (resetTab)
        showTab(AreaTab);
    // The list may arrive after showSchedule has noted the stored voice; showVoices then selects
    // it.
    loadVoiceList();

    const auto &schedules = settings.defensealarm().sch();
    if (!schedules.empty())
        showSchedule(schedules[0]);
    // Must follow showSchedule, which would otherwise leave the times of an unset start and end,
    // that is of second 0 of the epoch. Instead the page shows the whole day.
    if (schedules.empty() || !schedules[0].has_start()) // the e-bike detection stores one without a period
        showPeriod({0, 0}, {23, 59, 59});
    m_volume->setEnabled(support.supportalarmareavolume());
    if (support.supportalarmareavolume())
        m_volume->setValue(settings.alarmareavolume());
}

AttributeRequest WgtAlertSetting::newRequest() const
{
    return {m_strDeviceId, device()->getToken().toStdString()};
}

void WgtAlertSetting::showSchedule(const iot::api::DefenseSchedule &schedule)
{
    m_end->setDateTime(QDateTime::fromSecsSinceEpoch(schedule.end()));
    m_start->setDateTime(QDateTime::fromSecsSinceEpoch(schedule.start()));
    // Every day sets more bits than there are weekdays, which ticks all seven boxes. A repeat kind
    // other than the two known ones ticks none.
    const int days = schedule.rpt() == EveryDay ? 0xFFFF : schedule.rpt() == ChosenDays ? schedule.wk() : 0;
    for (QAbstractButton *day : m_pWeekGroup->buttons())
        day->setChecked(days & weekdayBit(m_pWeekGroup->id(day)));
    // The timed action has no field on the page, and actions of other types are left to the stored
    // copy.
    for (const iot::api::DefenseAction &action : schedule.act()) {
        if (action.tp() == LightAction) {
            m_flashDuration->setValue(action.tm());
        } else if (action.tp() == VoiceAction) {
            selectVoice(QString::fromStdString(action.url()));
            m_repeatCount->setValue(action.cnt());
        }
    }
}

void WgtAlertSetting::reloadAttributes()
{
    iot::api::DeviceListByUserIdReq query;
    query.set_deviceid(m_strDeviceId);
    query.set_token(device()->getToken().toStdString());
    iot::api::DeviceListByUserIdResp response;
    const std::optional<int> status = load([&] {
        // Counts as a failure unless the task replaces it with the result of the query.
        int result = -1;
        RunTaskInside(tr("getting setting info."), this,
                      [&] { result = CRestApiInterface::Instance()->DeviceListByUserId(query, response); });
        return result;
    });
    // The argument false keeps the open tab and skips the reset, so values missing from the
    // response stay as shown.
    if (status == 0)
        setAlertSetting(response, false);
}

int WgtAlertSetting::SaveLarrowArea(const Zones &areas)
{
    AttributeRequest change = newRequest();
    for (const QPolygon &area : areas)
        change.addRegion(area);
    const int status = change.send();
    if (status != 0)
        Log::info("WgtAlertSetting::SaveLarrowArea", "UpdateDetectInfo error. ret  is {}, {}", status,
                  change.responseText());
    return status;
}

std::optional<int> WgtAlertSetting::saveAlertSettings(bool isPeriodChosen)
{
    // The page edits the first period, and three of its actions. The camera may have others, from another client.
    iot::api::DefenseAlarmDeployment alarm;
    // An empty text parses into an empty message, so a camera without a stored alarm gets its
    // first schedule on the next line.
    alarm.ParseFromString(m_storedAlarm);
    iot::api::DefenseSchedule &schedule = alarm.sch().empty() ? *alarm.add_sch() : *alarm.mutable_sch(0);
    // Has to be read before set_start below, after which the schedule always has a start.
    const bool hadPeriod = schedule.has_start();
    auto &actions = *schedule.mutable_act();
    // The three types are removed and added anew, so repeated saves don't pile up duplicates.
    // Foreign actions stay and come first.
    actions.erase(std::remove_if(actions.begin(), actions.end(), isEditedHere), actions.end());

    // The reference is still used in the request below. It survives the later add_act calls,
    // because a repeated message field holds its elements by pointer.
    iot::api::DefenseAction &voice = *schedule.add_act();
    voice.set_tp(VoiceAction);
    voice.set_cnt(m_repeatCount->value());

    iot::api::DefenseAction &light = *schedule.add_act();
    light.set_tp(LightAction);
    light.set_tm(m_flashDuration->value());
    light.set_md(1);

    iot::api::DefenseAction &timed = *schedule.add_act();
    timed.set_tp(TimedAction);
    timed.set_tm(timedActionSeconds);

    int days = 0;
    for (QAbstractButton *day : m_pWeekGroup->buttons())
        days |= day->isChecked() ? weekdayBit(m_pWeekGroup->id(day)) : 0;
    // The voice is stored in a period. One without days, which the operator has not chosen, could silence the alert.
    if (days == 0 && !hadPeriod && !isPeriodChosen)
        days = allWeekdays;
    // Seconds since the epoch, including the date that showPeriod or showSchedule put into the
    // field.
    schedule.set_start(int(m_start->dateTime().toSecsSinceEpoch()));
    schedule.set_end(int(m_end->dateTime().toSecsSinceEpoch()));
    schedule.set_sta(1);
    // A schedule stored as every day comes back as chosen days: seven ticked boxes add up to the
    // mask 127.
    schedule.set_rpt(ChosenDays);
    schedule.set_wk(days);
    schedule.set_tri(intrusionTrigger);

    // Made before voiceToSave may wait, as it reads members of the page. After the wait the lambda
    // uses only local variables.
    AttributeRequest change = newRequest();
    const std::optional<int> status = request([&] {
        const std::optional<QString> url = voiceToSave();
        if (!url)
            return -1;
        // voice refers into alarm, so the address has to be set before alarm is added to the
        // request.
        voice.set_url(url->toStdString());
        change.add(CANARY_DEFENSE_ALARM, alarm);
        return sendAndLog(change, "WgtAlertSetting::saveAlertSettings");
    });
    if (status == 0)
        emit signalDefenseAlarmSaved(ProtoToJson(alarm, true));
    return status;
}

int WgtAlertSetting::saveVolumeValue()
{
    AttributeRequest change = newRequest();
    change.addNumber(CANARY_ALARM_VOLUME, m_volume->value());
    return sendAndLog(change, "WgtAlertSetting::saveVolumeValue");
}

// Sends 1 or 0; setAlertSetting takes any value but 0 as on.
int WgtAlertSetting::saveSwitchAttribute(bool on)
{
    AttributeRequest change = newRequest();
    change.addNumber(CANARY_REGION_DETECT, on);
    return sendAndLog(change, "WgtAlertSetting::switchAlertSettings");
}
