#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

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
    account(call);
    return answer(0);
}

Reply checkCode(Call &call)
{
    if (text(call.fields, "smscode") != account(call).at("verificationCode"))
        throw Refusal{WrongBroadcastCode, "\"smscode\" is not the account's"};
    return answer(0);
}

// Accounts may give the client a title of their own, which somebody checks first.
Reply windowTitle(Call &call)
{
    text(call.fields, "svcType");
    const Json &user = account(call);
    if (!user.contains("windowTitle"))
        return answer(0, Json::object());
    const Json &title = user.at("windowTitle");
    return answer(0, {{"checkResult", 1}, {"contentEnable", title}, {"latestContent", title}});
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
    paths.add("POST", "fusion/appManage/entrance", signedInAtPlatform, applications);
}

} // namespace testbed
