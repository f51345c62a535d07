/*
 * Recomputes the signature of a request from its parts and a secret of the deployment, and throws
 * a Refusal where the result or a token does not fit. The stricter checks call the simpler ones
 * first, so a wrong signature is reported before a missing session. Tokens are looked up in
 * call.state.sessions, and a call marked isTokenForgotten is treated as if its token had ended.
 * findAccount also leaves the user's account in call.account, so that is set after signedIn and
 * signedFormOfUser, but not by signedForUser.
 */
#include "Checks.h"

#include "Crypto.h"
#include "Hosts.h"
#include "Texts.h"

#include <Deployment/Deployment.h>

#include <algorithm>
#include <map>

namespace testbed {

namespace {

// The setting is Base64 around AES, and its key and IV are settings of the same deployment. If
// decoding or decryption fails, the result is empty.
std::string decrypted(const std::string &setting)
{
    return decryptAes(fromBase64(deployment::text(setting)), deployment::text("ciphers.aesKey"),
                      deployment::text("ciphers.aesIv"));
}

// Product keys are tried before the organisation's own key. Each attempt decrypts the pair again,
// as nothing is cached.
std::string secretOf(const std::string &accessKey)
{
    for (const char *purpose : {"start", "services", "downloads", "accounts"}) {
        const ProductKey product = productKey(purpose);
        if (accessKey == product.key)
            return product.secret;
    }
    if (accessKey == deployment::text("organisation.accessKey"))
        return deployment::text("organisation.signingKey");
    throw Refusal{WrongSignature, "Accept-AccessKey is not a key of this service"};
}

// Thirteen digits cover the years 2001 to 2286. A time in seconds has ten and is refused.
bool isTimeInMilliseconds(const std::string &text)
{
    return text.size() == 13 && std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isdigit(c); });
}

// In a JSON request the body counts as one parameter. The rest stands in the query, as it does in a GET.
std::string signatureForPlatform(const Request &request, const std::string &pairs)
{
    // For the pairs b=2&a=1&sign=x the texts are "b2" and "a1", which are sorted and joined to
    // "a1b2". Then follow "/", the path and the application key.
    std::vector<std::string> texts;
    for (const std::string &pair : split(pairs, '&')) {
        // A pair without "=" counts as a name with an empty value. Both limits are needed for it:
        // substr throws when it starts beyond the end.
        const size_t sign = std::min(pair.find('='), pair.size());
        if (pair.substr(0, sign) != "sign")
            texts.push_back(pair.substr(0, sign) + pair.substr(std::min(sign + 1, pair.size())));
    }
    // In a form the pairs are the body itself, which must not count twice.
    if (pairs != request.body && !request.body.empty())
        texts.push_back("content" + request.body);
    // Names are sorted together with their values: a1=0 gives "a10", which comes before the "a2"
    // of a=2, although the name "a" alone would come first.
    std::sort(texts.begin(), texts.end());
    std::string text;
    for (const std::string &part : texts)
        text += part;
    return hex(md5(text + "/" + request.path + deployment::text("videoPlatform.applicationKey")));
}

void checkSignature(const Request &request, const std::string &pairs)
{
    // The added "&" let "sign" match as a whole parameter, also at either end, and not as the tail
    // of a longer name.
    if (("&" + pairs + "&").find("&sign=" + signatureForPlatform(request, pairs) + "&") == std::string::npos)
        throw Refusal{WrongSignature, "\"sign\" does not fit the path /" + request.path + " and " + pairs};
}

void findAccount(Call &call, const std::string &token)
{
    const Sessions::Session *session = call.state.sessions.find(token);
    if (!session || call.isTokenForgotten)
        throw Refusal{SessionEnded, "\"token\" names no session"};
    // The user of a session can also be a device id, as signedForDevice expects. The token of a
    // camera therefore finds no account here and is refused.
    call.account = call.state.organisation.find("accounts", "phone", session->user);
    if (!call.account)
        throw Refusal{SessionEnded, "\"token\" is not that of an account"};
}

} // namespace

ProductKey productKey(const std::string &purpose)
{
    // For "start" the settings are productKeys.start.key and productKeys.start.secret.
    const std::string group = "productKeys." + purpose;
    return {decrypted(group + ".key"), decrypted(group + ".secret")};
}

void openToAll(Call &) {}

void signedByClient(Call &call)
{
    // An unknown access key is refused in secretOf, before the time or the signature is looked at.
    const std::string accessKey = call.request.header("Accept-AccessKey"), time = call.request.header("Accept-Time");
    const std::string secret = secretOf(accessKey);
    if (!isTimeInMilliseconds(time))
        throw Refusal{WrongSignature, "Accept-Time is no time in milliseconds"};
    // The content enters as the 32 raw bytes of its SHA-256. Its hex form serves only the message
    // below.
    const std::string path = "/" + call.request.path, content = sha256(signedContent(call.request));
    // The joined text is the HMAC key here and the secret is the message. The raw result is then
    // the key for the content's hash, so a signature holds for one access key, time, path and
    // content.
    const std::string key = hmacSha256(accessKey + "|" + time + "|" + path, secret);
    if (call.request.header("Accept-Sign") != hex(hmacSha256(key, content)))
        throw Refusal{WrongSignature,
                      "Accept-Sign does not fit the path " + path + " and content with the SHA-256 " + hex(content)};
}

