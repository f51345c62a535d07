#include "restmgr/tools/Downloads.h"
#include "WithService.h"

#include <QFile>
#include <QNetworkReply>
#include <QTemporaryFile>
#include <QThread>

#include <thread>

TEST_F(WithService, DownloadsFilesOfTheWebAlone)
{
    const auto download = [](const QString &address) { return ::download(address, "test"); };
    const QString url = QString::fromStdString(service.url());
    EXPECT_EQ(download(url + "/files/3"), "xxx");
    EXPECT_EQ(download(url + "/files/moved?to=/files/3"), "xxx");
    EXPECT_EQ(download(url + "/files/missing"), "");
    EXPECT_EQ(download(url + "/files/moved"), ""); // for ever
    EXPECT_EQ(service.requests("files/moved").size(), 1 + 6u);

    QTemporaryFile secret;
    ASSERT_TRUE(secret.open());
    secret.write("secret");
    secret.flush();
    EXPECT_EQ(download("file://" + secret.fileName()), "");
    EXPECT_EQ(download(url + "/files/moved?to=file://" + secret.fileName()), "");

    service.addFault("files/4", {testbed::Fault::CutOff});
    EXPECT_EQ(download(url + "/files/4"), "");
}

TEST_F(WithService, RefusesResponsesThatFillTheMemory)
{
    const QString url = QString::fromStdString(service.url());
    const QNetworkRequest request(url + "/files/70000000");
    const HttpResponse response = sendAndWait(QNetworkAccessManager::GetOperation, request);
    EXPECT_EQ(response.error, QNetworkReply::OperationCanceledError);
    EXPECT_TRUE(response.body.isEmpty());
    EXPECT_EQ(sendAndWait(QNetworkAccessManager::GetOperation, QNetworkRequest(url + "/files/3000000")).body.size(),
              3000000);
}

TEST_F(WithService, TakesNoPartOfAFileForTheWholeWhenItsThreadEnds)
{
    service.addFault("files/5", {testbed::Fault::Slow, 60000});
    const QNetworkRequest request(QString::fromStdString(service.url() + "/files/5"));
    HttpResponse response;
    std::thread([&] {
        QObject here;
        QMetaObject::invokeMethod(
            &here, [] { QThread::currentThread()->quit(); }, Qt::QueuedConnection);
        response = postForFile(request, "");
    }).join();
    EXPECT_EQ(response.error, QNetworkReply::OperationCanceledError);
}
