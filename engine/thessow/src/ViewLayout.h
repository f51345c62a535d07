#pragma once

#include "AiDataList.h"

#include <Ardley/ConfigerBaseData.h>

namespace vosk {

// What is drawn over a frame.
struct AiOverlay
{
    enum Flag { DrawBox = 1, DrawGender = 2, DrawNumber = 4, DrawLabel = 8 };

    std::vector<AiItem> items;
    int flags = 0;
    std::string fontFamily; // empty: boxes only
};

// Applies the zoom and pan of `view` to a frame that fills the window, and places the overlay. It stores the sizes in
// `view`, and corrects its pan: the point under the zoom centre stays put, and the view never leaves the frame.
display::Layout layOutView(ViewState &view, display::Size frame, display::Size window, const AiOverlay &overlay);

} // namespace vosk
