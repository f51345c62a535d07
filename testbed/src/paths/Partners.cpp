/*
 * Gives out the addresses of partner pages and completes a partner's sign-on. `addPartners` ties
 * each path to a check and a handler, and both refuse a request by throwing `Refusal`. Tokens are
 * looked up in the shared sessions, and a token counts only for the phone number it was opened
 * for.
 */
#include "../Checks.h"
#include "../Crypto.h"
#include "../Paths.h"

#include <Deployment/Deployment.h>

// The services of partners, which give out the addresses of their pages.
namespace testbed {

namespace {

constexpr int missingPermission = 1003;

std::string partnerPage(const Call &call, const std::string &name)
{
    return addressOf(call, "partner/" + name);
}

void checkUser(Call &call, const std::string &token, const std::string &phone, int refusal)
{
    const Sessions::Session *session = call.state.sessions.find(token);
    if (!session || session->user != phone)
        throw Refusal{refusal, "the token is not that of this phone number"};
}

// Two digests are chained: client id, time and path go with the account's secret into the first,
// whose raw result goes with the body's hash into the second. Only the second is made hex. Either
// account may fit; the refusal comes after both have failed.
void signedForHealthService(Call &call)
{
    const Json fields = fieldsOf(call.request);
    const std::string client = text(fields, "clientId");
    for (const std::string account : {"partner.production.", "partner.staging."}) {
        const std::string key = hmacSha256(client + "|" + text(fields, "requestTime") + "|/" + call.request.path,
                                           deployment::text(account + "signingSecret"));
        if (client == deployment::text(account + "clientId") &&
            call.request.header("sign") == hex(hmacSha256(key, sha256(call.request.body))))
            return;
    }
    throw Refusal{WrongSignature, "\"sign\" is not the signature of this \"clientId\""};
}

Reply healthPages(Call &call)
{
    checkUser(call, text(call.fields, "token"), text(call.fields, "phone"), missingPermission);
    return answer(200, {{"url", partnerPage(call, "health")}});
}

Reply signOn(Call &call)
{
    // The order of the names is part of what is signed, and the text starts with this path on both
    // paths of the service: "/api/ssoLogin?ts=1&rnd=2&appid=...". The phone number goes in still
    // encrypted.
    std::string signedText = "/api/ssoLogin";
    for (const std::string name : {"ts", "rnd", "appid", "vantrytoken", "phone", "orgid", "orgname", "role"})
        signedText += (name == "ts" ? "?" : "&") + name + "=" + text(call.fields, name);
    if (text(call.fields, "sig") != hex(hmacSha256(deployment::text("partner.signOnKey"), signedText)))
        throw Refusal{WrongSignature, "\"sig\" does not fit the other fields"};
    // Decrypted only once the signature has been found to fit.
    const std::string phone =
        decryptRsa(fromBase64(text(call.fields, "phone")), call.state.folder + "/partner-sign-on-key.pem");
    checkUser(call, text(call.fields, "vantrytoken"), phone, WrongSignature);
    return answer(0, {{"uat", randomHex(32)}});
}

Reply regionPages(Call &call)
{
    return answer(0, partnerPage(call, "region-" + text(call.fields, "areaId")));
}

} // namespace

void addPartners(Paths &paths)
{
    paths.add("POST", "community-health-user/third/getUrl", signedForHealthService, healthPages);
    paths.add("POST", "vantry/api/ssoLogin", openToAll, signOn);
    paths.add("POST", "api/ssoLogin", openToAll, signOn);
    paths.add("GET", "app/appregionconfig/getWebUrlByAreaId", openToAll, regionPages);
}

} // namespace testbed
