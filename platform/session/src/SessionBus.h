#pragma once

#include <QtGlobal>

// Without an address the D-Bus library would start a bus of its own.
inline bool hasSessionBus()
{
    return qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS");
}
