/*
 * Opens the default microphone through SDL and passes its blocks of 16-bit samples to the
 * callback, on the thread on which SDL delivers them. Initialize only tries the device out, Record
 * opens it for use, and Stop closes it. While the default device is gone, blocks are dropped
 * instead of passed on.
 */
#include "CWJ3WIN32AudioCapture.h"

#include "Results.h"

#include <Onnery/Trace.h>

#include <SDL_audio.h>

namespace {

constexpr char tag[] = "AudioCaptrue";
constexpr uint32_t highestSampleRate = 65535, maxChannels = 8;

} // namespace

CWJ3WIN32AudioCapture::CWJ3WIN32AudioCapture(uint32_t sampleRate, uint32_t channels, uint32_t blockLength,
                                             Callback callback)
    : m_sampleRate(sampleRate), m_channels(channels), m_blockLength(blockLength), m_callback(std::move(callback))
{
}

int CWJ3WIN32AudioCapture::openDevice()
{
    // Keeps the narrowing casts below within range: channels fit 8 bits, and with 65535 Hz and the
    // longest block of 500 ms, samples comes to 32767, which fits 16.
    if (m_sampleRate > highestSampleRate || m_channels > maxChannels)
        return NoMicrophone;
    m_endpoints.RequestGetDefaultDeviceId();

    SDL_AudioSpec format{};
    format.freq = int(m_sampleRate);
    format.format = AUDIO_S16SYS;
    format.channels = uint8_t(m_channels);
    // Length of a block for each channel: 44100 Hz and 120 ms give 5292.
    format.samples = uint16_t(m_sampleRate * m_blockLength / 1000);
    format.userdata = this;
    format.callback = [](void *user, uint8_t *bytes, int size) {
        // An unplugged device goes on with silence.
        auto *const self = static_cast<CWJ3WIN32AudioCapture *>(user);
        if (self->m_endpoints.IsDefaultDeviceGone())
            WJ2Trace("[%s] CWJ3WIN32AudioCapture::AudioInThreadProcInternal DeviceUnplugged \r\n", tag);
        else
            self->m_callback(reinterpret_cast<int16_t *>(bytes), size_t(size) / sizeof(int16_t));
    };
    const std::string error = m_device.open(media::SdlAudioDevice::Capture, format);
    if (error.empty())
        return Success;
    WJ2Trace("[%s] CWJ3WIN32AudioCapture: %s\r\n", tag, error.c_str());
    return NoMicrophone;
}

int CWJ3WIN32AudioCapture::Initialize()
{
    // A trial that lets Create report a missing microphone at once. The device is closed again, so
    // it is not in use until Record.
    const int result = openDevice();
    m_device.close();
    return result;
}

int CWJ3WIN32AudioCapture::Record()
{
    // An open device counts as unplugged only if the default one is gone; then Record opens a
    // device anew. If it is open and still there, a repeated Record returns Success and changes
    // nothing.
    const bool isUnplugged = m_device.isOpen() && m_endpoints.IsDefaultDeviceGone();
    if (isUnplugged)
        WJ2Trace("[%s] CWJ3WIN32AudioCapture::Record WJ2_STATE_RECORDER_UNPLUG_STOPPED \r\n", tag);
    const int result = m_device.isOpen() && !isUnplugged ? int(Success) : openDevice();
    WJ2Trace("[%s] CWJ3WIN32AudioCapture::Record res:%d \r\n", tag, result);
    return result;
}

int CWJ3WIN32AudioCapture::Stop()
{
    WJ2Trace("[%s] CWJ3WIN32AudioCapture::Stop in \r\n", tag);
    // The recorder's Pause and Stop both end here, so resuming after a pause opens the device
    // again.
    m_device.close();
    WJ2Trace("[%s] CWJ3WIN32AudioCapture::Stop out \r\n", tag);
    return Success;
}
