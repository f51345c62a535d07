#include "audio/AudioOutput.h"

#include "Support.h"

#include <Ardley/Results.h>
#include <PlatformAudio/Playback.h>
#include <PlatformOs/Threads.h>

#include <atomic>
#include <cstring>
#include <future>

namespace vosk {

struct VoskAudioOutput
{
    ~VoskAudioOutput();
    std::unique_ptr<audio::Playback> open(AudioOutputKind kind);
    bool use(std::unique_ptr<audio::Playback> opened, AudioOutputKind kind);
    void lookForDevice();
    std::size_t pull(std::uint8_t *block, std::size_t capacity, std::chrono::milliseconds blockDelay);
    void notify(AudioOutputEvent event) { callback(nullptr, nullptr, event, user); }

    audio::PcmFormat format;
    std::size_t blockSize = 0;
    AudioOutputFunction callback = nullptr;
    void *user = nullptr;
    std::atomic<int> volume{100};
    std::atomic<std::uint64_t> playedBytes{0};
    std::atomic<std::int64_t> delay{0};
    bool isPlaying = false;
    bool isDevice = false;
    std::unique_ptr<audio::Playback> playback;

    // The player's thread also draws, so it must not wait for a sound server that hangs.
    std::thread search;
    std::future<std::unique_ptr<audio::Playback>> foundDevice; // of the search that runs or has just ended
    std::int64_t searchTime = 0;                               // of its start, or when the output was opened
};

namespace {

// How often a null output looks for a sound device while there is something to hear, in milliseconds.
constexpr std::int64_t deviceCheckInterval = 2000;

void applyVolume(std::uint8_t *data, std::size_t size, unsigned bits, int volume)
{
    if (volume == 100)
        return;
    if (bits == 8) {
        for (std::size_t i = 0; i < size; ++i)
            data[i] = std::uint8_t(0x80 + (data[i] - 0x80) * volume / 100);
        return;
    }
    for (std::size_t i = 0; i + 1 < size; i += 2) {
        std::int16_t sample;
        std::memcpy(&sample, data + i, 2);
        sample = std::int16_t(sample * volume / 100);
        std::memcpy(data + i, &sample, 2);
    }
}

} // namespace

VoskAudioOutput::~VoskAudioOutput()
{
    if (search.joinable())
        search.join();
}

std::unique_ptr<audio::Playback> VoskAudioOutput::open(AudioOutputKind kind)
{
    const bool isAudible = kind == AudioOutputKind::Device;
    const auto pullBlock = [this, isAudible](std::uint8_t *block, std::size_t capacity,
                                             std::chrono::milliseconds blockDelay) {
        const std::size_t size = pull(block, capacity, blockDelay);
        if (isAudible)
            applyVolume(block, size, format.bits, volume);
        return size;
    };
    return (isAudible ? audio::Playback::openDevice : audio::Playback::openSilent)(format, blockSize, pullBlock);
}

bool VoskAudioOutput::use(std::unique_ptr<audio::Playback> opened, AudioOutputKind kind)
{
    if (!opened)
        return false;
    playback = std::move(opened);
    isDevice = kind == AudioOutputKind::Device;
    isPlaying = false;
    searchTime = monotonicMs();
    return true;
}

void VoskAudioOutput::lookForDevice()
{
    if (foundDevice.valid()) {
        if (foundDevice.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            use(foundDevice.get(), AudioOutputKind::Device);
    } else if (monotonicMs() - searchTime >= deviceCheckInterval) {
        searchTime = monotonicMs();
        if (search.joinable())
            search.join();
        std::packaged_task open([this] { return this->open(AudioOutputKind::Device); });
        foundDevice = open.get_future();
        search = os::startThread("sound device", std::move(open));
    }
}

std::size_t VoskAudioOutput::pull(std::uint8_t *block, std::size_t capacity, std::chrono::milliseconds blockDelay)
{
    delay = blockDelay.count();
    auto length = std::int32_t(capacity);
    if (callback(block, &length, AUDIO_EVENT_FILL, user) != VERR_NONE || length <= 0)
        return 0;
    playedBytes += length;
    return length;
}

VoskAudioOutput *VoskAudioOutputInitialize(AudioOutputKind kind, const _tag_audio_info &info, std::int32_t bufferLength,
                                           AudioOutputFunction callback, void *user)
{
    if (info.dwChannel < 1 || info.dwChannel > 2 || bufferLength <= 0 || !callback)
        return nullptr;
    auto output = std::make_unique<VoskAudioOutput>();
    output->format = {info.dwSamplingRate, info.dwChannel, info.dwBitsPerSample};
    output->blockSize = bufferLength;
    output->callback = callback;
    output->user = user;
    if (!output->use(output->open(kind), kind))
        return nullptr;
    output->notify(AUDIO_EVENT_OPENED);
    return output.release();
}

int VoskAudioOutputUninitialize(VoskAudioOutput *output)
{
    if (!output)
        return VERR_INVALID_PARAM;
    output->playback.reset();
    output->notify(AUDIO_EVENT_CLOSED);
    delete output;
    return VERR_NONE;
}

int VoskAudioOutputPlay(VoskAudioOutput *output)
{
    if (!output)
        return VERR_INVALID_PARAM;
    if (output->playback->hasFailed())
        output->use(output->open(AudioOutputKind::Null), AudioOutputKind::Null);
    else if (!output->isDevice && output->volume > 0)
        output->lookForDevice();
    if (!output->isPlaying)
        output->playback->play();
    output->isPlaying = true;
    return VERR_NONE;
}

int VoskAudioOutputPause(VoskAudioOutput *output)
{
    if (!output)
        return VERR_INVALID_PARAM;
    if (!output->isPlaying)
        return VERR_AUDIO_PAUSE;
    output->playback->pause();
    output->isPlaying = false;
    output->notify(AUDIO_EVENT_PAUSED);
    return VERR_NONE;
}

int VoskAudioOutputStop(VoskAudioOutput *output)
{
    if (!output)
        return VERR_INVALID_PARAM;
    output->playback->stop();
    output->isPlaying = false;
    output->playedBytes = 0;
    output->notify(AUDIO_EVENT_STOPPED);
    return VERR_NONE;
}

int VoskAudioOutputSetVolume(VoskAudioOutput *output, int volume)
{
    if (!output || !isVolume(volume))
        return VERR_INVALID_PARAM;
    output->volume = volume;
    return VERR_NONE;
}

int VoskAudioOutputSetStereoVolume(VoskAudioOutput *output, int left, int right)
{
    return isVolume(right) ? VoskAudioOutputSetVolume(output, left) : VERR_INVALID_PARAM;
}

int VoskAudioOutputGetVolume(VoskAudioOutput *output, int *volume)
{
    if (!output || !volume)
        return VERR_INVALID_PARAM;
    *volume = output->volume;
    return VERR_NONE;
}

int VoskAudioOutputQueryInfo(std::uint32_t *channelBits)
{
    if (!channelBits)
        return VERR_INVALID_PARAM;
    *channelBits = AudioOutputStereo;
    return VERR_NONE;
}

std::uint64_t VoskAudioOutputGetPlayedBytes(const VoskAudioOutput *output)
{
    return output->playedBytes;
}

std::int64_t VoskAudioOutputGetDelay(const VoskAudioOutput *output)
{
    return output->delay;
}

} // namespace vosk
