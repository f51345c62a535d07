/*
 * Turns the codes of video settings, alarms and play errors into translated texts, and chooses
 * split-screen layouts. InitTables fills the tables once, and the lookups then read them, so a
 * lookup made earlier finds nothing. The layouts come from one list, standardLayouts(): InitTables
 * copies it into g_splitScreens, where window counts are looked up by mode, while the choice for a
 * number of devices goes through the list itself.
 */
#include "GlobalObj.h"

#include "globals/UsageEvents.h"

void GlobalObj::InitTables()
{
    // The tables keep translated texts, so the translator must be installed before this runs. A
    // language installed later shows only after another call.
    m_qualityNames = {{VIDEO_QUALITY_SD, tr("SD")},
                      {VIDEO_QUALITY_HD, tr("HD")},
                      {VIDEO_QUALITY_UC, tr("UC")},
                      {VIDEO_QUALITY_LD, tr("LD")}};
    m_timelineTypeNames = {{VIEW_TIMELINE_CLOUD, tr("Cloud playback")}, {VIEW_TIMELINE_SD_CARD, tr("Sd playback")}};
    for (const auto &[speed, factor] : g_videoSpeedFactors)
        m_speedNames[speed] = tr("%1x").arg(factor);
    // A range loop over a QMap yields its values alone; the std::map copy yields the keys as well.
    // The division gives whole seconds: 30000 ms becomes "30s", and 1500 ms would become "1s".
    // Keep the results distinct, since GetPollTimeByName searches by them.
    for (const auto &[pollTime, milliseconds] : g_pollIntervals.toStdMap())
        m_pollTimeNames[pollTime] = tr("%1s").arg(milliseconds / 1000);
    initAlarmNames();
    initPlayErrors();

    // The layout list holds untranslated names, so they are translated here. A layout of 3 rows
    // and 3 columns is stored with a window count of 9. Entries under other modes stay as they
    // are.
    for (const auto &[mode, rows, columns, name, usageEvent] : standardLayouts())
        g_splitScreens[SPLIT_SCREEN_MODE(mode)] = {rows * columns, rows, columns, tr(name)};
    g_sharedPictures.load();
}

// The wall's standard layouts, from the smallest to the largest. A new one, of up to 8 x 8 windows, needs only a line
// here. Users' databases keep its mode, so take a number that no version has used.
const std::vector<StandardLayout> &GlobalObj::standardLayouts()
{
    // Built at the first call and shared from then on. QT_TR_NOOP only marks a name for the
    // translation files. The ascending order matters: GetSplitModeForDevices takes the first
    // layout that is large enough.
    static const std::vector<StandardLayout> layouts{
        {SPLIT_SCREEN_1, 1, 1, QT_TR_NOOP("1 window"), g_usageEvents.pc_live_1_screen},
        {SPLIT_SCREEN_4, 2, 2, QT_TR_NOOP("4 windows"), g_usageEvents.pc_live_4_screen},
        {SPLIT_SCREEN_9, 3, 3, QT_TR_NOOP("9 windows"), g_usageEvents.pc_live_9_screen},
        {SPLIT_SCREEN_16, 4, 4, QT_TR_NOOP("16 windows"), g_usageEvents.pc_live_16_screen},
    };
    return layouts;
}

