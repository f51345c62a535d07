#pragma once

#include "cloudapi/settings/DeviceSettings.h"

#include <cereal/macros.hpp> // must precede the rapidxml header

#include <cereal/external/rapidxml/rapidxml.hpp>

#include <string>

// The XML document in which some devices keep their settings: an element for each, in <profile><general>. Those that
// the device has say support="1".
namespace qv {

using XmlDocument = cereal::rapidxml::xml_document<>;
using XmlElement = cereal::rapidxml::xml_node<>;
using XmlValue = cereal::rapidxml::xml_base<>; // of an element or an attribute

// Parses in place: the string is modified and must outlive the document. Returns null when it is not a settings
// document.
const XmlElement *settingsIn(std::string &text, XmlDocument &document, const char *caller);

// Null when the device has no such setting.
const XmlElement *supportedSetting(const XmlElement &settings, const char *name);

// False for null.
bool isText(const XmlValue *value, const char *text);

template <typename Value>
void readSwitch(const XmlElement &settings, const char *name, Setting<Value> &setting)
{
    const XmlElement *const element = supportedSetting(settings, name);
    setting.Support = element != nullptr;
    if (element)
        setting.Value = isText(element, "On");
}

} // namespace qv
