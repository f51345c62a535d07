#pragma once

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <Brannock/CurlConnection.h>
#include <PlatformOs/Folders.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

// Fixture for facade tests: the service, and the set-up that points the client at it.
class FacadeTest : public testing::Test
{
protected:
    FacadeTest() { InitializeCurl(); }
    ~FacadeTest() override { UnInitializeCurl(); }

    int start()
    {
        return cloud->Intialize(qv::GetDecryptedProductKey(), qv::GetDecryptedSecret(), folder + "/host_config.json",
                                service.url() + "/");
    }

    void signIn(const std::string &phone = "13800000001")
    {
        iot::bms::LoginBmsReq request;
        request.set_username(phone);
        request.set_verifycode("246810");
        request.set_orgname("Wren & Willow 柳雀生活");
        request.set_returnorg(true);
        request.set_returnvirtualuser(true);
        request.set_returnrootbranches(true);
        request.mutable_clientinfo()->set_clienttype("PC");
        request.mutable_clientinfo()->set_clientversion("2.2.4");
        request.mutable_clientinfo()->set_systemversion("Debian 12");
        iot::bms::LoginBmsResp session;
        ASSERT_EQ(cloud->LoginBms(request, session), 0);
        cloud->UpdateBmsLoginInfo(session);
    }

    int signInToStore(const std::string &phone)
    {
        iot::api::LoginSmbReq request;
        request.set_username(phone);
        request.set_password("246810");
        request.set_timestamp("1700000000000");
        iot::api::LoginSmbResp session;
        return cloud->LoginSmb(request, session);
    }

    testbed::Service service;
    const std::string folder = os::writableFolder();
    CRestApiInterface *const cloud = CRestApiInterface::Instance();
};
