/*
 * Manages the labels that an organisation can put on its cameras. The organisation holds the
 * labels themselves, each with an id and a name, while a camera holds an array of ids. That is why
 * assign checks ids against the organisation's list, and why remove has to clear an id from the
 * cameras as well. The numbers that limits() reports for labels are the ones that add and assign
 * enforce.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"

#include <algorithm>

namespace testbed {

namespace {

// The refusals below spell out 20 and 5, so they must change along with these.
constexpr std::size_t labelsOfOrganisation = 20, labelsOfCamera = 5, camerasAtOnce = 50;

Json describe(const Json &label)
{
    // Type 2 is a label that people have added, type 1 one that was there from the start. A label
    // without "isCustom" counts as type 1.
    return {{"id", label["id"]}, {"type", label.value("isCustom", false) ? 2 : 1}, {"labelName", label["name"]}};
}

Reply limits(Call &)
{
    return answer(200, {{"cameraLabelConfig",
                         {{"updateCameraNum", camerasAtOnce},
                          {"branchLabelMaxNum", labelsOfOrganisation},
                          {"cameraLabelMaxNum", labelsOfCamera}}}});
}

Reply labels(Call &call)
{
    // Must be present but selects nothing: every branch gets the same labels.
    text(call.fields, "branchId");
    Json list = Json::array();
    for (const Json &label : call.state.organisation["labels"])
        list.push_back(describe(label));
    return answer(200, unordered(list));
}

Reply labelsOf(Call &call)
{
    return answer(
        200, cameraRecord(call.state, cameraWithSerialNumber(call.state, text(call.fields, "serial")))["labelList"]);
}

Reply add(Call &call)
{
    text(call.fields, "branchId");
    Json &labels = call.state.organisation["labels"];
    const Json names = call.fields.value("labelNames", Json::array());
    // Counted before anything is added, so the names are taken all together or not at all: with 18
    // labels, two more fit and three are refused.
    if (labels.size() + names.size() > labelsOfOrganisation)
        throw Refusal{InvalidParameter, "there would be more than 20 labels"};
    Json added = Json::array();
    for (const Json &name : names) {
        // The new id is one above that of the last label, so the list may not be empty and its
        // last label must have the highest id. After 7 come 8 and 9. If 9 is removed, the next
        // label gets 9 again, so no camera may still hold the old one.
        labels.push_back({{"id", labels.back()["id"].get<int>() + 1}, {"name", name}, {"isCustom", true}});
        added.push_back(describe(labels.back()));
    }
    return answer(200, added);
}

Reply remove(Call &call)
{
    text(call.fields, "branchId");
    Json &labels = call.state.organisation["labels"];
    for (const Json &id : call.fields.value("labelIds", Json::array())) {
        const auto label = std::find_if(labels.begin(), labels.end(), [&](const Json &l) { return l["id"] == id; });
        if (label == labels.end() || !label->value("isCustom", false))
            throw Refusal{LabelStays, "only labels that people have added can be removed"};
        labels.erase(label);
        // Keeps cameras from pointing to a label that is gone, or from taking on a later label
        // with the same id.
        for (Json &camera : call.state.organisation["cameras"]) {
            Json &own = camera["labels"];
            own.erase(std::remove(own.begin(), own.end(), id), own.end());
        }
    }
    return answer(200);
}

Reply assign(Call &call)
{
    const Json ids = call.fields.value("labelIds", Json::array());
    if (ids.size() > labelsOfCamera)
        throw Refusal{InvalidParameter, "more than 5 labels for a camera"};
    // All ids are checked before the first camera changes. The new ids then replace a camera's
    // former ones, so an empty list takes all its labels away.
    for (const Json &id : ids) {
        if (!call.state.organisation.find("labels", "id", id))
            throw Refusal{InvalidParameter, "\"labelIds\" names no label"};
    }
    for (const Json &serial : call.fields.value("serialNos", Json::array()))
        cameraWithSerialNumber(call.state, serial)["labels"] = ids;
    return answer(200);
}

} // namespace

void addLabels(Paths &paths)
{
    paths.add("GET", "api/v1/config/getConfig", signedIn, limits);
    paths.add("GET", "api/v1/cameras/getCameraLabel/{serial}", signedIn, labelsOf);
    paths.add("POST", "api/v1/cameras/updateCameraLabel", signedIn, assign);
    paths.add("POST", "api/v1/branches/labelList", signedIn, labels);
    paths.add("POST", "api/v1/branches/addLabel", signedIn, add);
    paths.add("POST", "api/v1/branches/removeLabel", signedIn, remove);
}

} // namespace testbed
