#include "cloudapi/services/BmsStarApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/services/OrganisationRequest.h"

using qv::HttpClient;

namespace iot {

namespace {

const char favourites[] = "api/v1/star/cameras";

} // namespace

int BmsStarApi::StarCamera(const bms::StarCameraReq &request, bms::CommonResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodPost, favourites, request, response),
                         "iot::BmsStarApi::StarCamera", "StarCamera fail,ret:{}");
}

int BmsStarApi::UnStarCamera(const bms::StarCameraReq &request, bms::CommonResp &response) const
{
    const std::string path = std::string(favourites) + "/" + std::to_string(request.cameraid());
    return reportFailure(askOrganisation(*this, HttpClient::MethodDelete, path, request, response),
                         "iot::BmsStarApi::UnStarCamera", "UnStarCamera fail,ret:{}");
}

int BmsStarApi::GetStarCameraList(bms::GetStarCameraListResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodGet, favourites, response),
                         "iot::BmsStarApi::GetStarCameraList", "GetStarCameraList fail,ret:{}");
}

int BmsStarApi::GetStarCameraInfo(const bms::GetStarCameraInfoReq &request, bms::GetStarCameraInfoResp &response) const
{
    const std::string path = std::string(favourites) + "/" + std::to_string(request.starid());
    return reportFailure(askOrganisation(*this, HttpClient::MethodGet, path, request, response),
                         "iot::BmsStarApi::GetStarCameraInfo", "GetStarCameraInfo fail,ret:{}");
}

} // namespace iot
