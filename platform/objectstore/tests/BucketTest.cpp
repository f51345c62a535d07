#include <PlatformObjectStore/Bucket.h>

#include <Deployment/Deployment.h>
#include <Testbed/Service.h>

#include <QTemporaryFile>

#include <gtest/gtest.h>

using testbed::Fault;

namespace {

class BucketTest : public testing::Test
{
protected:
    static StorageAccount account()
    {
        const auto text = [](const char *setting) { return QString::fromStdString(deployment::text(setting)); };
        return {text("storage.endpoint"), "us-east-1", text("storage.accessKeyId"), text("storage.secretKey")};
    }

    BucketTest()
    {
        EXPECT_TRUE(file.open());
        file.write(content);
        file.flush();
    }

    testbed::Service service; // before anything that reads the settings
    const Bucket bucket{account(), "qe-varto"};
    const QByteArray content = QByteArray(3000000, 'x') + '\0';
    QTemporaryFile file;
};

} // namespace

// The example from the documentation of Signature V4.
TEST(BucketAddress, ProvesWhoAsks)
{
    const StorageAccount account = {"https://s3.amazonaws.com:443/", "us-east-1", "AKIAIOSFODNN7EXAMPLE",
                                    "wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY"};
    const QDateTime start(QDate(2013, 5, 24), QTime(0, 0), Qt::UTC);
    EXPECT_EQ(Bucket(account, "examplebucket").downloadAddress("test.txt", 86400, start),
              "https://examplebucket.s3.amazonaws.com/test.txt?X-Amz-Algorithm=AWS4-HMAC-SHA256"
              "&X-Amz-Credential=AKIAIOSFODNN7EXAMPLE%2F20130524%2Fus-east-1%2Fs3%2Faws4_request"
              "&X-Amz-Date=20130524T000000Z&X-Amz-Expires=86400&X-Amz-SignedHeaders=host"
              "&X-Amz-Signature=aeeed9bbccd4d02ee5c0109b86d86835f995330da4c265957d157751f604d404");
    EXPECT_EQ(Bucket({}, "examplebucket").downloadAddress("test.txt", 86400), "");
    EXPECT_EQ(Bucket(account, "").downloadAddress("test.txt", 86400), "");
}

TEST(BucketAddress, HasTheBucketInItsPathWhereAHostNameCannotHoldIt)
{
    const std::pair<const char *, const char *> cases[] = {
        {"https://127.0.0.1:9000", "https://127.0.0.1:9000/clips/a.mp4"},
        {"https://[::1]/", "https://[::1]/clips/a.mp4"},
        {"https://example.org/storage/", "https://example.org/storage/clips/a.mp4"},
    };
    for (const auto &[endpoint, url] : cases)
        EXPECT_EQ(Bucket({endpoint, "r", "id", "key"}, "clips").downloadAddress("a.mp4", 60).section('?', 0, 0), url);
}

TEST_F(BucketTest, IsThereForItsAccountAlone)
{
    EXPECT_TRUE(bucket.exists());
    EXPECT_FALSE(Bucket(account(), "others").exists());
    EXPECT_FALSE(Bucket(account(), "").exists());
    StorageAccount stranger = account();
    stranger.secretKey += "x";
    EXPECT_FALSE(Bucket(stranger, "qe-varto").exists());
}

TEST_F(BucketTest, HoldsWhatWasPutIn)
{
    const QString key = "Dump//张/a b&c+(1)~.zip";
    ASSERT_TRUE(bucket.upload(key, file.fileName()));
    EXPECT_EQ(service.requests(key.toStdString())[0].body, content.toStdString());
    EXPECT_EQ(bucket.list("Dump/", 10), QStringList(key));
    EXPECT_EQ(bucket.list("dump/", 10), QStringList());
    EXPECT_FALSE(bucket.upload("a", "/missing"));
    EXPECT_FALSE(Bucket(account(), "others").upload("a", file.fileName()));
}

TEST_F(BucketTest, IsListedWholeOrNotAtAll)
{
    for (const char *key : {"a/1", "a/2", "b"})
        ASSERT_TRUE(bucket.upload(key, file.fileName()));
    EXPECT_EQ(bucket.list("a/", 1), QStringList("a/1"));
    for (const Fault::Kind fault : {Fault::Empty, Fault::NotJson, Fault::CutOff, Fault::Code}) {
        service.addFault("", {fault});
        EXPECT_EQ(bucket.list("", 10), std::nullopt) << fault;
    }
}
