/*
 * Hands out session tokens to people who already have one, opens tokens for single devices and
 * tells which host serves a device. Signing in and renewing differ only in where the proof is
 * found, a field or a header; both end in tokenFor, which wants an open session of the same phone
 * number and then opens another. Device tokens come from the same session store, opened under the
 * device's name instead of a phone number.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Hosts.h"
#include "../Paths.h"
#include "../Texts.h"

namespace testbed {

namespace {

Reply tokenFor(Call &call, const std::string &proof)
{
    const std::string phone = text(call.fields, "phone");
    const Sessions::Session *session = call.state.sessions.find(proof);
    // The phone number is only the client's claim, so a valid token of another person is refused
    // just like an unknown one.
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

// Second-family devices have a service in each region.
Reply regions(Call &call)
{
    Json found = Json::array();
    for (const std::string &id : split(text(call.fields, "macIds"), ',')) {
        // Unknown ids are left out, so the answer can be shorter than the list asked for and must
        // be read by macId, not by position.
        if (const Json *camera = call.state.organisation.find("cameras", "deviceId", id))
            found.push_back({{"macId", id}, {"dcsUrl", "https://" + deviceHost(call, *camera)}});
    }
    return answer(0, found);
}

Reply deviceToken(Call &call)
{
    const std::string device = text(call.fields, "serialNo");
    if (!call.state.organisation.find("cameras", "deviceId", device)) // clients name it as they do with the token
        cameraWithSerialNumber(call.state, device);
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
