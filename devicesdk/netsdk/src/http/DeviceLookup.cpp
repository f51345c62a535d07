#include "http/DeviceLookup.h"

#include "helpers/Log.h"
#include "http/Http.h"

#include <curl/curl.h>
#include <json/json.h>

#include <memory>

namespace netsdk {

namespace {

constexpr std::size_t longestResponse = 64 * 1024;

std::size_t append(char *bytes, std::size_t size, std::size_t count, void *response)
{
    auto &text = *static_cast<std::string *>(response);
    if (text.size() + size * count > longestResponse)
        return 0; // ends the transfer
    text.append(bytes, size * count);
    return size * count;
}

// The response, empty when there is none. It may hold passwords, so it is never logged.
std::string get(const std::string &url, const std::string &header = {})
{
    const std::unique_ptr<CURL, void (*)(CURL *)> request(curl_easy_init(), curl_easy_cleanup);
    if (!request)
        return {};
    const std::unique_ptr<curl_slist, void (*)(curl_slist *)> headers(
        header.empty() ? nullptr : curl_slist_append(nullptr, header.c_str()), curl_slist_free_all);
    std::string response;
    curl_easy_setopt(request.get(), CURLOPT_URL, url.c_str());
    curl_easy_setopt(request.get(), CURLOPT_PROTOCOLS_STR, "http");
    curl_easy_setopt(request.get(), CURLOPT_HTTPHEADER, headers.get());
    curl_easy_setopt(request.get(), CURLOPT_WRITEFUNCTION, append);
    curl_easy_setopt(request.get(), CURLOPT_WRITEDATA, &response);
    curl_easy_setopt(request.get(), CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request.get(), CURLOPT_CONNECTTIMEOUT, 10L);
    curl_easy_setopt(request.get(), CURLOPT_TIMEOUT, 10L);
    const CURLcode result = curl_easy_perform(request.get());
    if (result != CURLE_OK) // what has come may be complete nevertheless
        NETSDK_LOG("%s", curl_easy_strerror(result));
    return response;
}

// Null when it is not valid.
Json::Value parse(const std::string &response)
{
    Json::Value document;
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    const bool isValid = reader->parse(response.data(), response.data() + response.size(), &document, nullptr);
    return isValid ? document : Json::Value();
}

// Members of the wrong type count as missing.

Json::Value object(const Json::Value &parent, const char *name)
{
    return parent.isObject() && parent[name].isObject() ? parent[name] : Json::Value(Json::objectValue);
}

std::string text(const Json::Value &parent, const char *name)
{
    return parent[name].isString() ? parent[name].asString() : "";
}

int number(const Json::Value &parent, const char *name)
{
    return parent[name].isInt() ? parent[name].asInt() : 0;
}

} // namespace

std::optional<DeviceRecord> findDevice(const std::string &lookupHost, const std::string &deviceName)
{
    const std::string response =
        get("http://" + lookupHost + "/ddns/Device!toGetDevice.action?oper=1&bean.ddns=" + urlEncoded(deviceName));
    if (response.empty()) {
        NETSDK_LOG("Get device's info failed, Leave COM_AVD_DEV_OpenP2PCamera().");
        return std::nullopt;
    }
    const Json::Value document = parse(response);
    if (document.isNull()) {
        NETSDK_LOG("Parse device's info failed, Leave COM_AVD_DEV_OpenP2PCamera().");
        return std::nullopt;
    }
    const Json::Value device = object(document, "device");
    DeviceRecord record{text(device, "ddnsname"),       text(device, "ip"),       number(device, "port"),
                        text(device, "username"),       text(device, "password"), number(device, "linkTypeId"),
                        number(device, "factoryTypeId")};
    if (record.name.empty() || record.address.empty()) {
        NETSDK_LOG("Device's parameters error, Leave COM_AVD_DEV_OpenP2PCamera().");
        return std::nullopt;
    }
    return record;
}

std::optional<DeviceLogin> findLogin(const std::string &tokenHost, const std::string &deviceId,
                                     const std::string &token, const char *caller)
{
    if (token.find_first_of("\r\n") != std::string::npos) // it would start another header
        return std::nullopt;
    const std::string response = get(
        "http://" + tokenHost + "/api/assign/device/getDeviceUserInfo?uid=" + urlEncoded(deviceId), "token:" + token);
    const Json::Value document = parse(response);
    if (document.isNull()) {
        NETSDK_LOG("Parse COM_AVD_DEV_OpenCameraByDDNSWithToken device's info failed, Leave %s", caller);
        NETSDK_LOG("Response from token server is %d bytes long", int(response.size()));
        return std::nullopt;
    }
    const Json::Value device = object(object(document, "data"), "device");
    DeviceLogin login{text(device, "equipAdmin"), text(device, "equipPass")};
    const bool isGranted = document.isObject() && document["success"].isBool() && document["success"].asBool();
    if (!isGranted || login.userName.empty() || login.password.empty()) {
        NETSDK_LOG("Device's parameters error, Leave %s", caller);
        return std::nullopt;
    }
    return login;
}

} // namespace netsdk
