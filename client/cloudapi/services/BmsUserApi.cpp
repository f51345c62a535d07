#include "cloudapi/services/BmsUserApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/services/OrganisationRequest.h"

using qv::HttpClient;

namespace iot {

namespace {

const char sessions[] = "api/v1/users/sessions";

} // namespace

int BmsUserApi::PreLoginBms(bms::PreLoginBmsReq &request, bms::PreLoginBmsResp &response) const
{
    request.set_productkey(credentials().accessKey);
    return reportFailure(askOrganisation(*this, HttpClient::MethodPost, "ms/v1/users/sessions/pre", request, response),
                         "iot::BmsUserApi::PreLoginBms", "PreLoginBms fail,ret:{}");
}

int BmsUserApi::LoginBms(bms::LoginBmsReq &request, bms::LoginBmsResp &response) const
{
    const Credentials own = credentials();
    request.set_productkey(own.accessKey);
    Headers headers = {FlowInfo()};
    return reportFailure(ProtoBufPostHMACSHA256NewHeaders(HttpClient::MethodPost, own.host, sessions, request, response,
                                                          own.accessKey, headers, own.secret),
                         "iot::BmsUserApi::LoginBms", "LoginBms fail,ret:{}");
}

int BmsUserApi::LoginBmsByToken(const bms::LoginBmsByTokenReq &request, bms::LoginBmsResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodGet, sessions, request, response),
                         "iot::BmsUserApi::LoginBmsByToken", "LoginBmsByToken fail,ret:{}");
}

int BmsUserApi::UpdateBmsToken(bms::UpdateBmsTokenResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodPut, sessions, response),
                         "iot::BmsUserApi::UpdateBmsToken", "UpdateBmsToken fail,ret:{}");
}

int BmsUserApi::UpdateClientName(const bms::UpdateClientNameReq &request, bms::UpdateClientNameResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodPut, "api/v1/users/clients/info", request, response),
                         "iot::BmsUserApi::UpdateClientName");
}

int BmsUserApi::LogoutBms(bms::CommonResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodDelete, sessions, response),
                         "iot::BmsUserApi::LogoutBms", "LogoutBms fail,ret:{}");
}

} // namespace iot
