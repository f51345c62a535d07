#include <Brannock/QvCityConfig.h>

#include <Brannock/QvLocalConfig.h>

#include "Utf8.h"

#include <PlatformOs/Folders.h>
#include <Tervain/Logger.h>
#include <Tervain/Paths.h>

#include <cereal/macros.hpp> // must precede the rapidxml header

#include <cereal/external/rapidxml/rapidxml.hpp>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

namespace {

namespace xml = cereal::rapidxml;

template <std::size_t size>
void copyText(char (&field)[size], const std::string &text)
{
    config::beginningOf(text, size - 1).copy(field, size - 1);
}

std::string attribute(const xml::xml_node<> &element, const char *name)
{
    const xml::xml_attribute<> *found = element.first_attribute(name);
    return found ? std::string(found->value(), found->value_size()) : "";
}

// The pages that show the names take nothing but UTF-8.
std::string validName(const std::string &name)
{
    if (Base::ConvertWStringToString(Base::ConvertStringToWString(name)) == name)
        return name;
    std::fprintf(stderr, "The name of a city is not UTF-8 and stays empty.\n");
    return "";
}

CITY_ITEM cityOf(const xml::xml_node<> &element)
{
    CITY_ITEM city = {};
    copyText(city.name, validName(std::string(element.value(), element.value_size())));
    copyText(city.id, attribute(element, "id"));
    copyText(city.value, attribute(element, "value"));
    return city;
}

// Throws a parse_error when the content is no XML.
std::vector<CITY_ITEM> citiesIn(std::string content)
{
    std::vector<CITY_ITEM> cities;
    xml::xml_document<> document;
    document.parse<0>(content.data());
    const xml::xml_node<> *root = document.first_node();
    const xml::xml_node<> *element = root ? root->first_node("timezone") : nullptr;
    for (; element; element = element->next_sibling("timezone"))
        cities.push_back(cityOf(*element));
    return cities;
}

class QvCityConfig
{
public:
    static QvCityConfig &Instance()
    {
        static QvCityConfig *const instance = new QvCityConfig;
        return *instance;
    }

    void InitializeCityConfig(bool chinese)
    {
        const char function[] = "QvCityConfig::InitializeCityConfig";
        const std::string file = os::settingsFile(chinese ? "timezones-zh.xml" : "timezones-en.xml");
        std::string content;
        if (file.empty())
            return Log::info(function, "timezone file not exist!!!");
        if (!os::readFile(file, content))
            return Log::warn(function, "{}: this file cannot be read, so its cities are missing", file);
        try {
            const std::vector<CITY_ITEM> cities = citiesIn(content);
            m_cities.insert(m_cities.end(), cities.begin(), cities.end());
        } catch (const xml::parse_error &error) {
            Log::warn(function, "{}: {}, so its cities are missing", file, error.what());
        }
    }

    const std::vector<CITY_ITEM> &Cities() const { return m_cities; }

private:
    std::vector<CITY_ITEM> m_cities;
};

const CITY_ITEM &cityAt(std::int32_t index)
{
    static const CITY_ITEM none = {};
    const std::vector<CITY_ITEM> &cities = QvCityConfig::Instance().Cities();
    return index >= 0 && static_cast<std::size_t>(index) < cities.size() ? cities[index] : none;
}

template <typename Condition>
std::int32_t indexOfFirst(Condition condition)
{
    const std::vector<CITY_ITEM> &cities = QvCityConfig::Instance().Cities();
    const auto found = std::find_if(cities.begin(), cities.end(), condition);
    return found == cities.end() ? 0 : static_cast<std::int32_t>(found - cities.begin());
}

} // namespace

std::int32_t InitializeCityConfig(bool chinese)
{
    QvCityConfig::Instance().InitializeCityConfig(chinese);
    return 0;
}

void GetTotalCityItems(const CITY_ITEM *&items, std::int32_t &count)
{
    const std::vector<CITY_ITEM> &cities = QvCityConfig::Instance().Cities();
    items = cities.empty() ? nullptr : cities.data();
    count = static_cast<std::int32_t>(cities.size());
}

const char *GetCityValue(std::int32_t index)
{
    return cityAt(index).value;
}

const char *GetCurCity()
{
    return cityAt(localConfigInstance()->GetCurAddDeviceIndex()).name;
}

const char *CurAddDeviceCityValue()
{
    return cityAt(localConfigInstance()->GetCurAddDeviceIndex()).value;
}

std::int32_t GetIndexByCityId(const char *id)
{
    return indexOfFirst([id](const CITY_ITEM &city) { return std::strcmp(city.id, id) == 0; });
}

std::int32_t GetIndexByTimeZone(const char *timeZone)
{
    return indexOfFirst([timeZone](const CITY_ITEM &city) { return std::strstr(city.value, timeZone) != nullptr; });
}
