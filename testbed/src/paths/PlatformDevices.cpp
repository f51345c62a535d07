/*
 * Plays the platform's device service: settings, abilities, state, live addresses and pictures of
 * cameras, and what was ordered for them. Most handlers find the camera in the shared organisation
 * by a request field and build JSON from it. Live streams and pictures take two steps: one handler
 * gives out an address with a token opened for that path, and the client then fetches it. For
 * pictures, `snapshotFile` serves that second request and makes the JPEG with FFmpeg.
 */
#include "../CameraMedia.h"
#include "../Cameras.h"
#include "../Checks.h"
#include "../Hosts.h"
#include "../Paths.h"
#include "../Texts.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libswscale/swscale.h>
}

#include <cstdio>
#include <cstring>
#include <stdexcept>

namespace testbed {

namespace {

// With a token for that one picture or stream.
std::string addressWithToken(Call &call, const std::string &path)
{
    // The session is opened with the path in place of a user, which is what `snapshotFile`
    // compares with the path requested.
    return addressOf(call, path) + "?token=" + call.state.sessions.open(path).token;
}

const Json &asked(const Call &call)
{
    return cameraWith(call.state, text(call.fields, "macId"));
}

// A camera's settings and abilities are those of all, with what it has in members of its own.
Json documentOf(Call &call, const Json &camera, const char *name)
{
    Json document =
        withGaps(call.state.organisation["secondFamily"].at(name), camera.at("id"), {"log_level", "auto_reboot"});
    // The test comes first because `[]` on a JSON object would create a missing member, and the
    // answer would gain a "channels" the document never had.
    if (document.contains("channels"))
        document["channels"]["0"] =
            withGaps(document["channels"]["0"], camera.at("id"), {"trace", "audio_encoding", "switch_schedule"});
    // Merged last, so the camera's own values win over the common ones and over what `withGaps`
    // did. By the rules of a JSON merge patch, objects are merged member by member, arrays are
    // replaced whole, and a null removes the member.
    document.merge_patch(camera.value(name, Json::object()));
    return document;
}

Reply configuration(Call &call)
{
    return answer(0, documentOf(call, asked(call), "configuration"));
}

Reply abilities(Call &call)
{
    return answer(0, documentOf(call, asked(call), "abilities"));
}

Reply fullInfo(Call &call)
{
    const Json &camera = asked(call);
    const int id = camera.at("id");
    char macAddress[18];
    // The last two bytes are the low 16 bits of the id: 300 is 0x012c and gives
    // "02:57:57:00:01:2c". Ids that differ by a multiple of 65536 would share an address. The
    // buffer holds exactly these 17 characters and the final zero.
    std::snprintf(macAddress, sizeof macAddress, "02:57:57:00:%02x:%02x", id >> 8 & 0xff, id & 0xff);
    return answer(
        0,
        {{"mac_id", camera.at("deviceId")}, {"mac_type", "W3"}, {"mac_addr", macAddress}, {"firmware_model", "7.1.4"}});
}

// "1" is online, "5" asleep.
Reply status(Call &call)
{
    const std::string list = text(call.fields, "macIds");
    // The length is tested first, as `front` and `back` are undefined for an empty string.
    if (list.size() < 2 || list.front() != '[' || list.back() != ']')
        throw Refusal{InvalidParameter, "\"macIds\" is no list in brackets"};
    Json found = Json::object();
    // "[12,34]" is cut to "12,34" and asked for as "12" and "34". The answer uses these texts as
    // its keys.
    for (const std::string &id : split(list.substr(1, list.size() - 2), ',')) {
        const Json &camera = cameraWith(call.state, id);
        // Each camera must belong to the host that was asked. A single one from another region
        // refuses the whole list, with no partial answer.
        if (call.request.header("Host") != deviceHost(call, camera))
            throw Refusal{DeviceHasMoved, "another region has the camera " + id};
        // Offline takes precedence over asleep, as in `liveAddress`.
        found[id] = camera.value("isOffline", false) ? "0" : camera.value("isAsleep", false) ? "5" : "1";
    }
    return answer(0, found);
}

Reply liveAddress(Call &call)
{
    if (asked(call).value("isOffline", false))
        throw Refusal{DeviceIsOffline, "the camera is offline"};
    if (asked(call).value("isAsleep", false))
        throw Refusal{DeviceIsAsleep, "the camera is asleep"};
    const std::string stream = "live/" + text(call.fields, "macId") + ".flv";
    // The stream is kept under the same path that the token is opened for, so the two must not
    // drift apart.
    call.state.keepStream(stream);
    return answer(0, {{"flv", addressWithToken(call, stream)}, {"timeout", call.state.leaseSeconds}});
}

Reply snapshot(Call &call)
{
    return answer(0, {{"accessUrl", addressWithToken(call, "snapshots/" + text(call.fields, "macId"))}});
}

// Decodes the picture, scales it and encodes it again. Each step runs only if those before it
// succeeded, and a failure shows as an empty result, which is thrown as an exception after
// everything has been freed.
std::string scaledJpeg(const std::string &jpeg, int width, int height)
{
    AVCodecContext *decoder = avcodec_alloc_context3(avcodec_find_decoder(AV_CODEC_ID_MJPEG));
    AVCodecContext *encoder = avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_MJPEG));
    AVFrame *original = av_frame_alloc(), *scaled = av_frame_alloc();
    AVPacket *packet = av_packet_alloc();
    SwsContext *scaler = nullptr;
    scaled->width = encoder->width = width;
    scaled->height = encoder->height = height;
    // The MJPEG encoder works with full-range colours, hence the "J" format. Size and format are
    // all that the target frame needs, since `sws_scale_frame` allocates its buffers.
    scaled->format = encoder->pix_fmt = AV_PIX_FMT_YUVJ420P;
    // With the flag set below, the encoder takes its fixed quantiser from the frame, here 3 in
    // FFmpeg's lambda units. A smaller number means a finer and larger picture.
    scaled->quality = 3 * FF_QP2LAMBDA;
    encoder->flags |= AV_CODEC_FLAG_QSCALE;
    // FFmpeg does not open a video encoder without a time base; for a single picture its value
    // does not matter.
    encoder->time_base = {1, 1};

