#pragma once

#include "cloudapi/services/BmsUserApi.h"
#include "cloudapi/text/Crypto.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <Brannock/CurlConnection.h>
#include <Deployment/Deployment.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

// For tests of clients: the service, and what they need to reach it.
class ClientTest : public testing::Test
{
protected:
    ClientTest() { InitializeCurl(); }
    ~ClientTest() override { UnInitializeCurl(); }

    // Signs a user in to the organisation and returns the token.
    std::string signIn()
    {
        iot::BmsUserApi users(key, secret, host);
        iot::bms::LoginBmsReq request;
        request.set_username(phone);
        request.set_verifycode("246810");
        request.set_orgname("Wren & Willow 柳雀生活");
        request.mutable_clientinfo()->set_clienttype("PC");
        request.mutable_clientinfo()->set_clientversion("2.2.4");
        request.mutable_clientinfo()->set_systemversion("Debian 12");
        iot::bms::LoginBmsResp session;
        EXPECT_EQ(users.LoginBms(request, session), 0);
        return session.data().user().token();
    }

    testbed::Service service;
    const std::string host = service.url() + "/";
    const std::string key = qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.key"));
    const std::string secret = qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.secret"));
    const std::string phone = "13800000001", userId = "501";
};
