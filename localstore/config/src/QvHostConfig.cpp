#include <Brannock/QvHostConfig.h>

#include <Brannock/QvLocalConfig.h>

#include <Deployment/Deployment.h>

#include <array>
#include <string>

namespace qv {

namespace {

using Hosts = std::array<std::string, HOST_VIDEO_WEB_PAGES + 1>;

// Paths are appended to it, and without the slash the first one would become a part of the host's name.
std::string address(const std::string &setting)
{
    const std::string &url = deployment::text(setting);
    return url.empty() || url.back() == '/' ? url : url + "/";
}

Hosts readHosts()
{
    const std::string platform = localConfigInstance()->IsOnlinePlatForm() ? "hosts.production." : "hosts.staging.";
    const auto host = [&](const char *name) { return address(platform + name); };
    return {host("relayList"),
            host("update"),
            host("relay"),
            host("relay"),
            host("stun"),
            host("organisation"),
            host("ads"),
            host("api"),
            host("caas"),
            host("mqtt"),
            host("files"),
            host("nationalStandard"),
            host("webPages"),
            host("video"),
            "",
            host("calls"),
            address("hosts.secondFamily"),
            host("video")};
}

// The platform never changes while the process lives. Never destroyed, as the strings are handed out.
const Hosts &hosts()
{
    static const Hosts *const table = new Hosts(readHosts());
    return *table;
}

} // namespace

// The client needs the table before its main routine starts.
QvHostConfig::QvHostConfig()
{
    hosts();
}

const char *QvHostConfig::GetHostUrl(_HOST_TYPE_E type) const
{
    const Hosts &table = hosts();
    const auto index = static_cast<std::size_t>(type);
    return index < table.size() ? table[index].c_str() : "";
}

bool QvHostConfig::isStgUrl() const
{
    return true;
}

bool QvHostConfig::isOverseas() const
{
    return false;
}

const char *GetHostUrl(_HOST_TYPE_E type)
{
    return QvHostConfig::GetInstance()->GetHostUrl(type);
}

bool IsStgUrl()
{
    return QvHostConfig::GetInstance()->isStgUrl();
}

bool IsOverseas()
{
    return QvHostConfig::GetInstance()->isOverseas();
}

} // namespace qv
