#pragma once

#include <Brannock/Export.h>

#include <Tervain/Singleton.h>

#include <cstdint>

namespace qv {

enum _HOST_TYPE_E : std::int32_t {
    HOST_RELAY_LIST = 0, // assigns relay servers to devices
    HOST_UPDATE = 1,
    HOST_RELAY = 2,
    HOST_SECOND_RELAY = 3, // the same as HOST_RELAY
    HOST_STUN = 4,
    HOST_ORGANISATION = 5,
    HOST_ADS = 6,
    HOST_API = 7,
    HOST_CAAS = 8,
    HOST_MQTT = 9,
    HOST_FILES = 10,
    HOST_NATIONAL_STANDARD = 11,
    HOST_WEB_PAGES = 12,
    HOST_VIDEO = 13,
    HOST_NONE = 14, // always empty
    HOST_CALLS = 15,
    HOST_SECOND_FAMILY = 16,
    HOST_VIDEO_WEB_PAGES = 17 // the same as HOST_VIDEO
};

// The URLs of the services on the platform that the local settings choose. They come from the deployment settings.
// Thread-safe.
class QvHostConfig : public Base::CSingleton<QvHostConfig>
{
public:
    BRANNOCK_API QvHostConfig();

    // Ends in a slash; empty for a kind that does not exist. The string stays until the process ends.
    BRANNOCK_API const char *GetHostUrl(_HOST_TYPE_E type) const;

    // True on both platforms: the player engine and its services rely on it.
    BRANNOCK_API bool isStgUrl() const;
    BRANNOCK_API bool isOverseas() const;
};

// The same for code that has no object of its own.
BRANNOCK_API const char *GetHostUrl(_HOST_TYPE_E type);
BRANNOCK_API bool IsStgUrl();
BRANNOCK_API bool IsOverseas();

} // namespace qv
