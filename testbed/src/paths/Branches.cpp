/*
 * Answers queries about the tree of branches and the cameras in it. The tree is stored flat, each
 * branch naming its parent, so children are found by searching for that parent. The handlers get
 * their branch through branchIn and pass it to describe, which builds the record for the client
 * and counts the cameras of the whole subtree. Nothing here changes the state.
 */
#include "Branches.h"

#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"
#include "../Texts.h"

namespace testbed {

namespace {

// An empty id is the parent of the roots.
std::vector<Json> childrenOf(State &state, const std::string &id)
{
    std::vector<Json> children;
    // Roots are searched with a null parent, not with an empty text.
    for (const Json *branch : state.organisation.findAll("branches", "parent", id.empty() ? Json() : Json(id)))
        children.push_back(*branch);
    return children;
}

Json camerasOf(State &state, const Json &branch)
{
    Json cameras = Json::array();
    // Only cameras directly in this branch; countCameras also goes into the branches below.
    for (const Json *camera : state.organisation.findAll("cameras", "branch", branch.at("id")))
        cameras.push_back(listedCamera(state, *camera));
    return cameras;
}

// Those of the branches below it included.
std::size_t countCameras(State &state, const Json &branch)
{
    // A branch with 2 cameras, whose two children hold 3 and 1, counts 6. The recursion ends only
    // if no branch is its own ancestor.
    std::size_t count = state.organisation.findAll("cameras", "branch", branch.at("id")).size();
    for (const Json &child : childrenOf(state, branch.at("id")))
        count += countCameras(state, child);
    return count;
}

Json describe(State &state, const Json &branch)
{
    // "childCount" covers direct children, while "deviceCount" covers the whole subtree. A root
    // has an empty "parentId".
    const Json record = {{"id", branch.at("id")},
                         {"parentId", branch.value("parent", "")},
                         {"orgId", state.organisation["organisation"].at("id")},
                         {"name", branch.at("name")},
                         {"location", branch.at("location")},
                         {"latitude", branch.at("latitude")},
                         {"longitude", branch.at("longitude")},
                         {"childCount", childrenOf(state, branch.at("id")).size()},
                         {"deviceCount", countCameras(state, branch)},
                         {"status", 1}};
    // The id must be text that starts with a number, or std::stoi throws.
    return withGaps(record, std::stoi(branch.at("id").get<std::string>()), {"parentId", "orgId", "status"});
}

Json describeChildren(State &state, const std::string &id)
{
    Json children = Json::array();
    for (const Json &branch : childrenOf(state, id))
        children.push_back(describe(state, branch));
    return unordered(children);
}

// Gives the stored branch itself, for the paths that carry an {id}. An unknown id ends the request
// with a refusal.
const Json &branchIn(Call &call)
{
    const Json *branch = call.state.organisation.find("branches", "id", text(call.fields, "id"));
    if (!branch)
        throw Refusal{InvalidParameter, "there is no such branch"};
    return *branch;
}

Reply roots(Call &call)
{
    return answer(0, {{"resultList", describeChildren(call.state, "")}});
}

Reply branch(Call &call)
{
    return answer(0, describe(call.state, branchIn(call)));
}

Reply children(Call &call)
{
    // "levelDeviceNum" leaves out the cameras of the branches below, so it can be smaller than the
    // parent's "deviceCount".
    const Json &parent = branchIn(call);
    return answer(0, {{"resultList", describeChildren(call.state, parent.at("id"))},
                      {"levelDeviceNum", camerasOf(call.state, parent).size()}});
}

Reply cameras(Call &call)
{
    return answer(0, {{"resultList", unordered(camerasOf(call.state, branchIn(call)))}});
}

} // namespace

Json searchBranches(State &state, const std::string &key)
{
    Json found = Json::array();
    // Looks through the flat list, so branches at any depth are found, not only roots.
    for (const Json &branch : state.organisation["branches"]) {
        if (containsIgnoringCase(branch.at("name"), key))
            found.push_back(describe(state, branch));
    }
    return unordered(found);
}

// The {id} in a path is what branchIn reads as the field "id".
void addBranches(Paths &paths)
{
    paths.add("GET", "api/v1/branches/root", signedIn, roots);
    paths.add("GET", "api/v1/branches/{id}", signedIn, branch);
    paths.add("GET", "api/v1/branches/{id}/children", signedIn, children);
    paths.add("GET", "api/v1/branches/{id}/cameras", signedIn, cameras);
}

} // namespace testbed