// The names of all alarm types. A new type may also be needed in:
//   pages/alarms/list/AlarmTypeCatalogue.cpp        the filter of the alarm list
//   pages/alarms/subscription/AlarmTypeSupport.cpp  which cameras offer it for subscription
//   globals/TimelineEvents.h                        the marks on the second family's time line
//   video/toolbar/timeline/WgtTimelineTip.cpp       the icons of these marks
//   pages/recordings/clips/ClipForm.cpp             the icon beside an alarm's clip
void GlobalObj::initAlarmNames()
{
    const QString motion = tr("Motion detection");
    const QString sound = tr("Sound detection");
    const QString face = tr("Face alarm");
    const QString loitering = tr("Loitering alarm");
    const QString intrusion = tr("Area intrusion");
    const QString thrownObject = tr("Thrown object");
    const QString ebike = tr("E-bike detection");
    const QString bicycle = tr("Bicycle detection");
    const QString vehicle = tr("Vehicle detection");
    const QString noMask = tr("No mask");
    const QString noHat = tr("No chef's hat");
    const QString noUniform = tr("No chef's uniform");
    const QString button = tr("Button alarm");

    // Numbers and strings are two sets of keys for the same alarms. Both tables use the texts
    // above, so an alarm reads the same whichever key it arrives with.
    m_eventTypeNames = {{1, motion},        {2, sound},      {3, face},     {13, loitering}, {62, intrusion},
                        {64, thrownObject}, {65, ebike},     {66, bicycle}, {67, vehicle},   {68, noMask},
                        {69, noHat},        {70, noUniform}, {79, button}};
    // Keys must match exactly, including case, which is why motion detection is listed in two
    // spellings. The last five types have no number in the table above.
    m_alarmTypeNames = {{"MoveDetection", motion},
                        {"MOVE_DETECTION", motion},
                        {"VOICE", sound},
                        {"FACE", face},
                        {"PIR", loitering},
                        {"ALERT", intrusion},
                        {"highThrowAlarm", thrownObject},
                        {"LIFT_BATTERY_CAR", ebike},
                        {"LIFT_BIKE", bicycle},
                        {"LIFT_CAR", vehicle},
                        {"FACIAL_MASK", noMask},
                        {"KITCHEN_HAT", noHat},
                        {"KITCHEN_UNIFORM", noUniform},
                        {"BUTTON", button},
                        {"PEOPLE", tr("Person detection")},
                        {"CryVoiceDetect", tr("Crying detection")},
                        {"LOCK_DOORBELL", tr("Doorbell")},
                        {"LOCK_PRY", tr("Lock tampering")},
                        {"LOW_BATTERY", tr("Low battery")}};
}

void GlobalObj::initPlayErrors()
{
    const QString unreadable = tr("The device information could not be read");
    // This assignment replaces the whole table, so it has to come before the loops that add to it.
    m_playErrors = {{PLAY_ERROR_NO_DEVICE, tr("Please select device!")},
                    {PLAY_ERROR_NO_LIVE_ADDRESS, tr("The live address could not be fetched")},
                    {PLAY_ERROR_SERVICE_FAILED, unreadable},
                    {PLAY_ERROR_NO_DEVICE_DATA, unreadable},
                    {PLAY_ERROR_OFFLINE, tr("The device is offline")},
                    {PLAY_ERROR_ASLEEP, tr("The device is off or asleep")},
                    {PLAY_ERROR_NO_RECORDING, tr("There is no recording at this time")},
                    {PLAY_ERROR_RECORDINGS_UNAVAILABLE, tr("The list of recordings could not be loaded")},
                    {PLAY_ERROR_NO_INTERNET, tr("No internet connection")},
                    {PLAY_ERROR_ENGINE_BASE + 60021, tr("The recording cannot be opened")}};
    // The player's own codes are stored above PLAY_ERROR_ENGINE_BASE. A caller must add the base
    // before it asks for the text: 28676 alone does not find this entry.
    for (const int code : {28676, 28681, 60301})
        m_playErrors[PLAY_ERROR_ENGINE_BASE + code] = tr("The video format is not supported");
    // 9, 10, 19 and 23 come from the second family's player; 21 is a lost connection while the own player opens a
    // source.
    for (const int code : {9, 10, 19, 21, 23, 60004, 60007, 60012, 60017, 60018})
        m_playErrors[PLAY_ERROR_ENGINE_BASE + code] = tr("No video data received");
}

POLL_TIME_E GlobalObj::GetPollTimeByName(const QString &name) const
{
    // Searches the values one by one, and of two equal names the smaller key would win. The name
    // must be in the language that InitTables used.
    return POLL_TIME_E(m_pollTimeNames.key(name, -1));
}

QString GlobalObj::GetPlayErrorText(int code) const
{
    // An unknown code still gives a text to show, unlike the other name lookups, which return an
    // empty string.
    return m_playErrors.value(code, tr("Default error"));
}

int GlobalObj::GetSplitWindowCount(int mode) const
{
    // The [] operator would add an empty layout for an unknown mode, so the table is searched with
    // find.
    const auto layout = g_splitScreens.find(SPLIT_SCREEN_MODE(mode));
    return layout == g_splitScreens.end() ? 0 : layout->second.windowCount;
}

int GlobalObj::GetSplitModeForDevices(int deviceCount) const
{
    // For 5 devices, the layouts of 1 and 4 windows are too small and the one of 9 is returned. No
    // devices give the single window.
    for (const StandardLayout &layout : standardLayouts()) {
        if (deviceCount <= layout.windowCount())
            return layout.mode;
    }
    // Reached with 17 devices or more, which do not all fit. The list must never be empty, or
    // back() would be undefined.
    return standardLayouts().back().mode;
}
