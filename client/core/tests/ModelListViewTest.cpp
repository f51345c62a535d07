/*
 * Checks the alarm cards of the list model, from the request for a page to the images on its
 * cards. A page request fills the cards and queues image jobs, which the model then works off in
 * the background: one batch request for a region's cards, then a request for each image. Most
 * tests start from a page of 20 cards, disturb one of these stages with a fault, an ended token, a
 * reset or a sign-out, and wait for the images that still have to arrive.
 */
#include "core/models/ModelListView.h"

#include "ModelTest.h"
#include "SessionTest.h"
#include "core/devices/DeviceStatusHelper.h"
#include "core/models/ThumbnailInfo.h"
#include "globals/GlobalObj.h"

#include <Pennock/TextField.h>

#include <QBuffer>
#include <QTcpServer>
#include <QTcpSocket>

namespace {

constexpr char jxAlarms[] = "api/v1/alarm/jx/alarmList";
constexpr char batches[] = "timeline/batch/event/thumbnail";

class AlarmCards : public SessionTest
{
protected:
    AlarmCards()
    {
        device("WW24011101")->type = DEVICE_FACTORY_OWN;
        EXPECT_EQ(DeviceStatusHelper().getDeviceDetailInfo("WW24011101"), 0);
        // A snapshot taken after the status query, so that it has the details. A later change to
        // the record, such as another token, reaches it only if it is taken again.
        camera = device("WW24011101")->GetDeviceInfo(); // without its cloud id
    }

    static QString daysAgo(int days) { return QDateTime::currentDateTime().addDays(-days).toString(timeFormat); }

    // The entry at page - 1 tells where a page starts, so page 2 needs a list of at least two
    // times. The first page can do without.
    void requestPage(const QStringList &pageStartTimes = {}, int page = 1)
    {
        model->requestLarrowAlarmList(pageStartTimes, camera, daysAgo(1), daysAgo(0), page, 20, 0);
    }

    // Pretends that the grid has 100 columns, so that row 1, the first row with cards, holds the
    // whole page and the column is the card's number.
    const LISTVIEW_ITEM_INFO &card(int number) const
    {
        return *model->cellData(model->index(1), number, 100).value<const LISTVIEW_ITEM_INFO *>();
    }

    // Also true for a model without cards, so check the number of cards first.
    bool hasAllImages() const
    {
        for (int number = 0; number < model->cardCount(); ++number) {
            if (card(number).thumbnail.isNull())
                return false;
        }
        return true;
    }

    static constexpr char timeFormat[] = "yyyy-MM-dd HH:mm:ss";
    Qv_DEVICE_INFO camera;
    // Held by pointer so that a test can destroy the model while work is going on.
    std::unique_ptr<Watched<ModelListView>> model = std::make_unique<Watched<ModelListView>>();
};

} // namespace

TEST_F(AlarmCards, FillAPageFromAWorkerAndThenGetTheirImages)
{
    GlobalObj::Instance()->InitTables();
    model->setColumnCount(3);
    onWorker([&] { requestPage(); });
    ASSERT_EQ(model->cardCount(), 20);
    EXPECT_EQ(model->rowCount(), 8);
    EXPECT_GT(card(0).startTime, card(19).startTime);
    EXPECT_NE(card(0).typeName, "Another Alarm");
    EXPECT_TRUE(waitFor([&] { return hasAllImages(); }));
    EXPECT_EQ(requestCount(batches), 1);

    // There is one row besides those with cards: 20 cards in 3 columns give 7 + 1 = 8 rows, and in
    // 5 columns 4 + 1 = 5. No columns count as one, which gives 20 + 1 = 21.
    for (const auto &[columns, rows] : {std::pair{5, 5}, {4, 6}, {0, 21}}) {
        model->setColumnCount(columns);
        EXPECT_EQ(model->rowCount(), rows);
    }

    const QStringList pageStartTimes = {card(0).startTime, card(19).startTime};
    requestPage(pageStartTimes, 2);
    EXPECT_EQ(card(0).startTime, pageStartTimes[1]);
}

