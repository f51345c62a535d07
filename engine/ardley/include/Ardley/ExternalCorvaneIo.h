#pragma once

namespace vosk {

// Implemented by the client: the source splitter pulls a camera's stream through it, on a thread of the splitter.
class IExternalCorvaneIo
{
public:
    // Starts the stream with the parameters that the client stored when it opened the player.
    virtual int IoOpen(void *argument) = 0;
    virtual int IoClose() = 0;
    // Copies buffered bytes and returns their number: 0 when there are none, negative when the stream has failed.
    virtual int IoRead(char *buffer, int capacity) = 0;
    virtual int IoReopen(void *argument) = 0;
    virtual int IoSeek(void *) { return 0; }
    virtual int IoSetConfig(unsigned, void *) { return 0; }
    virtual int IoGetConfig(unsigned, void *) { return 0; }

protected:
    ~IExternalCorvaneIo() = default;
};

} // namespace vosk
