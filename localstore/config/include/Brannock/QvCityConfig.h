#pragma once

#include <Brannock/Export.h>

#include <cstdint>

// The cities from which the user chooses a camera's time zone, from config/timezones-zh.xml or timezones-en.xml. Loaded
// once at start-up; then any thread may read. Returned pointers stay valid until the next load.

struct CITY_ITEM
{
    char name[100];  // the display name, UTF-8
    char id[100];    // "Asia/Shanghai"
    char value[100]; // the value sent to a camera: the id, a space, and the time zone rule
};

// Adds the cities to those that are there. Always 0; without a usable file nothing is added.
BRANNOCK_API std::int32_t InitializeCityConfig(bool chinese);

BRANNOCK_API void GetTotalCityItems(const CITY_ITEM *&items, std::int32_t &count);

// Empty when there is no such city.
BRANNOCK_API const char *GetCityValue(std::int32_t index);

// Of the city that the local settings hold for new cameras; empty when there is none.
BRANNOCK_API const char *GetCurCity();
BRANNOCK_API const char *CurAddDeviceCityValue();

// The first city with this id, or with this text somewhere in its value; 0 when there is none.
BRANNOCK_API std::int32_t GetIndexByCityId(const char *id);
BRANNOCK_API std::int32_t GetIndexByTimeZone(const char *timeZone);
