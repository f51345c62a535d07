#pragma once

#include <cstdint>

// What IWJ2Spliter::GetConfig and SetConfig understand. Behind each, the type that `value` points to; texts are passed
// as the text itself.
enum WJ2SplitterOption : uint32_t {
    // to read; codec data stays valid until the parser is released
    WJ2_CFG_AUDIO_SPECIFIC_DATA = 16,            // WJ2SpecificData
    WJ2_CFG_VIDEO_SPECIFIC_DATA = 17,            // WJ2SpecificData
    WJ2_CFG_SPLITTER_NEXT_KEY_FRAME = 0x500000C, // int32_t: its time, -1 when it is not known
    WJ2_CFG_SPLITTER_START_TIME = 0x50000AA,     // int64_t: when time 0 was, in ms since 1970, or 0

    // to set
    WJ2_CFG_SPLITTER_RECORD_CALLBACK = 0x5000069,     // WJ2SPLITTERRECORDCALLBACK
    WJ2_CFG_SPLITTER_RECORD_CALLBACK_2 = 0x5000094,   // the same
    WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE = 0x5000073,   // a timeline
    WJ2_CFG_SPLITTER_HTTPS_CERT_FILE = 0x500007F,     // text: a PEM file of CAs to trust besides the system's
    WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL = 0x500008F, // text: the address to go on with
    WJ2_CFG_SPLITTER_REQUEST_ID = 0x5000098,          // text, sent with each HTTP request as X-Request-Id
    WJ2_CFG_HTTPHEADERS = 0x50000CF,                  // text: a "name: value" line for each header
    WJ2_CFG_SPLITTER_EVENT_CALLBACK = 0x50000DB,      // WJ2SPLITERCALLBACK
    WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL = 0x50000ED,     // int
    WJ2_CFG_SPLITER_CONN_TIMEOUT = 0x50000F2,         // int: ms
    WJ2_CFG_SPLITER_RECV_TIMEOUT = 0x50000F3,         // int: ms
    WJ2_CFG_SPLITTER_RECONNECT_COUNT = 0x50000F4      // int: how often a lost connection is made again
};
