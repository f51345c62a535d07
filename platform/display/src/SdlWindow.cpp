#include "SdlWindow.h"

#include <SDL.h>
#include <X11/Xlib.h>

namespace display {
namespace {

XErrorHandler previousErrorHandler = nullptr;

// Xlib ends the process on any error, and a host window may be destroyed between two of our requests.
int ignoreLostWindows(Display *connection, XErrorEvent *error)
{
    const int code = error->error_code;
    if (code == BadWindow || code == BadDrawable || code == BadGC || code == BadMatch || !previousErrorHandler)
        return 0;
    return previousErrorHandler(connection, error);
}

bool initialiseVideo()
{
    static std::once_flag prepared;
    std::call_once(prepared, [] {
        previousErrorHandler = XSetErrorHandler(ignoreLostWindows);
        SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "x11", SDL_HINT_OVERRIDE);
        // Otherwise the frame buffer is an OpenGL texture, which costs 900 MB for a full wall.
        SDL_SetHintWithPriority(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0", SDL_HINT_OVERRIDE);
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    });
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        return false;
    // Dropping onto the host is its owner's business.
    SDL_EventState(SDL_DROPFILE, SDL_IGNORE);
    SDL_EventState(SDL_DROPTEXT, SDL_IGNORE);
    return true;
}

// SDL subscribes to every mouse movement on the screen, and these events would pile up.
void discardEvents()
{
    static unsigned callCount = 0;
    if (++callCount % 256 == 0) {
        SDL_PumpEvents();
        SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
    }
}

} // namespace

std::mutex &sdlMutex()
{
    // SDL keeps an error buffer for every thread that calls it, and frees only those of its own threads.
    thread_local const struct ThreadCleanup
    {
        ~ThreadCleanup() { SDL_TLSCleanup(); }
    } cleanup;
    static std::mutex mutex;
    return mutex;
}

SdlWindow::SdlWindow(uintptr_t host) : m_host(host)
{
    const std::lock_guard lock(sdlMutex());
    m_isInitialised = initialiseVideo();
}

SdlWindow::~SdlWindow()
{
    const std::lock_guard lock(sdlMutex());
    if (m_window)
        SDL_DestroyWindow(m_window);
    if (m_isInitialised)
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool SdlWindow::present(const Image &image)
{
    const std::lock_guard lock(sdlMutex());
    discardEvents();
    if ((!m_window || m_size != image.size) && !wrapHost(image.size))
        return false;
    SDL_Surface *surface = SDL_GetWindowSurface(m_window);
    if (!surface || Size{surface->w, surface->h} != image.size)
        return false;
    const Uint32 format = surface->format->format;
    const Uint32 imageFormat = format == SDL_PIXELFORMAT_RGB888 ? format : Uint32(SDL_PIXELFORMAT_ARGB8888);
    return SDL_ConvertPixels(surface->w, surface->h, imageFormat, image.pixels.data(), image.stride * 4, format,
                             surface->pixels, surface->pitch) == 0 &&
           SDL_UpdateWindowSurface(m_window) == 0;
}

// SDL reads the size of a foreign window only once.
bool SdlWindow::wrapHost(Size size)
{
    if (m_window)
        SDL_DestroyWindow(m_window);
    m_window = SDL_CreateWindowFrom(reinterpret_cast<void *>(m_host));
    m_size = {};
    if (m_window)
        SDL_GetWindowSize(m_window, &m_size.width, &m_size.height);
    return m_size == size;
}

} // namespace display