    std::string result;
    // `av_new_packet` adds the zeroed padding that decoders may read past the end, which the
    // string does not guarantee. The JPEG is therefore copied.
    if (av_new_packet(packet, int(jpeg.size())) == 0 && avcodec_open2(decoder, nullptr, nullptr) == 0 &&
        avcodec_open2(encoder, nullptr, nullptr) == 0) {
        std::memcpy(packet->data, jpeg.data(), jpeg.size());
        // The scaler can be made only now, as the size and pixel format of the source come from
        // the decoded picture.
        if (avcodec_send_packet(decoder, packet) == 0 && avcodec_receive_frame(decoder, original) == 0)
            scaler = sws_getContext(original->width, original->height, AVPixelFormat(original->format), width, height,
                                    AV_PIX_FMT_YUV420P, SWS_BICUBIC, nullptr, nullptr, nullptr);
        // A null scaler stands for any earlier failure. The packet can be used again, because
        // `avcodec_receive_packet` releases its old content first.
        if (scaler && sws_scale_frame(scaler, scaled, original) >= 0 && avcodec_send_frame(encoder, scaled) == 0 &&
            avcodec_receive_packet(encoder, packet) == 0)
            result.assign(packet->data, packet->data + packet->size);
    }
    // Reached after failed steps, too; these functions accept null.
    sws_freeContext(scaler);
    av_packet_free(&packet);
    av_frame_free(&scaled);
    av_frame_free(&original);
    avcodec_free_context(&encoder);
    avcodec_free_context(&decoder);
    if (result.empty())
        throw std::runtime_error("FFmpeg cannot scale a JPEG");
    return result;
}

Reply snapshotFile(Call &call)
{
    const Sessions::Session *session = call.state.sessions.find(optionalText(call.fields, "token"));
    // A token for another camera's picture or for a live stream has another path as its user. It
    // is refused just like a picture that does not exist.
    if (!session || session->user != call.request.path)
        throw Refusal{NoSuchPath, "there is no such picture"};
    Reply reply;
    reply.type = "image/jpeg";
    const CameraMedia camera(call.state, cameraWith(call.state, text(call.fields, "camera")));
    reply.body = scaledJpeg(footage::still(camera.scene), 704, 396);
    return reply;
}

Reply movedAway(Call &)
{
    throw Refusal{DeviceHasMoved, "the camera belongs to another region now"};
}

// The voice prompts of a camera.
Reply voices(Call &call)
{
    // Only the lookup matters here: the prompts do not depend on the camera.
    asked(call);
    return answer(
        0, Json::array({{{"voiceId", 1}, {"voiceName", "欢迎光临 Welcome"}, {"voiceUrl", addressOf(call, "voices")}}}));
}

Reply kitchenSettings(Call &call)
{
    // Here "deviceId" holds a serial number, unlike the "macId" that `asked` looks up.
    const Json &camera = cameraWithSerialNumber(call.state, text(call.fields, "deviceId"));
    if (text(call.fields, "type") != "kitchen")
        throw Refusal{InvalidParameter, "\"type\" is not \"kitchen\""};
    return answer(0, documentOf(call, camera, "kitchen"));
}

// Cameras with the label "Kitchen" have kitchen detection on. The cloud knows cameras of all makes, by serial number.
bool isKitchen(const Call &call)
{
    // The field is called "macId" as elsewhere, but is looked up as a serial number.
    const Json &labels = cameraWithSerialNumber(call.state, text(call.fields, "macId")).at("labels");
    return std::find(labels.begin(), labels.end(), 4) != labels.end();
}

Reply services(Call &call)
{
    return answer(0, {{"hasYuncunOrder", true}, {"hasSceneIntelligenceOrder", isKitchen(call)}});
}

Reply orders(Call &call)
{
    if (integer(call.fields, "packageType") != 1)
        throw Refusal{InvalidParameter, "\"packageType\" is not 1"};
    return answer(0, {{"deviceOrderList", Json::array({{{"state", isKitchen(call) ? 1 : 0}}})}});
}

} // namespace

void addPlatformDevices(Paths &paths)
{
    paths.add("GET", "dcs/device/getConfigInfo", signedForDevice, configuration);
    paths.add("GET", "dcs/device/macCap", signedForDevice, abilities);
    paths.add("GET", "dcs/device/fullInfo", signedForDevice, fullInfo);
    paths.add("GET", "dcs/device/getDeviceStatusMulti", signedForDevice, status);
    paths.add("GET", "dcs/device/getLiveAddress", signedForDevice, liveAddress);
    paths.add("GET", "dcs/device/cam/snapshot", signedForDevice, snapshot);
    paths.add("GET", "snapshots/{camera}", openToAll, snapshotFile);

    // The service of a region that no camera belongs to any more.
    paths.add("GET", "{region}/dcs/device/{operation}", signedInAtPlatform, movedAway);

    paths.add("POST", "ai/app/voiceList", signedForDevice, voices);
    paths.add("POST", "ai/third/cloud/queryConfig", signedInAtPlatform, kitchenSettings);
    paths.add("POST", "ai/package/device/getOrderState", signedInAtPlatform, services);
    paths.add("POST", "ai/package/order/deviceList", signedInAtPlatform, orders);
}

} // namespace testbed
