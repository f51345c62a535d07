#pragma once

#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/services/BaseApi.h"
#include "cloudapi/services/VrsApi.h"

#include <string>

namespace iot {

// Tells what a device has recorded, in the messages that the rest of the client uses. `host` is the record service of
// the device's region; who asks is told by the token in the request. All operations give back a status (ReplyStatus.h).
class CdsApi : public BaseApi
{
public:
    CdsApi(const std::string &accessKey, const std::string &secret, const std::string &host);

    void UpdateToken(const std::string &token) override;

    // The response has its data even when the request failed.
    int SectionList(const api::SectionEventListReq &request, api::SectionListResp &response,
                    const std::string &host) const;
    int EventList(const api::SectionEventListReq &request, api::EventListResp &response, const std::string &host) const;

    // The request gets the client's own id. The response has the picture itself, V2 has its address.
    int EventThumbnail(api::EventThumbnailReq &request, api::EventThumbnailResp &response,
                       const std::string &host) const;
    int EventThumbnailV2(const api::EventThumbnailV2Req &request, api::EventThumbnailV2Resp &response,
                         const std::string &host) const;

private:
    VrsApi m_recordService;
};

} // namespace iot
