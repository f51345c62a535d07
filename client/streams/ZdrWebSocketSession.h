#pragma once

#include "streams/ZdrSessionParam.h"

// PLACEHOLDER: the client's signalling session. This one has no stream and sends nothing.
class ZdrWebSocketSession
{
public:
    int connect(const ZdrSessionParam &) { return 0; }
    void disconnect() {}

    void sendStartPlayMessage(const std::string & /*deviceId*/) {}
    void sendScaleMessageWithGbDevice(const std::string & /*deviceId*/, float /*scale*/) {}
};
