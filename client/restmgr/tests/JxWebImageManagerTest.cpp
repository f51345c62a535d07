/*
 * Checks how a web image gets into a label: from the cache, from the server, when the label
 * disappears, and when a newer request overtakes an older one. The server lives on the test's own
 * thread, so it answers only while that thread runs an event loop, as in qWaitFor(). With
 * beforeResponse a test can act at the moment when a request has arrived but is not yet answered.
 * The label's children tell whether a request is still open.
 */
#include "restmgr/JxWebImageManager.h"
#include "restmgr/JxNetManager.h"

#include <Brannock/CurlConnection.h>

#include <QBuffer>
#include <QFileInfo>
#include <QLabel>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <QThreadPool>

#include <gtest/gtest.h>

namespace {

QByteArray png(const QImage &image)
{
    QBuffer buffer;
    image.save(&buffer, "PNG");
    return buffer.data();
}

QImage filled(Qt::GlobalColor colour)
{
    QImage image(80, 40, QImage::Format_RGB32);
    image.fill(colour);
    return image;
}

// A web server on the test's own thread, and a label.
class WebImages : public testing::Test
{
protected:
    WebImages()
    {
        InitializeCurl();
        label->resize(40, 40);
        // Without a port number the system picks a free one, which url() then reads.
        server.listen(QHostAddress::LocalHost);
        QObject::connect(&server, &QTcpServer::newConnection, [this] {
            QTcpSocket *const socket = server.nextPendingConnection();
            QObject::connect(socket, &QTcpSocket::readyRead, [this, socket] { respond(*socket); });
        });
    }

    ~WebImages() override { UnInitializeCurl(); }

    void respond(QTcpSocket &socket)
    {
        // The second word of a request is its path: "GET /red HTTP/1.1" gives "/red".
        const QByteArray path = socket.readAll().split(' ').value(1);
        ++requests;
        // Taken out before it runs, as the action may cause another request, which would come back
        // here and start it again.
        if (const auto action = std::exchange(beforeResponse, nullptr))
            action();
        // A path that isn't in the map gets status 200 with an empty body, not an error.
        socket.write("HTTP/1.1 200 OK\r\nContent-Length: " + QByteArray::number(files[path].size()) + "\r\n\r\n" +
                     files[path]);
    }

    QString url(const char *path) const { return QString("http://127.0.0.1:%1%2").arg(server.serverPort()).arg(path); }
    QPixmap shown() const { return label->pixmap(Qt::ReturnByValue); }
    bool isIdle() const { return label->children().isEmpty(); } // a request is a child of its label
    QColor colour() const { return shown().isNull() ? QColor() : shown().toImage().pixelColor(0, 0); }

    QTcpServer server;
    QMap<QByteArray, QByteArray> files = {{"/red", png(filled(Qt::red))}, {"/blue", png(filled(Qt::blue))}};
    int requests = 0;
    std::function<void()> beforeResponse;
    std::unique_ptr<QLabel> label = std::make_unique<QLabel>();
};

} // namespace

TEST_F(WebImages, ShowsTheCachedCopyUnlessARefreshIsAskedFor)
{
    const QString cached = JxWebImageManager::cacheFilePath(url("/red"));
    // The cached copy is green and the server's is red, so the colour tells where the picture came
    // from.
    ASSERT_TRUE(filled(Qt::green).save(cached, "PNG"));
    EXPECT_FALSE(QFileInfo(QFileInfo(cached).path()).permission(QFile::ReadOther));

    JxWebImageManager::showWebImageAsync(url("/red"), label.get(), Qt::KeepAspectRatio, false);
    // No event loop has run since the call: a cached picture is shown at once.
    EXPECT_EQ(colour(), Qt::green);
    EXPECT_TRUE(isIdle());
    EXPECT_EQ(requests, 0);

    JxWebImageManager::showWebImageAsync(url("/red"), label.get(), Qt::KeepAspectRatio, true);
    EXPECT_TRUE(QTest::qWaitFor([this] { return isIdle(); }));
    EXPECT_EQ(colour(), Qt::red);
    // The 80x40 picture is halved to fit the 40x40 label and keeps its proportions.
    EXPECT_EQ(shown().size(), QSize(40, 20));

    // An answer without an image must also remove the red picture that was shown before.
    JxWebImageManager::showWebImageAsync(url("/nothing"), label.get(), Qt::KeepAspectRatio, false);
    EXPECT_TRUE(QTest::qWaitFor([this] { return isIdle(); }));
    EXPECT_TRUE(shown().isNull());
}

TEST_F(WebImages, SurvivesALabelThatIsDestroyedMeanwhile)
{
    beforeResponse = [this] { label.reset(); };
    JxWebImageManager::showWebImageAsync(url("/red"), label.get(), Qt::KeepAspectRatio, false);
    // With 0 waitForDone() doesn't block but only tells whether the pool is idle, so events go on
    // being handled.
    EXPECT_TRUE(QTest::qWaitFor([this] { return !label && QThreadPool::globalInstance()->waitForDone(0); }));
    // Delivers what the worker may have queued for the label, which no longer exists.
    QCoreApplication::processEvents();
}

TEST_F(WebImages, ShowsTheNewestRequestOfALabel)
{
    // Holds the red answer back until blue has been requested and shown. Red then arrives last and
    // must not replace it.
    beforeResponse = [this] {
        JxWebImageManager::showWebImageAsync(url("/blue"), label.get(), Qt::IgnoreAspectRatio, false);
        EXPECT_TRUE(QTest::qWaitFor([this] { return colour() == Qt::blue; }));
    };
    JxWebImageManager::showWebImageAsync(url("/red"), label.get(), Qt::IgnoreAspectRatio, false);
    ASSERT_TRUE(QTest::qWaitFor([this] { return requests == 2 && QThreadPool::globalInstance()->waitForDone(0); }));
    QCoreApplication::processEvents();
    EXPECT_EQ(colour(), Qt::blue);
}

TEST_F(WebImages, RefusesImagesThatAreTooLarge)
{
    // 56 million pixels, but at one bit each and all alike the file is small: only the dimensions
    // can give it away.
    QImage huge(8000, 7000, QImage::Format_Mono);
    huge.fill(0);
    files["/pixels"] = png(huge);
    // A valid picture with 10 MiB of zeros behind it, so only the length of the file can lead to
    // its refusal.
    files["/bytes"] = files["/red"] + QByteArray(10 << 20, '\0');
    // Shows that a small picture passes, so that the refusals below are due to size.
    EXPECT_FALSE(JxNetManager::Instance()->getThumbnailRequest(url("/red"), true).isNull());
    for (const char *path : {"/pixels", "/bytes"}) {
        QPixmap image;
        qint64 size = 0;
        JxWebImageManager::downloadImage(url(path), &image, &size);
        EXPECT_TRUE(image.isNull()) << path;
        EXPECT_TRUE(JxNetManager::Instance()->getThumbnailRequest(url(path), true).isNull()) << path;
    }
}
