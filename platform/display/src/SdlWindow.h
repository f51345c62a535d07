#pragma once

#include <PlatformDisplay/VideoWindow.h>

struct SDL_Window;

namespace display {

// Copies images into a host window through SDL's software frame buffer.
// SDL's video calls are not thread-safe, so all instances share sdlMutex().
class SdlWindow
{
public:
    explicit SdlWindow(uintptr_t host);
    SdlWindow(const SdlWindow &) = delete;
    ~SdlWindow();

    bool isUsable() const { return m_isInitialised; }

    // The image must have the host's current size.
    bool present(const Image &image);

private:
    bool wrapHost(Size size);

    uintptr_t m_host;
    bool m_isInitialised = false;
    SDL_Window *m_window = nullptr;
    Size m_size;
};

} // namespace display
