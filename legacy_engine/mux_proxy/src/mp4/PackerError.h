#pragma once

namespace mp4 {

// What the packer and its boxes return beside 0.
enum PackerError {
    FileError = -1, // no open file, or a write failed
    ClosingFailed = -3,
    CreatingFailed = -4,
    InvalidArgument = -6,
    NoStartCode = -9, // an H.264 or H.265 sample has to begin with one
    FileTypeFailed = -11,
    MediaDataFailed = -12,
    MovieFailed = -13, // also when it does not fit ahead of the media
    NoTrack = -15,
    UnknownEntryType = -30,
    EmptySample = -35, // nothing is left without headers and parameter sets
    CopyrightFailed = -61,
    ProfileFailed = -64
};

} // namespace mp4
