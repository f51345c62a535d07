/*
 * Wraps JsonCpp so that outside text can be read without exceptions. ParseJsonObject admits
 * objects alone, the typed getters all go through Member and then check the type, and two helpers
 * build and print values.
 */
#include "common/Json.h"

#include <json/reader.h>
#include <json/writer.h>

#include <memory>

namespace KESH {

std::optional<Json::Value> ParseJsonObject(std::string_view text)
{
    Json::CharReaderBuilder builder;
    // Deeper nesting makes the parser throw, which is caught below, instead of using up the
    // thread's stack.
    builder["stackLimit"] = 100;
    const std::unique_ptr<Json::CharReader> reader(builder.newCharReader());
    Json::Value root;
    try {
        if (!text.empty() && reader->parse(text.data(), text.data() + text.size(), &root, nullptr) && root.isObject())
            return root;
    } catch (const Json::Exception &) {
        // Nested too deeply.
    }
    return std::nullopt;
}

const Json::Value &Member(const Json::Value &object, const char *name)
{
    // JsonCpp's own lookup does not accept a number or string as the object, hence the check. The
    // reference points into `object` and must not outlive it.
    return object.isObject() ? object[name] : Json::Value::nullSingleton();
}

std::optional<std::string> StringMember(const Json::Value &object, const char *name)
{
    const Json::Value &member = Member(object, name);
    return member.isString() ? std::optional(member.asString()) : std::nullopt;
}

std::optional<int> IntMember(const Json::Value &object, const char *name)
{
    const Json::Value &member = Member(object, name);
    // Goes by value, not notation: 5.0 gives 5, while 5.5 and 3000000000 give nothing. Int64Member
    // takes the latter.
    return member.isInt() ? std::optional(member.asInt()) : std::nullopt;
}

std::optional<long long> Int64Member(const Json::Value &object, const char *name)
{
    const Json::Value &member = Member(object, name);
    return member.isInt64() ? std::optional<long long>(member.asInt64()) : std::nullopt;
}

std::optional<bool> BoolMember(const Json::Value &object, const char *name)
{
    const Json::Value &member = Member(object, name);
    return member.isBool() || member.isNumeric() ? std::optional(member.asBool()) : std::nullopt;
}

std::string JsonToText(const Json::Value &value)
{
    Json::StreamWriterBuilder builder;
    builder["indentation"] = "";
    builder["emitUTF8"] = true;
    return Json::writeString(builder, value);
}

Json::Value JsonObject(std::initializer_list<std::pair<const char *, Json::Value>> members)
{
    Json::Value object(Json::objectValue);
    // A name that is given twice keeps its last value.
    for (const auto &[name, value] : members)
        object[name] = value;
    return object;
}

} // namespace KESH
