#pragma once

#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/schema/Vrs.pb.h"
#include "cloudapi/services/BaseApi.h"

#include <string>

namespace iot {

// Asks the record service of a region for the sections, events and thumbnails of a device, in the service's own
// messages. `host` is that region's service, `token` the one of the device's user. All operations return a status
// (ReplyStatus.h).
class VrsApi : public BaseApi
{
public:
    VrsApi(std::string accessKey, std::string secret);

    // Newest first, at most 100 at a time. Fills in missing fields of the request.
    int SectionList(vrs::TimelineVrsReq &request, vrs::SectionListVrsRsp &response, const std::string &host,
                    const std::string &token) const;
    int EventList(vrs::TimelineVrsReq &request, vrs::EventListVrsRsp &response, const std::string &host,
                  const std::string &token) const;

    // A thumbnail may not be ready yet. Both functions wait for it, up to twelve seconds.
    int EventThumbnail(const vrs::EventThumbnailVrsReq &request, vrs::EventThumbnailVrsRsp &response,
                       const std::string &host, const std::string &token) const;
    int EventThumbnailV2(const api::EventThumbnailV2Req &request, api::EventThumbnailV2Resp &response,
                         const std::string &host, const std::string &token) const;
};

} // namespace iot
