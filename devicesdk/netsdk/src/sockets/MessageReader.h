#pragma once

#include "sockets/Connection.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>

namespace netsdk {

// Splits the bytes of a connection into messages: a header of fixed size, which tells the length of the body behind it.
class MessageReader
{
public:
    // The length of the body; 0 or less when there is none, and nothing when this is no header, which ends the stream.
    using ReadHeader = std::function<std::optional<std::int64_t>(const void *header)>;

    // Called for messages that have a body. A result of false ends the stream.
    using ReadBody = std::function<bool(const void *header, std::string_view body)>;

    // Bodies longer than `longestBody` are passed over.
    MessageReader(std::size_t headerSize, std::size_t longestBody, ReadHeader readHeader, ReadBody readBody);

    enum class End { Stopped, Connection, Stream };

    // Receives until the connection or the stream ends, or until `isRunning` is false and the connection's
    // endReceiving() was called. Returns which of them it was.
    End run(Connection &connection, const std::atomic<bool> &isRunning);

private:
    // Makes room for the rest of the message that has begun.
    void moveToStart();

    bool handOn();

    const std::size_t m_headerSize;
    const std::size_t m_longestBody;
    const ReadHeader m_readHeader;
    const ReadBody m_readBody;

    // What has arrived and not been handed on lies between start and end.
    const std::size_t m_capacity;
    const std::unique_ptr<char[]> m_buffer;
    std::size_t m_start = 0;
    std::size_t m_end = 0;

    std::optional<std::size_t> m_bodyLength; // of the message at the start, once its header is there
    std::size_t m_passedOver = 0;            // bytes to come of a body that is too long
};

} // namespace netsdk
