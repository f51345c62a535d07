/*
 * Builds page URLs from a host, a row of the page table and the data of the signed-in user. Both
 * public getters go through buildUrl, which copies the user under the mutex and then works on that
 * copy alone. A URL that is already built keeps the old user's data.
 */
#include <Brannock/H5Url.h>

#include <Brannock/QvHostConfig.h>
#include <Brannock/QvLocalConfig.h>

#include "PcMacAddress.h"

#include <Deployment/Deployment.h>

#include <curl/curl.h>

#include <chrono>
#include <memory>
#include <mutex>
#include <utility>

namespace qv {

namespace {

// In the order of the pages' numbers.
const _UrlDetailConfig pages[] = {
    {803, 526, "/bms/pc/login"},
    {800, 600, "pc/homepage/store-manage?"},
    {1116, 782, "pc/homepage/event-list?"},
    {800, 600, "pc/homepage/update-user-password?"},
    {800, 600, "pc/homepage/add-device?tab=wired"},
    {800, 600, "pc/homepage/add-device?tab=wireless"},
    {800, 600, "pc/homepage/device-manage?"},
    {800, 600, "pc/homepage/device-poll?"},
    {800, 600, "pc/homepage/device-poll?"},
    {800, 600, "pc/homepage/system-manage?"},
    {800, 600, "pc/homepage/attendance/check?"},
    {397, 526, "pc/heartbeat?"},
    {397, 526, "promoteEdit/feedback?"},
    {397, 526, "pc/homepage/map-view?"},
    {397, 526, "smartSecurityWeb/coordinate?"},
    {0, 0, "pc/task/run?"},
    {403, 526, "pc/homepage/emailauthentication?"},
    {403, 526, "pc/homepage/orvideopermissions?"},
    {403, 526, "pc/homepage/vVideoPermissions?"},
    {403, 526, "pc/homepage/organizationCertification?"},
    {397, 526, "pc/homepage/subscribe-manage?"},
};

struct PageUser
{
    std::string token;
    std::string name;
    std::string productKey;
    std::string webLoginType;
};

std::mutex userMutex; // guards user
PageUser user;

// Returns a copy, so that the lock isn't held while the URL is put together. The login type is set
// anew from the local settings at each call.
PageUser currentUser()
{
    const bool isByCode = localConfigInstance()->GetLoginType() == 0;
    const std::lock_guard<std::mutex> lock(userMutex);
    user.webLoginType = isByCode ? "verifyCode" : "password";
    return user;
}

std::string encoded(const std::string &value)
{
    // libcurl allocates the text, so curl_free must release it. For a length of 0 libcurl measures
    // the text itself, which works because data() ends in a null character.
    const std::unique_ptr<char, void (*)(void *)> text(
        curl_easy_escape(nullptr, value.data(), static_cast<int>(value.size())), curl_free);
    return text ? text.get() : "";
}

// Joins host and path with one slash, and leaves the query ready for the next parameter.
std::string pageAddress(std::string host, const std::string &path)
{
    // The host ends in a slash, so one of the two has to go. Neither string may be empty here.
    if (path.front() == '/')
        host.pop_back();
    const auto query = path.find('?');
    // "pc/heartbeat?" stays as it is, "add-device?tab=wired" gets an "&", and "/bms/pc/login" gets
    // a "?".
    const bool isOpen = query == path.size() - 1;
    return host + path + (isOpen ? "" : query == std::string::npos ? "?" : "&");
}

std::string buildUrl(_HOST_TYPE_E hostType, _H5URL_TYPE_E page, bool withTimestamp)
{
    const std::string host = GetHostUrl(hostType), path = GetH5Info(page).path;
    // An unknown page has an empty path, which pageAddress could not handle.
    if (host.empty() || path.empty())
        return "";

    const PageUser pageUser = currentUser();
    const std::pair<const char *, std::string> parameters[] = {
        {"version", pageUser.webLoginType == "verifyCode" ? "2.2.4" : "1.1000.3.45"},
        {"bundleId", deployment::text("webPages.bundleIdentifier")},
        {"protocolVersion", "1"},
        {"macAddress", GetPcMacAddress()},
        {"org_type", "1"},
        {"webTheme", "default"},
        {"bmsToken", pageUser.token},
        {"bmsUsername", pageUser.name},
        {"productKey", pageUser.productKey},
        {"webLoginType", pageUser.webLoginType},
    };
    std::string url = pageAddress(host, path);
    // pageAddress has already written the separator for the first parameter, so only the later
    // ones bring their own "&": "pc/heartbeat?version=2.2.4&bundleId=" and so on.
    bool isFollowing = false;
    for (const auto &[key, value] : parameters) {
        QvConcatKeyValue(url, key, encoded(value), isFollowing);
        isFollowing = true;
    }
    if (withTimestamp)
        QvConcatTimeStamp(url, isFollowing);
    return url;
}

} // namespace

std::string GetH5Url(_H5URL_TYPE_E page, bool withTimestamp)
{
    return buildUrl(HOST_WEB_PAGES, page, withTimestamp);
}

std::string GetH5UrlTemp(_H5URL_TYPE_E page, bool withTimestamp)
{
    return buildUrl(HOST_VIDEO_WEB_PAGES, page, withTimestamp);
}

_UrlDetailConfig GetH5Info(_H5URL_TYPE_E page)
{
    // The cast turns a negative number into a huge one, so a single comparison rejects both ends.
    // Valid numbers are 0 to 20, one for each row of the table.
    const auto index = static_cast<std::size_t>(page);
    return index < std::size(pages) ? pages[index] : _UrlDetailConfig();
}

void QvSetBmsUserInfos(const std::string &token, const std::string &userName, const std::string &productKey)
{
    // All three change under one lock, so that no URL mixes the token of one user with the name of
    // another.
    const std::lock_guard<std::mutex> lock(userMutex);
    user.token = token;
    user.name = userName;
    user.productKey = productKey;
}

void QvSetWebLoginTypeValue(const std::string &value)
{
    const std::lock_guard<std::mutex> lock(userMutex);
    user.webLoginType = value;
}

void QvConcatKeyValue(std::string &url, const char *key, const char *value, bool withAmp)
{
    // A null key or value leaves the URL unchanged, since a std::string must not be made from
    // null.
    if (key && value)
        QvConcatKeyValue(url, std::string(key), std::string(value), withAmp);
}

void QvConcatKeyValue(std::string &url, const std::string &key, const std::string &value, bool withAmp)
{
    url += (withAmp ? "&" : "") + key + "=" + value;
}

void QvConcatTimeStamp(std::string &url, bool withAmp)
{
    using namespace std::chrono;
    // Milliseconds since 1970. Digits need no encoding.
    const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    QvConcatKeyValue(url, "timestamp", std::to_string(now), withAmp);
}

} // namespace qv
