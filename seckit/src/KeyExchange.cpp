#include "KeyExchange.h"

#include "HttpClient.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/LocalTime.h>
#include <Zeddon/Zeddon.h>

#include <cjson/cJSON.h>

#include <algorithm>

namespace zeddon {
namespace {

using Json = Owned<cJSON, cJSON_Delete>;

constexpr char protocolVersion[] = "1.0";
constexpr char applicationId[] = "45763596";
constexpr int serverSuccess = 100;
constexpr size_t deviceKeyLength = 16;
constexpr size_t maxEncryptedKeyLength = 8191;

std::string keyServerUrl()
{
    const int environment = deployment::number("keyServer.environment");
    const std::string path = environment == 4 ? "/iot/snapshot/zeddon/raw" : "/iot/zeddon/raw";
    if (environment == 2)
        return "http://" + deployment::text("keyServer.secondTestHost") + ":9090" + path;
    if (environment == 3)
        return "http://" + deployment::text("keyServer.privateHost") + ":30501" + path;
    if (environment != 0 && environment != 4)
        return "http://" + deployment::text("keyServer.testHost") + ":10080" + path;

    std::string host = deployment::text("keyServer.host");
    if (const size_t scheme = host.find("://"); scheme != host.npos)
        host.erase(0, scheme + 3);
    host.resize(std::min(host.find('/'), host.size())); // as for other services, the URL may end in a slash
    return "https://" + host + (host.find(':') == host.npos ? ":20443" : "") + path;
}

void addStrings(cJSON *object, std::initializer_list<std::pair<const char *, std::string>> members)
{
    for (const auto &[name, value] : members) {
        if (!cJSON_AddStringToObject(object, name, value.c_str()))
            throw std::bad_alloc();
    }
}

std::string innerRequest(const KeyRequest &request, const std::string &time)
{
    const Block mac = md5(std::string(protocolVersion) + sdkVersion + time + applicationId + time + request.userId +
                          request.deviceId + request.extParam);
    const Json root(cJSON_CreateObject());
    addStrings(cJSON_AddObjectToObject(root.get(), "header"), {{"version", protocolVersion},
                                                               {"sdkversion", sdkVersion},
                                                               {"msgid", time},
                                                               {"appid", applicationId},
                                                               {"systemtime", time},
                                                               {"mac", toHex(bytesOf(mac))}});
    addStrings(cJSON_AddObjectToObject(root.get(), "body"),
               {{"userid", request.userId}, {"iotid", request.deviceId}, {"extParam", request.extParam}});
    const Owned<char, cJSON_free> text(cJSON_PrintUnformatted(root.get()));
    if (!text)
        throw std::bad_alloc();
    return text.get();
}

const cJSON *member(const Json &root, const char *object, const char *name)
{
    return cJSON_GetObjectItem(cJSON_GetObjectItem(root.get(), object), name);
}

std::string stringOf(const cJSON *item)
{
    return cJSON_IsString(item) ? item->valuestring : "";
}

std::optional<std::string> decryptDeviceKey(const std::string &hex, const Block &replyKey)
{
    std::optional<std::string> key = hex.size() <= maxEncryptedKeyLength ? fromHex(hex) : std::nullopt;
    if (!key || key->empty() || key->size() % blockSize != 0)
        return std::nullopt;
    auto *const bytes = reinterpret_cast<uint8_t *>(key->data());
    decryptAes(replyKey, bytes, key->size(), bytes);
    const size_t padding = uint8_t(key->back());
    if (key->find('\0') != key->npos || padding > blockSize || padding % 2 != 0)
        return std::nullopt;
    return key->substr(0, key->size() - padding);
}

int readReply(const std::string &body, const std::string &requestTime, std::string &deviceKey)
{
    const Json reply(cJSON_ParseWithLength(body.data(), body.size()));
    const cJSON *const result = member(reply, "header", "resultcode");
    if (!cJSON_IsNumber(result))
        return ZEDDON_ERR_RESPONSE;
    if (const int code = result->valueint; code != serverSuccess) {
        const bool looksLikeSuccess = code == 0 || code == ZEDDON_OK || code == ZEDDON_INITING;
        return looksLikeSuccess ? ZEDDON_ERR_RESPONSE : code;
    }

    const std::string replyTime = stringOf(member(reply, "header", "systemtime"));
    const auto key = decryptDeviceKey(stringOf(member(reply, "body", "encZEDDON")),
                                      md5(requestTime + replyTime + deployment::text("keyServer.replySecret")));
    if (replyTime.empty() || !key)
        return ZEDDON_ERR_RESPONSE;
    deviceKey = *key;
    return deviceKey.size() == deviceKeyLength ? ZEDDON_OK : ZEDDON_ERR_NETWORK;
}

Block zeddon_mgr_parse_72_bytes_devkey_to_zeddon(const std::string &deviceId, const std::string &deviceKey)
{
    return md5(deviceId + deviceKey);
}

Block zeddon_mgr_parse_12_bytes_devkey_to_zeddon(const std::string &deviceId, const std::string &deviceKey)
{
    return md5(deviceId + deviceKey.substr(0, 12));
}

Block zeddon_mgr_parse_08_bytes_devkey_to_zeddon(const std::string &deviceId, const std::string &deviceKey)
{
    uint64_t number = 0;
    for (const char digit : deviceKey.substr(0, 15))
        number = number << 4 | uint64_t(std::max(hexDigitValue(digit), 0));
    std::string digits = toBase62(number);
    digits.insert(0, 8 - std::min<size_t>(digits.size(), 8), '0');
    return md5(deviceId + digits.substr(0, 8));
}

} // namespace

int fetchStreamKeys(const KeyRequest &request, StreamKeys &keys)
{
    const std::string time = os::localTimeText("%Y%m%d%H%M%S", std::time(nullptr));
    const auto encrypted = encryptForKeyServer(innerRequest(request, time));
    if (!encrypted)
        return ZEDDON_ERR_NETWORK;
    const auto response = post(keyServerUrl(), "{\"data\":\"" + toHex(*encrypted) + "\"}");
    if (!response)
        return ZEDDON_ERR_NETWORK;

    std::string deviceKey;
    if (const int result = readReply(*response, time, deviceKey); result != ZEDDON_OK)
        return result;
    keys = {zeddon_mgr_parse_72_bytes_devkey_to_zeddon(request.deviceId, deviceKey),
            zeddon_mgr_parse_12_bytes_devkey_to_zeddon(request.deviceId, deviceKey),
            zeddon_mgr_parse_08_bytes_devkey_to_zeddon(request.deviceId, deviceKey)};
    return ZEDDON_OK;
}

} // namespace zeddon
