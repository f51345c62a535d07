/*
 * Keeps the cameras that an account has marked and offers them in two forms: as starred cameras
 * and as a camera group. Both forms work on the same array in the account's JSON, so a camera
 * marked through one shows up in the other. The array holds the cameras' "id" values, whereas
 * requests may name a camera by its id, its star id or its "deviceId". Handlers therefore look the
 * camera up first and then pass it to add, remove or isFavourite.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

#include <algorithm>

namespace testbed {

namespace {

// The numbers of the cameras that somebody has marked.
Json &favouritesOf(Call &call)
{
    // The index operator creates a missing member as null. It becomes an array here, so callers
    // can search it and append to it even for an account that has marked nothing yet. The
    // reference leads into the account itself, so changes last.
    Json &favourites = (*call.account)["favourites"];
    if (favourites.is_null())
        favourites = Json::array();
    return favourites;
}

bool isFavourite(Call &call, const Json &camera)
{
    const Json &favourites = favouritesOf(call);
    return std::find(favourites.begin(), favourites.end(), camera.at("id")) != favourites.end();
}

// Marking a camera twice leaves one entry and is no error.
void add(Call &call, const Json &camera)
{
    if (!isFavourite(call, camera))
        favouritesOf(call).push_back(camera.at("id"));
}

void remove(Call &call, const Json &camera)
{
    // Removing a camera that is not marked changes nothing and raises no error either.
    Json &favourites = favouritesOf(call);
    favourites.erase(std::remove(favourites.begin(), favourites.end(), camera.at("id")), favourites.end());
}

// A missing "cameraId" arrives here as null and is looked up like any other value, so the refusal
// then speaks of the id null.
const Json &cameraWithId(Call &call, const Json &id)
{
    const Json *camera = call.state.organisation.find("cameras", "id", id);
    if (!camera)
        throw Refusal{InvalidParameter, "there is no camera with the id " + id.dump()};
    return *camera;
}

Json record(Call &call, const Json &camera)
{
    Json record = listedCamera(call.state, camera);
    record["starId"] = starIdOf(camera);
    return record;
}

Reply list(Call &call)
{
    Json cameras = Json::array();
    // Goes through the organisation's cameras instead of the account's array, so an id without a
    // camera yields no entry, and each record is built from the camera's present data.
    for (const Json &camera : call.state.organisation["cameras"]) {
        if (isFavourite(call, camera))
            cameras.push_back(record(call, camera));
    }
    return answer(200, {{"resultList", unordered(cameras)}});
}

Reply describe(Call &call)
{
    // The id in this path is the star id that record() gives out, while unmark takes the camera's
    // own id from the same place.
    const Json &camera = cameraWithStarId(call.state, wholeNumber(call.fields, "id"));
    if (!isFavourite(call, camera))
        throw Refusal{InvalidParameter, "this camera is no favourite"};
    return answer(200, record(call, camera));
}

Reply mark(Call &call)
{
    add(call, cameraWithId(call, call.fields.value("cameraId", Json())));
    return answer(200);
}

Reply unmark(Call &call)
{
    remove(call, cameraWithId(call, wholeNumber(call.fields, "id")));
    return answer(200);
}

// The store service presents the favourites as every user's only camera group.
Reply listGroup(Call &call)
{
    Json cameras = Json::array();
    for (const Json &camera : call.state.organisation["cameras"]) {
        if (isFavourite(call, camera))
            cameras.push_back(
                {{"deviceId", camera.at("deviceId")}, {"deviceName", camera.at("name")}, {"id", starIdOf(camera)}});
    }
    return answer(0, cameras);
}

Reply addToGroup(Call &call)
{
    add(call, cameraNamedIn(call, "deviceId"));
    return answer(0);
}

Reply removeFromGroup(Call &call)
{
    remove(call, cameraNamedIn(call, "deviceId"));
    return answer(0);
}

Reply isInGroup(Call &call)
{
    // The answer is the text "1" or "0", not a boolean.
    return answer(0, isFavourite(call, cameraNamedIn(call, "cameraId")) ? "1" : "0");
}

} // namespace

void addFavourites(Paths &paths)
{
    paths.add("GET", "api/v1/star/cameras", signedIn, list);
    paths.add("POST", "api/v1/star/cameras", signedIn, mark);
    paths.add("GET", "api/v1/star/cameras/{id}", signedIn, describe);
    paths.add("DELETE", "api/v1/star/cameras/{id}", signedIn, unmark);

    paths.add("POST", "v1/sg/device/list", signedFormOfUser, listGroup);
    paths.add("POST", "v1/sg/add/device", signedFormOfUser, addToGroup);
    paths.add("POST", "v1/sg/del/device", signedFormOfUser, removeFromGroup);
    paths.add("POST", "v1/star/getCameraStar", signedFormOfUser, isInGroup);
}

} // namespace testbed
