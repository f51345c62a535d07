#include "relay/relayStreamSocket.h"

#include "base/byteOrder.h"
#include "net/errors.h"
#include "relay/channelTable.h"
#include "stun/stunMessage.h"

#include <cerrno>
#include <utility>

namespace KESHP2P {

namespace {

const std::size_t streamBacklogLimit = 256 * 1024;

bool isChannelData(const char *packet)
{
    return KESHBase::loadBigEndian16(packet) >= channelTable::firstNumber;
}

std::size_t paddedSize(std::size_t size)
{
    return (size + 3) / 4 * 4;
}

} // namespace

relayStreamSocket::relayStreamSocket(std::unique_ptr<KESHBase::asyncSocket> wrapped, const socketAddress &server,
                                     bool useTls)
    : asyncPacketSocket(std::move(wrapped)), m_server(server)
{
    if (useTls)
        m_tls.emplace(server.ip());
    m_socket->signalConnectEvent.connect(this, &relayStreamSocket::onWritable);
    m_socket->signalWriteEvent.connect(this, &relayStreamSocket::onWritable);
    m_socket->signalReadEvent.connect(this, &relayStreamSocket::onReadable);
    m_socket->signalCloseEvent.connect(this, &relayStreamSocket::onClosed);
}

void relayStreamSocket::connectToServer()
{
    if (connect(m_server) < 0 && !KESHBase::isBlockingError(getError()))
        onClosed(nullptr, getError());
}

int relayStreamSocket::sendTo(const void *data, std::size_t length, const socketAddress &)
{
    const auto fail = [this](int error) {
        setError(error);
        return -1;
    };
    if (m_phase != phase::OPEN)
        return fail(KESHBase::ERROR_NOT_CONNECTED);
    if (length > 0xFFFF)
        return fail(KESHBase::ERROR_MESSAGE_TOO_LARGE);
    if (m_output.size() > streamBacklogLimit)
        return fail(KESHBase::ERROR_WOULD_BLOCK);

    std::string packet(static_cast<const char *>(data), length);
    if (length >= channelDataHeaderSize && isChannelData(packet.data())) {
        KESHBase::storeBigEndian16(packet.data() + 2, static_cast<std::uint16_t>(length - channelDataHeaderSize));
        packet.resize(paddedSize(length));
    }
    if (!m_tls)
        m_output += packet;
    else if (!m_tls->send(packet))
        return fail(KESHBase::ERROR_CONNECTION_ABORTED);
    flush();
    return static_cast<int>(length);
}

// A broken connection is left to the read event, so that a sender never sees its socket close under it.
void relayStreamSocket::flush()
{
    if (m_tls)
        m_output += m_tls->takeOutput();
    for (int sent; !m_output.empty() && (sent = send(m_output.data(), m_output.size())) > 0;)
        m_output.erase(0, sent);
}

void relayStreamSocket::onWritable(KESHBase::asyncSocket *)
{
    if (m_phase == phase::CONNECTING)
        receive({});
    else if (m_phase == phase::OPEN)
        flush();
}

void relayStreamSocket::onReadable(KESHBase::asyncSocket *)
{
    // A failed connect is also readable; its close event follows, with the reason.
    if (m_socket->getState() != KESHBase::SOCKET_CONNECTED)
        return;
    char buffer[16384];
    const int count = m_socket->recvFrom(buffer, sizeof buffer, nullptr); // `recv` hides the end of the stream
    if (count > 0)
        receive({buffer, static_cast<std::size_t>(count)});
    else if (count == 0)
        onClosed(nullptr, KESHBase::ERROR_CONNECTION_RESET);
    else if (!KESHBase::isBlockingError(getError()) && getError() != EINTR)
        onClosed(nullptr, getError());
}

void relayStreamSocket::receive(std::string_view bytes)
{
    if (!m_tls)
        m_input += bytes;
    else if (!m_tls->receive(bytes, m_input))
        return onClosed(nullptr, KESHBase::ERROR_CONNECTION_ABORTED);
    flush();
    if (m_phase == phase::CONNECTING && (!m_tls || m_tls->isEstablished())) {
        m_phase = phase::OPEN;
        signalConnected.emit(this);
    }
    deliverPackets();
}

void relayStreamSocket::deliverPackets()
{
    std::size_t start = 0;
    while (m_input.size() - start >= channelDataHeaderSize) {
        const char *packet = m_input.data() + start;
        const bool isData = isChannelData(packet);
        const std::size_t size =
            (isData ? channelDataHeaderSize : stunMessage::headerSize) + KESHBase::loadBigEndian16(packet + 2);
        const std::size_t occupied = isData ? paddedSize(size) : size;
        if (m_input.size() - start < occupied)
            break;
        start += occupied;
        signalReadPacket.emit(packet, size, m_server, this);
    }
    m_input.erase(0, start);
}

void relayStreamSocket::onClosed(KESHBase::asyncSocket *, int error)
{
    if (std::exchange(m_phase, phase::CLOSED) == phase::CLOSED)
        return;
    close();
    signalClosed.emit(this, error);
}

} // namespace KESHP2P
