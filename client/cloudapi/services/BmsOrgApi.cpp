#include "cloudapi/services/BmsOrgApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/services/OrganisationRequest.h"

namespace iot {

int BmsOrgApi::GetOrgsInfo(const bms::StarCameraReq &request, Message &response) const
{
    const std::string path = "api/v1/orgs/" + std::to_string(request.cameraid());
    return reportFailure(askOrganisation(*this, qv::HttpClient::MethodGet, path, request, response),
                         "iot::BmsOrgApi::GetOrgsInfo", "GetOrgsInfo fail,ret:{}");
}

} // namespace iot
