#include "HttpResponse.h"

#include <gtest/gtest.h>

using zeddon::parse_http_response;

TEST(HttpResponse, FindsTheBodyAndKnowsWhenItIsComplete)
{
    const struct
    {
        std::string rest, body;
        bool isComplete;
    } cases[] = {
        {"content-length: 2\r\n\r\nabcd", "ab", true},
        {"Content-Length: 9\r\n\r\nabcd", "abcd", false},
        {"\r\nuntil the end", "until the end", false},
        {"Server: the head never ends\r\n", "", false},
        {"Transfer-Encoding:  Chunked\n\n3\r\nabc\r\nA;x=y\r\n0123456789\r\n0\r\nTrailer: x\r\n\r\n", "abc0123456789",
         true},
        {"Transfer-Encoding: chunked\r\n\r\n5\r\nab", "ab", false},
    };
    for (const auto &each : cases) {
        const auto response = parse_http_response("HTTP/1.1 200 OK\r\n" + each.rest);
        ASSERT_TRUE(response) << each.rest;
        EXPECT_EQ(response->body, each.body);
        EXPECT_EQ(response->isComplete, each.isComplete) << each.rest;
    }
}

TEST(HttpResponse, RefusesSizesThatAreTooLargeOrNoNumbers)
{
    for (const std::string rest : {"Content-Length: 1048577\r\n\r\n", "Content-Length: -1\r\n\r\n",
                                   "Transfer-Encoding: chunked\r\n\r\nFFFFFFFFFFFFFFFFF\r\n"})
        EXPECT_FALSE(parse_http_response("HTTP/1.1 200 OK\r\n" + rest)) << rest;
}
