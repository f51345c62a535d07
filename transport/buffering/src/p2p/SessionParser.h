#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

class RelayMessage;

namespace KESH {

// Reassembles what a camera sends on a peer-to-peer session: frames as on the relay connection, except that the payload
// of an audio or video package follows its frame as raw bytes. Not thread-safe.
class SessionParser
{
public:
    using Callback = std::function<void(const RelayMessage &message, std::string_view payload)>;

    // `capacity` limits a message together with its payload.
    SessionParser(std::size_t capacity, Callback callback);
    ~SessionParser();

    // False when a message exceeds the capacity; the stream is then out of step for good.
    bool feed(std::string_view bytes);

private:
    const std::size_t m_capacity;
    const Callback m_callback;
    const std::unique_ptr<RelayMessage> m_message;
    std::string m_pending;
    std::uint64_t m_needed = 0; // the size that m_pending must reach before its first message can be complete
};

} // namespace KESH