void signedForUser(Call &call)
{
    signedByClient(call);
    checkUserToken(call, call.request.header("userToken"));
}

// Any session will do: unlike findAccount, this neither looks for an account nor sets
// call.account.
void checkUserToken(const Call &call, const std::string &token)
{
    if (call.isTokenForgotten || !call.state.sessions.find(token))
        throw Refusal{SessionEnded, "the user's token names no session"};
}

void signedForm(Call &call)
{
    // The signature must be the last parameter. Without any "&" the whole body is content and the
    // signature stays empty, which no secret can match.
    const size_t last = std::min(call.request.body.rfind('&'), call.request.body.size());
    const std::string signature = call.request.body.substr(last), content = call.request.body.substr(0, last);
    const bool isOfStore = signature.rfind("&sig=", 0) == 0;
    // When a name occurs twice, the later pair replaces the earlier one.
    std::map<std::string, std::string> pairs; // in the order of their names
    for (const std::string &pair : split(content, '&'))
        pairs[pair.substr(0, pair.find('='))] = pair;
    // The body b=2&a=1 is signed as "&a=1&b=2" in the store's forms and as "a=1b=2" in the others,
    // each time after the secret.
    std::string text;
    for (const auto &[name, pair] : pairs)
        text += (isOfStore ? "&" : "") + pair;
    // The form does not say whose secret signed it, so each of these is tried.
    for (const char *purpose : {"start", "services", "accounts"}) {
        if (signature == (isOfStore ? "&sig=" : "&signature=") + hex(md5(productKey(purpose).secret + text)))
            return;
    }
    throw Refusal{WrongSignature, "the form's signature is not the MD5 of a secret and " + text};
}

void signedFormOfUser(Call &call)
{
    signedForm(call);
    const Json fields = fieldsOf(call.request);
    findAccount(call, optionalText(fields, "token"));
    // "uid" may be absent, and a const Json must not be indexed with a name it lacks. findAccount
    // has made sure that call.account is not null.
    if (fields.contains("uid") && fields["uid"] != std::to_string(call.account->at("id").get<int>()))
        throw Refusal{SessionEnded, "\"uid\" is not the id of the user"};
}

void signedIn(Call &call)
{
    signedByClient(call);
    findAccount(call, call.request.header("token"));
}

void signedForPlatform(Call &call)
{
    const Request &request = call.request;
    if (request.header("AppName") != deployment::text("videoPlatform.applicationName"))
        throw Refusal{InvalidParameter, "AppName is not the name of this application"};
    for (const char *header : {"DeviceId", "Version", "DeviceType"}) {
        if (request.header(header).empty())
            throw Refusal{InvalidParameter, std::string("the header \"") + header + "\" is missing"};
    }
    // "sign" stands in the body of a form and otherwise in the query, which has to be decoded
    // first. A JSON body is added in signatureForPlatform.
    const bool isForm = request.header("Content-Type").find("form") != std::string::npos;
    checkSignature(request, isForm ? request.body : decodePercent(request.query));
}

void signedInAtPlatform(Call &call)
{
    signedForPlatform(call);
    // This comes first because a forgotten token has a refusal of its own here, different from
    // that for an unknown one.
    if (call.isTokenForgotten)
        throw Refusal{PlatformTokenExpired, "the token is too old"};
    if (!call.state.sessions.find(call.request.header("AuthorizationToken")))
        throw Refusal{PlatformLoginMissing, "the header \"AuthorizationToken\" names no session"};
}

void signedForDevice(Call &call)
{
    signedInAtPlatform(call);
    const Json fields = fieldsOf(call.request);
    const Sessions::Session *session = call.state.sessions.find(call.request.header("AuthorizationJwtoken"));
    // Requests spell the field in three ways. One that equals the user of the token's session is
    // enough.
    for (const char *name : {"macId", "mac_id", "macid"}) {
        if (!session || optionalText(fields, name) != session->user)
            continue;
        const Json *camera = call.state.organisation.find("cameras", "deviceId", session->user);
        // Only paths under dcs/ are bound to a host: there the camera must be addressed at the
        // host that deviceHost gives for it.
        if (camera && call.request.path.rfind("dcs/", 0) == 0 &&
            call.request.header("Host") != deviceHost(call, *camera))
            throw Refusal{DeviceHasMoved, "another region has the camera"};
        return;
    }
    // Also reached with a valid token when the fields name another camera.
    throw Refusal{DeviceTokenExpired, "the header \"AuthorizationJwtoken\" is not the camera's token"};
}

void signedAddress(Call &call)
{
    // The headers that signedForPlatform demands are not asked for here, so this calls
    // checkSignature directly.
    checkSignature(call.request, decodePercent(call.request.query));
    if (call.isTokenForgotten || !call.state.sessions.find(optionalText(fieldsOf(call.request), "AuthorizationToken")))
        throw Refusal{PlatformLoginMissing, "\"AuthorizationToken\" names no session"};
}

} // namespace testbed
