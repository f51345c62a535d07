#pragma once

#include <Ardley/VoskLog.h>

// For the methods of COssory: a line that starts with the object and its index.
#define OSSORY_TRACE(format, ...) VOSK_TRACE("COssory(%p)[index:%d]::" format "\r\n", this, dwIndex, ##__VA_ARGS__)
#define OSSORY_TRACE_ENTRY() OSSORY_TRACE("%s in.", __func__)
