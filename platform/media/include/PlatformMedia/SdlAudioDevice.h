#pragma once

#include <PlatformMedia/Export.h>

#include <memory>
#include <string>

struct SDL_AudioSpec;

namespace media {

// The default microphone or loudspeaker, through SDL. Several threads may use different ones at once, which SDL itself
// does not allow while devices are opened and closed.
class PLATFORMMEDIA_API SdlAudioDevice
{
public:
    enum Direction { Playback = 0, Capture = 1 };

    SdlAudioDevice() = default;
    SdlAudioDevice(const SdlAudioDevice &) = delete;
    ~SdlAudioDevice() { close(); }

    // Starts calling the format's callback. Returns the reason of a failure, else "". Waits only 3 seconds for a sound
    // server that does not respond, and so does close().
    std::string open(Direction direction, const SDL_AudioSpec &format);

    // The callback is not called after this has returned.
    void close();

    bool isOpen() const;

    // False once the last microphone has been unplugged. For an open capture device; also within its callback.
    bool hasMicrophone() const;

private:
    struct Stream;
    std::shared_ptr<Stream> m_stream;
};

} // namespace media
