#include "tunnel/sessionWire.h"

#include "base/byteOrder.h"
#include "base/log.h"

namespace KESHP2P {

namespace {

constexpr std::string_view signalMagic = "QTRV";
const std::size_t signalHeaderSize = 12, dataHeaderSize = 10;

} // namespace

std::string sessionSignal::toBytes() const
{
    std::string bytes(signalMagic);
    bytes.resize(signalHeaderSize);
    for (const sessionAttribute &attribute : attributes)
        bytes += std::string{char(attribute.type), char(attribute.value.size())} + attribute.value;
    KESHBase::storeBigEndian16(&bytes[4], type);
    KESHBase::storeLittleEndian32(&bytes[6], sessionId);
    KESHBase::storeBigEndian16(&bytes[10], static_cast<std::uint16_t>(bytes.size() - signalHeaderSize));
    return bytes;
}

void sessionData::appendTo(std::string &bytes) const
{
    char header[dataHeaderSize];
    KESHBase::storeBigEndian32(header, sessionId);
    KESHBase::storeLittleEndian32(header + 4, isEncrypted ? 1 : 0);
    KESHBase::storeBigEndian16(header + 8, static_cast<std::uint16_t>(payload.size()));
    bytes.append(header, sizeof header).append(payload);
}

bool isUsableSessionId(std::uint32_t id)
{
    return id != 0 && id != KESHBase::loadLittleEndian32(signalMagic.data()) &&
           id != KESHBase::loadBigEndian32(signalMagic.data());
}

bool isSessionSignal(std::string_view message)
{
    return message.substr(0, signalMagic.size()) == signalMagic;
}

std::size_t completeMessageSize(std::string_view bytes)
{
    const std::size_t headerSize = isSessionSignal(bytes) ? signalHeaderSize : dataHeaderSize;
    if (bytes.size() < headerSize)
        return 0;
    const std::size_t size = headerSize + KESHBase::loadBigEndian16(&bytes[headerSize - 2]);
    return size <= bytes.size() ? size : 0;
}

bool handleSessionSignal(std::string_view message, sessionSignal &signal)
{
    signal = {KESHBase::loadBigEndian16(&message[4]), KESHBase::loadLittleEndian32(&message[6])};
    const int end = static_cast<int>(message.size()), loadLength = end - static_cast<int>(signalHeaderSize);
    for (int offset = signalHeaderSize; offset < end;) {
        const std::uint8_t type = message[offset++];
        if (offset >= end) {
            P2P_LOG(ERROR, "parse attr failed! offset[%d] >= 12 + msgHeader->loadLen[%d]", offset, loadLength);
            return false;
        }
        const std::uint8_t length = message[offset++];
        if (offset + length > end) {
            P2P_LOG(ERROR, "parse attr failed! offset[%d] + attr.attrLen[%d] > 12 + msgHeader->loadLen[%d]", offset,
                    length, loadLength);
            return false;
        }
        signal.attributes.push_back({type, std::string(message.substr(offset, length))});
        offset += length;
    }
    return true;
}

sessionData parseSessionData(std::string_view message)
{
    return {KESHBase::loadBigEndian32(message.data()), (message[4] & 1) != 0, message.substr(dataHeaderSize)};
}

} // namespace KESHP2P
