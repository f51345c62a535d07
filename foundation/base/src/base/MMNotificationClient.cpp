#include <Tervain/MMNotificationClient.h>

#include <Tervain/Logger.h>
#include <Tervain/Paths.h>

#include <cstdio>

namespace Base {

namespace {

std::unique_ptr<IMMDeviceEnumerator> makeEnumerator(const char *function)
{
    std::unique_ptr<IMMDeviceEnumerator> enumerator;
    const HRESULT result = IMMDeviceEnumerator::create(enumerator);
    if (result < 0)
        Log::error(function, "{} CoCreateInstance MMDeviceEnumerator fail,hr:{}", __LINE__, result);
    return enumerator;
}

} // namespace

CMMNotificationClient::CMMNotificationClient()
{
    _Initialize();
}

CMMNotificationClient::~CMMNotificationClient()
{
    if (m_enumerator)
        m_enumerator->setNotificationClient(nullptr);
}

void CMMNotificationClient::_Initialize()
{
    static constexpr char function[] = "Base::CMMNotificationClient::_Initialize";
    m_enumerator = makeEnumerator(function);
    if (!m_enumerator)
        return;
    std::wstring speaker;
    const HRESULT result = m_enumerator->defaultEndpoint(AudioFlow::Render, speaker);
    if (result < 0) {
        Log::error(function, "{} GetDefaultAudioEndpoint MMDeviceEnumerator fail,hr:{}", __LINE__, result);
        return;
    }
    m_enumerator->setNotificationClient(this);
}

HRESULT CMMNotificationClient::QueryInterface(InterfaceId wanted, void **object)
{
    switch (wanted) {
    case InterfaceId::Unknown:
        *object = static_cast<IUnknown *>(this);
        break;
    case InterfaceId::NotificationClient:
        *object = static_cast<IMMNotificationClient *>(this);
        break;
    default:
        *object = nullptr;
        return E_NOINTERFACE;
    }
    AddRef();
    return S_OK;
}

std::uint32_t CMMNotificationClient::AddRef()
{
    return ++m_references;
}

std::uint32_t CMMNotificationClient::Release()
{
    const std::uint32_t left = --m_references;
    if (left == 0)
        delete this;
    return left;
}

HRESULT CMMNotificationClient::OnDeviceStateChanged(const wchar_t *deviceId, std::uint32_t newState)
{
    const bool isGone = newState == DEVICE_STATE_NOTPRESENT || newState == DEVICE_STATE_UNPLUGGED;
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (!isGone || m_defaultDeviceId != deviceId)
        return S_OK;
    m_isDefaultDeviceGone = true;
    return S_FALSE;
}

HRESULT CMMNotificationClient::OnDeviceAdded(const wchar_t *)
{
    return S_OK;
}

HRESULT CMMNotificationClient::OnDeviceRemoved(const wchar_t *)
{
    return S_OK;
}

HRESULT CMMNotificationClient::OnDefaultDeviceChanged(AudioFlow, AudioRole, const wchar_t *)
{
    return S_OK;
}

HRESULT CMMNotificationClient::OnPropertyValueChanged(const wchar_t *)
{
    return S_OK;
}

// The enumerator has the result cached, so this does not block.
void CMMNotificationClient::RequestGetDefaultDeviceId()
{
    std::wstring microphone; // stays empty where there is none
    if (m_enumerator)
        m_enumerator->defaultEndpoint(AudioFlow::Capture, microphone);
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_defaultDeviceId = microphone;
    m_isDefaultDeviceGone = false;
}

bool CMMNotificationClient::CheckAudioDevice(AudioFlow flow)
{
    static constexpr char function[] = "Base::CMMNotificationClient::CheckAudioDevice";
    const std::unique_ptr<IMMDeviceEnumerator> enumerator = makeEnumerator(function);
    if (!enumerator)
        return false;
    std::wstring id;
    HRESULT result = enumerator->defaultEndpoint(flow, id);
    if (result < 0) {
        Log::error(function, "{} GetDefaultAudioEndpoint MMDeviceEnumerator fail,hr:{}", __LINE__, result);
        return false;
    }
    AudioEndpoint endpoint;
    result = enumerator->endpoint(id, endpoint);
    if (result < 0) {
        Log::error(function, "{} GetState MMDevice fail,hr:{}", __LINE__, result);
        return false;
    }
    const bool isActive = endpoint.state == DEVICE_STATE_ACTIVE;
    if (!isActive)
        Log::warn(function, "GetState state not active,status:{}", isActive);
    return isActive;
}

bool CMMNotificationClient::CheckAudioInputDevice()
{
    return CheckAudioDevice(AudioFlow::Capture);
}

bool CMMNotificationClient::CheckAudioOutputDevice()
{
    return CheckAudioDevice(AudioFlow::Render);
}

bool CMMNotificationClient::CheckIdDefaultDeviceAvaliable()
{
    return CheckAudioOutputDevice();
}

HRESULT CMMNotificationClient::_PrintDeviceName(const wchar_t *deviceId)
{
    AudioEndpoint endpoint;
    HRESULT result = m_enumerator ? S_OK : IMMDeviceEnumerator::create(m_enumerator);
    if (result == S_OK)
        result = m_enumerator->endpoint(deviceId ? deviceId : L"", endpoint);
    std::printf("----------------------\nDevice name: \"%s\"\n  Endpoint ID string: \"%s\"\n",
                result == S_OK ? endpoint.name.c_str() : "null device",
                deviceId ? ConvertWStringToString(deviceId).c_str() : "null ID");
    return result;
}

} // namespace Base
