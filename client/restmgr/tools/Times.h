#pragma once

#include <QtGlobal>

// Services write times since 1970 in seconds or in milliseconds. A time of 3 000 000 000 or more counts as
// milliseconds; the result is in milliseconds or in seconds, as wanted.
qint64 NormalizeTimeUnit(qint64 time, bool inMilliseconds);

// When the month, the day and the next day begin here, in seconds since 1970.
qint64 GetMonthStartSecs();
qint64 GetTodayStartSecs();
qint64 GetTomorrowStartSecs();

// Handles the thread's events for that long, and sleeps `stepMs` between them. Returns the milliseconds that passed.
qint64 WaitProcessingEvents(int totalMs, int stepMs);
