#include "cloudapi/services/VrsApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "cloudapi/transport/SignedRequests.h"

#include <chrono>
#include <thread>
#include <utility>

namespace iot {

namespace {

constexpr int largestPage = 100;
constexpr int allPackageTypes = 65535;

constexpr int thumbnailAttempts = 6;
constexpr std::chrono::seconds thumbnailPause(2);
constexpr int thumbnailIsBeingMade = 38054;

// All of these requests only read. Without a response, the result of the previous attempt is kept.
int send(const Credentials &own, const char *path, const Message &request, Message &response, const std::string &host,
         const std::string &token)
{
    Headers headers = {"userToken:" + token};
    return ProtoBufPostHMACSHA256NewHeaders(qv::HttpClient::MethodPost, host, path, request, response, own.accessKey,
                                            headers, own.secret, OnlyReads);
}

void limitPage(vrs::TimeLineReqData &wanted)
{
    if (!wanted.has_pagesize() || wanted.pagesize() > largestPage)
        wanted.set_pagesize(largestPage);
}

} // namespace

VrsApi::VrsApi(std::string accessKey, std::string secret) : BaseApi(std::move(accessKey), std::move(secret), "") {}

int VrsApi::SectionList(vrs::TimelineVrsReq &request, vrs::SectionListVrsRsp &response, const std::string &host,
                        const std::string &token) const
{
    limitPage(*request.mutable_data());
    return reportFailure(send(credentials(), "timeline/section/list", request, response, host, token),
                         "iot::VrsApi::SectionList", "SectionList vrs fail,ret:{}");
}

int VrsApi::EventList(vrs::TimelineVrsReq &request, vrs::EventListVrsRsp &response, const std::string &host,
                      const std::string &token) const
{
    limitPage(*request.mutable_data());
    if (!request.data().has_packagetype())
        request.mutable_data()->set_packagetype(allPackageTypes);
    return reportFailure(send(credentials(), "timeline/event/list", request, response, host, token),
                         "iot::VrsApi::EventList", "EventList vrs fail,ret:{}");
}

int VrsApi::EventThumbnail(const vrs::EventThumbnailVrsReq &request, vrs::EventThumbnailVrsRsp &response,
                           const std::string &host, const std::string &token) const
{
    const Credentials own = credentials();
    int status = 0;
    for (int attempt = 0; attempt < thumbnailAttempts; ++attempt) {
        status = send(own, "timeline/event/thumbnail", request, response, host, token);
        if (status == NotSent || response.code() != thumbnailIsBeingMade)
            break;
        std::this_thread::sleep_for(thumbnailPause);
    }
    return reportFailure(status, "iot::VrsApi::EventThumbnail", "EventThumbnail vrs fail,ret:{}");
}

int VrsApi::EventThumbnailV2(const api::EventThumbnailV2Req &request, api::EventThumbnailV2Resp &response,
                             const std::string &host, const std::string &token) const
{
    const Credentials own = credentials();
    int status = 0;
    for (int attempt = 0; attempt < thumbnailAttempts; ++attempt) {
        status = send(own, "timeline/batch/event/thumbnail", request, response, host, token);
        if (response.mutable_data()->errorevents().empty() || status == NotSent)
            break;
        std::this_thread::sleep_for(thumbnailPause);
    }
    return reportFailure(status, "iot::VrsApi::EventThumbnailV2", "EventThumbnailV2 vrs fail,ret:{}");
}

} // namespace iot
