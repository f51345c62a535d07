#pragma once

#include "cloudapi/schema/GBApi.pb.h"
#include "cloudapi/services/BaseApi.h"

namespace iot {

// Reaches cameras that stand behind a video platform of the national standard. All operations return a status
// (ReplyStatus.h).
class GBApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    int PtzControl(const gb::GBPtzReq &request, gb::GBPtzResp &response) const;
    int PlaybackControl(const gb::GBPlaybackCtrlReq &request, gb::GBPlaybackCtrlResp &response) const;
    int Play(const gb::GBWakeupReq &request, gb::GBWakeupResp &response) const;

    // The recordings, newest first. The response has its data even when the query failed.
    int RecordQuery(const gb::GBTimelineReq &request, gb::GBTimelineResp &response) const;

    int Stop(const gb::GBStopReq &request, gb::GBStopResp &response) const;
    int DeviceStatus(const gb::GBDeviceStatusReq &request, gb::GBDeviceStatusResp &response) const;
};

} // namespace iot
