/*
 * Drives the static calls of ThirdNetClient and FileNetClient against a test platform, checking
 * both what they hand back and what the platform received. The fixture supplies the session, whose
 * token goes with the partner requests, and the service, which keeps request bodies by path and
 * can be told to spoil a reply. Results come back as a return code, as a JSON object filled in
 * place, or as a QvCore signal caught by a spy. Uploaded files are fetched again through the
 * manager by the address in the reply, so the stored size can be compared.
 */
#include "WithPlatform.h"
#include "core/QvCore.h"
#include "restmgr/FileNetClient.h"
#include "restmgr/ThirdNetClient.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTimer>
#include <QUrlQuery>

#include <fcntl.h>
#include <openssl/pem.h>
#include <sys/stat.h>
#include <unistd.h>

#include <future>
#include <thread>

using testbed::Fault;

namespace {

using PartnerClient = WithPlatform;
using FileClient = WithPlatform;

// With the partner's private key.
QByteArray decryptParameter(const QByteArray &cipher)
{
    const std::unique_ptr<BIO, decltype(&BIO_free)> file(
        BIO_new_file(TEST_DATA "/../../../testbed/partner-parameter-key.pem", "r"), BIO_free);
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        PEM_read_bio_PrivateKey(file.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
    const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(EVP_PKEY_CTX_new(key.get(), nullptr),
                                                                              EVP_PKEY_CTX_free);
    unsigned char plain[256];
    std::size_t size = sizeof plain;
    // OpenSSL reports failure here as zero or a negative number, so a plain truth test would take
    // -2 for success. On entry size is the room in plain, afterwards the length of the text.
    const bool isDone = EVP_PKEY_decrypt_init(context.get()) > 0 &&
                        EVP_PKEY_decrypt(context.get(), plain, &size,
                                         reinterpret_cast<const unsigned char *>(cipher.data()), cipher.size()) > 0;
    return isDone ? QByteArray(reinterpret_cast<char *>(plain), int(size)) : QByteArray();
}

} // namespace

TEST_F(PartnerClient, SignsTokenRequestsForTheAccountOfTheirPlatform)
{
    QJsonObject data;
    for (const std::string platform : {"production", "staging"}) {
        EXPECT_EQ(ThirdNetClient::requestToken(session->m_orgToken, phone, data, platform == "production"), 200);
        EXPECT_TRUE(data.contains("url"));
        // Both rounds post to the same path, so back() picks the request just made.
        EXPECT_NE(service.requests("community-health-user/third/getUrl")
                      .back()
                      .body.find(deployment::text("partner." + platform + ".clientId")),
                  std::string::npos);
    }
    EXPECT_EQ(ThirdNetClient::requestToken("wrong", phone, data, 1), 1003);
    // Here 200 means success and 0 that no usable reply came, unlike ssoLogin below, where 0 is
    // success.
    service.addFault("community-health-user/third/getUrl", {Fault::CutOff});
    EXPECT_EQ(ThirdNetClient::requestToken(session->m_orgToken, phone, data, 1), 0);
    EXPECT_TRUE(data.isEmpty());

    ThirdNetClient::fetchAreaWebUrl("310106", data);
    EXPECT_TRUE(data["data"].toString().endsWith("310106"));
}

TEST_F(PartnerClient, ReportsTheOutcomeOfASignOn)
{
    QSignalSpy outcomes(QvCore::Instance(), &QvCore::signalEmergencyPropagationRet);
    EXPECT_EQ(ThirdNetClient::ssoLogin(session->m_orgToken, phone, organisation, "柳雀 & Co", "Admin"), 0);
    EXPECT_EQ(ThirdNetClient::ssoLogin("wrong", phone, organisation, "柳雀", "Admin"), 401);
    ASSERT_EQ(outcomes.count(), 2);
    // The first argument marks failure: false for the sign-on that returned 0, true for the one
    // that returned 401.
    EXPECT_EQ(outcomes[0][0], false);
    EXPECT_TRUE(outcomes[0][1].toString().startsWith(R"({"uat":)"));
    EXPECT_EQ(outcomes[1], (QVariantList{true, ""}));
}

TEST_F(PartnerClient, ReportsNoOutcomeAfterASignOut)
{
    QSignalSpy outcomes(QvCore::Instance(), &QvCore::signalEmergencyPropagationRet);
    // Bounds the timer's life to this scope, so the lambda cannot run once the test is over.
    const QObject context;
    QTimer::singleShot(0, &context, [this] { session->clear(); }); // fires while the request waits
    EXPECT_EQ(ThirdNetClient::ssoLogin(session->m_orgToken, phone, organisation, "柳雀", "Admin"), -1);
    EXPECT_EQ(outcomes.count(), 0);
}

TEST_F(PartnerClient, EncryptsPageParametersWhole)
{
    // The token value itself ends in equals signs and an empty item sits between the two
    // ampersands; neither may cut the value short or add a key.
    const QUrlQuery query(ThirdNetClient::encryptParam("token=dA==&&username=u"));
    EXPECT_EQ(query.queryItemValue("appkey"), "morvelquist");
    // FullyDecoded turns escapes such as %2B back into Base64 characters, which the default
    // decoding would leave escaped.
    EXPECT_EQ(decryptParameter(QByteArray::fromBase64(query.queryItemValue("param", QUrl::FullyDecoded).toLatin1())),
              R"({"token":"dA==","username":"u"})");
}

TEST_F(FileClient, UploadsAFileAndReportsItsAddress)
{
    const QTemporaryDir folder;
    QFile log(folder.filePath("日志 1.zip"));
    // The file does not exist yet, and the old entry proves that reply is emptied even when
    // nothing is sent.
    QJsonObject reply = {{"old", true}};
    FileNetClient::uploadFile(log.fileName(), reply);
    EXPECT_TRUE(reply.isEmpty());
    EXPECT_EQ(count("v1/file/upload"), 0);

    // The file stays open while the upload reads it by name, so unflushed bytes would be missing
    // from the 300000 expected.
    ASSERT_TRUE(log.open(QIODevice::WriteOnly) && log.write(QByteArray(300000, '\0')) > 0 && log.flush());
    FileNetClient::uploadFile(log.fileName(), reply);
    const QString address = reply.value("data")["downloadUrl"].toString();
    EXPECT_EQ(manager->getFileRequest(address).size(), 300000);

    FileNetClient::updateLogUrl(address, 7);
    ASSERT_EQ(count("ms/v1/feedback/updateLogUrl"), 1);
    EXPECT_EQ(service.requests("ms/v1/feedback/updateLogUrl")[0].body,
              R"({"id":7,"logUrl":")" + address.toStdString() + R"("})");

    service.addFault("v1/file/upload", {Fault::NotJson});
    FileNetClient::uploadFile(log.fileName(), reply);
    EXPECT_TRUE(reply.isEmpty());
}

// All requests share a thread.
TEST_F(FileClient, HoldsUpNoOtherRequestWhileTheDiskIsSlow)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("log.zip");
    const QByteArray name = QFile::encodeName(path);
    // Reading a named pipe blocks until a writer supplies bytes, so the test decides how long the
    // disk is slow.
    ASSERT_EQ(mkfifo(name.constData(), 0600), 0);
    QJsonObject reply;
    std::thread upload([&] { FileNetClient::uploadFile(path, reply); });
    const int disk = open(name.constData(), O_WRONLY); // returns when the upload has begun to read
    const auto others = std::async(std::launch::async, [] {
        for (int i = 0; i < 20; ++i)
            FileNetClient::updateLogUrl("any", i);
    });
    // The pipe is still empty here, so these 20 calls finish only if the upload's read does not
    // block the thread they share.
    EXPECT_EQ(others.wait_for(std::chrono::seconds(20)), std::future_status::ready);
    EXPECT_EQ(write(disk, "content", 7), 7);
    // Closing the only write end gives the reader its end of file; join() before this would wait
    // forever.
    close(disk);
    upload.join();
    EXPECT_EQ(manager->getFileRequest(reply.value("data")["downloadUrl"].toString()).size(), 7);
}
