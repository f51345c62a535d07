#include "cloudapi/facade/TokenStore.h"

#include "cloudapi/text/Crypto.h"

#include <Deployment/Deployment.h>

#include <gtest/gtest.h>

#include <string>

TEST(TokenStore, BeginsWithTheKeysOfTheDeployment)
{
    EXPECT_EQ(qv::GetCurProductKey(), deployment::text("productKeys.start.key"));
    for (const std::string group : {"services", "accounts", "start"}) {
        const std::string key = qv::DecryptWithBuiltinKey(deployment::text("productKeys." + group + ".key"));
        const std::string secret = qv::DecryptWithBuiltinKey(deployment::text("productKeys." + group + ".secret"));
        ASSERT_NE(secret, "");
        EXPECT_EQ(qv::GetProductSecret(key), secret);
    }
    EXPECT_EQ(qv::GetProductSecret("unknown"), "");
    EXPECT_EQ(qv::GetDecryptedToken(), "");
}

TEST(TokenStore, KeepsTextsByTheirKeys)
{
    qv::CacheToken("key", "first");
    const char *const first = qv::GetTokenByKey("key");
    qv::CacheToken("key", "second");
    qv::CacheToken("key", nullptr);
    qv::CacheToken(nullptr, "third");
    EXPECT_STREQ(qv::GetTokenByKey("key"), "second");
    EXPECT_STREQ(first, "first") << "a text lives on for who holds it";
    EXPECT_STREQ(qv::GetTokenByKey("another"), "");
    EXPECT_EQ(qv::GetTokenByKey(nullptr), nullptr);

    qv::CacheDeviceName("device", "前门");
    qv::CacheDeviceIdPk("device", "product");
    EXPECT_STREQ(qv::GetDeviceNameByDeviceId("device"), "前门");
    EXPECT_STREQ(qv::GetPkByDeviceId("device"), "product");

    qv::SetCurToken("token");
    qv::SetCurToken(nullptr);
    EXPECT_STREQ(qv::GetCurToken(), "token");
}
