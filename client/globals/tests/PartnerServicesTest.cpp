/*
 * Checks the partner addresses and the request signature against a deployment description written
 * to disk. The address tests first call startOnPlatform, which writes both configuration files and
 * points DORVIK_DEPLOYMENT at the second one. The signature test sets up neither and compares with
 * a digest made by the command quoted above it.
 */
#include <globals/PartnerServices.h>

#include <QDir>
#include <QFile>

#include <gtest/gtest.h>

namespace {

void writeFile(const QString &path, const QByteArray &content)
{
    QFile file(path);
    // QFile creates no missing folders, so the path has to exist before the file is opened. A
    // failed ASSERT leaves only this helper, and the calling test goes on.
    ASSERT_TRUE(QDir().mkpath(QFileInfo(path).path()));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
}

void startOnPlatform(bool isProduction)
{
    const QString folder = qEnvironmentVariable("DORVIK_WRITABLE_FOLDER");
    writeFile(folder + "/config/app_loaclconfig.json", isProduction ? R"({"isOnline": 1})" : R"({"isOnline": 0})");
    writeFile(folder + "/deployment.json", R"({"partner": {
        "production": {"signOn": "https://sign-on", "health": "https://health/", "region": "https://region"},
        "staging": {"signOn": "http://10.0.0.1:81", "health": "http://10.0.0.1:82"}}})");
    qputenv("DORVIK_DEPLOYMENT", QFile::encodeName(folder + "/deployment.json"));
}

} // namespace

TEST(PartnerServices, AreThoseOfProduction)
{
    startOnPlatform(true);
    EXPECT_EQ(partnerSignOnAddress(), "https://sign-on/vantry/api/ssoLogin");
    EXPECT_EQ(regionalWebUrlAddress(), "https://region/app/appregionconfig/getWebUrlByAreaId");
}

// The staging block has no "region" entry, so the regional address is expected to be empty.
TEST(PartnerServices, AreThoseOfStaging)
{
    startOnPlatform(false);
    EXPECT_EQ(partnerSignOnAddress(), "http://10.0.0.1:81/api/ssoLogin");
    EXPECT_EQ(regionalWebUrlAddress(), "");
}

TEST(PartnerServices, GiveHealthPagesOfThePlatformAskedFor)
{
    startOnPlatform(false);
    EXPECT_EQ(healthServiceAddress(1), "https://health/community-health-user/third/getUrl");
    // With staging configured, only an explicit 1 gives the production address.
    for (const int platform : {0, 2})
        EXPECT_EQ(healthServiceAddress(platform), "http://10.0.0.1:82/community-health-user/third/getUrl");
}

// openssl dgst -sha256 -hmac 'Tb#v94&Kelmz', of
// /api/ssoLogin?ts=1700000000000&rnd=7&appid=vantry&vantrytoken=t%5k%2B&phone=cGhvbmU=&orgid=42&orgname=东村&role=Admin
TEST(PartnerServices, SignWhatTheyAreTold)
{
    const PartnerSignOn signOn{"1700000000000", "7", "t%5k%2B", "cGhvbmU=", "42", "东村", "Admin"};
    EXPECT_EQ(partnerSignature(signOn), "2999f734dedae250e435c0fe5b4af7ba491a6d07d172ee62b9f8db4eaf2c09aa");
}
