/*
 * Keeps the library user's two callbacks with their user pointers, and skips a report when its
 * callback is not set.
 */
#pragma once

#include <QByteArray>

namespace IPC {

// The callbacks of the program that uses the library.
struct Callbacks
{
    void (*message)(void *user, const char *message, int clientIndex) = nullptr;
    void *messageUser = nullptr;
    void (*timeout)(void *user, int clientIndex) = nullptr;
    void *timeoutUser = nullptr;

    void reportMessage(const QByteArray &text, int clientIndex) const
    {
        // The pointer leads into `text`, so it is valid no longer than that array.
        if (message)
            message(messageUser, text.constData(), clientIndex);
    }

    void reportTimeout(int clientIndex) const
    {
        if (timeout)
            timeout(timeoutUser, clientIndex);
    }
};

} // namespace IPC
