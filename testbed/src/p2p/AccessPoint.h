#pragma once

#include "../Call.h"

#include <IceServers/UdpLoop.h>
#include <Testbed/Relay.h>

namespace testbed {

class RelayServer;

// A camera that is its own access point: a UDP port on which each datagram is one encrypted JSON object. It responds to
// pings, device messages and timeline queries, and passes signalling to and from the camera's peer-to-peer side.
class AccessPoint
{
public:
    AccessPoint(RelayServer &server, std::string camera, const AccessPointKeys &keys, int port);

    // 0 when the wanted port is in use.
    int port() const { return m_port; }

private:
    void handle(std::string_view datagram, const sockaddr_in &client);
    Json respond(const Json &request, const sockaddr_in &client);
    void send(const Json &response, const sockaddr_in &client);

    RelayServer &m_server;
    const std::string m_camera;
    std::string m_key;
    std::string m_iv;
    int m_port = 0;
    UdpLoop m_loop; // ends first, as its thread uses the others
};

} // namespace testbed
