/*
 * Compares the cloud API with plain libraries on two tasks: sending a signed request, and reading
 * a list of 10,000 devices from JSON. The request benchmarks share one Exchange, which holds the
 * service, starts the facade against it and keeps the message that both send. The libcurl variant
 * signs its body once and repeats the same transfer, whereas the facade goes from message to
 * message in each turn. The list benchmarks need no service and parse a text built beforehand.
 */
#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsUserApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/text/Crypto.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "cloudapi/transport/RequestBody.h"

#include <Brannock/CurlConnection.h>
#include <Deployment/Deployment.h>
#include <Testbed/Service.h>

#include <benchmark/benchmark.h>

#include <google/protobuf/util/json_util.h>

namespace {

// The write callback for libcurl. A reply may arrive in several pieces, so each is appended; a
// return value other than size * count would make libcurl abort the transfer.
std::size_t collect(char *data, std::size_t size, std::size_t count, void *text)
{
    static_cast<std::string *>(text)->append(data, size * count);
    return size * count;
}

// A service, and a request that both variants send to it.
class Exchange
{
public:
    Exchange()
    {
        // The service member already exists when this body runs, so its address can be given to
        // Intialize(), which looks up the other services there before it returns.
        InitializeCurl();
        CRestApiInterface::Instance()->Intialize(qv::GetDecryptedProductKey(), qv::GetDecryptedSecret(), "",
                                                 service.url() + "/");
        request.set_username("13800000001");
        request.set_verifycode("246810");
        // Intialize() hands the same key and secret to the facade's user client, so both variants
        // sign with the same pair.
        request.set_productkey(qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.key")));
        secret = qv::DecryptWithBuiltinKey(deployment::text("productKeys.services.secret"));
    }
    ~Exchange() { UnInitializeCurl(); }

    static Exchange &instance()
    {
        static Exchange exchange;
        return exchange;
    }

    const testbed::Service service;
    const std::string path = "ms/v1/users/sessions/pre";
    iot::bms::PreLoginBmsReq request;
    std::string secret;
};

// From the request message to the response message.
void requestWithCloudApi(benchmark::State &state)
{
    // A copy, because PreLoginBms() takes the request by non-const reference and the shared one
    // has to stay the same for the other benchmark.
    iot::bms::PreLoginBmsReq request = Exchange::instance().request;
    for (auto _ : state) {
        iot::bms::PreLoginBmsResp reply;
        if (CRestApiInterface::Instance()->PreLoginBms(request, reply) != 0)
            state.SkipWithError("the service refused");
    }
}

// The same bytes over a connection that stays open.
void requestWithLibcurl(benchmark::State &state)
{
    const Exchange &exchange = Exchange::instance();
    const std::string url = exchange.service.url() + "/" + exchange.path, body = ProtoToJson(exchange.request, true);
    std::vector<std::string> lines = {"Content-Type:application/json"};
    iot::SignRequest(exchange.request.productkey(), exchange.secret, exchange.path, body, lines);
    curl_slist *headers = nullptr;
    for (const std::string &line : lines)
        headers = curl_slist_append(headers, line.c_str());

    CURL *const handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers);
    curl_easy_setopt(handle, CURLOPT_CAINFO, deployment::extraCertificateFile().c_str());
    // libcurl copies neither the body nor the header list, so both have to outlive the last
    // transfer.
    curl_easy_setopt(handle, CURLOPT_POSTFIELDS, body.c_str());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, collect);
    const auto transfer = [&] {
        std::string reply;
        curl_easy_setopt(handle, CURLOPT_WRITEDATA, &reply);
        if (curl_easy_perform(handle) != CURLE_OK || reply.find("\"code\":200") == std::string::npos)
            state.SkipWithError("the service refused");
    };
    transfer(); // connects
    for (auto _ : state)
        transfer();
    curl_easy_cleanup(handle);
    curl_slist_free_all(headers);
}

std::string deviceList()
{
    iot::api::DeviceListByUserIdResp list;
    list.set_failflag("0");
    for (int i = 0; i < 10000; ++i) {
        iot::api::DeviceListItem &device = *list.add_devicelist();
        device.set_devicename("Camera " + std::to_string(i));
        device.set_did(std::to_string(i));
        device.set_onlinestatus("available");
        device.mutable_settingvalues()->set_videoquality(1);
        device.mutable_supportvalues()->set_support4k(true);
    }
    return ProtoToJson(list, false);
}

void deviceListWithCloudApi(benchmark::State &state)
{
    const std::string json = deviceList();
    for (auto _ : state) {
        iot::api::DeviceListByUserIdResp list;
        benchmark::DoNotOptimize(iot::ParseResponse(json, list, false));
    }
}

void deviceListWithProtobuf(benchmark::State &state)
{
    const std::string json = deviceList();
    google::protobuf::util::JsonParseOptions options;
    options.ignore_unknown_fields = true;
    for (auto _ : state) {
        iot::api::DeviceListByUserIdResp list;
        benchmark::DoNotOptimize(google::protobuf::util::JsonStringToMessage(json, &list, options).ok());
    }
}

// Measured by the clock, because the thread spends part of a request waiting for the reply, which
// processor time would leave out.
BENCHMARK(requestWithCloudApi)->Name("a signed request/ours")->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(requestWithLibcurl)->Name("a signed request/plain")->Unit(benchmark::kMicrosecond)->UseRealTime();
BENCHMARK(deviceListWithCloudApi)->Name("10000 devices/ours")->Unit(benchmark::kMillisecond);
BENCHMARK(deviceListWithProtobuf)->Name("10000 devices/plain")->Unit(benchmark::kMillisecond);

} // namespace
