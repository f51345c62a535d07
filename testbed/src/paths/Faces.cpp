#include "../Cameras.h"
#include "../Checks.h"
#include "../Paths.h"
#include "../Texts.h"

#include <algorithm>

namespace testbed {

namespace {

constexpr std::int64_t minute = 60 * 1000;

enum Condition { Any, Unidentified, Identified };

// "suspect" or "white", as the path has it.
std::string library(const Call &call)
{
    const std::string name = text(call.fields, "library");
    if (name != "suspect" && name != "white")
        throw Refusal{NoSuchPath, "there is no such library"};
    return name;
}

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

Json &typeIn(Call &call)
{
    Json *type = call.state.organisation.find("personTypes", "id", wholeNumber(call.fields, "typeId"));
    if (!type || type->at("library") != library(call))
        throw Refusal{InvalidParameter, "\"typeId\" names no type of this library"};
    return *type;
}

template <typename Condition>
void removeFrom(Json &list, Condition condition)
{
    list.erase(std::remove_if(list.begin(), list.end(), condition), list.end());
}

Json pageOf(const Call &call, const Json &all)
{
    const std::size_t size = wholeNumber(call.fields, "size"), first = wholeNumber(call.fields, "page") * size;
    Json page = Json::array();
    for (std::size_t i = first; i < std::min(first + size, all.size()); ++i)
        page.push_back(all[i]);
    return page;
}

Reply answerWithTotal(const Json &page, std::size_t total)
{
    return replyWith({{"code", 0}, {"msg", "success"}, {"total", total}, {"data", page}});
}

std::string pictureOf(const Call &call, const Json &person)
{
    return "https://" + call.request.header("Host") + "/thumbnails/" + person.at("id").dump();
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
    if (call.state.organisation.find("personTypes", "name", name))
        throw Refusal{TypeExists, "there is a type of that name"};
    const int id = types.empty() ? 1 : types.back().at("id").get<int>() + 1;
    types.push_back({{"id", id}, {"name", name}, {"library", library(call)}});
    return replyWith({{"code", 0}, {"msg", "success"}, {"typeId", id}});
}

Reply deleteType(Call &call)
{
    checkOrganisation(call);
    const Json id = typeIn(call).at("id");
    removeFrom(call.state.organisation["personTypes"], [&](const Json &type) { return type.at("id") == id; });
    return answer(0);
}

Reply persons(Call &call)
{
    checkOrganisation(call);
    const std::string name = text(call.fields, "name");
    Json found = Json::array();
    for (const Json &person : call.state.organisation["people"]) {
        if (person.at("group") == typeIn(call).at("name") &&
            person.at("name").get<std::string>().find(name) != std::string::npos)
            found.push_back({{"personId", person.at("id").dump()},
                             {"name", person.at("name")},
                             {"picUrl", pictureOf(call, person)},
                             {"time", now()},
                             {"orgId", ownId(call)},
                             {"phone", person.value("phone", "13800000100")},
                             {"idNumber", person.value("idNumber", "310000199001010000")}});
    }
    return answerWithTotal(pageOf(call, found), found.size());
}

// The multipart form has no signature.
void withPlatformToken(Call &call)
{
    if (call.isTokenForgotten || !call.state.sessions.find(call.request.header("AuthorizationToken")))
        throw Refusal{PlatformLoginMissing, "the header \"AuthorizationToken\" names no session"};
}

Reply addPerson(Call &call)
{
    checkOrganisation(call);
    if (text(call.fields, "picInfo").empty())
        throw Refusal{InvalidParameter, "\"picInfo\" is empty"};
    Json &people = call.state.organisation["people"];
    const int id = people.empty() ? 1 : people.back().at("id").get<int>() + 1;
    people.push_back({{"id", id},
                      {"name", text(call.fields, "name")},
                      {"group", typeIn(call).at("name")},
                      {"branch", text(call.fields, "orgId")}});
    return answer(0);
}

Reply modifyPerson(Call &call)
{
    checkOrganisation(call);
    Json *person = call.state.organisation.find("people", "id", wholeNumber(call.fields, "personId"));
    if (!person)
        throw Refusal{InvalidParameter, "\"personId\" names nobody"};
    person->update({{"name", text(call.fields, "name")},
                    {"phone", text(call.fields, "phone")},
                    {"idNumber", text(call.fields, "idNumber")},
                    {"group", typeIn(call).at("name")}});
    return answer(0);
}

Reply deletePersons(Call &call)
{
    checkOrganisation(call);
    const Json group = typeIn(call).at("name");
    const std::vector<std::string> ids = split(text(call.fields, "personIdList"), ',');
    removeFrom(call.state.organisation["people"], [&](const Json &person) {
        return person.at("group") == group && std::find(ids.begin(), ids.end(), person.at("id").dump()) != ids.end();
    });
    return answer(0);
}

// Recognition records.
Json describe(Call &call, const Json &sighting)
{
    const Json &person = *call.state.organisation.find("people", "id", sighting.at("person"));
    const Json &type = *call.state.organisation.find("personTypes", "name", person.at("group"));
    const Json &camera = *call.state.organisation.find("cameras", "id", sighting.at("camera"));
    return {{"id", sighting.at("id")},
            {"macId", camera.at("serial")},
            {"macName", camera.at("name")},
            {"orgName", call.state.organisation.find("branches", "id", camera.at("branch"))->at("name")},
            {"typeId", type.at("id").dump()},
            {"typeName", type.at("name")},
            {"libType", type.at("library") == "suspect" ? 1 : 0},
            {"suspectName", person.at("name")},
            {"similarity", sighting.at("similarity")},
            {"time", now() - sighting.at("minutesAgo").get<int>() * minute},
            {"picUrl", pictureOf(call, person)},
            {"suspectPicUrl", pictureOf(call, person)}};
}

Json sightings(Call &call)
{
    checkOrganisation(call);
    const std::string name = text(call.fields, "name"), base = text(call.fields, "baseType"),
                      type = text(call.fields, "typeName");
    const std::int64_t from = wholeNumber(call.fields, "startTime"), to = wholeNumber(call.fields, "endTime"),
                       condition = wholeNumber(call.fields, "condition");
    Json found = Json::array();
    for (const Json &sighting : call.state.organisation["faceRecords"]) {
        const Json record = describe(call, sighting);
        const std::string recordBase = record["libType"] == 1 ? "suspect" : "white";
        if (record["time"] >= from && record["time"] <= to && (base.empty() || base == recordBase) &&
            (type.empty() || type == record["typeName"]) && condition != Unidentified &&
            record["suspectName"].get<std::string>().find(name) != std::string::npos)
            found.push_back(record);
    }
    return found;
}

Reply records(Call &call)
{
    const Json found = sightings(call);
    return answerWithTotal(pageOf(call, found), found.size());
}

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
    const std::vector<std::string> ids = split(text(call.fields, "idList"), ',');
    removeFrom(call.state.organisation["faceRecords"], [&](const Json &record) {
        return std::find(ids.begin(), ids.end(), record.at("id").dump()) != ids.end();
    });
    return answer(0);
}

// The newest recognitions; the first record stands in for them.
Reply newRecords(Call &call)
{
    checkOrganisation(call);
    if (wholeNumber(call.fields, "time") > now() - 10000)
        throw Refusal{InvalidParameter, "\"time\" is too new to have anything behind it"};
    Json found = Json::array();
    for (const Json &sighting : call.state.organisation["faceRecords"]) {
        if (found.empty())
            found.push_back(describe(call, sighting));
    }
    return answer(0, found);
}

Json &settings(Call &call)
{
    checkOrganisation(call);
    return call.state.organisation["faceSettings"];
}

Reply chooseLibrary(Call &call)
{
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

Reply switchHealthCodes(Call &call)
{
    const std::string isOn = text(call.fields, "healthCodeSwitch");
    settings(call)["healthCodeSwitch"] = isOn;
    return answer(0);
}

Reply libraryInUse(Call &call)
{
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
    paths.add("GET", "ai/suspect/baseLib", signedInAtPlatform, libraryInUse);
    paths.add("POST", "ai/suspect/records", signedInAtPlatform, records);
    paths.add("POST", "ai/suspect/deleteRecords", signedInAtPlatform, deleteRecords);
    paths.add("POST", "ai/suspect/downloadRecords", signedInAtPlatform, recordsAsFile);
    paths.add("POST", "ai/suspect/batchSuspectMap", signedInAtPlatform, newRecords);
    paths.add("POST", "ai/faceSimilarityConfig/getThreshold", signedInAtPlatform, threshold);
    paths.add("POST", "ai/healthCodeSwitch/query", signedInAtPlatform, healthCodes);

    paths.add("POST", "ai/suspect/baseLib", signedInAtPlatform, chooseLibrary);
    paths.add("POST", "ai/faceSimilarityConfig/updateThreshold", signedInAtPlatform, changeThreshold);
    paths.add("POST", "ai/healthCodeSwitch/update", signedInAtPlatform, switchHealthCodes);

    paths.add("POST", "ai/{library}/addPerson", withPlatformToken, addPerson);
    paths.add("POST", "ai/{library}/modifyPerson", signedInAtPlatform, modifyPerson);
    paths.add("POST", "ai/{library}/getOrgTypeList", signedInAtPlatform, types);
    paths.add("POST", "ai/{library}/addOrganization", signedInAtPlatform, addType);
    paths.add("POST", "ai/{library}/deleteType", signedInAtPlatform, deleteType);
    paths.add("POST", "ai/{library}/getPersonList", signedInAtPlatform, persons);
    paths.add("POST", "ai/{library}/deletePersons", signedInAtPlatform, deletePersons);
}

} // namespace testbed
