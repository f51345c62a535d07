/*
 * Starts the facade: it reads the imported branches and provisional hosts from disk, creates a
 * client for each service, asks service discovery for the real addresses and then lets the
 * operations through by setting m_isStarted. Intialize() runs these steps in this order under the
 * start lock. It takes the login lock only for short stretches and not during discovery, so that a
 * sign-in can take place meanwhile. A start that fails at discovery can be repeated and then
 * builds new clients.
 */
#include "cloudapi/facade/CRestApi.h"

#include "cloudapi/files/Files.h"
#include "cloudapi/files/Machine.h"
#include "cloudapi/text/Crypto.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/SignedRequests.h"

#include <Deployment/Deployment.h>

#include <cstdlib>
#include <sstream>

using namespace iot;

namespace {

std::string folderOf(const std::string &file)
{
    return file.substr(0, file.rfind('/'));
}

// Lines of a name and a number: "Orchard Road,12".
std::map<std::string, int> readDeviceCounts(const std::string &table)
{
    std::map<std::string, int> counts;
    std::istringstream lines(table);
    for (std::string line; std::getline(lines, line);) {
        // The first comma splits the line, so "Orchard Road,12" gives 12 for "Orchard Road". Lines
        // without a comma are skipped, and a name that occurs twice keeps its last count.
        const std::size_t comma = line.find(',');
        if (comma != std::string::npos)
            counts[line.substr(0, comma)] = std::atoi(line.c_str() + comma + 1);
    }
    return counts;
}

bms::GetBranchCamerasListResp readCameras(const std::string &json)
{
    constexpr int camera = 0; // other nodes are branches

    bms::GetBranchCamerasListResp cameras;
    bms::ImportOrgList organisation;
    if (JsonToProto(json, organisation) != 0)
        return cameras;
    for (const bms::ImportItem &node : organisation.nodelist()) {
        if (node.nodetype() != camera)
            continue;
        bms::DeviceInfo &device = *cameras.mutable_data()->add_resultlist();
        device.set_branchid("import");
        // Parent 12 and node 7 give "12-7" as the camera's mac, while the mac from the file
        // becomes the serial number.
        device.set_mac(node.parentid() + "-" + node.nodeid());
        device.set_type(1);
        device.set_cameraname(node.name());
        device.set_serialno(node.mac());
    }
    return cameras;
}

} // namespace

CRestApiInterface *CRestApiInterface::Instance()
{
    static CRestApi facade;
    return &facade;
}

// The update client has empty keys until Intialize() sets them after discovery.
CRestApi::Clients::Clients(const std::string &productKey, const std::string &secret, const api::HostConfig &hosts,
                           const std::string &discoveryUrl)
    : devices(productKey, secret, BaseUrl(hosts.hostesd()), discoveryUrl)
    , recordings(productKey, secret, BaseUrl(hosts.hostads()))
    , store(productKey, secret, BaseUrl(hosts.hostwrenksmb()))
    , lookup(productKey, secret, BaseUrl(hosts.hostesd()))
    , update("", "", BaseUrl(hosts.hostupdate()))
    , gateway(productKey, secret, BaseUrl(hosts.hostgateway()))
    , nationalStandard(productKey, secret, BaseUrl(hosts.hostgateway()))
    , user(productKey, secret, BaseUrl(hosts.hostwrenksmb()))
    , organisation(productKey, secret, BaseUrl(hosts.hostwrenksmb()))
    , branches(productKey, secret, BaseUrl(hosts.hostwrenksmb()))
    , favourites(productKey, secret, BaseUrl(hosts.hostwrenksmb()))
{
}

