/*
 * Keeps the face libraries "suspect" and "white" and the recognition records that refer to them.
 * People name their type in "group", types name their library, and a record holds the id of a
 * person or a stranger and that of a camera. These links are resolved anew for each request, so
 * changes to people and types show in old records at once. Records need their times from
 * datedRecords before they are described, filtered and paged. Ids go out with an offset and are
 * reduced again when they come back.
 */
#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"
#include "../Portraits.h"
#include "../Texts.h"

#include <algorithm>
#include <cstdlib>
#include <ctime>

namespace testbed {

namespace {

constexpr std::int64_t minute = 60 * 1000;
constexpr int maxTypes = 10; // in each library

// Clients know the person 1 by the id 20001, and the record 1 by 30001: neither takes the other's place, or a row's.
constexpr int firstPersonId = 20000, firstRecordId = 30000;

// The request sends "condition" as a number that is compared with these values, so their order
// matters: 0 is Any, 1 Unidentified, 2 Identified.
enum Condition { Any, Unidentified, Identified };

// "suspect" or "white", as the path has it.
std::string library(const Call &call)
{
    // samplePage and chooseLibrary have no library in their path and copy "baseType" into this
    // field first.
    const std::string name = text(call.fields, "library");
    if (name != "suspect" && name != "white")
        throw Refusal{NoSuchPath, "there is no such library"};
    return name;
}

// The id of the first branch without a parent, which is the top of the tree, or an empty string if
// there is none.
std::string ownId(const Call &call)
{
    for (const Json &branch : call.state.organisation["branches"]) {
        if (!branch.contains("parent"))
            return branch.at("id");
    }
    return "";
}

// Branches see the people of their organisation.
void checkOrganisation(const Call &call)
{
    if (!call.state.organisation.find("branches", "id", text(call.fields, "orgId")))
        throw Refusal{InvalidParameter, "\"orgId\" names no branch"};
}

// A type of the other library is refused like an unknown one. The reference points into the array
// of types, so copy what you need before removing from that array.
Json &typeIn(Call &call)
{
    Json *type = call.state.organisation.find("personTypes", "id", wholeNumber(call.fields, "typeId"));
    if (!type || type->at("library") != library(call))
        throw Refusal{InvalidParameter, "\"typeId\" names no type of this library"};
    return *type;
}

// Pages count from 0: with 25 entries and a size of 10, page 2 starts at index 20 and holds five.
// A page behind the end is empty.
Json pageOf(const Call &call, const Json &all)
{
    const std::size_t size = wholeNumber(call.fields, "size"), first = wholeNumber(call.fields, "page") * size;
    Json page = Json::array();
    for (std::size_t i = first; i < std::min(first + size, all.size()); ++i)
        page.push_back(all[i]);
    return page;
}

Reply answerWithPage(const Call &call, const Json &all)
{
    const std::size_t size = wholeNumber(call.fields, "size"), page = wholeNumber(call.fields, "page");
    // "total" is based on the entries of all pages, not on those in "data".
    return replyWith({{"code", 0},
                      {"msg", "success"},
                      {"total", all.size() + isGoing(page + 1, size, all.size())},
                      {"data", pageOf(call, all)}});
}

// Tells the type from the first bytes. What is not PNG counts as JPEG, which fits because
// addPerson accepts just these two.
Reply image(const std::string &file)
{
    Reply reply;
    reply.type = file.rfind("\x89PNG", 0) == 0 ? "image/png" : "image/jpeg";
    reply.body = file;
    return reply;
}

// The path takes the bare row id, without the offset of "personId": person 20001 has the photo 1.
std::string photoUrl(const Call &call, const Json &person)
{
    return addressOf(call, "faces/photos/" + person.at("id").dump());
}

// The uploaded file, or else a drawing.
Reply photo(Call &call)
{
    const Json *person = call.state.organisation.find("people", "id", wholeNumber(call.fields, "id"));
    if (!person)
        throw Refusal{NoSuchPath, "there is no such person"};
    return image(person->contains("photo") ? person->at("photo").get<std::string>()
                                           : portraits::photo(person->at("id")));
}

Reply snapshot(Call &call)
{
    // Drawn from the two numbers alone, in the order in which describe puts them into the URL; no
    // record is looked up.
    return image(portraits::snapshot(wholeNumber(call.fields, "face"), wholeNumber(call.fields, "sighting")));
}

Reply healthCodeImage(Call &)
{
    return image(portraits::healthCode());
}

Reply samplePage(Call &call)
{
    checkOrganisation(call);
    // typeIn reads the library from this field, so it must be set before the call.
    call.fields["library"] = text(call.fields, "baseType");
    typeIn(call);
    Reply reply;
    reply.type = "text/html; charset=utf-8";
    reply.body = "<!doctype html><title>Dorvik</title><h1>A phone would add face photos here.</h1>";
    return reply;
}

Reply types(Call &call)
{
    checkOrganisation(call);
    Json found = Json::array();
    for (const Json &type : call.state.organisation["personTypes"]) {
        if (type.at("library") == library(call))
            found.push_back({{"typeId", type.at("id")}, {"typeName", type.at("name")}, {"orgId", ownId(call)}});
    }
    return answer(0, found);
}

Reply addType(Call &call)
{
    checkOrganisation(call);
    const std::string name = text(call.fields, "typeName");
    Json &types = call.state.organisation["personTypes"];
    // Names must be unique across both libraries, because people refer to their type by name
    // alone.
    if (call.state.organisation.find("personTypes", "name", name))
        throw Refusal{TypeExists, "there is a type of that name"};
    const auto isInLibrary = [&](const Json &type) { return type.at("library") == library(call); };
    // Types of the other library do not count: with nine in this one there is room for one more,
    // with ten there is none.
    if (std::count_if(types.begin(), types.end(), isInLibrary) >= maxTypes)
        throw Refusal{TooManyTypes, "the library has no room for another type"};
    // Rows are appended, so the last one has the highest id: after 1, 2 and 4 comes 5. An empty
    // list starts at 1.
    const int id = types.empty() ? 1 : types.back().at("id").get<int>() + 1;
    types.push_back({{"id", id}, {"name", name}, {"library", library(call)}});
    return replyWith({{"code", 0}, {"msg", "success"}, {"typeId", id}});
}

Reply deleteType(Call &call)
{
    checkOrganisation(call);
    // Both are copies, since typeIn returns a reference into the array that is about to shrink.
    const Json id = typeIn(call).at("id"), group = typeIn(call).at("name");
    // The people go along with their type, because describe looks up the type of each person it
    // finds.
    removeFrom(call.state.organisation["people"], [&](const Json &person) { return person.at("group") == group; });
    removeFrom(call.state.organisation["personTypes"], [&](const Json &type) { return type.at("id") == id; });
    return answer(0);
}

Reply persons(Call &call)
{
    checkOrganisation(call);
    const std::string name = text(call.fields, "name");
    Json found = Json::array();
    for (const Json &person : call.state.organisation["people"]) {
        // An empty "name" is found in any name, so it lists everybody of the type.
        if (person.at("group") == typeIn(call).at("name") &&
            person.at("name").get<std::string>().find(name) != std::string::npos)
            found.push_back(withGaps({{"personId", std::to_string(firstPersonId + person.at("id").get<int>())},
                                      {"name", person.at("name")},
                                      {"picUrl", photoUrl(call, person)},
                                      {"time", now()},
                                      {"orgId", ownId(call)},
                                      {"phone", person.value("phone", "")},
                                      {"idNumber", person.value("idNumber", "")}},
                                     person.at("id"), {"time"}));
    }
    return answerWithPage(call, found);
}

// The multipart form has no signature.
void withPlatformToken(Call &call)
{
    // `isTokenForgotten` refuses the call even if the session is still there.
    if (call.isTokenForgotten || !call.state.sessions.find(call.request.header("AuthorizationToken")))
        throw Refusal{PlatformLoginMissing, "the header \"AuthorizationToken\" names no session"};
}

Reply addPerson(Call &call)
{
    checkOrganisation(call);
    const std::string file = text(call.fields, "picInfo");
    // rfind with position 0 tests just the beginning. The test comes before a row is added,
    // because image later relies on the file being one of these two kinds.
    if (file.rfind("\xFF\xD8", 0) != 0 && file.rfind("\x89PNG", 0) != 0)
        throw Refusal{InvalidParameter, "not a JPEG or PNG file"};
    Json &people = call.state.organisation["people"];
    const int id = people.empty() ? 1 : people.back().at("id").get<int>() + 1;
    // The row is complete before push_back runs, so a refusal by typeIn leaves the people as they
    // were.
    people.push_back(
        {{"id", id}, {"name", text(call.fields, "name")}, {"group", typeIn(call).at("name")}, {"photo", file}});
    return answer(0);
}

Reply modifyPerson(Call &call)
{
    checkOrganisation(call);
    // The client's 20001 is row 1.
    Json *person = call.state.organisation.find("people", "id", wholeNumber(call.fields, "personId") - firstPersonId);
    if (!person)
        throw Refusal{InvalidParameter, "\"personId\" names nobody"};
    // Only these four members are replaced; the id and an uploaded photo remain. They are gathered
    // before the update, so a refused "typeId" changes nothing.
    person->update({{"name", text(call.fields, "name")},
                    {"phone", text(call.fields, "phone")},
                    {"idNumber", text(call.fields, "idNumber")},
                    {"group", typeIn(call).at("name")}});
    return answer(0);
}

// Of a list of ids, which begin after `firstId`.
std::vector<int> numbersIn(const std::string &ids, int firstId)
{
    // With a `firstId` of 20000, "20001,20003" gives 1 and 3. Text that is no number counts as 0
    // and gives -20000, far below the ids that addPerson hands out.
    std::vector<int> numbers;
    for (const std::string &id : split(ids, ','))
        numbers.push_back(std::atoi(id.c_str()) - firstId);
    return numbers;
}

Reply deletePersons(Call &call)
{
    checkOrganisation(call);
    const Json group = typeIn(call).at("name");
    const std::vector<int> ids = numbersIn(text(call.fields, "personIdList"), firstPersonId);
    // Listed people of another type stay, and unknown ids are passed over; the answer is 0 either
    // way.
    removeFrom(call.state.organisation["people"], [&](const Json &person) {
        return person.at("group") == group && std::find(ids.begin(), ids.end(), person.at("id")) != ids.end();
    });
    return answer(0);
}

// Recognition records.

std::int64_t sinceMidnight()
{
    const std::time_t seconds = computerTime() / 1000;
    std::tm local{};
    localtime_r(&seconds, &local);
    return (local.tm_hour * 60 + local.tm_min) * minute + local.tm_sec * 1000;
}

// The records get their times when they are first asked for, and keep them until midnight: they are always of today.
const Json &datedRecords(Call &call)
{
    Json &records = call.state.organisation["faceRecords"];
    // The last record decides for all of them. Without a "time" it counts as 0, which lies before
    // today's midnight, so the first request dates the records too.
    if (!records.empty() && records.back().value("time", std::int64_t(0)) < computerTime() - sinceMidnight()) {
        // The last record must be the oldest, as its age sets the scale. The added minute keeps
        // its time after midnight.
        const std::int64_t minutes = records.back().at("minutesAgo").get<int>() + 1;
        // Early in the day the distances shrink. At 00:30, with the oldest 59 minutes ago, the
        // step is 1800000 / 60 = 30000, which puts that record 30 seconds after midnight instead
        // of on the day before.
        const std::int64_t step = std::min(minute, sinceMidnight() / minutes);
        // A shortened step is measured with computerTime, so the records must then count back from
        // the same clock to stay within today.
        const std::int64_t present = step == minute ? now() : computerTime();
        for (Json &record : records)
            record["time"] = present - record.at("minutesAgo").get<int>() * step;
    }
    return records;
}

// Somebody who has been deleted from the library counts as a stranger.
Json describe(Call &call, const Json &sighting)
{
    Organisation &organisation = call.state.organisation;
    const Json &camera = organisation.at("cameras", "id", sighting.at("camera"));
    // The id of a person or of a stranger. It also goes into the snapshot's URL, so the picture
    // stays the same when the person is deleted.
    const Json face = sighting.at(sighting.contains("person") ? "person" : "stranger");
    Json record = {{"id", firstRecordId + sighting.at("id").get<int>()},
                   {"macId", serialNumberOf(camera)},
                   {"macName", camera.at("name")},
                   {"orgName", organisation.at("branches", "id", camera.at("branch")).at("name")},
                   {"typeName", ""},
                   {"libType", 0},
                   {"suspectName", ""},
                   {"similarity", sighting.at("similarity")},
                   {"time", sighting.at("time")},
                   {"picUrl", addressOf(call, "faces/snapshots/" + face.dump() + "/" + sighting.at("id").dump())}};
    if (const Json *person = sighting.contains("person") ? organisation.find("people", "id", face) : nullptr) {
        const Json &type = organisation.at("personTypes", "name", person->at("group"));
        // "typeId" and "suspectPicUrl" exist only on records of known people: records tells
        // strangers by the first, sightings by the second.
        record.update({{"typeId", type.at("id").dump()},
                       {"typeName", type.at("name")},
                       {"libType", type.at("library") == "suspect" ? 1 : 0},
                       {"suspectName", person->at("name")},
                       {"suspectPicUrl", photoUrl(call, *person)}});
    }
    return record;
}

// Climbs from the camera's branch through the parents until it meets `branchId` or runs out of
// them. A camera in C below B below A is seen by C, B and A, but not by another branch below B.
bool isSeenBy(Call &call, const Json &sighting, const std::string &branchId)
{
    Organisation &organisation = call.state.organisation;
    Json id = organisation.at("cameras", "id", sighting.at("camera")).at("branch");
    while (!id.is_null() && id != branchId)
        id = organisation.at("branches", "id", id).value("parent", Json());
    return !id.is_null();
}

Json sightings(Call &call)
{
    checkOrganisation(call);
    const std::string name = text(call.fields, "name"), base = text(call.fields, "baseType"),
                      type = text(call.fields, "typeName");
    const std::int64_t from = wholeNumber(call.fields, "startTime"), to = wholeNumber(call.fields, "endTime"),
                       condition = wholeNumber(call.fields, "condition");
    Json found = Json::array();
    for (const Json &sighting : datedRecords(call)) {
        if (!isSeenBy(call, sighting, text(call.fields, "orgId")))
            continue;
        // The filter below needs names and types that the stored record lacks, so it is described
        // first.
        const Json record = describe(call, sighting);
        const Condition outcome = record.contains("suspectPicUrl") ? Identified : Unidentified;
        // Strangers have the "libType" 0 as well and therefore fall under "white" here.
        const std::string recordBase = record["libType"] == 1 ? "suspect" : "white";
        // Both ends of the time span are included, and an empty "baseType", "typeName" or "name"
        // does not restrict. A stranger's name is empty, so any other "name" leaves strangers out.
        if (record["time"] >= from && record["time"] <= to && (base.empty() || base == recordBase) &&
            (type.empty() || type == record["typeName"]) && (condition == Any || condition == outcome) &&
            record["suspectName"].get<std::string>().find(name) != std::string::npos)
            found.push_back(record);
    }
    return found;
}

Reply records(Call &call)
{
    Json found = sightings(call);
    for (Json &record : found) {
        record = withGaps(record, record["id"], {"orgName"});
        if (!record.contains("typeId"))
            record = withGaps(record, record["id"], {"typeName", "libType", "suspectName"});
    }
    return answerWithPage(call, found);
}

// Takes the same filter as records but no paging, and writes a line for each match: the person's
// name, a comma and the camera's name. A stranger's line begins with the comma.
Reply recordsAsFile(Call &call)
{
    Reply reply;
    reply.type = "text/csv";
    for (const Json &record : sightings(call))
        reply.body += record["suspectName"].get<std::string>() + "," + record["macName"].get<std::string>() + "\r\n";
    return reply;
}

Reply deleteRecords(Call &call)
{
    checkOrganisation(call);
    // Only the top branch may delete; the ids of the branches below it are valid but refused here.
    if (text(call.fields, "orgId") != ownId(call))
        throw Refusal{InvalidParameter, "PERMISSION_DENIED"};
    // Record ids are reduced by their own offset: 30001 is record 1.
    const std::vector<int> ids = numbersIn(text(call.fields, "idList"), firstRecordId);
    removeFrom(call.state.organisation["faceRecords"],
               [&](const Json &record) { return std::find(ids.begin(), ids.end(), record.at("id")) != ids.end(); });
    return answer(0);
}

// The newest recognitions; the first record stands in for them.
Reply newRecords(Call &call)
{
    checkOrganisation(call);
    // The time must lie at least ten seconds back.
    if (wholeNumber(call.fields, "time") > now() - 10000)
        throw Refusal{InvalidParameter, "\"time\" is too new to have anything behind it"};
    Json found = Json::array();
    for (const Json &sighting : datedRecords(call)) {
        // Only the first record is described; without any records the list stays empty.
        if (found.empty())
            found.push_back(describe(call, sighting));
    }
    return answer(0, found);
}

// The branch is checked, but the settings are one object for the whole organisation, so a change
// through one branch shows in all.
Json &settings(Call &call)
{
    checkOrganisation(call);
    return call.state.organisation["faceSettings"];
}

Reply chooseLibrary(Call &call)
{
    // Passing the value through library() refuses any name but the two known ones before it is
    // stored.
    call.fields["library"] = text(call.fields, "baseType");
    const std::string chosen = library(call);
    settings(call)["library"] = chosen;
    return answer(0);
}

Reply changeThreshold(Call &call)
{
    const int threshold = integer(call.fields, "threshold");
    settings(call)["threshold"] = threshold;
    return answer(0);
}

// The switch is stored as the text that came in, and healthCodes returns it in the same form.
Reply switchHealthCodes(Call &call)
{
    const std::string isOn = text(call.fields, "healthCodeSwitch");
    settings(call)["healthCodeSwitch"] = isOn;
    return answer(0);
}

Reply libraryInUse(Call &call)
{
    // The library is stored by name and reported as a number in text, with the same meaning as
    // "libType" in describe: "1" for "suspect", "0" otherwise.
    return replyWith(
        {{"code", 0}, {"msg", "success"}, {"lib_id", settings(call).at("library") == "suspect" ? "1" : "0"}});
}

Reply threshold(Call &call)
{
    return answer(0, {{"threshold", settings(call).at("threshold")}});
}

Reply healthCodes(Call &call)
{
    return replyWith({{"code", 0}, {"msg", "success"}, {"healthCodeSwitch", settings(call).at("healthCodeSwitch")}});
}

} // namespace

void addFaces(Paths &paths)
{
    // The first two paths must match the URLs that photoUrl and describe build.
    paths.add("GET", "faces/photos/{id}", openToAll, photo);
    paths.add("GET", "faces/snapshots/{face}/{sighting}", openToAll, snapshot);
    paths.add("GET", "faces/health-code", openToAll, healthCodeImage);
    paths.add("GET", "aiweb/faceSample", openToAll, samplePage);

    paths.add("GET", "ai/suspect/baseLib", signedInAtPlatform, libraryInUse);
    paths.add("POST", "ai/suspect/records", signedInAtPlatform, records);
    paths.add("POST", "ai/suspect/deleteRecords", signedInAtPlatform, deleteRecords);
    paths.add("POST", "ai/suspect/downloadRecords", signedInAtPlatform, recordsAsFile);
    paths.add("POST", "ai/suspect/batchSuspectMap", signedInAtPlatform, newRecords);
    paths.add("POST", "ai/faceSimilarityConfig/getThreshold", signedInAtPlatform, threshold);
    paths.add("POST", "ai/healthCodeSwitch/query", signedInAtPlatform, healthCodes);

    // The same path as the GET above: GET reports the library in use, POST chooses it.
    paths.add("POST", "ai/suspect/baseLib", signedInAtPlatform, chooseLibrary);
    paths.add("POST", "ai/faceSimilarityConfig/updateThreshold", signedInAtPlatform, changeThreshold);
    paths.add("POST", "ai/healthCodeSwitch/update", signedInAtPlatform, switchHealthCodes);

    // The upload has a check of its own, which looks at the session token alone; the other calls
    // on a library use signedInAtPlatform.
    paths.add("POST", "ai/{library}/addPerson", withPlatformToken, addPerson);
    paths.add("POST", "ai/{library}/modifyPerson", signedInAtPlatform, modifyPerson);
    paths.add("POST", "ai/{library}/getOrgTypeList", signedInAtPlatform, types);
    paths.add("POST", "ai/{library}/addOrganization", signedInAtPlatform, addType);
    paths.add("POST", "ai/{library}/deleteType", signedInAtPlatform, deleteType);
    paths.add("POST", "ai/{library}/getPersonList", signedInAtPlatform, persons);
    paths.add("POST", "ai/{library}/deletePersons", signedInAtPlatform, deletePersons);
}

} // namespace testbed
