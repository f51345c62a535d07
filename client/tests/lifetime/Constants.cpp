/*
 * Writes the tables of constants into one text, with a heading for each table and an indented line
 * for each entry. Small templates cover single values, lists and tables of pairs, and all write to
 * the same stream. The program prints the text at its start and builds it again when QvDataCore is
 * destroyed, to see whether the constants have survived until then.
 */
#include "Constants.h"

#include <cloudapi/text/WifiProvisioning.h>
#include <globals/Base64Alphabet.h>
#include <globals/BuiltinCipher.h>
#include <globals/MessageIcons.h>
#include <globals/PagePlaceholders.h>
#include <globals/PartnerServices.h>
#include <globals/PlayerStatus.h>
#include <globals/SettingModes.h>
#include <globals/SharedObjects.h>
#include <globals/TimelineEvents.h>
#include <globals/TranslationModules.h>
#include <globals/UsageEvents.h>
#include <globals/VideoControls.h>
#include <globals/WifiPassword.h>
#include <globals/tests/ReportingController.h>

#include <sstream>

namespace {

// Has to stand before the templates. Argument-dependent lookup does not search this unnamed
// namespace for a QString, so they find the operator only because it is declared above them.
std::ostream &operator<<(std::ostream &stream, const QString &text)
{
    return stream << text.toStdString();
}

template <typename Value>
void describe(std::ostream &stream, const char *name, const Value &value)
{
    stream << name << "\n  " << value << '\n';
}

template <typename Table>
void describeList(std::ostream &stream, const char *name, const Table &table)
{
    stream << name << '\n';
    for (const auto &value : table)
        stream << "  " << value << '\n';
}

// Needs a table whose elements split into key and value, as those of std::map do.
template <typename Table>
void describeTable(std::ostream &stream, const char *name, const Table &table)
{
    stream << name << '\n';
    for (const auto &[key, value] : table)
        stream << "  " << key << " = " << value << '\n';
}

} // namespace

// Both calls must give the same text, so nothing that changes between start and exit may be
// written here.
std::string describeConstants()
{
    std::ostringstream stream;
    describeTable(stream, "Setting modes", g_settingModeMap);
    describe(stream, "Base64 alphabet", g_base64Chars);
    describeTable(stream, "Language codes", g_languageCodes);
    describeList(stream, "Translation modules", g_translationModules);
    // Only the lengths are written, not the characters.
    stream << "Built-in cipher\n  " << g_builtinAesKey().size() << " and " << g_builtinAesIv().size()
           << " characters\n";
    describeList(stream, "Page placeholders",
                 std::vector<QString>{kTokenPlaceholder, kOrganizationPlaceholder, kOrgIdPlaceholder, kPhonePlaceholder,
                                      kDeviceIdPlaceholder});
    describe(stream, "Wi-Fi password", g_wifiPasswordValidator()->regExp().pattern());
    describeTable(stream, "Time spans", g_timeSpanMinutes);

    // It contains only strings.
    const QString *const events = &g_usageEvents.pc_face_enable_baselib;
    // The count follows from the size of the struct, so a further string appears without a change
    // here. The member named above must stay the first one.
    describeList(stream, "Usage events", std::vector<QString>(events, events + sizeof(UsageEvents) / sizeof(QString)));
    // A loop over the Qt container itself would give the values without their keys, hence the
    // copy.
    describeTable(stream, "Usage events of modules", g_moduleDurationEvents.toStdMap());
    describeTable(stream, "Usage events of village applications", g_villageApplicationEvents);

    describeList(stream, "Partner services",
                 std::vector<QString>{partnerSignOnAddress(), regionalWebUrlAddress(), healthServiceAddress(0),
                                      healthServiceAddress(1)});
    describe(stream, "Time line filter", g_timelineEventFilter);
    describeTable(stream, "Time line events", g_timelineEventNumbers);
    describeTable(stream, "Tip icons", g_tipIcons);
    describeTable(stream, "Message icons", g_messageIcons);

    // The controller collects as text what the routing does with each status from 0 to 99.
    ReportingController controller;
    for (int status = 0; status < 100; ++status)
        routePlayerStatus(controller, status, 0);
    stream << "Player status\n" << controller.reports;
    describeList(stream, "Play failures", g_playFailureCodes);

    describeTable(stream, "Pan-tilt codes", g_ptzCodes);
    describeTable(stream, "Pan-tilt texts", g_ptzTexts);
    describeTable(stream, "Speed factors", g_videoSpeedFactors);
    describeTable(stream, "Polling intervals", g_pollIntervals.toStdMap());

    describeTable(stream, "Pictures of camera models", g_sharedPictures.models);
    // These objects are loaded and released between the two calls, so a release that leaves
    // something behind makes the texts differ.
    stream << "Shared objects\n  " << (g_sharedPictures.camera ? "pictures" : "no picture") << ", "
           << g_splitScreens.size() << " layouts\n";
    return stream.str();
}
