#pragma once

#include <nlohmann/json.hpp>

#include <string>

namespace testbed {

using Json = nlohmann::json;

// What organisation.json holds; requests change it in memory only.
class Organisation
{
public:
    // Throws std::runtime_error that names the place of a mistake in the file.
    explicit Organisation(const std::string &file);

    Json &operator[](const std::string &member) { return m_content.at(member); }

    // The item of a list whose `member` has this value; null when there is none.
    Json *find(const std::string &list, const std::string &member, const Json &value);

private:
    Json m_content;
};

} // namespace testbed
