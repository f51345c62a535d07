/*
 * Checks that the client's host configuration leads to the local test service, then fetches the
 * login page from it with a real curl request and counts what arrived there.
 */
#include <Brannock/CurlConnection.h>
#include <Brannock/H5Url.h>
#include <Brannock/QvHostConfig.h>

#include <Testbed/Service.h>

#include <gtest/gtest.h>

namespace {

// curl takes a smaller return value for a write error, so the full size is reported as written.
std::size_t ignore(char *, std::size_t size, std::size_t count, void *)
{
    return size * count;
}

} // namespace

TEST(LocalService, IsWhereTheClientFindsItsHosts)
{
    const testbed::Service service;
    EXPECT_EQ(qv::QvHostConfig::Instance()->GetHostUrl(qv::HOST_WEB_PAGES), service.url() + "/");

    InitializeCurl();
    std::uint16_t isPooled = 0;
    CURL *handle = InvokeCurlConnection(isPooled);
    curl_easy_setopt(handle, CURLOPT_URL, qv::GetH5Url(qv::H5URL_LOGIN, false).c_str());
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, ignore);
    // Without this, an answer such as 404 would still count as CURLE_OK.
    curl_easy_setopt(handle, CURLOPT_FAILONERROR, 1L);
    EXPECT_EQ(curl_easy_perform(handle), CURLE_OK);
    EXPECT_EQ(service.requests("bms/pc/login").size(), 1u);
    RevokeCurlConnection(handle, isPooled);
    UnInitializeCurl();
}
