#pragma once

#include <nlohmann/json.hpp>

#include <stdexcept>
#include <string>

namespace deployment {

// What is wrong with a settings file, and where. It never holds a value of the file, as that may be a secret.
class SettingsError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// The type of a setting in words, such as "a text in quotes". Values with the same description have the same type.
std::string kindOf(const nlohmann::json &value);

// Reads JSON with comments. Throws a SettingsError that begins with `file` and the place in it.
nlohmann::json parse(const std::string &content, const std::string &file);

// Puts the values of `chosen` in place of the defaults in `settings`; what it leaves out stays as it is. Throws a
// SettingsError when it holds an unknown name or a value of another kind than the default.
void choose(nlohmann::json &settings, const nlohmann::json &chosen, const std::string &file);

// Fills the address of the service in wherever a string says "{service}".
void fillInService(nlohmann::json &settings);

} // namespace deployment
