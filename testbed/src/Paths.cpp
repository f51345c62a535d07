/*
 * Collects the paths of the services and gives each request to the first one that fits. The
 * constructor passes the object to each group of paths; answer() then sorts out storage requests
 * and hosts, compares method and segments, runs the check of the path and at last its handler. The
 * free functions build JSON replies for handlers. A refusal, too, keeps the status 200 and tells
 * its code in the body.
 */
#include "Paths.h"

#include "Hosts.h"
#include "Storage.h"
#include "Texts.h"

#include <optional>

namespace testbed {

namespace {

// The values of the segments in braces; empty (nullopt) when the path does not match.
std::optional<Json> matched(const std::vector<std::string> &parts, const std::vector<std::string> &asked)
{
    // "live/{id}" fits "live/7" and gives {"id": "7"}; the values are always strings, and a brace
    // segment stands for exactly one segment.
    if (parts.size() != asked.size())
        return std::nullopt;
    Json found = Json::object();
    for (size_t i = 0; i < parts.size(); ++i) {
        if (parts[i].front() == '{')
            found[parts[i].substr(1, parts[i].size() - 2)] = asked[i];
        else if (parts[i] != asked[i])
            return std::nullopt;
    }
    return found;
}

} // namespace

Reply replyWith(const Json &body)
{
    Reply reply;
    reply.body = body.dump(-1, ' ', false, Json::error_handler_t::replace); // a request may hold any bytes
    return reply;
}

Reply answer(int code, const Json &data)
{
    Json body = {{"code", code}, {"msg", "success"}};
    if (!data.is_null())
        body["data"] = data;
    return replyWith(body);
}

Reply answerOfDevices(Json members)
{
    members["failflag"] = "0";
    return replyWith(members);
}

Reply refuse(int code, const std::string &reason)
{
    // The device, lookup and update services have other names for it. Clients skip those that they don't know.
    return replyWith({{"code", code}, {"msg", reason}, {"failflag", std::to_string(code)}, {"failmsg", reason}});
}

Paths::Paths()
{
    // Where two paths fit the same request, the one that was added earlier wins, so the order of
    // these calls can matter.
    addFaults(*this);
    addPush(*this);
    addAlarms(*this);
    addBranches(*this);
    addCameraLists(*this);
    addDeviceCommands(*this);
    addDevices(*this);
    addDiscovery(*this);
    addFaces(*this);
    addFavourites(*this);
    addFiles(*this);
    addGateway(*this);
    addKeyServer(*this);
    addMediaStreams(*this);
    addLabels(*this);
    addLookup(*this);
    addNationalStandard(*this);
    addOrganisationLogin(*this);
    addPartners(*this);
    addPlatformAccount(*this);
    addPlatformDevices(*this);
    addPlatformRecordings(*this);
    addPollingTasks(*this);
    addRawData(*this);
    addRecordings(*this);
    addRights(*this);
    addSecondFamily(*this);
    addStore(*this);
    addUpdates(*this);
    addUsage(*this);
    addVideoPlatform(*this);
    addWebPages(*this);
}

void Paths::add(const std::string &method, const std::string &path, Check check, Handler handler)
{
    m_paths.push_back({method, split(path, '/'), check, handler});
}

Reply Paths::answer(Call &call) const
{
    if (isForStorage(call.request))
        return answerOfStorage(call);
    const bool isForBucket =
        !isForService(call.request) && call.request.header("Host").find(".localhost") != std::string::npos;
    // Has to come before checkHost(), which would refuse the empty path on the host of a service.
    if (call.request.method == "HEAD" && call.request.path.empty() && !isForBucket) // a client only wants to connect
        return {};
    checkHost(call.request);
    const std::vector<std::string> asked = split(call.request.path, '/');
    for (const Path &path : m_paths) {
        const auto found = path.method == call.request.method ? matched(path.parts, asked) : std::nullopt;
        if (!found)
            continue;
        // Runs before the fields are read, so a check has to work from the request itself.
        path.check(call);
        call.fields = fieldsOf(call.request);
        // Values from the path replace fields of the same name that the request holds.
        call.fields.update(*found);
        return path.handler(call);
    }
    throw Refusal{NoSuchPath, "the service has no such path"};
}

} // namespace testbed
