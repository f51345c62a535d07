/*
 * Answers the platform's questions about an account and its branches: the broadcast token and its
 * code, the custom window title, the number of online cameras and the available applications. The
 * handlers read and write the shared organisation, so a title handed in by one request is seen by
 * the next. Unknown phone numbers and branches end in a `Refusal`.
 */
#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

// The reference points into the shared state, so writing through it changes the account for later
// requests. `changeWindowTitle` relies on this.
Json &account(Call &call)
{
    Json *found = call.state.organisation.find("accounts", "phone", text(call.fields, "phone"));
    if (!found)
        throw Refusal{UnknownUser, "\"phone\" is not that of an account"};
    return *found;
}

// Who may use the cloud broadcast gets a token for it.
Reply broadcast(Call &call)
{
    const std::string phone = account(call).at("phone");
    return answer(0, {{"isOpen", true}, {"authInfo", {{"access_token", call.state.sessions.open(phone).token}}}});
}

// No message is sent.
Reply sendCode(Call &call)
{
    // Called only for its refusal of an unknown phone number.
    account(call);
    return answer(0);
}

Reply checkCode(Call &call)
{
    // The stored code must be a JSON string, as a number never equals a text.
    if (text(call.fields, "smscode") != account(call).at("verificationCode"))
        throw Refusal{WrongBroadcastCode, "\"smscode\" is not the account's"};
    return answer(0);
}

// An account may give the client a custom title, which is reviewed first.
Reply windowTitle(Call &call)
{
    text(call.fields, "svcType");
    const Json &user = account(call);
    if (!user.contains("windowTitle") && !user.contains("submittedTitle"))
        return answer(0, Json::object());
    // Without a submission the approved title counts as submitted, which gives 200. With "Shop"
    // approved and "Sale today" submitted the result is 380, and both titles are returned.
    const std::string approved = user.value("windowTitle", ""), submitted = user.value("submittedTitle", approved);
    return answer(0, {{"checkResult", submitted == approved ? 200 : 380},
                      {"contentEnable", approved},
                      {"latestContent", submitted}});
}

// Here the audit takes no time. It rejects titles with the word "Sale" as advertising.
Reply changeWindowTitle(Call &call)
{
    text(call.fields, "svcType");
    const std::string title = text(call.fields, "content");
    // Stored even if rejected, since `windowTitle` recognises a rejection by the difference
    // between the two titles. The approved title then stays as it was. The search respects case:
    // "Salem" is rejected, "Wholesale" is not.
    account(call)["submittedTitle"] = title;
    if (title.find("Sale") == std::string::npos)
        account(call)["windowTitle"] = title;
    return answer(0);
}

// With the cameras of all branches below it.
int onlineCount(Organisation &organisation, const Json &branchId)
{
    int count = 0;
    // A camera without the member "isOffline" counts as online.
    for (const Json *camera : organisation.findAll("cameras", "branch", branchId))
        count += !camera->value("isOffline", false);
    // The recursion ends at branches without children, so the parents must not form a circle. A
    // branch with 2 online cameras of its own and a child with 3 counts 5.
    for (const Json *child : organisation.findAll("branches", "parent", branchId))
        count += onlineCount(organisation, child->at("id"));
    return count;
}

Reply onlineDevices(Call &call)
{
    checkUserToken(call, call.request.header("token"));
    Organisation &organisation = call.state.organisation;
    if (!organisation.find("accounts", "phone", text(call.fields, "userId")))
        throw Refusal{InvalidParameter, "\"userId\" is not the phone number of an account"};
    const std::string id = text(call.fields, "branchId");
    if (!organisation.find("branches", "id", id))
        throw Refusal{InvalidParameter, "\"branchId\" names no branch"};
    // Lists direct children only; deeper branches are contained in their counts. The total can
    // exceed the sum of this list, as it includes cameras attached to the branch itself.
    Json children = Json::array();
    for (const Json *child : organisation.findAll("branches", "parent", id))
        children.push_back({{"branchId", child->at("id")}, {"value", onlineCount(organisation, child->at("id"))}});
    return answer(0, {{"orgData", {{"branchId", id}, {"value", onlineCount(organisation, id)}}},
                      {"subOrgList", unordered(children)}});
}

Reply applications(Call &call)
{
    if (!call.state.organisation.find("branches", "id", text(call.fields, "branchId")))
        throw Refusal{InvalidParameter, "\"branchId\" names no branch"};
    return answer(0, {{"map", true}});
}

} // namespace

void addPlatformAccount(Paths &paths)
{
    // Asked before the sign-in, too.
    paths.add("POST", "fusion/manage/third/checkBroadcast", signedForPlatform, broadcast);
    paths.add("POST", "fusion/manage/third/getBroadcastSmsCode", signedForPlatform, sendCode);
    paths.add("POST", "fusion/manage/third/checkBroadcastSmsCode", signedForPlatform, checkCode);

    paths.add("POST", "fusion/contentCheck/getContentInfo", signedInAtPlatform, windowTitle);
    paths.add("POST", "fusion/contentCheck/commitContent", signedInAtPlatform, changeWindowTitle);
    paths.add("GET", "flow/pc/onlineDevice", signedInAtPlatform, onlineDevices);
    paths.add("POST", "fusion/appManage/entrance", signedInAtPlatform, applications);
}

} // namespace testbed
