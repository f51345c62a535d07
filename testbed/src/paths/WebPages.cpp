/*
 * Serves the embedded pages, the files they load and the data they show. A page is an almost empty
 * document that names itself in attributes of its body; addWebPages registers the rows of a table
 * under their paths, and showPage searches the same table again to find that name. The
 * organisation's data and the forms go through separate POST paths that require the user's token,
 * while the documents, files and stills do not. Partner applications are the exception among the
 * pages: their user comes from an encrypted parameter and is written into the document.
 */
#include "../CameraMedia.h"
#include "../Cameras.h"
#include "../Checks.h"
#include "../Crypto.h"
#include "../Paths.h"
#include "../Texts.h"

#include <PlatformOs/Folders.h>

#include <algorithm>

// The pages that the client embeds. Each is the same document, which the scripts of pages/ fill in.
namespace testbed {

namespace {

// The parameters that the client passes to every page of the organisation service, in this order.
void hasClientParameters(Call &call)
{
    // The added "&" lets the first parameter match the same pattern as the others, and keeps a
    // name from matching the end of a longer one.
    const std::string query = "&" + call.request.query;
    std::size_t place = 0;
    for (const std::string name : {"version", "bundleId", "protocolVersion", "macAddress", "org_type", "webTheme",
                                   "bmsToken", "bmsUsername", "productKey", "webLoginType"}) {
        // Each search starts where the previous name was found, which enforces the order but
        // allows other parameters in between. With "bundleId=b&version=1", version is found at 11,
        // and the search for bundleId from there fails although it is present.
        place = query.find("&" + name + "=", place);
        if (place == std::string::npos)
            throw Refusal{InvalidParameter, "\"" + name + "\" is missing or not in its place"};
    }
}

// Pages cannot sign their requests; they get the user's token from the client.
void hasUserToken(Call &call)
{
    checkUserToken(call, call.request.header("token"));
}

// Ties a path to the name that the scripts know and to the check made before the page is shown.
// Several paths may share a name, but a path should have one row, as showPage takes the first that
// fits.
const struct Page
{
    const char *path;
    const char *name; // in the scripts
    // Rows that give no check get this one.
    Paths::Check check = openToAll;
} pages[] = {
    {"bms/pc/login", "other", hasClientParameters},
    {"pc/heartbeat", "other", hasClientParameters},
    {"pc/task/run", "other", hasClientParameters},
    {"pc/homepage/add-device", "other", hasClientParameters},
    {"pc/homepage/attendance/check", "other", hasClientParameters},
    {"pc/homepage/device-poll", "other", hasClientParameters},
    {"pc/homepage/update-user-password", "other", hasClientParameters},
    {"pc/homepage/device-manage", "devices", hasClientParameters},
    {"pc/homepage/store-manage", "overview", hasClientParameters},
    {"pc/homepage/system-manage", "staff", hasClientParameters},
    {"pc/homepage/gj-manage", "offlineAlarms", hasClientParameters},
    {"pc/homepage/subscribe-manage", "alarmCentre", hasClientParameters},
    {"pc/homepage/event-list", "events", hasClientParameters},
    {"pc/homepage/ai-event-list", "aiEvents"},
    {"pc/homepage/map-view", "map", hasClientParameters},
    {"pc/homepage/emailauthentication", "email", hasClientParameters},
    {"pc/homepage/organizationCertification", "certification", hasClientParameters},
    {"pc/homepage/orvideopermissions", "videoRight", hasClientParameters},
    {"pc/homepage/vVideoPermissions", "videoRight", hasClientParameters},
    {"promoteEdit/feedback", "feedback", hasClientParameters},
    {"promoteEdit/appCenter", "villageHome"},
    {"promoteEdit/appcenter", "villageHome"},
    {"promoteEdit/mdlOverview", "overview"},
    {"promoteEdit/party/", "partyScreen"},
    {"smartSecurityWeb/coordinate", "coordinates", hasClientParameters},
    {"smartSecurityWeb/countryside", "dataScreen"},
    {"smartSecurityWeb/countrysideConfig/", "overview"},
    {"smartSecurityWeb/sensor", "fireScreen"},
    {"drev/voicemailms", "speaker"},
    {"vantry/guide/", "guide"},
    {"vantry/logon", "publicity"},
    {"e/logon", "publicity"},
    {"lite/login", "overview"},
    {"admin_dev/", "overview"},
    {"mdlbigdatav2/", "overview"},
    {"home/", "other"},
    {"apps/alarms", "liveAlarms"},
    {"apps/contacts", "staff"},
    {"apps/devices", "devices"},
    {"apps/events", "aiEvents"},
    {"apps/map", "map"},
    {"apps/overview", "overview"},
    {"apps/scenery", "scenery"},
    {"apps/still", "still"},
};

// Builds the document that all pages share. An empty user means that the server does not know who
// is looking.
Reply document(const std::string &name, const std::string &user = "")
{
    Reply reply;
    reply.type = "text/html; charset=utf-8";
    reply.body = "<!doctype html><title>Dorvik</title><link rel=icon href=/pages/camera.png><link rel=stylesheet "
                 "href=/pages/style.css>";
    // These tags precede the body, so the browser runs the scripts in this order and before the
    // body exists; they can read its attributes only once the document has been parsed.
    for (const std::string script : {"common", "forms", "management", "screens"})
        reply.body += "<script src=/pages/" + script + ".js></script>";
    reply.body += "<body data-page='" + name + "' data-user='" + user + "'>";
    return reply;
}

Reply showPage(Call &call)
{
    // Paths are compared part by part and with regard to case, hence the separate rows for
    // appCenter and appcenter. A path without a row, as under partner/{name}, gets the partner
    // page.
    const auto page = std::find_if(std::begin(pages), std::end(pages), [&](const Page &page) {
        return split(call.request.path, '/') == split(page.path, '/');
    });
    return document(page == std::end(pages) ? "partner" : page->name);
}

// The application centre encrypts the query of a partner's page.
Reply showPartnerApplication(Call &call)
{
    const std::string plain =
        decryptRsa(fromBase64(text(call.fields, "param")), call.state.folder + "/partner-parameter-key.pem");
    // With exceptions turned off, text that is not JSON becomes a discarded value. That is not an
    // object, so no session is looked up and the request ends in the refusal below.
    const Json parameters = Json::parse(plain, nullptr, false);
    const Sessions::Session *session =
        parameters.is_object() ? call.state.sessions.find(text(parameters, "token")) : nullptr;
    // The phone number is read only after a session was found, and so only when the parameters are
    // an object. The token must belong to that very number.
    if (!session || session->user != text(parameters, "phone"))
        throw Refusal{WrongSignature, "\"param\" does not hold a user's phone number and token"};
    return document("partner", session->user);
}

Reply file(Call &call)
{
    // The map also decides what may be served: a file with another ending is refused before the
    // disk is read.
    static const std::map<std::string, std::string> types = {{"css", "text/css; charset=utf-8"},
                                                             {"csv", "text/csv; charset=utf-8"},
                                                             {"js", "text/javascript; charset=utf-8"},
                                                             {"png", "image/png"}};
    const std::string name = text(call.fields, "name"); // holds no slash
    // Only the last ending counts. Without a dot, rfind gives npos, and npos + 1 is 0, so the
    // whole name is looked up as if it were the ending.
    const auto type = types.find(name.substr(name.rfind('.') + 1));
    Reply reply;
    if (type == types.end() || !os::readFile(call.state.folder + "/pages/" + name, reply.body))
        throw Refusal{NoSuchPath, "pages/ has no such file"};
    reply.type = type->second;
    reply.maxAge = 3600;
    return reply;
}

Reply still(Call &call)
{
    Reply reply;
    reply.type = "image/jpeg";
    // Only the camera's scene goes into the choice of the image; the CameraMedia is made just to
    // learn it.
    reply.body = footage::still(CameraMedia(call.state, cameraWith(call.state, text(call.fields, "deviceId"))).scene);
    return reply;
}

// Joins a camera with its branch and its offline alarm. It serves both the list of cameras and the
// camera inside each alarm, so a member added here appears in both.
Json describeCamera(Organisation &organisation, const Json &camera)
{
    // The offline alarm counts as set only if a record for this device exists and its switchStatus
    // is 1; a missing record or member means off.
    const Json *offlineAlarm = organisation.find("offlineAlarms", "mac", camera.at("deviceId"));
    Json description = {{"serialNumber", serialNumberOf(camera)},
                        {"branchName", organisation.at("branches", "id", camera.at("branch")).at("name")},
                        {"isOnline", !camera.value("isOffline", false)},
                        {"hasOfflineAlarm", offlineAlarm && offlineAlarm->value("switchStatus", 0) == 1},
                        {"subscriptionCount", camera.value("subscriptions", Json::array()).size()}};
    // These members are required: at() throws if the camera lacks one. Those read with value()
    // above have defaults, so a camera without isOffline is online.
    for (const char *member : {"id", "name", "deviceId", "family", "branch", "labels"})
        description[member] = camera.at(member);
    return description;
}

Reply describeOrganisation(Call &call)
{
    Organisation &organisation = call.state.organisation;
    Json accounts = Json::array(), cameras = Json::array(), alarms = Json::array();
    // Members are picked one by one, so whatever else an account holds stays out of the answer.
    // The branches, in contrast, go out whole.
    for (const Json &account : organisation["accounts"])
        accounts.push_back({{"name", account.at("name")},
                            {"phone", account.at("phone")},
                            {"role", account.at("role")},
                            {"isDisabled", account.value("isDisabled", false)}});
    for (const Json &camera : organisation["cameras"])
        cameras.push_back(describeCamera(organisation, camera));
    for (const Json &alarm : organisation["alarms"]) {
        // An alarm without minutesAgo is taken to be one interval of everyMinutes old, and one
        // without either to be happening now. A value of 5 puts it 300000 ms before the present of
        // its own camera.
        const std::int64_t minutesAgo = alarm.value("minutesAgo", alarm.value("everyMinutes", 0));
        // An alarm whose camera is not found is left out.
        if (const Json *camera = organisation.find("cameras", "id", alarm.at("camera")))
            alarms.push_back({{"id", alarm.at("id")},
                              {"type", alarm.at("type")},
                              {"time", timeOf(*camera) - minutesAgo * 60000},
                              {"camera", describeCamera(organisation, *camera)}});
    }
    // Newest first. Sorting has to wait until here because the times depend on each camera's
    // clock; alarms of equal time come in no fixed order.
    std::sort(alarms.begin(), alarms.end(), [](const Json &a, const Json &b) { return a["time"] > b["time"]; });
    return answer(0, {{"name", organisation["organisation"].at("name")},
                      {"branches", organisation["branches"]},
                      {"accounts", accounts},
                      {"cameras", cameras},
                      {"alarms", alarms}});
}

// Feedback and applications get a number, and have no further effect.
Reply submitForm(Call &call)
{
    text(call.fields, "kind");
    text(call.fields, "text");
    // The number is the last six digits of now() / 1000: 1700123456789 gives 1700123456 and then
    // 123456. Forms sent within the same 1000 units of now() share a number, so it cannot serve as
    // a key.
    return answer(0, {{"id", now() / 1000 % 1000000}});
}

} // namespace

void addWebPages(Paths &paths)
{
    // The handler is the same for all rows, so a new page needs only a row in the table.
    for (const Page &page : pages)
        paths.add("GET", page.path, page.check, showPage);
    paths.add("GET", "partner/application", openToAll, showPartnerApplication);
    paths.add("GET", "partner/{name}", openToAll, showPage);
    // Browsers add no token header to the script, style and icon requests that document() causes,
    // so hasUserToken would refuse them here.
    paths.add("GET", "pages/{name}", openToAll, file);
    paths.add("GET", "pages/stills/{deviceId}", openToAll, still);
    paths.add("POST", "pages/organisation", hasUserToken, describeOrganisation);
    paths.add("POST", "pages/forms", hasUserToken, submitForm);
}

} // namespace testbed
