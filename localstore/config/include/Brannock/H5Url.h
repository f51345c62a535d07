#pragma once

#include <Brannock/Export.h>

#include <cstdint>
#include <string>

// The URLs of the service's web pages that the client shows. They carry the user's token. Thread-safe.
namespace qv {

enum _H5URL_TYPE_E : std::int32_t {
    H5URL_LOGIN = 0,
    H5URL_STORE_MANAGE = 1,
    H5URL_EVENT_LIST = 2,
    H5URL_UPDATE_USER_PASSWORD = 3,
    H5URL_ADD_DEVICE_WIRED = 4,
    H5URL_ADD_DEVICE_WIRELESS = 5,
    H5URL_DEVICE_MANAGE = 6,
    H5URL_DEVICE_POLL_ADD = 7,
    H5URL_DEVICE_POLL_EDIT = 8,
    H5URL_SYSTEM_MANAGE = 9,
    H5URL_ATTENDANCE = 10,
    H5URL_HEARTBEAT = 11,
    H5URL_FEEDBACK = 12,
    H5URL_MAP_VIEW = 13,
    H5URL_COORDINATE = 14,
    H5URL_BACKGROUND_TASK = 15,
    H5URL_EMAIL_AUTHENTICATION = 16,
    H5URL_OR_VIDEO_PERMISSIONS = 17,
    H5URL_V_VIDEO_PERMISSIONS = 18,
    H5URL_ORGANIZATION_CERTIFICATION = 19,
    H5URL_ALARM_CENTER = 20
};

struct _UrlDetailConfig
{
    std::int32_t width = 0; // of the window that shows the page
    std::int32_t height = 0;
    std::string path; // below the host
};

// The page's whole URL: more parameters can be added with "&". Empty for a page that does not exist.
BRANNOCK_API std::string GetH5Url(_H5URL_TYPE_E page, bool withTimestamp);

// The same page on the host HOST_VIDEO_WEB_PAGES.
BRANNOCK_API std::string GetH5UrlTemp(_H5URL_TYPE_E page, bool withTimestamp);

BRANNOCK_API _UrlDetailConfig GetH5Info(_H5URL_TYPE_E page);

// Sets the signed-in user for all URLs built from now on. Three empty strings mean nobody.
BRANNOCK_API void QvSetBmsUserInfos(const std::string &token, const std::string &userName,
                                    const std::string &productKey);

// Valid until the next URL is built, which resets it from the local settings.
BRANNOCK_API void QvSetWebLoginTypeValue(const std::string &value);

// Append "key=value", after an "&" when asked. Values go in as they are: encode what may hold special characters.
BRANNOCK_API void QvConcatKeyValue(std::string &url, const char *key, const char *value, bool withAmp);
BRANNOCK_API void QvConcatKeyValue(std::string &url, const std::string &key, const std::string &value, bool withAmp);
BRANNOCK_API void QvConcatTimeStamp(std::string &url, bool withAmp);

} // namespace qv