TEST_F(AlarmCards, KeepNoLargeImageWhole)
{
    QByteArray file;
    QBuffer buffer(&file);
    // One bit per pixel keeps the file small although the picture is large. It has to be scaled to
    // 800 x 400, which keeps its proportions.
    QImage image(2000, 1000, QImage::Format_Mono);
    image.fill(1);
    ASSERT_TRUE(image.save(&buffer, "png"));
    QTcpServer server;
    server.listen(QHostAddress::LocalHost);
    QObject::connect(&server, &QTcpServer::newConnection, [&] {
        QTcpSocket *const socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, [=] {
            // The reply states no length, so closing the connection marks its end. The lambda
            // copies the socket pointer because the variable is gone when the data arrives.
            socket->write("HTTP/1.0 200 OK\r\n\r\n" + file);
            socket->disconnectFromHost();
        });
    });
    onWorker([&] { requestPage(); });
    // The usual images have to be there first, or one of them could replace the large one later.
    ASSERT_TRUE(waitFor([&] { return hasAllImages(); }));
    const QString url = QString("http://127.0.0.1:%1/").arg(server.serverPort());
    model->PushContext(ThumbnailInfo::imageJob(card(0).eventId, url), false);
    EXPECT_TRUE(waitFor([&] { return card(0).thumbnail.size() == QSize(800, 400); }));
}

TEST_F(AlarmCards, AppearWithTheirImagesWhenTheCamerasTokenHasEnded)
{
    device("WW24011101")->setDeviceToken("ended");
    camera = device("WW24011101")->GetDeviceInfo();
    requestPage();
    ASSERT_EQ(model->cardCount(), 20);
    EXPECT_TRUE(waitFor([&] { return hasAllImages(); }));
}

TEST_F(AlarmCards, GetTheirImagesWhenTheFirstRequestForThemFails)
{
    service.addFault(batches, {Fault::CutOff});
    requestPage();
    ASSERT_EQ(model->cardCount(), 20);
    EXPECT_TRUE(waitFor([&] { return hasAllImages(); }));
}

TEST_F(AlarmCards, GetTheOtherImagesWhenOneFails)
{
    requestPage();
    const std::string path = "thumbnails/" + card(0).eventId.toStdString();
    // Three busy replies use up the attempts for this image, which then stays empty. The other 19
    // must not wait for it or fail with it.
    service.addFault(path, {Fault::Busy, 0, 3});
    const auto imageCount = [&] {
        int count = 0;
        for (int number = 0; number < model->cardCount(); ++number)
            count += !card(number).thumbnail.isNull();
        return count;
    };
    EXPECT_TRUE(waitFor([&] { return imageCount() == 19 && requestCount(path) == 3; }));
    EXPECT_TRUE(card(0).thumbnail.isNull());
}

TEST_F(AlarmCards, GetTheImagesInViewFirst)
{
    constexpr int columns = 4, rows = 5;
    model->setColumnCount(columns);
    requestPage();
    // Four columns put the 20 cards in rows 1 to 5. Just the last row is in view, so cards 16 to
    // 19 have to be requested while 12 to 15 in the row above still wait.
    model->setRowsInView(rows, rows);
    service.silence({"thumbnails/"}); // only the first few are requested
    const auto requests = [&](int row) {
        int count = 0;
        for (int column = 0; column < columns; ++column) {
            const auto *found = model->cellData(model->index(row), column, columns).value<const LISTVIEW_ITEM_INFO *>();
            count += requestCount("thumbnails/" + found->eventId.toStdString());
        }
        return count;
    };
    EXPECT_TRUE(waitFor([&] { return requests(rows) == columns; }));
    EXPECT_EQ(requests(rows - 1), 0);
    service.silence({});
    EXPECT_TRUE(waitFor([&] { return hasAllImages(); }));
}

TEST_F(AlarmCards, StayWhenAPageCannotBeLoaded)
{
    requestPage();
    const QString first = card(0).eventId;
    // A list with one start time has none for page 2, so the cards have to stay. The requests
    // below do have a valid start but fail; a loaded page would begin with card 5 instead.
    requestPage({card(5).startTime}, 2);
    for (const Fault::Kind fault : {Fault::CutOff, Fault::NotJson}) {
        service.addFault("timeline/event/list", {fault, 0, 100});
        requestPage({card(5).startTime}, 1);
    }
    ASSERT_EQ(model->cardCount(), 20);
    EXPECT_EQ(card(0).eventId, first);
    EXPECT_TRUE(waitFor([&] { return hasAllImages(); }));
}

TEST_F(AlarmCards, OfJxCamerasAreFoundBehindQuietDays)
{
    // The only alarm of this camera is 25 hours old.
    const auto request = [&] {
        model->requestJxDeviceAlarmList({}, "WW24014004", daysAgo(3), daysAgo(0), 1, 20, "highThrowAlarm");
    };
    service.addFault(jxAlarms, {Fault::Code, 34001});
    request();
    EXPECT_EQ(requestCount(jxAlarms), 1) << "a failure ends the walk";

    onWorker(request);
    // From three days ago until now, the range touches four calendar days, which fits one request
    // for each.
    EXPECT_EQ(requestCount(jxAlarms), 1 + 4);
    ASSERT_EQ(model->cardCount(), 1);
    EXPECT_EQ(card(0).eventId, "9011");
    EXPECT_TRUE(waitFor([&] { return hasAllImages(); }));
}

