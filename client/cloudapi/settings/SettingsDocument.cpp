#include "cloudapi/settings/SettingsDocument.h"

#include <Tervain/Logger.h>

#include <algorithm>
#include <string_view>

namespace qv {

const XmlElement *settingsIn(std::string &text, XmlDocument &document, const char *caller)
{
    // The parser recurses for nested elements, so a document of nothing but start tags would exhaust the stack.
    constexpr int maxTags = 10000;
    if (std::count(text.begin(), text.end(), '<') > maxTags)
        return nullptr;
    try {
        document.parse<0>(text.data());
    } catch (const cereal::rapidxml::parse_error &) {
        return nullptr;
    }
    const XmlElement *element = &document;
    for (const char *name : {"profile", "general"}) {
        element = element->first_node(name);
        if (!element) {
            Log::write(spdlog::level::err, "QvNetwork", caller, "ParseDeviceCurrentSetting,Can't find node {}", name);
            return nullptr;
        }
    }
    return element;
}

const XmlElement *supportedSetting(const XmlElement &settings, const char *name)
{
    const XmlElement *const element = settings.first_node(name);
    return element && isText(element->first_attribute("support"), "1") ? element : nullptr;
}

bool isText(const XmlValue *value, const char *text)
{
    return value && std::string_view(value->value(), value->value_size()) == text;
}

} // namespace qv
