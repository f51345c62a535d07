/*
 * Mirrors the server's sinks and microphones in a list that callers can read without waiting for
 * the server. Once the connection is ready, it subscribes to changes and asks for sinks, sources
 * and server defaults; the replies gather in m_arriving until onServer() completes them and
 * publish() swaps them in and notifies the client. A lost connection publishes an empty list. The
 * loop's lock guards the loading and the client, while m_mutex guards just the published list.
 */
#include "PulseEnumerator.h"

#include "PulseSupport.h"

#include <cstring>
#include <utility>

namespace {

// The server's names of endpoints are plain ASCII.
std::wstring widened(const char *name)
{
    return name ? std::wstring(name, name + std::strlen(name)) : std::wstring();
}

template <typename Info>
AudioEndpoint endpointOf(const Info &info)
{
    // A port whose availability is unknown counts as active, as does an endpoint without ports.
    const bool isUnplugged = info.active_port && info.active_port->available == PA_PORT_AVAILABLE_NO;
    return {widened(info.name), info.description ? info.description : "",
            isUnplugged ? DEVICE_STATE_UNPLUGGED : DEVICE_STATE_ACTIVE};
}

} // namespace

HRESULT IMMDeviceEnumerator::create(std::unique_ptr<IMMDeviceEnumerator> &enumerator)
{
    auto fresh = std::make_unique<PulseEnumerator>();
    const HRESULT result = fresh->connect();
    enumerator = result == S_OK ? std::move(fresh) : nullptr;
    return result;
}

PulseEnumerator::PulseEnumerator()
    : m_loop(pa_threaded_mainloop_new()), m_context(pa_context_new(pa_threaded_mainloop_get_api(m_loop), nullptr))
{
    pa_context_set_state_callback(m_context, &onConnectionChanged, this);
    pa_context_set_subscribe_callback(m_context, &onServerChanged, this);
}

PulseEnumerator::~PulseEnumerator()
{
    // This ends the loop's thread, so the rest needs no lock. It must not be called with the lock
    // held.
    pa_threaded_mainloop_stop(m_loop);
    // Disconnecting changes the state, which would otherwise publish an empty list to the client
    // during destruction.
    pa_context_set_state_callback(m_context, nullptr, nullptr);
    pa_context_disconnect(m_context);
    pa_context_unref(m_context);
    pa_threaded_mainloop_free(m_loop);
}

HRESULT PulseEnumerator::connect()
{
    if (isServerHanging())
        return -PA_ERR_TIMEOUT;
    if (pa_context_connect(m_context, nullptr, PA_CONTEXT_NOFLAGS, nullptr) < 0)
        return failure();
    if (pa_threaded_mainloop_start(m_loop) < 0)
        return -PA_ERR_INTERNAL;
    const LoopLock lock(m_loop);
    const auto isConnected = [this] { return PA_CONTEXT_IS_GOOD(pa_context_get_state(m_context)); };
    // A ready connection is not enough: m_isComplete is set with the first full list. A lost
    // connection ends the wait early.
    awaitServer(m_loop, m_context, [&] { return m_isComplete || !isConnected(); });
    return m_isComplete ? S_OK : isConnected() ? -PA_ERR_TIMEOUT : failure();
}

HRESULT PulseEnumerator::defaultEndpoint(AudioFlow flow, std::wstring &id)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    const std::wstring &found = flow == AudioFlow::Render ? m_list.defaultRender : m_list.defaultCapture;
    if (found.empty())
        return -PA_ERR_NOENTITY;
    id = found;
    return S_OK;
}

HRESULT PulseEnumerator::endpoint(const std::wstring &id, AudioEndpoint &endpoint)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    const AudioEndpoint *found = m_list.find(id);
    if (!found)
        return -PA_ERR_NOENTITY;
    endpoint = *found;
    return S_OK;
}

void PulseEnumerator::setNotificationClient(IMMNotificationClient *client)
{
    // Callbacks run under this lock, so a notification in progress finishes before the client is
    // replaced.
    const LoopLock lock(m_loop);
    m_client = client;
}

