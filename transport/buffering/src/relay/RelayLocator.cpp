/*
 * Keeps the relay address that the session connects to, and decides when to look up a new one and
 * how long to wait before a reconnect. ConnectLookupServer() hands a request to the client's
 * internal callback and sleeps until UpdateRelayAddress() delivers an answer. beginAttempt() opens
 * a connection attempt, and attemptFailed() or attemptSucceeded() closes it and steers the next
 * lookup and waitBeforeReconnect(). m_mutex guards the address and the response; the update
 * functions change them and then wake the session, whose waits check them again.
 */
#include "relay/RelayLocator.h"

#include "common/CInfoReport.h"
#include "common/Network.h"
#include "common/Strings.h"
#include "relay/LookupResponse.h"

#include <Deployment/Deployment.h>

#include <utility>

namespace KESH {

namespace {

constexpr int lookupTimeout = 30000;
constexpr Millis longReconnectWait = 10000;
constexpr Millis reconnectWaitWithoutLookup = 2500;

} // namespace

// Picks the name that the certificate must carry: the domain name from the lookup, else the
// configured name if the host is a bare IP address, else the host itself.
std::string RelayAddress::certifiedName() const
{
    if (!domainName.empty())
        return domainName;
    const std::string &host = ipv4.empty() ? ipv6 : ipv4, &configured = deployment::text("streams.relayName");
    return IsIPAddress(host) && !configured.empty() ? configured : host;
}

RelayLocator::RelayLocator(SessionContext &session) : m_session(session) {}

void RelayLocator::initialise(const ConnectParams &params)
{
    const std::lock_guard lock(m_mutex);
    m_address = {params.servername, params.ipv6servername, params.port, {}};
    if (!m_session.has(FLAG_LOOKUP))
        return;
    // In lookup mode servername may carry a remembered relay in front of "http": found at index
    // 12, the first 12 characters become the address. At index 0, or when not found, the address
    // is empty and a lookup has to supply one.
    const std::size_t url = params.servername.find("http");
    if (url == std::string::npos)
        SESSION_LOG(m_session, "lookup servername invalid.\n");
    m_address.ipv4.resize(url == std::string::npos ? 0 : url);
    m_address.mayBeOutdated = !m_address.ipv4.empty();
}

RelayAddress RelayLocator::address() const
{
    const std::lock_guard lock(m_mutex);
    return m_address;
}

void RelayLocator::UpdateLoginParam(const ConnectUpdate &update)
{
    SESSION_LOG(m_session, "did:%s, relay ipv4:%s: ipv6:%s, port:%d], \n", update.dstdeviceid.c_str(),
                update.serveripv4.c_str(), update.serveripv6.c_str(), update.port);
    m_session.changeParams([&](ConnectParams &params) {
        params.cloudtoken = update.cloudtoken.substr(0, 100);
        params.dstdeviceid = update.dstdeviceid.substr(0, 60);
    });
    const std::lock_guard lock(m_mutex);
    m_address.port = update.port;
    if (!update.serveripv4.empty())
        m_address.ipv4 = update.serveripv4;
    if (!update.serveripv6.empty())
        m_address.ipv6 = update.serveripv6;
    // The domain name belonged to the replaced host, and certifiedName() would prefer it over the
    // new one.
    if (!update.serveripv4.empty() || !update.serveripv6.empty())
        m_address.domainName.clear();
    m_isAddressUpdated = true;
    m_session.wake();
}

// A port of -1 marks the text as a lookup response; with another port it is the relay's new
// address.
void RelayLocator::UpdateRelayAddress(const std::string &text, int port)
{
    const std::lock_guard lock(m_mutex);
    if (port == -1) {
        SESSION_LOG(m_session, "lookup response: %s\n", text.c_str());
        m_lookupResponse = text;
    } else {
        SESSION_LOG(m_session, "update relay ip %s:%d, current:%s:%d\n", text.c_str(), port, m_address.ipv4.c_str(),
                    m_address.port);
        // Repeating the current address raises no flag, so RelayLink does not give up a working
        // connection for it. The reconnect wait is cleared either way.
        if (text != m_address.ipv4 || port != m_address.port) {
            m_address = {text, m_address.ipv6, port, {}};
            m_isAddressUpdated = true;
        }
        m_reconnectWait = 0;
    }
    m_session.wake();
}

void RelayLocator::TryReconnect()
{
    SESSION_LOG(m_session, "try exit sleep loop!\n");
    // Stays set until waitBeforeReconnect() takes it in lookup mode, so a call made outside that
    // wait cuts the next one short.
    m_shouldExitSleep = true;
    m_session.wake();
}

bool RelayLocator::usesAssignment() const
{
    return m_session.has(FLAG_WEBSOCKET) || m_session.has(FLAG_OWN_DEVICE);
}

// Returns 0 once an address is known, -1 when the lookup cannot start or the session stops, else a
// lookup error. A known IPv4 address skips the lookup, which is why attemptFailed() empties it.
int RelayLocator::ConnectLookupServer()
{
    const auto params = m_session.params();
    const bool isWebsocket = m_session.has(FLAG_WEBSOCKET);
    if (!usesAssignment() && params->dstdeviceid.empty()) {
        SESSION_LOG(m_session, "has no dstdeviceid now, waiting...\n");
        return -1;
    }
    {
        const std::lock_guard lock(m_mutex);
        if (!m_address.ipv4.empty()) {
            SESSION_LOG(m_session, "please first try to connect to %s:%d\n", m_address.ipv4.c_str(), m_address.port);
            return 0;
        }
        m_address.ipv6.clear();
        // A leftover response would be taken for the answer to the request below.
        m_lookupResponse.clear();
    }
    if (isWebsocket && params->cloudtoken.empty()) {
        SESSION_LOG(m_session, "invalid params, token null\n");
        return -1;
    }
    if (!usesAssignment() && params->cloudtoken.empty() && params->shareid.empty()) {
        SESSION_LOG(m_session, "invalid params, token and shareid null\n");
        return -1;
    }

    StreamCallbacks::Set client;
    // lookupTimeout bounds one wait here, not the loop, which goes on until the client sets the
    // callback or the session stops.
    while (!(client = m_session.callbacks().get()).internal) {
        if (m_session.isStopping()) {
            SESSION_LOG(m_session, "internal callback is null\n");
            return -1;
        }
        m_session.wait(lookupTimeout);
    }

    const Millis startTime = GetCurrentTimeMs(), start = GetTickMs();
    SESSION_LOG(m_session, "Lookup started %d\n", isWebsocket);
    std::string request = lookupRequest().toStyledString();
    // Called without m_mutex, which UpdateRelayAddress() locks, so the client can answer from
    // inside the callback. Such an answer is stored until awaitLookupResponse() takes it.
    client.internal(usesAssignment() ? LOOKUP_ASSIGN : LOOKUP_LIST, request.data(), client.user);
    const int result = awaitLookupResponse(start);
    if (isWebsocket)
        reportLookup(startTime, result);
    return result;
}

Json::Value RelayLocator::lookupRequest() const
{
    const auto params = m_session.params();
    Json::Value request = JsonObject({{"token", params->cloudtoken},
                                      {"timeout", lookupTimeout},
                                      {"deviceid", params->deviceid},
                                      {"channelname", ""},
                                      {"channelno", -1}});
    if (usesAssignment())
        return request;
    request["shareid"] = params->shareid;
    request["deviceid"] = params->dstdeviceid;
    request["streamname"] = params->streamname;
    if (params->namesChannel()) {
        request["channelname"] = params->streamname;
        request["channelno"] = params->channelno;
    }
    return request;
}

int RelayLocator::awaitLookupResponse(Millis start)
{
    const Millis deadline = GetTickMs() + lookupTimeout;
    std::string response;
    for (;;) {
        {
            const std::lock_guard lock(m_mutex);
            // Moving the response out under the lock makes sure that it is used once. It goes
            // before an address update, whose flag is then left alone.
            response = std::exchange(m_lookupResponse, {});
            if (response.empty() && m_isAddressUpdated.exchange(false)) {
                SESSION_LOG(m_session, " will connect to %s:%d\n", m_address.ipv4.c_str(), m_address.port);
                return 0;
            }
        }
        if (m_session.isStopping())
            return -1;
        if (!response.empty() || GetTickMs() >= deadline)
            break;
        m_session.wait(deadline - GetTickMs());
    }
    if (response.empty() || GetConnectedIP(response) != 0) {
        SESSION_LOG(m_session, "Lookup failed, %lldms.\n", GetTickMs() - start);
        return response.empty() ? ERR_LOOKUP_TIMEOUT : ERR_LOOKUP_RESPONSE;
    }
    const RelayAddress found = address();
    SESSION_LOG(m_session, "Lookup Host %s, Port %d, %lldms.\n", found.ipv4.c_str(), found.port, GetTickMs() - start);
    return 0;
}

int RelayLocator::GetConnectedIP(const std::string &response)
{
    RelayInfo chosen;
    std::vector<RelayInfo> relays;
    const int code =
        usesAssignment() ? HandleAssignRelayIp(response, chosen) : HandleGetRelayIpInfoList(response, relays);
    if (code == 16007)
        m_session.DealWithTypeCallback(NOTIFY_ERROR_16007, 0);
    if (code == 1165 && !usesAssignment())
        m_session.DealWithTypeCallback(NOTIFY_ERROR_1165, 0);
    if (code != 0)
        return -1;

    if (!usesAssignment()) {
        SESSION_LOG(m_session, "GetRelayIPList listnum=%zu\n", relays.size());
        if (relays.empty())
            SESSION_LOG(m_session, "relayip list num is 0\n");
        for (const RelayInfo &relay : relays) {
            SESSION_LOG(m_session, "relay ip:%s, port:%s, channel name:%s\n", relay.host.c_str(), relay.port.c_str(),
                        relay.channelName.c_str());
            // The first relay of that channel wins; without a match chosen stays empty and is
            // refused below.
            if (relay.channelName == m_session.params()->streamname) {
                chosen = relay;
                break;
            }
        }
    }
    // An assignment with the port "0" keeps the port of the connection record.
    const int port = ToInt(chosen.port);
    // With the port "0", an assignment passes here and a list entry does not.
    if (chosen.host.empty() || (usesAssignment() ? chosen.port.empty() : port <= 0)) {
        SESSION_LOG(m_session, "can not get relay ip/port.\n");
        return -1;
    }
    const std::lock_guard lock(m_mutex);
    m_address = {chosen.host, chosen.publicIpV6, port > 0 ? port : m_address.port, chosen.domainName};
    return 0;
}

void RelayLocator::reportLookup(Millis startTime, int status) const
{
    Json::Value report = JsonObject({{"action", "assign"},
                                     {"starttime", JsonInt64(startTime)},
                                     {"endtime", JsonInt64(GetCurrentTimeMs())},
                                     {"status", status},
                                     {"channelno", m_session.params()->channelno}});
    if (status == 0) {
        const RelayAddress found = address();
        report["relayip"] = found.ipv4;
        report["port"] = found.port;
        report["relayip6"] = found.ipv6;
    }
    CInfoReport::GetInstance().ReportStatisitcs(report);
}

RelayAddress RelayLocator::beginAttempt()
{
    const std::lock_guard lock(m_mutex);
    // Clearing the flag and copying the address under one lock means that an update is either in
    // this copy or raises the flag afterwards, which makes RelayLink stop waiting on the old
    // relay.
    m_isAddressUpdated = false;
    return m_address;
}

void RelayLocator::attemptFailed()
{
    const std::lock_guard lock(m_mutex);
    // The failure of a remembered address makes the next waitBeforeReconnect() return at once, so
    // the lookup follows without delay.
    m_isLookupDue = std::exchange(m_address.mayBeOutdated, false);
    // Emptying the address makes ConnectLookupServer() ask again. An address that arrived during
    // the attempt is kept, and the port stays for an assignment that answers "0".
    if (m_session.has(FLAG_LOOKUP) && !m_isAddressUpdated)
        m_address = {{}, {}, m_address.port, {}};
}

void RelayLocator::attemptSucceeded()
{
    m_reconnectWait = shortReconnectWait;
    const std::lock_guard lock(m_mutex);
    m_address.mayBeOutdated = false;
}

void RelayLocator::waitBeforeReconnect()
{
    if (std::exchange(m_isLookupDue, false))
        return;
    const Millis start = GetTickMs();
    if (!m_session.has(FLAG_LOOKUP)) {
        // wait() can return early when the session is woken, so the loop waits for what is left of
        // the 2.5 s.
        while (!m_session.isStopping() && GetTickMs() - start < reconnectWaitWithoutLookup)
            m_session.wait(start + reconnectWaitWithoutLookup - GetTickMs());
        return;
    }
    SESSION_LOG(m_session, "sleep %lld ms\n", m_reconnectWait.load());
    while (!m_session.isStopping()) {
        if (m_shouldExitSleep.exchange(false)) {
            // Left set, the flag could end the next lookup before its answer came.
            m_isAddressUpdated = false;
            SESSION_LOG(m_session, "try reconnect quickly!\n");
            break;
        }
        if (m_isAddressUpdated.exchange(false)) {
            SESSION_LOG(m_session, "try to connect relay with ip:%s!\n", address().ipv4.c_str());
            break;
        }
        // Computed anew on each pass, because UpdateRelayAddress() may set the wait to 0: 3 s into
        // a 10 s wait 7000 ms are left, but after that change -3000, which ends the loop.
        const Millis left = start + m_reconnectWait - GetTickMs();
        if (left <= 0)
            break;
        m_session.wait(left);
    }
    // Later waits take 10 s until attemptSucceeded() restores the short one or
    // UpdateRelayAddress() sets 0.
    m_reconnectWait = longReconnectWait;
}

} // namespace KESH
