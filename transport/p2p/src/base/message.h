#pragma once

#include <cstdint>
#include <memory>

namespace KESHBase {

class messageData
{
public:
    virtual ~messageData() = default;
};

template <typename T>
struct typedMessageData : messageData
{
    explicit typedMessageData(T initial) : value(std::move(initial)) {}
    T value;
};

// Destroys an object together with the message.
template <typename T>
using disposeData = typedMessageData<std::unique_ptr<T>>;

template <typename T>
std::unique_ptr<messageData> wrapData(T value)
{
    return std::make_unique<typedMessageData<T>>(std::move(value));
}

const std::uint32_t anyMessageId = 0xFFFFFFFF;
const std::uint32_t disposeMessageId = 0xFFFFFFFE;

class messageHandler;

struct message
{
    // What `wrapData` was given.
    template <typename T>
    T &value() const
    {
        return static_cast<typedMessageData<T> &>(*data).value;
    }

    // A null handler matches every handler.
    bool matches(const messageHandler *wantedHandler, std::uint32_t wantedId) const
    {
        return (!wantedHandler || handler == wantedHandler) && (wantedId == anyMessageId || messageId == wantedId);
    }

    messageHandler *handler = nullptr;
    std::uint32_t messageId = 0;
    std::unique_ptr<messageData> data = {};
    std::int64_t timeStamp = 0; // when a time-sensitive message counts as late
};

// Receives messages. Destroying it removes its messages from every queue.
class messageHandler
{
public:
    virtual ~messageHandler();
    virtual void onMessage(message *msg) = 0;
};

} // namespace KESHBase
