#pragma once

#include <nlohmann/json.hpp>

#include <stdexcept>
#include <string>

namespace deployment {

// What is wrong with a settings file, and where. It never holds a value of the file, as that may be a secret.
class Mistake : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// What a setting holds, in words for people: "a text in quotes". Two values with the same words are of one kind.
std::string kindOf(const nlohmann::json &value);

// Reads JSON with comments. Throws a Mistake that begins with `file` and the place in it.
nlohmann::json parse(const std::string &content, const std::string &file);

// Puts the values of `chosen` in place of the defaults in `settings`; what it leaves out stays as it is. Throws a
// Mistake when it holds an unknown name or a value of another kind than the default.
void choose(nlohmann::json &settings, const nlohmann::json &chosen, const std::string &file);

// Fills the address of the service in wherever a text says "{service}".
void fillInService(nlohmann::json &settings);

} // namespace deployment
