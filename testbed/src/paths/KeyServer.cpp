/*
 * Gives out the key of a camera to clients that hold a valid token. A request comes as hexadecimal
 * RSA blocks; it is decrypted, parsed and checked before the key is looked up. The reply holds
 * that key encrypted with another one, derived from the request's message id, the time of the
 * reply and a secret of the deployment.
 */
#include "../Checks.h"
#include "../Crypto.h"
#include "../Paths.h"

#include <Deployment/Deployment.h>
#include <Testbed/Protection.h>

#include <strings.h>

#include <cstdio>

namespace testbed {

namespace {

// In bytes, the size of a block for a 1024-bit key; the key file has to match.
constexpr size_t rsaBlockSize = 128;

Json decryptedRequest(const Call &call)
{
    const std::string cipher = fromHex(text(call.fields, "data"));
    std::string plain;
    // RSA decrypts one block at a time, so 256 bytes are taken as two blocks, at 0 and 128, and
    // their plain texts are joined.
    for (size_t at = 0; at < cipher.size(); at += rsaBlockSize)
        plain += decryptRsa(cipher.substr(at, rsaBlockSize), call.state.folder + "/key-server-key.pem");
    return Json::parse(plain);
}

void check(const Call &call, const Json &header, const Json &body)
{
    std::string signedText;
    // The order of the names, header before body, is part of the signature, as the values are
    // joined without separators. Any other order gives another MD5.
    for (const char *name : {"version", "sdkversion", "msgid", "appid", "systemtime"})
        signedText += text(header, name);
    for (const char *name : {"userid", "iotid", "extParam"})
        signedText += text(body, name);
    if (strcasecmp(text(header, "mac").c_str(), hex(md5(signedText)).c_str()) != 0)
        throw Refusal{keyRequestRefused, "\"mac\" does not fit the other fields"};
    if (!call.state.organisation.find("cameras", "deviceId", text(body, "iotid")))
        throw Refusal{keyRequestRefused, "\"iotid\" names no camera"};
    if (!call.state.sessions.find(optionalText(Json::parse(text(body, "extParam"), nullptr, false), "token")))
        throw Refusal{keyRequestRefused, "\"extParam\" has no valid token"};
}

Reply deviceKey(Call &call)
{
    const Json request = decryptedRequest(call), &header = request.at("header"), &body = request.at("body");
    // Refusals by check() turn into a normal reply with the code in its header, which is where
    // this service's clients look for it.
    try {
        check(call, header, body);
    } catch (const Refusal &refusal) {
        std::fprintf(stderr, "The key server refused a request: %s\n", refusal.reason.c_str());
        return replyWith({{"header", {{"resultcode", keyRequestRefused}}}});
    }
    const std::string time = std::to_string(now());
    // The client derives the same key from "systemtime", so the time is taken once and used for
    // both the key and the reply.
    const std::string replyKey = md5(text(header, "msgid") + time + deployment::text("keyServer.replySecret"));
    const std::string key = encryptAes(deviceKeyOf(text(body, "iotid")), replyKey, std::string(16, '\0'));
    return replyWith({{"header", {{"resultcode", 100}, {"systemtime", time}}}, {"body", {{"encZEDDON", hex(key)}}}});
}

} // namespace

void addKeyServer(Paths &paths)
{
    paths.add("POST", "iot/zeddon/raw", openToAll, deviceKey);
    paths.add("POST", "iot/snapshot/zeddon/raw", openToAll, deviceKey);
}

} // namespace testbed
