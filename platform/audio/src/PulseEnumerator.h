#pragma once

#include "EndpointList.h"

#include <pulse/pulseaudio.h>

#include <mutex>

// Keeps a list of the endpoints of a PulseAudio or PipeWire server, and reloads it whenever the server reports a
// change. Its callbacks run on the main loop's thread.
class PulseEnumerator : public IMMDeviceEnumerator
{
public:
    PulseEnumerator();
    ~PulseEnumerator() override;

    // Returns when the first list is there.
    HRESULT connect();

    HRESULT defaultEndpoint(AudioFlow flow, std::wstring &id) override;
    HRESULT endpoint(const std::wstring &id, AudioEndpoint &endpoint) override;
    void setNotificationClient(IMMNotificationClient *client) override;

private:
    static void onConnectionChanged(pa_context *context, void *self);
    static void onServerChanged(pa_context *context, pa_subscription_event_type_t event, std::uint32_t index,
                                void *self);
    static void onServer(pa_context *context, const pa_server_info *server, void *self);
    static void onSink(pa_context *context, const pa_sink_info *sink, int end, void *self);
    static void onSource(pa_context *context, const pa_source_info *source, int end, void *self);

    void askForEndpoints();
    void publish(EndpointList list);
    HRESULT failure() const;

    pa_threaded_mainloop *m_loop;
    pa_context *m_context;

    // Guarded by the main loop's lock, which its thread holds in every callback.
    IMMNotificationClient *m_client = nullptr;
    EndpointList m_arriving;
    bool m_isAsking = false;
    bool m_isOutdated = false; // something changed while the answers were on their way
    bool m_isComplete = false;

    std::mutex m_mutex; // guards m_list
    EndpointList m_list;
};
