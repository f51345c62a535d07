#include "cloudapi/services/GBApi.h"

#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/SignedRequests.h"

#include <algorithm>

namespace iot {

namespace {

int send(const GBApi &client, const std::string &path, const Message &request, Message &response,
         RequestEffect effect = MayChange)
{
    const Credentials own = client.credentials();
    Headers headers = {"userToken:" + own.token};
    return ProtoBufPostHMACSHA256NewHeaders(qv::HttpClient::MethodPost, own.host, path, request, response,
                                            own.accessKey, headers, own.secret, effect);
}

} // namespace

int GBApi::PtzControl(const gb::GBPtzReq &request, gb::GBPtzResp &response) const
{
    return send(*this, "gb/device/ptz/control", request, response);
}

int GBApi::PlaybackControl(const gb::GBPlaybackCtrlReq &request, gb::GBPlaybackCtrlResp &response) const
{
    return send(*this, "gb/device/media/playback/control", request, response);
}

int GBApi::Play(const gb::GBWakeupReq &request, gb::GBWakeupResp &response) const
{
    return send(*this, "gb/device/media/play", request, response);
}

int GBApi::RecordQuery(const gb::GBTimelineReq &request, gb::GBTimelineResp &response) const
{
    const int status = send(*this, "gb/device/media/record/query", request, response, OnlyReads);
    auto &records = *response.mutable_data()->mutable_recordlist();
    std::sort(records.begin(), records.end(), [](const gb::GBTimelineItem &left, const gb::GBTimelineItem &right) {
        return left.starttime() > right.starttime();
    });
    return status;
}

int GBApi::Stop(const gb::GBStopReq &request, gb::GBStopResp &response) const
{
    return send(*this, "gb/device/media/stop", request, response);
}

int GBApi::DeviceStatus(const gb::GBDeviceStatusReq &request, gb::GBDeviceStatusResp &response) const
{
    return send(*this, "gb/device/status", request, response, OnlyReads);
}

} // namespace iot
