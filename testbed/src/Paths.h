#pragma once

#include "Call.h"
#include "HttpServer.h"

#include <string>
#include <vector>

namespace testbed {

// The routing table of the service. Each subject adds its paths in a file of paths/.
class Paths
{
public:
    using Check = void (*)(Call &);
    using Handler = Reply (*)(Call &);

    Paths();

    // A part in braces, as in "api/v1/orgs/{id}", stands for any string; the handler finds it among the fields. Of two
    // paths that fit a request the one added first answers.
    void add(const std::string &method, const std::string &path, Check check, Handler handler);

    Reply answer(Call &call) const;

private:
    struct Path
    {
        std::string method;
        std::vector<std::string> parts;
        Check check;
        Handler handler;
    };
    std::vector<Path> m_paths;
};

// {"code": 200, "msg": "success", "data": {...}}. Which code stands for success, 0 or 200, differs from path to path.
Reply answer(int code, const Json &data = nullptr);

// Any other members.
Reply replyWith(const Json &body);

// {"failflag": "0", ...}, as the device, lookup and update services answer.
Reply answerOfDevices(Json members);

Reply refuse(int code, const std::string &reason);

void addFaces(Paths &paths);
void addFaults(Paths &paths);
void addPush(Paths &paths);
void addAlarms(Paths &paths);
void addBranches(Paths &paths);
void addCameraLists(Paths &paths);
void addDeviceCommands(Paths &paths);
void addDevices(Paths &paths);
void addDiscovery(Paths &paths);
void addFavourites(Paths &paths);
void addFiles(Paths &paths);
void addGateway(Paths &paths);
void addKeyServer(Paths &paths);
void addMediaStreams(Paths &paths);
void addLabels(Paths &paths);
void addLookup(Paths &paths);
void addNationalStandard(Paths &paths);
void addOrganisationLogin(Paths &paths);
void addPartners(Paths &paths);
void addPlatformAccount(Paths &paths);
void addPlatformDevices(Paths &paths);
void addPlatformRecordings(Paths &paths);
void addPollingTasks(Paths &paths);
void addRawData(Paths &paths);
void addRecordings(Paths &paths);
void addRights(Paths &paths);
void addSecondFamily(Paths &paths);
void addStore(Paths &paths);
void addUpdates(Paths &paths);
void addUsage(Paths &paths);
void addVideoPlatform(Paths &paths);
void addWebPages(Paths &paths);

} // namespace testbed
