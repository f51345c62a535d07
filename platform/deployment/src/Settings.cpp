/*
 * Turns JSON text into a tree, lays the user's choices over the defaults and then puts the service
 * address into the strings. The defaults serve as the schema: a name has to exist there, and the
 * default's value decides the kind that its replacement must have. Mistakes surface as a
 * SettingsError that starts with the file, followed by a position for bad syntax or a dotted path
 * for a bad setting.
 */
#include "Settings.h"

#include <algorithm>
#include <limits>

namespace deployment {

using nlohmann::json;

namespace {

bool isText(const json &value)
{
    return value.is_string();
}

bool isWholeNumber(const json &value)
{
    using Limits = std::numeric_limits<int>;
    // The parser keeps wider integers than int. 3000000000 fails here and is refused by its kind,
    // before get<int>() could cut it.
    return value.is_number_integer() && value >= Limits::min() && value <= Limits::max();
}

// The parser's message quotes the offending input, so only the part about what it expected is used.
std::string expectation(const std::string &parserMessage)
{
    // The first match wins. A broken string in place of a name has its own sign and also ";
    // expected string literal", so the signs of broken strings come first.
    static const std::pair<const char *, const char *> expectations[] = {
        {"U+000A (LF) must be escaped", "a closing quote"},
        {"missing closing quote", "a closing quote"},
        {"after backslash", "\\\\ for a backslash"},
        {"ill-formed UTF-8", "UTF-8"},
        {"; expected '}'", "\",\" or \"}\""},
        {"; expected ']'", "\",\" or \"]\""},
        {"; expected ':'", "\":\""},
        {"; expected string literal", "a name in quotes, or no comma before"},
        {"; expected end of input", "nothing more"},
    };
    for (const auto &[sign, expected] : expectations) {
        if (parserMessage.find(sign) != std::string::npos)
            return expected;
    }
    return "a value";
}

std::string placeOf(size_t byte, const std::string &content)
{
    // `byte` counts from 1 and is the last one read: for 14, 13 bytes lie before it, which gives
    // column 14 on the first line. There, find_last_of returns npos, and adding 1 wraps it to 0.
    // Columns count bytes, not characters.
    const std::string before = content.substr(0, byte > 0 ? byte - 1 : 0);
    const auto line = std::count(before.begin(), before.end(), '\n') + 1;
    const auto column = before.size() - (before.find_last_of('\n') + 1) + 1;
    return std::to_string(line) + ":" + std::to_string(column);
}

std::string namesIn(const json &group)
{
    std::string names;
    for (const auto &item : group.items())
        names += (names.empty() ? "" : ", ") + item.key();
    return names;
}

void chooseIn(json &group, const json &chosen, const std::string &place)
{
    for (const auto &[name, value] : chosen.items()) {
        const std::string itsPlace = place + name;
        // Has to come before group[name], which would add an unknown name.
        if (!group.contains(name))
            throw SettingsError(itsPlace + ": there is no such setting, only " + namesIn(group));
        json &setting = group[name];
        if (kindOf(value) != kindOf(setting))
            throw SettingsError(itsPlace + ": expected " + kindOf(setting));
        // Groups merge name by name; a list is replaced as a whole.
        if (setting.is_object())
            chooseIn(setting, value, itsPlace + ".");
        else
            setting = value;
    }
}

void replaceAll(std::string &text, const std::string &from, const std::string &to)
{
    // Continues behind the inserted text, so a replacement that contains `from` cannot cause an
    // endless loop.
    for (auto at = text.find(from); at != std::string::npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

void fillIn(json &value, const std::string &service)
{
    if (value.is_string())
        replaceAll(value.get_ref<std::string &>(), "{service}", service);
    else if (value.is_structured()) {
        for (json &part : value)
            fillIn(part, service);
    }
}

} // namespace

std::string kindOf(const json &value)
{
    if (isText(value))
        return "a text in quotes";
    if (value.is_boolean())
        return "true or false";
    if (isWholeNumber(value))
        return "a whole number";
    // An empty list passes too, which lets json::array() stand for this kind.
    if (value.is_array() && std::all_of(value.begin(), value.end(), isText))
        return "a list of texts";
    if (value.is_object())
        return "a group in braces";
    return "something else";
}

json parse(const std::string &content, const std::string &file)
{
    const bool throwing = true, withComments = true;
    try {
        return json::parse(content, nullptr, throwing, withComments);
    } catch (const json::parse_error &error) {
        throw SettingsError(file + ":" + placeOf(error.byte, content) + ": expected " + expectation(error.what()));
    } catch (const json::out_of_range &) {
        // This exception carries no position.
        throw SettingsError(file + ": a number in it is too large");
    }
}

void choose(json &settings, const json &chosen, const std::string &file)
{
    if (!chosen.is_object())
        throw SettingsError(file + ": expected " + kindOf(settings));
    chooseIn(settings, chosen, file + ": ");
}

void fillInService(json &settings)
{
    std::string &service = settings["service"].get_ref<std::string &>();
    while (!service.empty() && service.back() == '/')
        service.pop_back();
    // Passes a copy, as fillIn also visits the "service" string itself and would otherwise change
    // the text it is inserting.
    fillIn(settings, std::string(service));
}

} // namespace deployment
