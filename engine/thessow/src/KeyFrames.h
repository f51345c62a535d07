#pragma once

#include <Thessow/VoskAVReader.h>

namespace vosk {

// Whether frames of this codec are tested by testKeyFrame; for the others the splitter's flag is trusted.
bool hasKeyFrameTest(uint32_t codec);

// Looks at the first slice of an H.264 frame. An IDR slice and an I slice count as a key frame.
void testKeyFrame(KeyFrameTest &test);

} // namespace vosk
