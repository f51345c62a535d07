#pragma once

#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/services/BaseApi.h"
#include "cloudapi/services/VrsApi.h"

#include <string>

namespace iot {

// Lists what a device has recorded, in the messages that the rest of the client uses. `host` is the record service of
// the device's region; the token in the request identifies the user. All operations return a status (ReplyStatus.h).
class CdsApi : public BaseApi
{
public:
    CdsApi(const std::string &accessKey, const std::string &secret, const std::string &host);

    void UpdateToken(const std::string &token) override;

    // The response has its data even when the request failed.
    int SectionList(const api::SectionEventListReq &request, api::SectionListResp &response,
                    const std::string &host) const;
    int EventList(const api::SectionEventListReq &request, api::EventListResp &response, const std::string &host) const;

    // Fills in the client's id. The response holds the image itself; with V2, its URL.
    int EventThumbnail(api::EventThumbnailReq &request, api::EventThumbnailResp &response,
                       const std::string &host) const;
    int EventThumbnailV2(const api::EventThumbnailV2Req &request, api::EventThumbnailV2Resp &response,
                         const std::string &host) const;

private:
    VrsApi m_recordService;
};

} // namespace iot
