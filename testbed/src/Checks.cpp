#include "Checks.h"

#include "Crypto.h"
#include "Texts.h"

#include <Deployment/Deployment.h>

#include <algorithm>
#include <map>

namespace testbed {

namespace {

std::string deciphered(const std::string &setting)
{
    return decipherAes(fromBase64(deployment::text(setting)), deployment::text("ciphers.aesKey"),
                       deployment::text("ciphers.aesIv"));
}

std::string secretOf(const std::string &accessKey)
{
    for (const char *purpose : {"start", "services", "accounts"}) {
        const ProductKey product = productKey(purpose);
        if (accessKey == product.key)
            return product.secret;
    }
    if (accessKey == deployment::text("organisation.accessKey"))
        return deployment::text("organisation.signingKey");
    throw Refusal{WrongSignature, "Accept-AccessKey is not a key of this service"};
}

bool isTimeInMilliseconds(const std::string &text)
{
    return text.size() == 13 && std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isdigit(c); });
}

} // namespace

ProductKey productKey(const std::string &purpose)
{
    const std::string group = "productKeys." + purpose;
    return {deciphered(group + ".key"), deciphered(group + ".secret")};
}

void openToAll(Call &) {}

void signedByClient(Call &call)
{
    const std::string accessKey = call.request.header("Accept-AccessKey"), time = call.request.header("Accept-Time");
    const std::string secret = secretOf(accessKey);
    if (!isTimeInMilliseconds(time))
        throw Refusal{WrongSignature, "Accept-Time is no time in milliseconds"};
    const std::string path = "/" + call.request.path, content = sha256(signedContent(call.request));
    const std::string key = hmacSha256(accessKey + "|" + time + "|" + path, secret);
    if (call.request.header("Accept-Sign") != hex(hmacSha256(key, content)))
        throw Refusal{WrongSignature,
                      "Accept-Sign does not fit the path " + path + " and content with the SHA-256 " + hex(content)};
}

void signedForm(Call &call)
{
    const size_t last = std::min(call.request.body.rfind('&'), call.request.body.size());
    const std::string signature = call.request.body.substr(last), content = call.request.body.substr(0, last);
    const bool isOfStore = signature.rfind("&sig=", 0) == 0;
    std::map<std::string, std::string> pairs; // in the order of their names
    for (const std::string &pair : split(content, '&'))
        pairs[pair.substr(0, pair.find('='))] = pair;
    std::string text;
    for (const auto &[name, pair] : pairs)
        text += (isOfStore ? "&" : "") + pair;
    for (const char *purpose : {"start", "services", "accounts"}) {
        if (signature == (isOfStore ? "&sig=" : "&signature=") + hex(md5(productKey(purpose).secret + text)))
            return;
    }
    throw Refusal{WrongSignature, "the form's signature is not the MD5 of a secret and " + text};
}

void signedIn(Call &call)
{
    signedByClient(call);
    const Sessions::Session *session = call.state.sessions.find(call.request.header("token"));
    if (!session || call.isTokenForgotten)
        throw Refusal{SessionEnded, "the header \"token\" names no session"};
    call.account = call.state.organisation.find("accounts", "phone", session->user);
    if (!call.account)
        throw Refusal{SessionEnded, "the header \"token\" is not that of an account"};
}

} // namespace testbed
