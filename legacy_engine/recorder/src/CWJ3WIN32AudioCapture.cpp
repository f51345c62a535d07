#include "CWJ3WIN32AudioCapture.h"

#include "Results.h"

#include <Onnery/Trace.h>

#include <SDL_audio.h>

namespace {

constexpr char tag[] = "AudioCaptrue";
constexpr uint32_t highestSampleRate = 65535, mostChannels = 8;

} // namespace

CWJ3WIN32AudioCapture::CWJ3WIN32AudioCapture(uint32_t sampleRate, uint32_t channels, uint32_t blockLength,
                                             Callback callback)
    : m_sampleRate(sampleRate), m_channels(channels), m_blockLength(blockLength), m_callback(std::move(callback))
{
}

int CWJ3WIN32AudioCapture::openDevice()
{
    if (m_sampleRate > highestSampleRate || m_channels > mostChannels)
        return NoMicrophone;
    m_endpoints.RequestGetDefaultDeviceId();

    SDL_AudioSpec format{};
    format.freq = int(m_sampleRate);
    format.format = AUDIO_S16SYS;
    format.channels = uint8_t(m_channels);
    format.samples = uint16_t(m_sampleRate * m_blockLength / 1000);
    format.userdata = this;
    format.callback = [](void *user, uint8_t *bytes, int size) {
        // An unplugged device goes on with silence.
        auto *const self = static_cast<CWJ3WIN32AudioCapture *>(user);
        if (!self->m_endpoints.IsDefaultDeviceGone())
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
    const int result = openDevice();
    m_device.close();
    return result;
}

int CWJ3WIN32AudioCapture::Record()
{
    const bool isRecording = m_device.isOpen() && !m_endpoints.IsDefaultDeviceGone();
    const int result = isRecording ? int(Success) : openDevice();
    WJ2Trace("[%s] CWJ3WIN32AudioCapture::Record res:%d \r\n", tag, result);
    return result;
}

int CWJ3WIN32AudioCapture::Stop()
{
    m_device.close();
    return Success;
}
