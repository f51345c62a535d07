#pragma once

#include "helpers/MediaQueue.h"
#include "p2p/ChannelReader.h"
#include "p2p/PeerProtocol.h"

#include <memory>

namespace netsdk {

// The frames of a media channel, one after another. `Header` stands in front of plain ones.
template <typename Header>
class PeerMedia
{
public:
    static constexpr int anyOther = -1;

    // The codes of plain and encrypted frames. Messages with another code are passed over.
    PeerMedia(ChannelReader &reader, int plainCode, int encryptedCode)
        : m_reader(reader), m_plainCode(plainCode), m_encryptedCode(encryptedCode), m_buffer(new char[longestFrame])
    {
    }

    // Returns false when there are no more, or when the channel carries something else.
    bool next()
    {
        MessageHeader message;
        for (;;) {
            if (!m_reader.read(&message, sizeof message) ||
                std::string_view(message.magic, sizeof message.magic) != mediaMagic)
                return false;
            isEncrypted = message.code == m_encryptedCode;
            const bool isPlain = !isEncrypted && (m_plainCode == anyOther || message.code == m_plainCode);
            if ((isEncrypted && !m_reader.read(&encryption, sizeof encryption)) ||
                (isPlain && !m_reader.read(&header, sizeof header)))
                return false;
            const std::int64_t length = isPlain       ? header.length
                                        : isEncrypted ? message.bodyLength - std::int64_t(sizeof encryption)
                                                      : message.bodyLength;
            if (length < 0 || length > longestFrame || !m_reader.read(m_buffer.get(), std::size_t(length)))
                return false;
            payload = {m_buffer.get(), std::size_t(length)};
            if (isPlain || isEncrypted)
                return true;
        }
    }

    Header header{}; // of the last plain frame, also for the encrypted ones that follow
    EncryptionHeader encryption{};
    bool isEncrypted = false;
    std::string_view payload; // until the next call

private:
    static constexpr std::int64_t longestFrame = PictureQueue::longestPicture;

    ChannelReader &m_reader;
    const int m_plainCode;
    const int m_encryptedCode;
    const std::unique_ptr<char[]> m_buffer;
};

} // namespace netsdk
