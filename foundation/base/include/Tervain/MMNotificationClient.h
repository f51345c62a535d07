#pragma once

#include <Tervain/Export.h>

#include <PlatformAudio/Endpoints.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

namespace Base {

// Reports whether a microphone and a speaker are available, and whether the remembered default microphone has been
// unplugged. The object starts with one reference, held by its creator.
class TERVAIN_API CMMNotificationClient : public IMMNotificationClient
{
public:
    CMMNotificationClient();
    virtual ~CMMNotificationClient();

    HRESULT QueryInterface(InterfaceId wanted, void **object) override;
    std::uint32_t AddRef() override;
    std::uint32_t Release() override;

    // S_FALSE when the remembered microphone is gone.
    HRESULT OnDeviceStateChanged(const wchar_t *deviceId, std::uint32_t newState) override;
    HRESULT OnDeviceAdded(const wchar_t *deviceId) override;
    HRESULT OnDeviceRemoved(const wchar_t *deviceId) override;
    HRESULT OnDefaultDeviceChanged(AudioFlow flow, AudioRole role, const wchar_t *deviceId) override;
    HRESULT OnPropertyValueChanged(const wchar_t *deviceId) override;

    // Remembers the default microphone of this moment, if there is one.
    void RequestGetDefaultDeviceId();
    // The remembered microphone has been unplugged since.
    bool IsDefaultDeviceGone() const { return m_isDefaultDeviceGone; }

    static bool CheckAudioDevice(AudioFlow flow);
    static bool CheckAudioInputDevice();
    static bool CheckAudioOutputDevice();
    static bool CheckIdDefaultDeviceAvaliable(); // for output, too

protected:
    void _Initialize();
    HRESULT _PrintDeviceName(const wchar_t *deviceId);

private:
    std::atomic<std::uint32_t> m_references{1};
    std::unique_ptr<IMMDeviceEnumerator> m_enumerator; // null where there is no sound server
    std::mutex m_mutex;                                // guards m_defaultDeviceId
    std::wstring m_defaultDeviceId;
    std::atomic<bool> m_isDefaultDeviceGone{false};
};

} // namespace Base
