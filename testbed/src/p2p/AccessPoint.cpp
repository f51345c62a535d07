/*
 * Answers encrypted JSON datagrams for one camera. The constructor derives the key and the
 * initialisation vector from the given texts and opens a port on the event loop; each datagram is
 * then decrypted, passed to respond by its type and answered in the same encryption. Signals are
 * the exception, as their replies come through a callback, possibly later. The camera's state and
 * media belong to the relay server and are reached through it.
 */
#include "AccessPoint.h"

#include "../Cameras.h"
#include "../Crypto.h"
#include "../relay/CameraReplies.h"
#include "../relay/RelayServer.h"

namespace testbed {

namespace {

enum MessageType { Ping = 2, Signal = 3, DeviceMessage = 4, Timeline = 5 };
constexpr int negotiation = 1, deviceRequest = 33;

// The digest of the texts' interleaved digests, last bytes first, up to its first zero byte.
std::string maskOf(const std::vector<std::string> &texts)
{
    std::string interleaved;
    for (int byte = 15; byte >= 0; --byte) {
        for (const std::string &text : texts)
            interleaved += md5(text)[byte];
    }
    const std::string digest = md5(interleaved);
    // Without a zero byte the mask has all 16 bytes; if the first byte is zero, it is empty.
    return digest.substr(0, digest.find('\0'));
}

// The first 16 bytes of the text XOR the repeated mask, filled up with zeros.
std::string masked(const std::string &text, const std::string &mask)
{
    std::string bytes(16, '\0');
    // The check for an empty mask also prevents a division by zero. With a mask of 5 bytes, byte 7
    // of the text meets mask byte 2.
    for (std::size_t i = 0; !mask.empty() && i < std::min(text.size(), bytes.size()); ++i)
        bytes[i] = static_cast<char>(text[i] ^ mask[i % mask.size()]);
    return bytes;
}

} // namespace

AccessPoint::AccessPoint(RelayServer &server, std::string camera, const AccessPointKeys &keys, int port)
    : m_server(server), m_camera(std::move(camera))
{
    // The order of the texts matters, since maskOf interleaves their digests. The camera's name is
    // among them, so the same key texts give another mask for another camera.
    const std::string mask = maskOf({keys.deviceKey, keys.keyText, m_camera, keys.ivText});
    // Key and vector must be ready before the port opens, because handle needs them for the first
    // datagram.
    m_key = masked(keys.keyText, mask);
    m_iv = masked(keys.ivText, mask);
    const auto lock = m_loop.lock();
    m_port = m_loop.open(port, [this](auto datagram, const auto &client) { handle(datagram, client); });
}

void AccessPoint::handle(std::string_view datagram, const sockaddr_in &client)
{
    try {
        // Bad encryption, bad JSON or a missing field ends in the handler below, so the datagram
        // is logged and dropped without an answer, and the loop goes on.
        const Json request = Json::parse(decryptAes(std::string(datagram), m_key, m_iv));
        if (!request.at("time").is_string() || !request.at("sessionid").is_string())
            throw std::runtime_error("\"time\" and \"sessionid\" must be strings");
        // Null means that there is nothing to send now: the request is unknown, or a signal whose
        // reply comes separately.
        if (const Json response = respond(request, client); !response.is_null())
            send(response, client);
    } catch (const std::exception &problem) {
        std::fprintf(stderr, "The access point of %s dropped a datagram: %s\n", m_camera.c_str(), problem.what());
    }
}

Json AccessPoint::respond(const Json &request, const sockaddr_in &client)
{
    const int type = request.at("request");
    if (type == Ping)
        return {{"response", Ping}};

    // Read only after Ping is dealt with, as a ping may lack these fields and a missing one
    // throws.
    const int command = request.at("cmdtype");
    const std::string text = request.at("p2pmsg");
    if (type == Signal && command == negotiation) {
        // The client's address is captured by value because the callback may run after this call
        // has returned. It takes the loop's lock itself, and the access point must still exist
        // then.
        m_server.peers().handleSignal(request.at("deviceid"), text, [this, client](auto &, const std::string &reply) {
            const auto lock = m_loop.lock();
            send({{"response", Signal}, {"cmdtype", negotiation}, {"p2pmsg", reply}}, client);
        });
    } else if (type == DeviceMessage && command == deviceRequest) {
        Json response = {{"response", DeviceMessage}};
        // The identifier is returned unchanged, and only if the client gave one, so that it can
        // match the response to its request.
        if (request.contains("cmdid"))
            response["cmdid"] = request["cmdid"];
        m_server.withState(
            [&](State &state) { response["p2pmsg"] = replyToDeviceMessage(cameraWith(state, m_camera), text); });
        return response;
    } else if (type == Timeline) {
        return {{"response", Timeline}, {"p2pmsg", replyToSectionQuery(m_server.media(m_camera), Json::parse(text))}};
    }
    return nullptr;
}

void AccessPoint::send(const Json &response, const sockaddr_in &client)
{
    m_loop.send(m_port, client, encryptAes(response.dump(), m_key, m_iv));
}

} // namespace testbed