TEST_F(AlarmCards, OfAJointPageAreCutAt20AndBatchedByRegion)
{
    const AlarmEvent jx = {0, 0, "j", "https://image", "https://clip", "FACE", "Face", ""};
    const AlarmEvent east = {0, 0, "1", "", "", "1", "", "east"}, north = {0, 0, "2", "", "", "1", "", "north"};
    // 25 entries share one event, and the fourth is replaced. After three Jx cards there is room
    // for 17 of them: 16 from the east and 1 from the north.
    ModelListView::Events larrow(25, &east);
    larrow[3] = &north;
    setText(camera.detail.cloudId, "11101");
    model->showJointPage(camera, {&jx, &jx, &jx}, larrow);

    ASSERT_EQ(model->cardCount(), 20);
    EXPECT_EQ(card(2).source, ALARM_SOURCE_JX);
    EXPECT_EQ(card(2).videoUrl, "https://clip");
    EXPECT_EQ(card(3).source, ALARM_SOURCE_LARROW);
    EXPECT_EQ(card(3).typeName, "Another Alarm");
    QStringList jobs;
    for (QVariantMap job; model->PopContext(job);)
        jobs << job["region"].toString() + QString::number(job["thumbnailV2Req"].toString().count("eventId"));
    // The Jx cards have a job each, without a region or a batch. The others share one job per
    // region.
    EXPECT_EQ(jobs, (QStringList{"0", "0", "0", "east16", "north1"}));

    // Row 0 holds no cards. Row 2, column 2 is card (2 - 1) * 4 + 2 = 6, the one from the north.
    // Row 6 would start with card 20, just past the last, so a single card is checked.
    model->toggleCheck(model->index(0), 0, 4);
    model->toggleCheck(model->index(2), 2, 4);
    model->toggleCheck(model->index(6), 0, 4);
    std::vector<LISTVIEW_ITEM_INFO> checked;
    model->collectChecked(checked);
    ASSERT_EQ(checked.size(), 1u);
    EXPECT_EQ(checked[0].eventId, "2");
    model->clearCheckState();
    EXPECT_FALSE(card(6).checked);
}

TEST(AlarmImages, AreRequestedWithLargeCloudIdsAsNegativeNumbers)
{
    // The id is 2^64 - 2, which reads as -2 in a signed 64-bit number.
    const QVariantMap job = ThumbnailInfo::larrowJob("", "18446744073709551614", "", "", {});
    EXPECT_TRUE(job["thumbnailV2Req"].toString().contains(R"("cloudDid":"-2")"));
}

TEST_F(AlarmCards, ThatWereFetchedBeforeAResetOrASignOutNeverAppear)
{
    // The sign-out comes last because it ends the session that the requests need.
    const std::function<void()> interruptions[] = {[&] { model->resetList(); }, [&] { core->RequestLogout(false); }};
    for (const auto &interrupt : interruptions) {
        std::atomic<bool> isFetched{false};
        const QFuture<void> work = QtConcurrent::run([&] {
            requestPage();
            isFetched = true;
        });
        // The flag is atomic because the worker sets it while this thread reads it.
        while (!isFetched) // without handling events, so the page stays in the event queue
            QThread::msleep(1);
        interrupt();
        finish(work);
        EXPECT_EQ(model->cardCount(), 0);
    }
}

TEST_F(AlarmCards, AndTheirWaitingJobsAreDroppedAtSignOut)
{
    requestPage();
    // No events have been handled since the page came, so its image job is still waiting.
    ASSERT_EQ(model->GetCount(), 1);
    model->setCurrentItem(card(0));
    core->RequestLogout(false);
    EXPECT_EQ(model->cardCount(), 0);
    EXPECT_EQ(model->GetCount(), 0);
    EXPECT_TRUE(model->currentItem().eventId.isEmpty());
}

TEST_F(AlarmCards, CanBeClosedWhileTheirImagesAreFetched)
{
    service.addFault(batches, {Fault::Slow, 300});
    requestPage();
    // Read now, because the cards are gone once the model is destroyed.
    const std::string firstImage = "thumbnails/" + card(0).eventId.toStdString();
    ASSERT_TRUE(waitFor([&] { return requestCount(batches) == 1; }));
    model.reset();
    QCoreApplication::processEvents();
    // One image may have been requested before the model stopped, but no more than once.
    EXPECT_LE(requestCount(firstImage), 1);
}
