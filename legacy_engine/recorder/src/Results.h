#pragma once

// What the recorder's functions return.
enum Result : int {
    Success = 0,
    StreamFailed = 1,
    BadArgument = 2,
    NoMemory = 3,
    Unsupported = 4,
    NotCreated = 5,
    NoEncoder = 8,
    NoMicrophone = 8449,
    FrameTooLarge = 12341
};
