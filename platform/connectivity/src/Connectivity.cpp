#include <PlatformConnectivity/Connectivity.h>

#include <PlatformOs/Machine.h>

#include <QDBusConnection>
#include <QDBusReply>
#include <QFile>

#include <fstream>
#include <iterator>
#include <sstream>

namespace os {

namespace {

// NetworkManager's property "Connectivity". Between None and Full lie "behind a portal" and "local network only".
enum ManagerState { Unknown = 0, None = 1, Full = 4 };

unsigned askNetworkManager()
{
    constexpr int timeoutMs = 1000;
    if (!QFile::exists("/run/NetworkManager"))
        return Unknown;
    QDBusMessage call = QDBusMessage::createMethodCall(
        "org.freedesktop.NetworkManager", "/org/freedesktop/NetworkManager", "org.freedesktop.DBus.Properties", "Get");
    call.setArguments({"org.freedesktop.NetworkManager", "Connectivity"});
    call.setAutoStartService(false);
    const QDBusReply<QVariant> reply = QDBusConnection::systemBus().call(call, QDBus::Block, timeoutMs);
    return reply.isValid() ? reply.value().toUInt() : unsigned(Unknown);
}

// Looks for a route to the all-zero network in one of the kernel's tables, given the columns of the destination's mask
// or prefix length and of the interface.
std::optional<bool> hasDefaultRoute(const char *table, std::size_t maskColumn, std::size_t interfaceColumn)
{
    std::ifstream file(table);
    if (!file)
        return std::nullopt;
    for (std::string line; std::getline(file, line);) {
        std::istringstream fields(line);
        const std::vector<std::string> columns{std::istream_iterator<std::string>(fields), {}};
        if (columns.size() > std::max(maskColumn, interfaceColumn) && columns[interfaceColumn] != "lo" &&
            columns[maskColumn].find_first_not_of('0') == std::string::npos)
            return true;
    }
    return false;
}

class SystemConnectivity : public Connectivity
{
public:
    std::optional<bool> isInternetReachable() override
    {
        if (const unsigned state = askNetworkManager(); state != Unknown)
            return state == Full;
        if (hasDefaultRoute("/proc/net/ipv6_route", 1, 9).value_or(false))
            return true;
        return hasDefaultRoute("/proc/net/route", 7, 0);
    }

    std::optional<bool> isConnected() override
    {
        const unsigned state = askNetworkManager();
        return state == Unknown ? isNetworkConnected() : state != None;
    }
};

} // namespace

std::unique_ptr<Connectivity> systemConnectivity()
{
    return std::make_unique<SystemConnectivity>();
}

} // namespace os
