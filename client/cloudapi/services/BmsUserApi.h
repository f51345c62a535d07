#pragma once

#include "cloudapi/schema/BmsDeviceApi.pb.h"
#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/services/BaseApi.h"

namespace iot {

// Signs a user of an organisation in and out. All operations return a status (ReplyStatus.h).
class BmsUserApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    // The organisations that a user can sign in to. Like the sign-in it always sends the client's own product key.
    int PreLoginBms(bms::PreLoginBmsReq &request, bms::PreLoginBmsResp &response) const;
    int LoginBms(bms::LoginBmsReq &request, bms::LoginBmsResp &response) const;

    // Fetches the data of the current sign-in again.
    int LoginBmsByToken(const bms::LoginBmsByTokenReq &request, bms::LoginBmsResp &response) const;

    // The caller passes the new token on to the service clients.
    int UpdateBmsToken(bms::UpdateBmsTokenResp &response) const;

    int UpdateClientName(const bms::UpdateClientNameReq &request, bms::UpdateClientNameResp &response) const;
    int LogoutBms(bms::CommonResp &response) const;
};

} // namespace iot
