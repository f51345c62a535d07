/*
 * Holds a snapshot of the endpoints and turns the difference between two snapshots into
 * notifications. reportChanges() matches endpoints by id through find(), so their order in the
 * lists does not matter, and two equal snapshots produce no calls.
 */
#pragma once

#include <PlatformAudio/Endpoints.h>

#include <algorithm>
#include <vector>

// The endpoints of a moment. An empty default means that there is none.
struct EndpointList
{
    std::vector<AudioEndpoint> endpoints;
    std::wstring defaultRender;
    std::wstring defaultCapture;

    const AudioEndpoint *find(const std::wstring &id) const
    {
        const auto found = std::find_if(endpoints.begin(), endpoints.end(),
                                        [&](const AudioEndpoint &endpoint) { return endpoint.id == id; });
        // Points into the vector, so it is valid only while the list stays unchanged.
        return found == endpoints.end() ? nullptr : &*found;
    }
};

// Departures are reported first, then arrivals and changes, and the defaults last, so that a
// client has heard of a new endpoint before it becomes the default.
inline void reportChanges(const EndpointList &before, const EndpointList &now, IMMNotificationClient &client)
{
    for (const AudioEndpoint &old : before.endpoints) {
        if (!now.find(old.id)) {
            client.OnDeviceStateChanged(old.id.c_str(), DEVICE_STATE_NOTPRESENT);
            client.OnDeviceRemoved(old.id.c_str());
        }
    }
    for (const AudioEndpoint &endpoint : now.endpoints) {
        const AudioEndpoint *old = before.find(endpoint.id);
        if (!old)
            client.OnDeviceAdded(endpoint.id.c_str());
        // A new endpoint gets its state reported too, because OnDeviceAdded carries just the id.
        if (!old || old->state != endpoint.state)
            client.OnDeviceStateChanged(endpoint.id.c_str(), endpoint.state);
        if (old && old->name != endpoint.name)
            client.OnPropertyValueChanged(endpoint.id.c_str());
    }

    // The sound server has one default for all roles, which is also used for talk.
    if (before.defaultRender != now.defaultRender)
        client.OnDefaultDeviceChanged(AudioFlow::Render, AudioRole::Communications, now.defaultRender.c_str());
    if (before.defaultCapture != now.defaultCapture)
        client.OnDefaultDeviceChanged(AudioFlow::Capture, AudioRole::Communications, now.defaultCapture.c_str());
}
