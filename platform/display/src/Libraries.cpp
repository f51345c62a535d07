/*
 * Calls one function in each library, so both must be loaded by then.
 */
#include <PlatformDisplay/Libraries.h>

extern "C" {
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

void display::loadLibraries()
{
    avformat_version();
    swscale_version();
}
