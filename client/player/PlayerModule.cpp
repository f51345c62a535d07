#include "player/PlayerModule.h"

#include "cloudapi/text/Crypto.h"
#include "player/ZdrMp4Download.h"
#include "streams/GbSubscription.h"
#include "streams/PlayerModuleConfig.h"
#include "streams/RelayLookup.h"
#include "streams/ZdrSessionManager.h"
#include "streams/ZdrWebSocketSession.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/NameLookup.h>

#include <QDeadlineTimer>

#include <sys/socket.h>

namespace qv {

namespace {

constexpr int longestLookupMs = 1000; // the sign-in window waits, and the settings have addresses too

std::string serverAddress(const std::string &setting)
{
    const std::string resolved = ResolveFirstAddress(deployment::text(setting + ".host"));
    return resolved.empty() ? deployment::text(setting + ".address") : resolved.substr(0, resolved.find('\r'));
}

bool isSameUser(const QvPlayerEnv &a, const QvPlayerEnv &b)
{
    return a.virtualUserName == b.virtualUserName && a.virtualPassword == b.virtualPassword &&
           a.virtualUserId == b.virtualUserId && a.virtualToken == b.virtualToken;
}

} // namespace

void SetPlayerSdkLogLevel(int playerLogLevel, int tcpBufferLogLevel, int reservedLevel)
{
    QvPlayerModuleConfig &config = GetPlayerModuleConfig();
    config.playerLogLevel = playerLogLevel;
    config.tcpBufferLogLevel = tcpBufferLogLevel;
    config.reservedLevel = reservedLevel;
}

void InitializePlayerSDK(int environment)
{
    GetPlayerModuleConfig().environment = environment;
    InitTcpBuffer(GetStunServerList(), GetRelayServerList());
}

void InitializePlayerEnv(QvPlayerEnv env)
{
    QvPlayerModuleConfig &config = GetPlayerModuleConfig();
    // The downloader takes one CA file, and finds the system's CAs in their own folder.
    const std::string extraCertificate = deployment::extraCertificateFile();
    SetDownloadServiceTexts(DecryptWithBuiltinKey(deployment::text("productKeys.downloads.key")),
                            DecryptWithBuiltinKey(deployment::text("productKeys.downloads.secret")),
                            extraCertificate.empty() ? GetCertificatePath() : extraCertificate);
    const bool hasUserChanged = !isSameUser(config.env.get(), env);
    config.env = env;
    if (env.virtualUserName.empty())
        return;

    // The session object stays, so that its listeners do.
    const WebSocketSessionPtr session = GetSessionManager()->FindWebSocketSession();
    if (!session) {
        GetSessionManager()->CreateWebSocketSession();
    } else if (hasUserChanged) {
        session->disconnect();
        session->connect(ZdrSessionParam::forWebSocket());
    }
}

void UninitializePlayerSDK()
{
    GetSessionManager()->RemoveAllSessions();
    GetSessionManager()->RemoveWebSocketSession();
    RelayLookup::waitForAll();
    gbstream::waitForAll();
}

std::string GetStunServerList()
{
    return serverAddress("streams.stunServer");
}

std::string GetRelayServerList()
{
    return serverAddress("streams.turnServer");
}

std::string ResolveFirstAddress(const std::string &host)
{
    AddressTable addresses;
    int count = 0;
    ResolveHostAddresses(host.c_str(), addresses, count);
    return count > 0 ? std::string(addresses[0]) + "\r\n" : std::string();
}

bool ResolveHostAddresses(const char *host, AddressTable &addresses, int &count)
{
    count = 0;
    const QDeadlineTimer limit(longestLookupMs);
    for (const std::string &address : os::lookUpHost(host, AF_INET, [&] { return limit.hasExpired(); })) {
        if (count < int(std::size(addresses)))
            qstrncpy(addresses[count++], address.c_str(), sizeof addresses[0]);
    }
    return true;
}

} // namespace qv
