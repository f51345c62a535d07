#pragma once

namespace Fennick {

// What a FramelessHelper and all of its windows share.
struct FramelessSettings
{
    // The same for every FramelessHelper of the process; title bars take their height from here.
    inline static unsigned int borderWidth = 5;
    inline static unsigned int titleHeight = 30;

    int shadowWidth = 0;
    bool widgetMovable = true;
    bool widgetResizable = true;
    bool rubberBandOnResize = false;
    bool rubberBandOnMove = false;
};

} // namespace Fennick
