/*
 * Lists, finds and describes cameras, and takes a few reports from clients. Most lists go through
 * camerasThatAre, which picks stored cameras with a condition, or through page, which walks one
 * branch. Both build each record with describe, which adds the branch's location and encrypts the
 * coordinates if the client sent a key. The report handlers check what they are given; keepRecord
 * stores nothing, and notifyOfNewText passes its data on as a push message.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Crypto.h"
#include "../Paths.h"
#include "../Texts.h"
#include "Branches.h"

#include <Deployment/Deployment.h>

#include <algorithm>

namespace testbed {

namespace {

// When the request carries a key, camera coordinates are encrypted with it. The key itself is RSA-encrypted.
void encryptPlace(const Call &call, Json &camera)
{
    const std::string header = call.request.header("Security-Key");
    // Without the header, the coordinates stay readable in the record.
    if (header.empty())
        return;
    // The header is Base64 around the RSA-encrypted key, which the organisation's private key
    // opens. AES-128 needs exactly 16 bytes, hence the check.
    const std::string key = decryptRsa(fromBase64(header), call.state.folder + "/organisation-key.pem");
    if (key.size() != 16)
        throw Refusal{InvalidParameter, "the header \"Security-Key\" holds no key of 16 characters"};
    // The JSON text of the number is encrypted: 31.5 becomes the four characters "31.5", then
    // Base64 under "latitude_enc". The readable field is removed.
    for (const std::string name : {"latitude", "longitude"}) {
        camera[name + "_enc"] = toBase64(encryptAes(camera[name].dump(), key, deployment::text("ciphers.requestIv")));
        camera.erase(name);
    }
}

Json describe(Call &call, const Json &camera)
{
    const Json &branch = call.state.organisation.at("branches", "id", camera.at("branch"));
    // A record made for this answer, so encrypting in it leaves the stored camera unchanged.
    Json record = cameraRecord(call.state, camera);
    record["branchLocation"] = branch.at("location");
    encryptPlace(call, record);
    return record;
}

// The condition sees the camera as stored, not the record that the client gets.
template <typename Wanted>
Json camerasThatAre(Call &call, Wanted wanted)
{
    Json found = Json::array();
    for (const Json &camera : call.state.organisation["cameras"]) {
        if (wanted(camera))
            found.push_back(describe(call, camera));
    }
    return unordered(found);
}

// The cameras after the last one of the previous page; its id is 0 for the first page.
Reply page(Call &call)
{
    const std::string branch = text(call.fields, "branchId");
    const int last = integer(call.fields, "lastCameraId"), size = integer(call.fields, "pageSize");
    Json found = Json::array();
    // Paging relies on the cameras being stored by rising id. With ids 3, 5 and 8, a last id of 3
    // and a size of 1 give 5, and the next page gives 8. The result keeps this order, as the
    // client takes the last id from it.
    for (const Json *camera : call.state.organisation.findAll("cameras", "branch", branch)) {
        if (camera->at("id") > last && static_cast<int>(found.size()) < size)
            found.push_back(describe(call, *camera));
    }
    return answer(0, {{"resultList", found}});
}

// All cameras, or those whose numbers stand in a list.
Reply cameras(Call &call)
{
    // If both lists are sent, only "serialNos" counts.
    for (const char *list : {"serialNos", "macs"}) {
        if (!call.fields.contains(list))
            continue;
        // Broken JSON does not throw here; it gives a value that is no array and is refused below.
        const Json ids = Json::parse(text(call.fields, list), nullptr, false);
        if (!ids.is_array())
            throw Refusal{InvalidParameter, std::string("\"") + list + "\" is no list"};
        // Numbers that belong to no camera are left out silently, so the result may be shorter
        // than the list.
        return answer(0, {{"resultList", camerasThatAre(call, [&](const Json &camera) {
                               const Json id =
                                   list == std::string("macs") ? camera.at("deviceId") : Json(serialNumberOf(camera));
                               return std::find(ids.begin(), ids.end(), id) != ids.end();
                           })}});
    }
    return answer(0, {{"resultList", camerasThatAre(call, [](const Json &) { return true; })}});
}

Reply search(Call &call)
{
    const std::string key = text(call.fields, "searchKey");
    return answer(0, {{"branchList", searchBranches(call.state, key)},
                      {"cameraList", camerasThatAre(call, [&](const Json &camera) {
                           // Identifiers must match in full; a part is enough for the name.
                           return camera.at("deviceId") == key || serialNumberOf(camera) == key ||
                                  containsIgnoringCase(camera.at("name"), key);
                       })}});
}

Reply camera(Call &call)
{
    return answer(0, describe(call, cameraWith(call.state, text(call.fields, "macId"))));
}

Reply product(Call &call)
{
    // The family must be stored as a number: 12 gives "W12", while a text would bring its
    // quotation marks along.
    return answer(
        0, {{"productId", "W" + cameraWithSerialNumber(call.state, text(call.fields, "serialNo"))["family"].dump()}});
}

Reply cloudStorage(Call &call)
{
    Json list = Json::array();
    // One entry for each number, in the order of the request, with the same status for all.
    for (const std::string &serial : split(text(call.fields, "serialNos"), ','))
        list.push_back({{"serialNo", serialNumberOf(cameraWithSerialNumber(call.state, serial))}, {"status", 1}});
    return answer(0, list);
}

Reply sensor(Call &call)
{
    const Json &camera = cameraWith(call.state, text(call.fields, "mac"));
    // The location comes from describe, which also reads the "Security-Key" header, so a key of
    // the wrong size is refused here too.
    const Json share = {{"userName", call.account->at("name")},
                        {"location", describe(call, camera)["branchLocation"]},
                        {"emergencyContacts", camera.value("contacts", Json::array())}};
    return answer(
        0,
        {{"deviceInfo",
          {{"productName", camera.at("name")}, {"protectionStatus", 1}, {"voltageStatus", 1}, {"signalStrength", 4}}},
         {"shareInfo", share},
         {"alarmInfo", camera.value("pastAlarms", Json::array())}});
}

// A report of what the user watched or downloaded.
Reply keepRecord(Call &call)
{
    // Users can report only for themselves.
    if (integer(call.fields, "userId") != call.account->at("id"))
        throw Refusal{InvalidParameter, "\"userId\" is not the caller's"};
    // The field "mac" is looked up as a serial number here, unlike in sensor. The results of this
    // and the next calls are dropped, as only their checks matter.
    cameraWithSerialNumber(call.state, text(call.fields, "mac"));
    for (const char *name : {"startTime", "endTime"})
        text(call.fields, name);
    return answer(0);
}

Reply notifyOfNewText(Call &call)
{
    // The field holds JSON as text, so it is parsed a second time.
    const Json data = Json::parse(text(call.fields, "data"), nullptr, false);
    cameraWith(call.state, text(data, "deviceId"));
    // The data goes out as text again, inside "extendInfo", so its receiver must parse it
    // separately.
    call.state.push({}, {{"code", "NOTIFY_OSD_SET"}, {"extendInfo", data.dump()}});
    return answer(0);
}

} // namespace

void addCameraLists(Paths &paths)
{
    paths.add("GET", "api/v1/cameras", signedIn, cameras);
    paths.add("GET", "api/v1/cameras/getCloudIdAndBranchIdByMacId", signedIn, camera);
    paths.add("POST", "api/v1/branches/camerasPage", signedIn, page);
    paths.add("POST", "api/v1/branches/search", signedIn, search);
    paths.add("POST", "api/v1/cameras/getProductIdInfo", signedIn, product);
    paths.add("POST", "api/v1/cameras/getJxDeviceCameraCloudStorage", signedIn, cloudStorage);
    paths.add("POST", "api/v1/sensor/detailInfos", signedIn, sensor);
    // Watching and downloading are reported with the same fields, so one handler serves both.
    paths.add("POST", "api/v1/cameras/commitPlayRecord", signedIn, keepRecord);
    paths.add("POST", "api/v1/cameras/commitDownLoadRecord", signedIn, keepRecord);
    paths.add("POST", "api/v1/notify/osdSet", signedIn, notifyOfNewText);
}

} // namespace testbed
