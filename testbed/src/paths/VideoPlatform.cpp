#include "../Checks.h"
#include "../Paths.h"
#include "../Texts.h"

namespace testbed {

namespace {

Reply tokenFor(Call &call, const std::string &proof)
{
    const std::string phone = text(call.fields, "phone");
    const Sessions::Session *session = call.state.sessions.find(proof);
    if (!session || session->user != phone)
        throw Refusal{PlatformLoginMissing, "the request has no token of this person"};
    return answer(0, {{"token", call.state.sessions.open(phone).token}});
}

// The organisation service vouches for its users.
Reply signIn(Call &call)
{
    return tokenFor(call, text(call.fields, "thirdToken"));
}

Reply renewToken(Call &call)
{
    return tokenFor(call, call.request.header("AuthorizationToken"));
}

// Second-family devices have a service in each region. Here all have the same URL.
Reply regions(Call &call)
{
    Json found = Json::array();
    for (const std::string &id : split(text(call.fields, "macIds"), ',')) {
        if (call.state.organisation.find("cameras", "serial", id))
            found.push_back({{"macId", id}, {"dcsUrl", "https://" + call.request.header("Host")}});
    }
    return answer(0, found);
}

Reply deviceToken(Call &call)
{
    const std::string device = text(call.fields, "serialNo");
    if (!call.state.organisation.find("cameras", "serial", device))
        throw Refusal{InvalidParameter, "there is no such device"};
    return answer(0, {{"jwtoken", call.state.sessions.open(device).token}});
}

} // namespace

void addVideoPlatform(Paths &paths)
{
    paths.add("POST", "user/login/loginByThird", signedForPlatform, signIn);
    paths.add("POST", "user/login/refreshToken", signedForPlatform, renewToken);
    paths.add("POST", "fusion/appManage/getCameraCurrentRegions", signedInAtPlatform, regions);

    // At the organisation service.
    paths.add("POST", "api/v1/cameras/refreshJxDeviceJwToken", signedIn, deviceToken);
}

} // namespace testbed
