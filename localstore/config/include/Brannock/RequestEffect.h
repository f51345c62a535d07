#pragma once

// What a request does at its service.
enum RequestEffect {
    // It may change something. It is sent once, over a new connection: when one that was used before ends without a
    // response, nobody knows whether the service has received the request.
    MayChange,

    // It does no harm when it arrives twice. It is sent over a connection that is already open, and once more when the
    // service turns out to have closed that.
    OnlyReads
};
