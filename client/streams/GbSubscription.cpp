#include "streams/GbSubscription.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/GBApi.pb.h"

namespace gbstream {

namespace {

enum WakeUpType { Live = 1, Playback = 2 };

GbIds wake(const std::string &accessId, WakeUpType type, iot::gb::GBWakeupReq request)
{
    request.mutable_data()->set_accessid(accessId);
    request.mutable_data()->set_type(type);
    iot::gb::GBWakeupResp response;
    if (CRestApiInterface::Instance()->GBPlay(request, response) != 0)
        return nullptr;
    const auto &data = response.data();
    return std::make_shared<GBDeviceExt>(GBDeviceExt{data.subscribeid(), data.subscribetoken(), data.wanrelayip(),
                                                     data.wanrelayipv6(), accessId, data.sslrelayport()});
}

} // namespace

GbIds wakeLive(const std::string &accessId)
{
    return wake(accessId, Live, {});
}

GbIds wakePlayback(const std::string &accessId, std::int64_t start, std::int64_t end)
{
    iot::gb::GBWakeupReq request;
    request.mutable_data()->set_starttime(std::to_string(start / 1000));
    request.mutable_data()->set_endtime(std::to_string(end / 1000));
    return wake(accessId, Playback, request);
}

int control(const GBDeviceExt &ids, const std::string &type, const std::string &scale)
{
    iot::gb::GBPlaybackCtrlReq request;
    auto &data = *request.mutable_data();
    data.set_subscribeid(ids.subscribeId);
    data.set_subscribetoken(ids.subscribeToken);
    data.set_type(type);
    if (!scale.empty())
        data.set_scale(scale);
    iot::gb::GBPlaybackCtrlResp response;
    return CRestApiInterface::Instance()->GBPlaybackControl(request, response);
}

void stop(const GBDeviceExt &ids)
{
    iot::gb::GBStopReq request;
    request.mutable_data()->set_subscribeid(ids.subscribeId);
    request.mutable_data()->set_subscribetoken(ids.subscribeToken);
    iot::gb::GBStopResp response;
    CRestApiInterface::Instance()->GBStop(request, response);
}

std::optional<int> ptzCode(int direction)
{
    constexpr int codes[] = {3, 4, 1, 2};
    return direction >= 1 && direction <= 4 ? std::optional(codes[direction - 1]) : std::nullopt;
}

int movePtz(const std::string &accessId, const GbIds &ids, int code)
{
    constexpr int fullSpeed = 255;
    iot::gb::GBPtzReq request;
    auto &data = *request.mutable_data();
    data.set_subscribeid(ids ? ids->subscribeId : "");
    data.set_subscribetoken(ids ? ids->subscribeToken : "");
    data.set_accessid(accessId);
    data.set_code(code);
    data.set_speed(fullSpeed);
    iot::gb::GBPtzResp response;
    return CRestApiInterface::Instance()->GBPtzControl(request, response);
}

} // namespace gbstream
