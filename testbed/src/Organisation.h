#pragma once

#include <nlohmann/json.hpp>

#include <algorithm>
#include <map>
#include <string>
#include <vector>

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

    // The same for an item that others refer to. Throws std::out_of_range when it is missing.
    Json &at(const std::string &list, const std::string &member, const Json &value);

    // The cameras or branches whose `member` has this value, in the order of their list. A missing member is null.
    std::vector<Json *> findAll(const std::string &list, const std::string &member, const Json &value);

    // Adds branches below the first root, and online cameras that are spread evenly over them.
    void generate(int branches, int cameras);

private:
    // Valid while its list keeps its size: no request changes the ids or parents that are looked up.
    struct Index
    {
        std::size_t listSize = 0;
        std::map<Json, std::vector<std::size_t>> positions;
    };

    Json m_content;
    std::map<std::pair<std::string, std::string>, Index> m_indexes; // by list and member
};

// Each account has a role of its own.
inline int roleIdOf(const Json &account)
{
    return 9000 + account.at("id").get<int>();
}

template <typename Condition>
void removeFrom(Json &list, Condition condition)
{
    list.erase(std::remove_if(list.begin(), list.end(), condition), list.end());
}

} // namespace testbed
