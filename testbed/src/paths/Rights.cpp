/*
 * Tells a signed-in client what its account may do and which functions and pages it can offer.
 * rights() gathers the root branches, the account's role and its privileges in one answer, and the
 * other paths serve single parts such as the features or the applications. The answers come from
 * the shared organisation, which is only read here; tokenForPartner() is the one that changes the
 * state, by opening a session. Where a branch is named, checkBranch() must come first, but the
 * branch does not alter the answer.
 */
#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

constexpr std::int64_t year = 365LL * 24 * 60 * 60 * 1000;
constexpr std::int64_t rightsBegin = 1700000000000;

Json describeRights(const Json &account)
{
    Json rights = Json::array();
    // The end is worked out anew at each call, so a right does not run out during a test. Dividing
    // and multiplying by 1000 drops the milliseconds: 1700000000123 becomes 1700000000000, and a
    // year later is 1731536000000. It is sent as a string, the beginning as a number.
    for (const Json &right : account.at("rights"))
        rights.push_back({{"code", right},
                          {"frontStatus", 1},
                          {"validTime", rightsBegin},
                          {"invalidTime", std::to_string(now() / 1000 * 1000 + year)}});
    return rights;
}

Reply rights(Call &call)
{
    // Needs a path whose check guarantees an account, as the pointer is not tested.
    const Json &account = *call.account, &organisation = call.state.organisation["organisation"];
    // An explicit array, so that no roots give [] and not null.
    Json roots = Json::array();
    for (const Json &branch : call.state.organisation["branches"]) {
        // A branch without a parent is a root. Those below it are left out.
        if (!branch.contains("parent"))
            roots.push_back({{"id", branch.at("id")},
                             {"name", branch.at("name")},
                             {"status", 1},
                             {"expireStatus", 0},
                             {"certificationDeadline", "2030-06-30 23:59:59"},
                             {"grayscaleInfo", call.state.organisation["features"]}});
    }
    return answer(0, {{"rootBranches", roots},
                      {"user",
                       {{"id", account.at("id")},
                        {"status", 1},
                        {"verifyDeadLine", "2030-06-30"},
                        {"role",
                         {{"id", roleIdOf(account)},
                          {"orgId", organisation.at("id")},
                          {"name", account.at("role")},
                          {"privs", describeRights(account)}}}}}});
}

void checkBranch(Call &call)
{
    // find() gives a null pointer for an unknown id, which is refused here before a handler builds
    // its answer.
    if (!call.state.organisation.find("branches", "id", text(call.fields, "branchId")))
        throw Refusal{InvalidParameter, "\"branchId\" names no branch"};
}

Reply features(Call &call)
{
    checkBranch(call);
    return answer(0, call.state.organisation["features"]);
}

// The first account has applied for it.
Reply certificate(Call &call)
{
    checkBranch(call);
    // Relies on there being at least one account.
    return answer(0, {{"applyUserId", call.state.organisation["accounts"][0].at("id")}});
}

// Applications that open as pages within the client.
Reply applications(Call &call)
{
    checkBranch(call);
    // The icon does double duty: "partner" also sets isThirdSso, so giving another item that icon
    // changes how it is marked. Placeholders such as ${token} in a path go out as they stand;
    // nothing here fills them in.
    const auto item = [&](const char *name, const char *code, const std::string &icon, const std::string &path) {
        return Json{{"itemName", name},
                    {"itemCode", code},
                    {"iconUrl", addressOf(call, "pages/" + icon + ".png")},
                    {"skipUrl", addressOf(call, path)},
                    {"isThirdSso", icon == "partner"}};
    };
    const auto category = [](const char *name, std::vector<Json> items) {
        return Json{{"categoryName", name}, {"entranceItemList", items}};
    };
    // The client gives web messages to the codes "zndp", "jfgl" and "zzxxdp", and global functions to all others.
    return answer(
        0, Json::array(
               {category("门店 Branches", {item("概况 Overview", "jfgl", "chart", "apps/overview?orgId=${orgID}"),
                                           item("地图 Map", "zzxxdp", "map", "apps/map"),
                                           item("设备 Devices", "devices", "camera", "apps/devices?token=${token}"),
                                           item("通讯录 Contacts", "contacts", "people", "apps/contacts")}),
                category("安防 Security", {item("实时告警 Live alarms", "zndp", "bell", "apps/alarms"),
                                           item("事件 Events", "events", "camera", "apps/events")}),
                category("合作方 Partners", {item("保险 Insurance", "insurance", "partner",
                                                  "partner/application?token=${token}&phone=${phone}")})}));
}

Reply tokenForPartner(Call &call)
{
    text(call.fields, "itemCode");
    // Each request opens a further session for the account's phone number, whichever item is
    // named.
    return answer(0, {{"thirdSsoToken", call.state.sessions.open(call.account->at("phone")).token}});
}

} // namespace

void addRights(Paths &paths)
{
    paths.add("POST", "api/v1/users/getAllAvailablePrivs", signedIn, rights);
    paths.add("POST", "api/v1/branches/getCensoringBranchCert", signedIn, certificate);
    paths.add("POST", "api/v1/branches/grayscaleInfo", signedIn, features);
    paths.add("POST", "api/v1/entrance/currentBranchEntrance", signedIn, applications);
    paths.add("POST", "api/v1/thirdSso/tokens", signedIn, tokenForPartner);
}

} // namespace testbed
