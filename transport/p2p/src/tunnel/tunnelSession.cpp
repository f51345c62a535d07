/*
 * Runs the three-way handshake that opens one byte stream inside a channel, and frames outgoing
 * data once the stream is open. The opening side starts with sendSyn; incoming signals then go
 * through handleSignalMsg, which advances m_state, builds the ciphers from the exchanged keys and
 * returns the status to report. A signal that does not fit the current state ends the session. The
 * atomic state is also what tells other threads that the ciphers are ready to be used.
 */
#include "tunnel/tunnelSession.h"

#include "base/log.h"
#include "base/random.h"

namespace KESHP2P {

namespace {

const char algorithmAes = 0, algorithmNone = 1;
const std::size_t cipherChunkSize = 128;
// The gap between the two avoids a tiny last message: 21504 bytes go out whole, while 21505 are
// cut into 20480 and 1025.
const std::size_t pieceSize = 20480, lastPieceLimit = 21504;

// An empty result means that the data goes unencrypted. The key is tested before initial() runs,
// so a key that was never received ends here too.
std::optional<KESHBase::encrypt> makeCipher(std::uint8_t mode, char algorithm, const std::string &key)
{
    KESHBase::encrypt cipher;
    if (algorithm != algorithmAes || key.empty() || cipher.initial(mode, algorithm, key) != 0)
        return std::nullopt;
    return cipher;
}

// The order of the offer decides: the first entry known here wins, so {5, 0} gives 0 and {1, 0}
// gives 1. An empty or wholly unknown offer gives algorithmNone.
char chooseAlgorithm(const std::string &offered)
{
    for (const char each : offered) {
        if (each == algorithmAes || each == algorithmNone)
            return each;
    }
    return algorithmNone;
}

} // namespace

tunnelSession::tunnelSession(sessionCarrier &carrier, std::uint32_t id, unsigned char limitMode)
    : m_carrier(carrier), m_id(id), m_limitMode(limitMode)
{
}

// The exchange succeeds only from STATE_ESTABLISHED, so a session that has stopped meanwhile is
// not revived. Afterwards appendPiece refuses data, while stopSession and endBecauseOf still treat
// the session as one that was open.
void tunnelSession::markClosing()
{
    sessionState expected = STATE_ESTABLISHED;
    m_state.compare_exchange_strong(expected, STATE_CLOSING);
}

std::vector<sessionAttribute> tunnelSession::createSessionSynAttr()
{
    // Created once and then kept, because handleSessionAttr later builds the send cipher from the
    // same key that was offered to the peer.
    if (m_localKey.empty())
        m_localKey = KESHBase::createSecretString(keyLength);
    std::string protectedKey;
    if (auto cipher = makeCipher(KESHBase::encrypt::MODE_ENCRYPT, algorithmAes, m_carrier.ownChannelKey()))
        cipher->encryptData(m_localKey, protectedKey);
    P2P_LOG(INFO, "session(%u) offers its cipher", m_id);
    // Put in order of preference, since chooseAlgorithm on the other side takes the first one it
    // knows.
    return {{sessionAttribute::ALGORITHMS, {algorithmAes, algorithmNone}},
            {sessionAttribute::SESSION_KEY, protectedKey}};
}

void tunnelSession::handleSessionAttr(const sessionSignal &signal)
{
    char receiveAlgorithm = algorithmNone, sendAlgorithm = algorithmNone;
    std::string remoteKey;
    // Only collects values. The ciphers are built after the loop, so the attributes may come in
    // any order.
    for (const auto &[type, value] : signal.attributes) {
        std::string key;
        if (type == sessionAttribute::ALGORITHMS) {
            receiveAlgorithm = chooseAlgorithm(value);
        } else if (type == sessionAttribute::CHOSEN_ALGORITHM && !value.empty()) {
            sendAlgorithm = value[0];
        } else if (type == sessionAttribute::LIMIT_MODE && !value.empty() && signal.type == SESSION_SYN) {
            // Only the syn may set the mode; later signals leave it as it is.
            m_limitMode = value[0];
        } else if (type == sessionAttribute::SESSION_KEY &&
                   KESHBase::encrypt::decryptWithKey(m_carrier.peerChannelKey(), value, key) == int(keyLength)) {
            P2P_LOG(INFO, "session(%u) received the peer's cipher", m_id);
            remoteKey = key;
        }
    }
    // A syn comes before any choice of algorithm. A synack must not touch the receive cipher,
    // which would otherwise be replaced by an empty one.
    if (signal.type != SESSION_SYN)
        m_sendCipher = makeCipher(KESHBase::encrypt::MODE_ENCRYPT, sendAlgorithm, m_localKey);
    if (signal.type != SESSION_SYNACK)
        m_receiveCipher = makeCipher(KESHBase::encrypt::MODE_DECRYPT, receiveAlgorithm, remoteKey);
}

bool tunnelSession::sendSyn()
{
    if (m_state != STATE_NEW)
        return false;
    m_openedHere = true;
    sessionSignal syn{SESSION_SYN, m_id, createSessionSynAttr()};
    syn.attributes.push_back({sessionAttribute::LIMIT_MODE, std::string(1, char(m_limitMode))});
    if (!m_carrier.sendSignal(syn))
        return false;
    // Changed only after the syn is queued. After a failure the state is still STATE_NEW, so the
    // call can be repeated and offers the same key.
    m_state = STATE_SYN_SENT;
    return true;
}

unsigned char tunnelSession::handleSignalMsg(const sessionSignal &signal)
{
    P2P_LOG(INFO, "session %p handle signal message", this);
    unsigned char status = SESSION_UNKNOW;
    if (m_state == STATE_NEW && signal.type == SESSION_SYN) {
        P2P_LOG(ERROR, "session %u handle syn message", m_id);
        sessionSignal answer{SESSION_SYNWITHACK, m_id, createSessionSynAttr()};
        handleSessionAttr(signal);
        // Must follow handleSessionAttr: the answer names the cipher that was really built, not
        // just the one on offer. If the peer's key was unusable, the peer is told to send without
        // encryption.
        answer.attributes.push_back(
            {sessionAttribute::CHOSEN_ALGORITHM, {m_receiveCipher ? algorithmAes : algorithmNone}});
        m_state = STATE_SYNWITHACK_SENT;
        if (!sendAnswer(answer))
            status = SESSION_CREATE_FAILED;
    } else if (m_state == STATE_SYN_SENT && signal.type == SESSION_SYNWITHACK) {
        P2P_LOG(ERROR, "session %u handle synwithack message", m_id);
        handleSessionAttr(signal);
        // Established only after the answer is queued, so that no data can overtake it.
        const bool isAnswered = sendAnswer({SESSION_SYNACK, m_id});
        if (isAnswered)
            m_state = STATE_ESTABLISHED;
        status = isAnswered ? SESSION_CREATE_OK : SESSION_CREATE_FAILED;
    } else if (m_state == STATE_SYNWITHACK_SENT && signal.type == SESSION_SYNACK) {
        P2P_LOG(ERROR, "session %u handle synack message", m_id);
        handleSessionAttr(signal);
        // Comes after handleSessionAttr because appendPiece, on another thread, reads m_sendCipher
        // as soon as it sees this state.
        m_state = STATE_ESTABLISHED;
        status = SESSION_NEW;
    } else {
        status = endBecauseOf(signal);
    }
    P2P_LOG(INFO, "session %p handle signal message over", this);
    return status;
}

bool tunnelSession::sendAnswer(const sessionSignal &answer)
{
    P2P_LOG(INFO, "session %p will send signal message", this);
    const bool isQueued = m_carrier.sendSignal(answer);
    P2P_LOG(INFO, "session %p end send signal message", this);
    return isQueued;
}

unsigned char tunnelSession::endBecauseOf(const sessionSignal &signal)
{
    // The exchange yields the old state and stops the session in one step, so its end is reported
    // once: a further signal finds STATE_STOPPED and gives SESSION_UNKNOW.
    const sessionState previous = m_state.exchange(STATE_STOPPED);
    const bool wasEstablished = previous == STATE_ESTABLISHED || previous == STATE_CLOSING;
    if (wasEstablished && signal.type == SESSION_FIN)
        P2P_LOG(ERROR, "session(%u) receive fin message", m_id);
    else if (signal.type == SESSION_RESET)
        P2P_LOG(WARNING, "sesstion(%u) receive reset message", m_id);
    else if (signal.type == SESSION_REJECT)
        P2P_LOG(WARNING, "sesstion(%u) receive reject message", m_id);
    else
        P2P_LOG(WARNING, "sesstion(%u) status error(curstaus %d,msgType %d)", m_id, previous, signal.type);
    return previous == STATE_STOPPED ? SESSION_UNKNOW : wasEstablished ? SESSION_CLOSED : SESSION_CREATE_FAILED;
}

void tunnelSession::stopSession()
{
    P2P_LOG(INFO, "stop session(%u)", m_id);
    const sessionState previous = m_state.exchange(STATE_STOPPED);
    // In STATE_NEW no syn has been queued, so there is nothing to take back. A second call finds
    // STATE_STOPPED and sends no second signal.
    if (previous == STATE_NEW || previous == STATE_STOPPED)
        return;
    P2P_LOG(INFO, "session(%u) send session fin message", m_id);
    m_carrier.sendSignal({previous >= STATE_ESTABLISHED ? SESSION_FIN : SESSION_RESET, m_id});
}

int tunnelSession::appendPiece(std::string &sendBuffer, std::string_view data, bool encrypted)
{
    if (!isEstablished())
        return -1;
    if (encrypted && m_sendCipher) {
        data = data.substr(0, cipherChunkSize);
        std::string ciphertext;
        if (m_sendCipher->encryptData(data, ciphertext) < 0)
            return -1;
        sessionData{m_id, true, ciphertext}.appendTo(sendBuffer);
    } else {
        data = data.substr(0, data.size() > lastPieceLimit ? pieceSize : data.size());
        sessionData{m_id, false, data}.appendTo(sendBuffer);
    }
    // Counts the plain bytes taken from `data`, not the length of the message, so that the caller
    // can go on from there. With 300 bytes to encrypt, the calls return 128, 128 and 44.
    return static_cast<int>(data.size());
}

} // namespace KESHP2P
