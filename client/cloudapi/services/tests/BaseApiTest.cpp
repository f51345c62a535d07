#include "cloudapi/services/BaseApi.h"

#include "cloudapi/files/Machine.h"

#include <gtest/gtest.h>

TEST(BaseApi, KeepsWhatItsRequestsNeed)
{
    iot::BaseApi client("key", "secret", "");
    const struct
    {
        std::string host, url;
    } cases[] = {
        {"localhost:7", "https://localhost:7/"},
        {"https://localhost:7", "https://localhost:7/"},
        {"https://localhost:7/", "https://localhost:7/"},
        {"", ""},
    };
    for (const auto &c : cases) {
        client.SetHost(c.host);
        EXPECT_EQ(client.credentials().host, c.url);
    }

    client.UpdateToken("first");
    client.UpdateToken("");
    EXPECT_EQ(client.credentials().token, "first");

    client.SetOsText("Debian 12");
    EXPECT_EQ(client.FlowInfo(),
              "flowInfo: tId=" + qv::GetMacAddress() + ";nt=9;tt=9;tm=Debian 12;v=2.0.0.6;la=zh_CN;bp=;tmn=PC");
    client.SetOsText(std::string(1000, 'x'));
    EXPECT_EQ(client.FlowInfo().size(), 255u);
}
