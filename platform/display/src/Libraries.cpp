#include <PlatformDisplay/Libraries.h>

extern "C" {
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

#include <SDL.h>

void display::loadLibraries()
{
    avformat_version();
    swscale_version();
    SDL_GetRevision();
}
