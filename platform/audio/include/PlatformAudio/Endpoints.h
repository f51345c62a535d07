#pragma once

#include <PlatformAudio/Export.h>

#include <cstdint>
#include <memory>
#include <string>

// The machine's audio endpoints for playback and recording, and notifications of their changes.

// The result of an audio call: a negative one is a failure, with the sound server's error number.
using HRESULT = std::int32_t;
constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT E_NOINTERFACE = INT32_MIN;

enum class AudioFlow { Render, Capture };
enum class AudioRole { Console, Multimedia, Communications };

enum AudioDeviceState : std::uint32_t {
    DEVICE_STATE_ACTIVE = 1,
    DEVICE_STATE_DISABLED = 2,
    DEVICE_STATE_NOTPRESENT = 4,
    DEVICE_STATE_UNPLUGGED = 8,
};

enum class InterfaceId { Unknown, NotificationClient };

// An object that deletes itself with the last reference to it.
class IUnknown
{
public:
    // Gives the object under another interface, with a reference added, or a null pointer and E_NOINTERFACE.
    virtual HRESULT QueryInterface(InterfaceId wanted, void **object) = 0;
    virtual std::uint32_t AddRef() = 0;
    virtual std::uint32_t Release() = 0;

protected:
    ~IUnknown() = default;
};

// Is notified of changed endpoints on a thread of the sound system. It must return quickly and must not unregister
// itself from there.
class IMMNotificationClient : public IUnknown
{
public:
    virtual HRESULT OnDeviceStateChanged(const wchar_t *deviceId, std::uint32_t newState) = 0;
    virtual HRESULT OnDeviceAdded(const wchar_t *deviceId) = 0;
    virtual HRESULT OnDeviceRemoved(const wchar_t *deviceId) = 0;
    virtual HRESULT OnDefaultDeviceChanged(AudioFlow flow, AudioRole role, const wchar_t *deviceId) = 0;
    virtual HRESULT OnPropertyValueChanged(const wchar_t *deviceId) = 0;

protected:
    ~IMMNotificationClient() = default;
};

struct AudioEndpoint
{
    std::wstring id;
    std::string name; // for people
    AudioDeviceState state = DEVICE_STATE_NOTPRESENT;
};

// The current endpoints of a sound server. Thread-safe.
class PLATFORMAUDIO_API IMMDeviceEnumerator
{
public:
    // Leaves `enumerator` empty and returns the failure where no sound server can be reached. Waits only 2 seconds for
    // a server that does not respond.
    static HRESULT create(std::unique_ptr<IMMDeviceEnumerator> &enumerator);
    virtual ~IMMDeviceEnumerator() = default;

    // The default endpoint for talking or listening.
    virtual HRESULT defaultEndpoint(AudioFlow flow, std::wstring &id) = 0;
    virtual HRESULT endpoint(const std::wstring &id, AudioEndpoint &endpoint) = 0;

    // One client at a time; a null one ends it. No notification runs any more when this has returned.
    virtual void setNotificationClient(IMMNotificationClient *client) = 0;
};
