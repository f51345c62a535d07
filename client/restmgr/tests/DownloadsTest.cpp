/*
 * Checks what the download functions refuse: other schemes than the web's, endless redirects,
 * oversized bodies and headers, and transfers that stop half-way. The fixture's service supplies
 * files and faults, and a FailingServer is used where the connection itself misbehaves. A refusal
 * has to show as an empty result or an error, not as the first part of a file.
 */
#include "restmgr/tools/Downloads.h"
#include "WithService.h"

#include <Brannock/RequestTimeLimit.h>
#include <Testbed/FailingServer.h>

#include <QFile>
#include <QNetworkReply>
#include <QTemporaryFile>
#include <QThread>

#include <thread>

TEST_F(WithService, DownloadsFilesOfTheWebAlone)
{
    const auto download = [](const QString &address) { return ::download(address, "test"); };
    const QString url = QString::fromStdString(service.url());
    // The number in the path is the length of the file, so /files/3 holds three letters.
    EXPECT_EQ(download(url + "/files/3"), "xxx");
    EXPECT_EQ(download(url + "/files/moved?to=/files/3"), "xxx");
    EXPECT_EQ(download(url + "/files/missing"), "");
    EXPECT_EQ(download(url + "/files/moved"), ""); // for ever
    // One request came from the redirect that led to /files/3. The endless one took six: the first
    // request and five redirects.
    EXPECT_EQ(service.requests("files/moved").size(), 1 + 6u);

    QTemporaryFile secret;
    ASSERT_TRUE(secret.open());
    secret.write("secret");
    // Without the flush the file could be empty, and the empty results below would prove nothing.
    secret.flush();
    EXPECT_EQ(download("file://" + secret.fileName()), "");
    EXPECT_EQ(download(url + "/files/moved?to=file://" + secret.fileName()), "");

    service.addFault("files/4", {testbed::Fault::CutOff});
    EXPECT_EQ(download(url + "/files/4"), "");
}

TEST_F(WithService, RefusesResponsesThatFillTheMemory)
{
    const QString url = QString::fromStdString(service.url());
    // 70000000 bytes are refused and nothing of them is kept, 3000000 arrive whole: the limit lies
    // between.
    const HttpResponse response = sendAndWait("GET", url + "/files/70000000");
    EXPECT_EQ(response.error, QNetworkReply::OperationCanceledError);
    EXPECT_TRUE(response.body.isEmpty());
    EXPECT_EQ(sendAndWait("GET", url + "/files/3000000").body.size(), 3000000);
}

TEST_F(WithService, LimitsResponseHeaders)
{
    testbed::FailingServer server;
    server.fail(testbed::FailingServer::EndlessHeaders);
    EXPECT_EQ(sendAndWait("GET", QString::fromStdString(server.url())).error, QNetworkReply::RemoteHostClosedError);
}

TEST_F(WithService, SendsAChangeOnceHoweverItsConnectionEnds)
{
    using Server = testbed::FailingServer;
    Server server;
    const QString url = QString::fromStdString(server.url());
    // The check of the body relies on the order of the enumerators: None and BeforeRequest get an
    // answer, those after them don't. A POST may be repeated only if it never arrived, so the
    // server must have seen exactly one.
    for (const Server::Failure failure : {Server::None, Server::BeforeRequest, Server::AfterHeaders,
                                          Server::AfterRequest, Server::Reset, Server::InResponse, Server::Silent}) {
        SCOPED_TRACE(failure);
        server.fail(Server::None);
        // A successful GET comes first, so that the POST can meet a connection that is already
        // open.
        EXPECT_EQ(sendAndWait("GET", url, {}, {}, OnlyReads).error, 0);
        server.fail(failure);
        // A silent server ends only by this limit, so it gets one second; the others get 20,
        // enough to fail by themselves.
        const RequestTimeLimit limit(std::chrono::seconds(failure == Server::Silent ? 1 : 20));
        const HttpResponse response = sendAndWait("POST", url, {}, "a=1");
        EXPECT_EQ(response.body.isEmpty(), failure > Server::BeforeRequest);
        EXPECT_EQ(server.arrived(), 1);
    }
}

TEST_F(WithService, TakesNoPartOfAFileForTheWholeWhenItsThreadEnds)
{
    service.addFault("files/5", {testbed::Fault::Slow, 60000});
    const QString url = QString::fromStdString(service.url() + "/files/5");
    HttpResponse response;
    std::thread([&] {
        QObject here;
        // The object belongs to the new thread, so the queued quit() runs there once postForFile()
        // waits, and ends that wait long before the slow answer.
        QMetaObject::invokeMethod(
            &here, [] { QThread::currentThread()->quit(); }, Qt::QueuedConnection);
        response = postForFile(url, {}, "");
    }).join();
    EXPECT_EQ(response.error, QNetworkReply::OperationCanceledError);
}