void PulseEnumerator::onConnectionChanged(pa_context *context, void *self)
{
    auto &me = *static_cast<PulseEnumerator *>(self);
    const pa_context_state_t state = pa_context_get_state(context);
    if (state == PA_CONTEXT_READY) {
        // Subscribing before asking leaves no gap: a change after the server's answer still causes
        // an event and another load.
        const auto events = pa_subscription_mask_t(PA_SUBSCRIPTION_MASK_SINK | PA_SUBSCRIPTION_MASK_SOURCE |
                                                   PA_SUBSCRIPTION_MASK_SERVER);
        letRun(pa_context_subscribe(context, events, nullptr, nullptr));
        me.askForEndpoints();
    } else if (!PA_CONTEXT_IS_GOOD(state)) {
        // The client hears that the former endpoints are gone and that their defaults are now
        // empty. States on the way to a connection are good ones and do not get here.
        me.publish({});
    }
}

void PulseEnumerator::onServerChanged(pa_context *, pa_subscription_event_type_t, std::uint32_t, void *self)
{
    static_cast<PulseEnumerator *>(self)->askForEndpoints();
}

// The server replies in the order of the requests.
void PulseEnumerator::askForEndpoints()
{
    // Events during a load do not start another one but mark it as outdated. Three events while
    // the answers are on their way thus lead to one more load, started by onServer().
    m_isOutdated = m_isAsking;
    if (m_isAsking)
        return;
    m_isAsking = true;
    m_arriving = {};
    letRun(pa_context_get_sink_info_list(m_context, &onSink, this));
    letRun(pa_context_get_source_info_list(m_context, &onSource, this));
    letRun(pa_context_get_server_info(m_context, &onServer, this));
}

void PulseEnumerator::onSink(pa_context *, const pa_sink_info *sink, int, void *self)
{
    // The list ends with a call that has a null sink.
    if (sink && std::strcmp(sink->name, dummySink) != 0)
        static_cast<PulseEnumerator *>(self)->m_arriving.endpoints.push_back(endpointOf(*sink));
}

void PulseEnumerator::onSource(pa_context *, const pa_source_info *source, int, void *self)
{
    // A monitor, which records what a sink plays, carries the index of that sink instead.
    const bool isMicrophone = source && source->monitor_of_sink == PA_INVALID_INDEX;
    if (isMicrophone)
        static_cast<PulseEnumerator *>(self)->m_arriving.endpoints.push_back(endpointOf(*source));
}

void PulseEnumerator::onServer(pa_context *, const pa_server_info *server, void *self)
{
    auto &me = *static_cast<PulseEnumerator *>(self);
    // This is the last of the three replies, so the endpoints are complete here.
    EndpointList list = std::exchange(me.m_arriving, {});
    if (server) {
        // Without a microphone the server names the monitor of an output, which is not in the list.
        const std::wstring sink = widened(server->default_sink_name);
        const std::wstring source = widened(server->default_source_name);
        list.defaultRender = list.find(sink) ? sink : L"";
        list.defaultCapture = list.find(source) ? source : L"";
    }
    me.m_isComplete = true;
    me.publish(std::move(list));

    // Cleared first, as askForEndpoints() would otherwise just mark the load as outdated again.
    me.m_isAsking = false;
    if (me.m_isOutdated)
        me.askForEndpoints();
}

void PulseEnumerator::publish(EndpointList list)
{
    EndpointList before;
    {
        // Held for the swap alone, so a client may query the enumerator from within a notification
        // and already gets the new list.
        const std::lock_guard<std::mutex> lock(m_mutex);
        before = std::exchange(m_list, list);
    }
    if (m_client)
        reportChanges(before, list, *m_client);
    // Wakes connect(), which may be waiting for the first list.
    pa_threaded_mainloop_signal(m_loop, 0);
}

HRESULT PulseEnumerator::failure() const
{
    // PulseAudio's error numbers are positive, and a failed HRESULT is negative.
    return -pa_context_errno(m_context);
}
