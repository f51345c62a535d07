/*
 * Keeps the whole organisation as one JSON document in memory, read once from a file that may
 * contain comments. Lookups give pointers into its lists, so changes through them change the
 * document, and a pointer is good only until its list grows or shrinks. Cameras and branches are
 * found through indexes that are built when first needed; other lists are searched item by item.
 */
#include "Organisation.h"

#include <PlatformOs/Folders.h>

#include <stdexcept>

namespace testbed {

Organisation::Organisation(const std::string &file)
{
    std::string content;
    if (!os::readFile(file, content))
        throw std::runtime_error(file + " cannot be read");
    const bool throwing = true, withComments = true;
    try {
        m_content = Json::parse(content, nullptr, throwing, withComments);
    } catch (const Json::exception &error) {
        throw std::runtime_error(file + ": " + error.what());
    }
}

Json *Organisation::find(const std::string &list, const std::string &member, const Json &value)
{
    if (list == "cameras" || list == "branches") { // these can be very long
        const std::vector<Json *> found = findAll(list, member, value);
        return found.empty() ? nullptr : found.front();
    }
    for (Json &item : m_content.at(list)) {
        // Unlike findAll(), this throws when an item on the way lacks `member`.
        if (item.at(member) == value)
            return &item;
    }
    return nullptr;
}

Json &Organisation::at(const std::string &list, const std::string &member, const Json &value)
{
    if (Json *item = find(list, member, value))
        return *item;
    throw std::out_of_range("\"" + list + "\" has no entry whose \"" + member + "\" is " + value.dump());
}

std::vector<Json *> Organisation::findAll(const std::string &list, const std::string &member, const Json &value)
{
    Json &items = m_content.at(list);
    Index &index = m_indexes[{list, member}];
    // Only a changed size leads to a new index, at the next lookup. A fresh index has size 0,
    // which already fits an empty list.
    if (index.listSize != items.size()) {
        index = {items.size(), {}};
        for (std::size_t position = 0; position < items.size(); ++position)
            index.positions[items[position].value(member, Json())].push_back(position);
    }
    std::vector<Json *> found;
    if (const auto entry = index.positions.find(value); entry != index.positions.end()) {
        for (const std::size_t position : entry->second)
            found.push_back(&items[position]);
    }
    return found;
}

void Organisation::generate(int branches, int cameras)
{
    // In the order of the labels, which choose the scene that a camera shows.
    static const char *const places[] = {"Entrance", "Till", "Aisle", "Kitchen", "Stockroom", "Car park", "Office"};
    constexpr int firstId = 1000000; // far above the ids in the file

    Json &allBranches = m_content.at("branches"), &allCameras = m_content.at("cameras");
    // A copy, since push_back() can move the items. at() throws when there is no branch to copy.
    const Json root = allBranches.at(0);
    const int firstBranch = firstId + static_cast<int>(allBranches.size());
    for (int i = 0; i < branches; ++i) {
        Json branch = root;
        branch.update({{"id", std::to_string(firstBranch + i)},
                       {"parent", root.at("id")},
                       {"name", "Outlet " + std::to_string(i + 1)}});
        allBranches.push_back(std::move(branch));
    }
    for (int i = 0; i < cameras; ++i) {
        const int id = firstId + static_cast<int>(allCameras.size());
        // Cameras go round the branches in turn. With 3 branches, camera 21 goes to the first new
        // one as its number 7, counted from 0, and becomes "Entrance 2" with label 1. max() avoids
        // a division by 0 when there are no new branches and all cameras go to the root.
        const std::size_t numberInBranch = i / std::max(branches, 1);
        const std::string place = places[numberInBranch % std::size(places)];
        allCameras.push_back({{"id", id},
                              {"branch", branches > 0 ? Json(std::to_string(firstBranch + i % branches)) : root["id"]},
                              {"name", place + " " + std::to_string(numberInBranch / std::size(places) + 1)},
                              {"family", 0},
                              {"deviceId", "WW9" + std::to_string(id)},
                              {"labels", Json::array({numberInBranch % std::size(places) + 1})}});
    }
}

} // namespace testbed
