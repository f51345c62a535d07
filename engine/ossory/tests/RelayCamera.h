/*
 * Connects the player to a testbed camera through the real stream buffer, so that the tests also
 * cover the relay connection. The constructor sets up the buffer library, describes the camera to
 * it and creates a stream, and the Io methods then merely start, stop and read that stream. When
 * the stream calls back, it is given a lookup response prepared here, which leads it to the
 * testbed's relay.
 */
#pragma once

#include <Ardley/ExternalCorvaneIo.h>
#include <Corvane/Corvane.h>
#include <Testbed/Service.h>

#include <json/json.h>

#include <cstdio>
#include <cstdlib>

// A camera of the testbed, reached as the client reaches it: through the stream buffer and the relay server.
class RelayCamera final : public vosk::IExternalCorvaneIo
{
public:
    explicit RelayCamera(const std::string &serial)
    {
        KESH::_TCPBufferInitParam init{};
        assign(init.workdir, getenv("HOME"));
        KESH::KQ_player_tcpbuffer_init(&init);

        KESH::_TCPBufferConnectParam record{};
        assign(record.servername, m_service.url() + "/lookup/getRelayIPList");
        assign(record.streamname, "720p");
        assign(record.username, "lin");
        assign(record.devicename, "client-1");
        assign(record.deviceid, "client-1");
        assign(record.dstdeviceid, serial);
        assign(record.cloudtoken, m_service.openSession());
        assign(record.unifiedid, "unified-1");
        assign(record.productkey, "product-1");
        record.port = 50921;
        record.channelno = -1;
        // Prepared before the callback is registered, since the callback hands it out.
        m_lookupResponse = lookupResponse(serial);

        constexpr int cameraFlags = 4710;
        KESH::_tagtsParam parameters{&record, nullptr, sizeof record, 0};
        m_stream = KESH::KQ_player_ts_create(&parameters, cameraFlags);
        // The callback gets this pointer back as its user argument, so it is set first, and the
        // object must stay at its address.
        KESH::KQ_player_set_cbuser(m_stream, this);
        // The kind of event and its data are ignored: each call is answered with the same
        // response.
        KESH::KQ_player_set_internal_callback(m_stream, [](int, char *, void *user) {
            auto *self = static_cast<RelayCamera *>(user);
            KESH::KQ_player_update_relay_address(self->m_stream, self->m_lookupResponse.c_str(), -1);
        });
    }

    ~RelayCamera()
    {
        // The stream goes before the library that made it. Both go before the members, so a
        // callback during this still finds its response.
        KESH::KQ_player_ts_destroy(m_stream);
        KESH::KQ_player_tcpbuffer_uninit();
    }

    testbed::Service &service() { return m_service; }
    testbed::Relay &relay() { return m_service.relay(); }
    // Of the stream buffer.
    void *handle() const { return m_stream; }

    int IoOpen(void *) override { return play(true); }
    int IoReopen(void *) override { return play(true); }
    int IoClose() override { return play(false); }
    int IoRead(char *buffer, int capacity) override
    {
        return int(KESH::KQ_player_read_data(m_stream, reinterpret_cast<unsigned char *>(buffer), capacity));
    }

private:
    // Takes the size from the array itself. Longer text is cut off and always ends in a zero: a
    // field of 4 would keep "720" of "720p".
    template <std::size_t size>
    static void assign(char (&field)[size], const std::string &text)
    {
        std::snprintf(field, size, "%s", text.c_str());
    }

    // Serves both kinds of lookup: the list of a camera's relays and the assignment of one.
    std::string lookupResponse(const std::string &serial)
    {
        Json::Value relay;
        relay["channelNo"] = "1";
        relay["channelname"] = "720p";
        relay["deviceid"] = serial;
        relay["relayhost"] = "127.0.0.1";
        relay["relayport"] = std::to_string(m_service.relay().port());
        relay["privateip"] = "";
        // The copy puts the relay's fields at the top level, for the assignment of one relay. The
        // list below holds the same relay again.
        Json::Value data = relay, response;
        data["failmsg"] = data["username"] = "";
        data["relayDomainName"] = "localhost";
        data["failflag"] = "0";
        data["iplist"].append(relay);
        response["sdkCode"] = 0;
        // The inner document is passed as text within the outer one, so it has to be complete by
        // now.
        response["sdkData"] = data.toStyledString();
        return response.toStyledString();
    }

    int play(bool start)
    {
        // Both starting and stopping go through this call, and its result is not passed on: the
        // player learns of a failure only from its reads.
        KESH::KQ_player_start_playback(m_stream, start, 0, KESH::CHANNEL_MODE_RELAY, "play-1", nullptr);
        return 0;
    }

    testbed::Service m_service;
    std::string m_lookupResponse;
    void *m_stream = nullptr;
};
