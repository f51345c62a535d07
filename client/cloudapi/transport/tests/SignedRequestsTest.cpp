#include "cloudapi/transport/SignedRequests.h"

#include "WrittenLog.h"
#include "cloudapi/schema/BmsDeviceApi.pb.h"
#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/schema/LookupApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "cloudapi/schema/UpdateApi.pb.h"
#include "cloudapi/services/BaseApi.h"
#include "cloudapi/text/Crypto.h"
#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <Brannock/CurlConnection.h>
#include <Deployment/Deployment.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <thread>

using namespace iot;
using namespace testing;
using qv::HttpClient;
using testbed::Fault;

namespace {

const std::string sessions = "api/v1/users/sessions", login = "ms/v1/users/sessions/pre";

// The service refuses every request whose signature differs in a single byte.
class SignedRequests : public Test
{
protected:
    SignedRequests() { InitializeCurl(); }
    ~SignedRequests() override { UnInitializeCurl(); }

    // Returns the user's token.
    std::string signIn()
    {
        bms::LoginBmsReq request;
        request.set_username("13800000001");
        request.set_verifycode("246810");
        request.set_productkey(key);
        request.set_orgname("Wren & Willow 柳雀生活");
        for (const auto set :
             {&bms::ClientInfo::set_clienttype<const char *>, &bms::ClientInfo::set_clientversion<const char *>,
              &bms::ClientInfo::set_systemversion<const char *>})
            (request.mutable_clientinfo()->*set)("test");
        bms::LoginBmsResp reply;
        Headers headers = {"flowInfo: nt=9"};
        EXPECT_EQ(ProtoBufPostHMACSHA256NewHeaders(HttpClient::MethodPost, host, sessions, request, reply, key, headers,
                                                   secret),
                  0);
        EXPECT_EQ(headers.size(), 4u) << "the caller sees the signature";
        return reply.data().user().token();
    }

    int findOrganisations(const std::string &at)
    {
        bms::PreLoginBmsReq request;
        request.set_username("13800000001");
        request.set_verifycode("246810");
        request.set_productkey(key);
        bms::PreLoginBmsResp reply;
        return ProtoBufPostHMACSHA256New(HttpClient::MethodPost, at, login, request, reply, key, secret, "");
    }

    testbed::Service service;
    const std::string host = service.url();
    const std::string key = qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.key"));
    const std::string secret = qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.secret"));
};

} // namespace

TEST_F(SignedRequests, CarryASessionFromItsBeginningToItsEnd)
{
    std::string token = signIn();

    bms::LoginBmsByTokenReq request;
    request.set_returnorg(true);
    bms::LoginBmsResp session;
    const auto describe = [&] {
        return ProtoBufPostHMACSHA256New(HttpClient::MethodGet, host, sessions, request, session, key, secret, token);
    };
    EXPECT_EQ(describe(), 0);
    EXPECT_EQ(session.data().org().orgname(), "Wren & Willow 柳雀生活");

    bms::UpdateBmsTokenResp renewed;
    EXPECT_EQ(ProtoBufPostHMACSHA256NewNoReq(HttpClient::MethodPut, host, sessions, renewed, key, secret, token), 0);
    token = renewed.data().token();
    EXPECT_EQ(describe(), 0);

    bms::CommonResp end;
    EXPECT_EQ(ProtoBufPostHMACSHA256NewNoReq(HttpClient::MethodDelete, host, sessions, end, key, secret, token), 0);
    EXPECT_EQ(describe(), ServiceCode + 34102);
}

TEST_F(SignedRequests, CarryForms)
{
    api::GetClientConfigReq keys;
    keys.set_keys(R"(["playerIdleTime"])");
    api::GetClientConfigResp configuration;
    EXPECT_EQ(ProtoBufPostSignedFormV2(host, "ms/v1/client/config", keys, configuration, secret, "sig"), 0);
    EXPECT_TRUE(configuration.data().has_playeridletime());
    EXPECT_EQ(ProtoBufPostSignedFormV2(host, "ms/v1/client/config", keys, configuration, "another", "sig"),
              ServiceCode + 401);

    api::AssignRelayIpReq device;
    device.set_accesskey(key);
    device.set_jsonobject(R"({"deviceid":"WW24011101","token":")" + signIn() + "\"}");
    api::AssignRelayIpResp relay;
    EXPECT_EQ(ProtoBufPostSignedForm(host, "lookup/sigV2/assignRelayIp", device, relay, secret, "signature"), 0);
    EXPECT_EQ(relay.relayhost(), "127.0.0.1");

    api::RelayIplistReq wanted;
    wanted.set_deviceid("WW24011101");
    wanted.set_token(signIn());
    api::RelayIplistResp relays;
    EXPECT_EQ(ProtoBufPostDes(host, "lookup/getRelayIPList", wanted, relays), 0);
    EXPECT_EQ(relays.iplist(0).deviceid(), "WW24011101");
    std::string text;
    EXPECT_EQ(ProtoBufPostDesRetStr(host, wanted, text), 0);
    EXPECT_THAT(text, HasSubstr(R"("deviceid":"WW24011101")"));
}