int CRestApi::Intialize(const std::string &productKey, const std::string &secret, const std::string &hostConfigFile,
                        const std::string &discoveryUrl)
{
    const char *const function = "CRestApi::Intialize";

    if (m_isStarted)
        return 0;
    const std::lock_guard<std::mutex> lock(m_startMutex);
    // Another thread may have completed the start while this one waited for the lock.
    if (m_isStarted)
        return 0;

    {
        const std::lock_guard<std::mutex> loginLock(m_loginMutex);
        m_productKey = productKey;
    }
    if (discoveryUrl.empty()) {
        NetworkLog::error(function, "dns empty");
        return NotSent;
    }

    importBranches(folderOf(hostConfigFile));
    api::HostConfig hosts; // until service discovery replaces them
    std::string text;
    if (qv::ReadWholeFile(hostConfigFile, text))
        JsonToProto(text, hosts);
    {
        const std::lock_guard<std::mutex> loginLock(m_loginMutex);
        // Under the login lock, because a sign-in may be handing its login to the clients at the
        // same time.
        m_clients = std::make_unique<Clients>(productKey, secret, hosts, discoveryUrl);
    }
    const int status = discoverServices(productKey, secret);
    m_hasStartFailed = status != 0;
    if (status != 0) {
        NetworkLog::error(function, "dns failed {} {}", status, discoveryUrl);
        return NotSent;
    }

    const std::string servicesKey = qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.key"));
    const std::string servicesSecret = qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.secret"));
    // The clients for devices and recordings are left out here and keep the keys that were passed
    // in.
    for (BaseApi *client :
         std::initializer_list<BaseApi *>{&m_clients->store, &m_clients->user, &m_clients->organisation,
                                          &m_clients->branches, &m_clients->favourites, &m_clients->update,
                                          &m_clients->lookup, &m_clients->gateway, &m_clients->nationalStandard})
        client->SetKeys(servicesKey, servicesSecret);
    {
        // Nobody has to wait with a sign-in until the services are found.
        const std::lock_guard<std::mutex> loginLock(m_loginMutex);
        // Comes after SetKeys(), so that the login is the last thing the clients are given.
        if (!m_login.user.token().empty())
            signClientsIn();
    }
    // Comes last, since the operations use the clients without a lock as soon as they see this
    // flag.
    m_isStarted = true;
    return 0;
}

void CRestApi::importBranches(const std::string &folder)
{
    std::string text;
    // Both members are emptied when their file is missing, so a repeated start keeps nothing of an
    // earlier import.
    m_deviceCounts =
        qv::ReadWholeFile(folder + "/data.csv", text) ? readDeviceCounts(text) : decltype(m_deviceCounts)();
    m_importedCameras.Clear();
    if (qv::ReadWholeFile(folder + "/orglist.json", text))
        m_importedCameras = readCameras(text);
}

int CRestApi::discoverServices(const std::string &productKey, const std::string &secret)
{
    api::ServiceAddrReq request;
    request.set_request_id(qv::NewUuid());
    request.mutable_request_address()->set_device_unique("pc-sdk-" + qv::GetMacAddress());
    request.mutable_request_address()->set_version("1.0.0");
    request.mutable_request_address()->set_product_key(productKey);
    api::ServiceAddrResp response;
    const int status = m_clients->devices.GetDnsList(request, response, secret);
    if (status != 0)
        return status;

    // Only the addresses for China are read; a name that occurs twice keeps the last address.
    std::map<std::string, std::string> addresses;
    for (const api::AddrItem &service : response.data().addresses().china())
        addresses[service.name()] = service.url();
    if (addresses.empty())
        return NotSent;

    // Several clients share a service, such as the five on bms_server_ip. The devices client,
    // which has just asked at the discovery address, gets its own host here too.
    const struct
    {
        BaseApi &client;
        const char *service;
    } places[] = {
        {m_clients->store, "bms_server_ip"},
        {m_clients->user, "bms_server_ip"},
        {m_clients->organisation, "bms_server_ip"},
        {m_clients->branches, "bms_server_ip"},
        {m_clients->favourites, "bms_server_ip"},
        {m_clients->nationalStandard, "drune_server_ip"},
        {m_clients->gateway, "drune_server_ip"},
        {m_clients->devices, "camera_setting_server_ip"},
        {m_clients->lookup, "camera_setting_server_ip"},
        {m_clients->recordings, "api_server_ip"},
        {m_clients->update, "auto_update_server_ip"},
    };
    for (const auto &place : places)
        place.client.SetHost(addresses[place.service]);
    return 0;
}

// Uses none of the clients, so it does not depend on the start.
int CRestApi::HttpGet(const std::string &url, std::string &reply)
{
    return HttpGetText(url, reply);
}
