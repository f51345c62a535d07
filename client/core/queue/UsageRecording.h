#pragma once

#include <QString>

// Reports of what the user does. Any thread may call; each call queues a command and returns at once. Event ids come
// from g_usageEvents, durations are in milliseconds.

void recordGeneralEvent(const QString &eventId, const QString &userId, qint64 eventDuration, const QString &extra);

// Wraps an action as Before, action, After, and records the event before it.
class RecordEventAspect
{
public:
    static void Before(const QString &eventId, qint64 eventDuration = 0, const QString &deviceId = {},
                       const QString &orgId = {});
    static void After(const QString &, qint64 = 0, const QString & = {}, const QString & = {}) {}
};

// The same, but records the event after the action.
class UsageEventAspect
{
public:
    static void Before(const QString &, qint64 = 0, const QString & = {}, const QString & = {}) {}
    static void After(const QString &eventId, qint64 eventDuration = 0, const QString &deviceId = {},
                      const QString &orgId = {});
};
