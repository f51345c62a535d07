#include "stun/stunRequest.h"

#include "base/byteOrder.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/random.h"

#include <utility>

namespace KESHP2P {

stunRequest::stunRequest(stunFraming framing)
{
    m_message.framing = framing;
    m_message.transactionId = KESHBase::createRandomString(stunMessage::transactionIdSize);
    if (framing == FRAMING_RFC5389)
        KESHBase::storeBigEndian32(m_message.transactionId.data(), stunMagicCookie);
}

int stunRequest::getNextDelay()
{
    const int delay = std::min(1 << m_sendCount, 16) * 100;
    m_timedOut = ++m_sendCount == 9;
    return delay;
}

void stunRequest::onMessage(KESHBase::message *msg)
{
    if (!std::exchange(m_prepared, true))
        prepare(m_message);
    if (!m_manager)
        return;
    const bool retransmits = msg->messageId == MSG_SEND;
    if (m_timedOut && retransmits) {
        const auto self = m_manager->remove(transactionId());
        onTimeout();
        return;
    }
    m_lastSendTime = KESHBase::nowMs();
    const std::string bytes = m_message.toBytes();
    m_manager->signalSendPacket.emit(bytes.data(), bytes.size(), this);
    if (retransmits)
        m_manager->m_thread.postDelayed(getNextDelay(), this, MSG_SEND);
}

void stunRequestManager::send(std::unique_ptr<stunRequest> request, int delayMs)
{
    request->m_manager = this;
    m_thread.postDelayed(delayMs, request.get(), stunRequest::MSG_SEND);
    auto &entry = m_requests[request->transactionId()];
    entry = std::move(request);
}

void stunRequestManager::sendOnce(stunRequest &request)
{
    request.m_manager = this;
    m_thread.send(&request, stunRequest::MSG_SEND_ONCE);
}

std::unique_ptr<stunRequest> stunRequestManager::remove(const std::string &transactionId)
{
    auto entry = m_requests.extract(transactionId);
    return entry ? std::move(entry.mapped()) : nullptr;
}

bool stunRequestManager::isPending(const std::string &transactionId) const
{
    const auto found = m_requests.find(transactionId);
    return found != m_requests.end() && found->second->m_prepared;
}

bool stunRequestManager::checkResponse(const stunMessage &response)
{
    if (!isPending(response.transactionId)) {
        P2P_LOG(ERROR, "not found corresponding request message.");
        return false;
    }
    const stunMessage &request = m_requests.at(response.transactionId)->m_message;
    if (response.type == request.successResponseType()) {
        remove(response.transactionId)->onResponse(response);
    } else if (response.type == request.errorResponseType()) {
        remove(response.transactionId)->onErrorResponse(response);
    } else {
        P2P_LOG(ERROR, "Received response with wrong type: %d (expecting %d)", response.type,
                request.successResponseType());
        return false;
    }
    return true;
}

bool stunRequestManager::checkResponse(const char *data, std::size_t length)
{
    if (length < stunMessage::headerSize || !isPending(std::string(data + 4, stunMessage::transactionIdSize)))
        return false;
    byteBuffer buffer(data, length);
    stunMessage response;
    return response.read(buffer) && checkResponse(response);
}

} // namespace KESHP2P