TEST_F(SignedRequests, ReportHowTheyWent)
{
    const struct
    {
        Fault fault;
        int status, textStatus; // of a response that is a message, and of one that is not
    } cases[] = {
        {{Fault::Code, 34029}, ServiceCode + 34029, ServiceCode + 34029},
        {{Fault::Empty}, UnreadableReply, NotSent},
        {{Fault::NotJson}, UnreadableReply, NotSent},
        {{Fault::CutOff}, NotSent, NotSent},
        {{Fault::Busy}, NotSent, NotSent},
        {{Fault::Busy, 500}, NotSent, NotSent},
        {{Fault::Busy, 404}, NotSent, NotSent},
    };
    const std::string attributes = "kolva/device/entity/get";
    for (const auto &c : cases) {
        service.addFault(login, c.fault);
        EXPECT_EQ(findOrganisations(host), c.status);
        service.addFault(attributes, c.fault);
        Headers headers = {"userToken:"};
        std::string reply;
        EXPECT_EQ(ProtoBufPostHMACSHA256NewRetStr(host, bms::CommonResp(), reply, key, headers, secret), c.textStatus);
    }
    EXPECT_EQ(findOrganisations(host), 0);
    EXPECT_EQ(findOrganisations("https://localhost:1/"), NotSent);

    service.addFault("lookup/getRelayIPList", {Fault::BareCode, 500});
    api::RelayIplistResp relays; // its code has the other name
    EXPECT_EQ(ProtoBufPostDes(host, "lookup/getRelayIPList", api::RelayIplistReq(), relays), ServiceCode + 500);
}

TEST_F(SignedRequests, AreNotSentWithoutAHostOrToken)
{
    const WrittenLog log;
    for (const char *nowhere : {"", "/", "https://", "https:///"}) {
        EXPECT_EQ(findOrganisations(nowhere), NotSent);
        EXPECT_EQ(ProtoBufPostDes(nowhere, "localhost", api::RelayIplistReq(), *std::make_unique<bms::CommonResp>()),
                  NotSent);
    }
    bms::CommonResp reply;
    EXPECT_EQ(ProtoBufPostHMACSHA256New(HttpClient::MethodGet, host, "api/v1/orgs/7", reply, reply, key, secret, ""),
              NotSent);
    EXPECT_THAT(service.requests("api/v1/orgs/7"), IsEmpty());
    EXPECT_THAT(log.text(), Not(HasSubstr("Post url")));
}

TEST_F(SignedRequests, ReachTheResourceThatAnIdNames)
{
    const std::string token = signIn();
    for (const std::string id : {"3001", "a b+c?d#e%41&ü=", "..", "../config"}) {
        bms::CommonResp reply;
        const int status = ProtoBufPostHMACSHA256New(HttpClient::MethodGet, host, "api/v1/orgs/" + PathSegment(id),
                                                     reply, reply, key, secret, token);
        EXPECT_EQ(status, id == "3001" ? 0 : ServiceCode + (id == "../config" ? 404 : 34401)) << id;
        EXPECT_EQ(service.requests("api/v1/orgs/" + id).size(), 1u) << id;
    }
}

TEST_F(SignedRequests, GoOutOnManyThreadsWhileTheUserSignsInAnew)
{
    BaseApi client(key, secret, host);
    const std::string tokens[] = {signIn(), signIn()};
    client.UpdateToken(tokens[0]);
    std::vector<std::thread> threads;
    for (int i = 0; i < 16; ++i) {
        threads.emplace_back([&, i] {
            for (int round = 0; round < 10; ++round) {
                client.UpdateToken(tokens[(i + round) % 2]);
                const Credentials own = client.credentials();
                bms::LoginBmsResp session;
                EXPECT_EQ(ProtoBufPostHMACSHA256NewNoReq(HttpClient::MethodGet, own.host, sessions, session,
                                                         own.accessKey, own.secret, own.token),
                          0);
                EXPECT_EQ(session.data().user().token(), own.token);
                api::RelayIplistReq wanted;
                wanted.set_deviceid(std::to_string(i));
                wanted.set_token(own.token);
                api::RelayIplistResp relays;
                EXPECT_EQ(ProtoBufPostDes(own.host, "lookup/getRelayIPList", wanted, relays), 0);
                EXPECT_EQ(relays.iplist(0).deviceid(), std::to_string(i));
            }
        });
    }
    for (std::thread &thread : threads)
        thread.join();
}
