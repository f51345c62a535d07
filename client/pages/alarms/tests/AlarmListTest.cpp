/*
 * Drives a WgtAlarmList against the test service and checks its paging, counting, images, messages
 * and downloads. Many tests open a camera of family 0 or 3, set a range with search and read back
 * the page number, the cards or the message. The expected numbers follow from alarms 7 minutes
 * apart for family 0 and 10 minutes apart for family 3, and from pages of 20 cards. Searches run
 * nested event loops, so a timer started beforehand can act in the middle of one. Faults queue up
 * by path and are used in order, one request each unless a count is given.
 */
#include "core/models/ModelListView.h"
#include "globals/GlobalObj.h"
#include "pages/alarms/list/AlarmSearch.h"
#include "pages/alarms/list/DateTimeField.h"
#include "pages/alarms/list/WgtAlarmList.h"
#include "pages/alarms/tests/AlarmPageTest.h"
#include "video/VideoManager.h"

#include <Brannock/QvLocalConfig.h>
#include <PlatformOs/Folders.h>

#include <QComboBox>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>

namespace {

const char jxAlarms[] = "api/v1/alarm/jx/alarmList", ownEvents[] = "timeline/event/list";

class AlarmList : public AlarmPageTest
{
protected:
    AlarmList()
    {
        GlobalObj::Instance()->InitTables();
        QObject::connect(&page, &WgtAlarmList::signalClose, &page, &QWidget::hide); // as its frame does
    }
    ~AlarmList() override
    {
        // The value is static, so what one test sets would otherwise carry over to the next ones.
        AlarmSearch::timeToLive = timeToLive;
        releaseSharedObjects();
    }

    template <class Widget>
    Widget &widget(const char *name)
    {
        return *page.findChild<Widget *>(name);
    }

    void open(const QString &deviceId, int family)
    {
        device(deviceId)->setType(family);
        device(deviceId)->setDeviceToken(service.openSession().c_str());
        const Qv_DEVICE_INFO record = device(deviceId)->GetDeviceInfo();
        page.showList(&record, 1);
    }

    void search(const QDateTime &begin, const QDateTime &end)
    {
        widget<DateTimeField>("wgtBeginDate").setDateTime(begin);
        widget<DateTimeField>("wgtEndDate").setDateTime(end);
        page.onSearch();
    }

    void goTo(int number)
    {
        widget<QLineEdit>("inputPageNum").setText(QString::number(number));
        page.on_pBtn_goto_clicked();
    }

    // Acts while the next request to `path` waits for its response.
    void onceRequested(const char *path, std::function<void()> action)
    {
        // The delay of 200 ms leaves the 5 ms timer time to see the request before its response
        // arrives.
        service.addFault(path, {Fault::Slow, 200});
        auto *const timer = new QTimer(&page);
        timer->callOnTimeout([=, before = requestCount(path)] {
            if (requestCount(path) == before)
                return;
            // Stopped first, because the action may run an event loop in which the timer would
            // fire again.
            timer->stop();
            action();
        });
        timer->start(5);
    }

    std::vector<LISTVIEW_ITEM_INFO> checkAllCards()
    {
        // With a single column each row holds one card, so walking over the rows reaches the whole
        // page. The cards stay checked afterwards, which the download test relies on.
        model->setColumnCount(1);
        model->clearCheckState();
        for (int row = 0; row < model->rowCount(); ++row)
            model->toggleCheck(model->index(row, 0), 0, 1);
        std::vector<LISTVIEW_ITEM_INFO> cards;
        model->collectChecked(cards);
        return cards;
    }

    std::string pageNumber() { return widget<QLabel>("pageNum").text().toStdString(); }
    QString message() { return widget<QLabel>("label").isVisible() ? widget<QLabel>("label").text() : QString(); }

    const std::chrono::milliseconds timeToLive = AlarmSearch::timeToLive;
    WgtAlarmList page;
    ModelListView *const model = page.findChild<ModelListView *>();
};

TEST_F(AlarmList, PagesThrough250AlarmsOfEachFamily)
{
    const struct
    {
        const char *camera;
        int family, secondsBetweenAlarms;
    } cases[] = {{"WW24011101", 0, 7 * 60}, {"WW24012104", 3, 10 * 60}};
    for (const auto &c : cases) {
        open(c.camera, c.family);
        const qint64 evening = QDateTime(QDate::currentDate().addDays(-1), QTime(20, 0)).toSecsSinceEpoch();
        // Rounds down to a multiple of the interval and adds a minute, so that no alarm lies on an
        // edge of the range. The 250 intervals then hold exactly 250 alarms: the first search
        // stops at 10 pages of 20, and pBtn_more brings 13, the last with 10 cards.
        const QDateTime end =
            QDateTime::fromSecsSinceEpoch(evening / c.secondsBetweenAlarms * c.secondsBetweenAlarms + 60);
        search(end.addSecs(-250 * c.secondsBetweenAlarms), end);
        EXPECT_EQ(pageNumber(), "1/10") << c.camera;

        widget<DateTimeField>("wgtBeginDate").setDateTime(end); // counts only from the next search
        widget<QPushButton>("pBtn_more").click();
        EXPECT_EQ(pageNumber(), "1/13") << c.camera;
        EXPECT_FALSE(widget<QPushButton>("pBtn_more").isEnabled()) << c.camera;

        QStringList times;
        for (int number = 1; number <= 13; ++number) {
            goTo(number);
            for (const LISTVIEW_ITEM_INFO &card : checkAllCards())
                times << card.startTime;
        }
        EXPECT_EQ(times.removeDuplicates(), 0) << c.camera;
        EXPECT_EQ(times.size(), 250) << c.camera;
        EXPECT_EQ(takeToasts(), "") << c.camera;
        // Page 14 does not exist and page 13 has no next one, so both calls must leave the page
        // where it is.
        goTo(14);
        page.on_nextPage_clicked();
        EXPECT_EQ(pageNumber(), "13/13") << c.camera;
    }
}

// Alarms 400 ms apart put two or three into each second, and the 90 seconds around midnight hold
// about 225 on two days. That is more than the 200 of the first ten pages, so the call for more is
// needed too.
TEST_F(AlarmList, ShowsEachAlarmOnceHoweverManyShareASecond)
{
    constexpr int distance = 400; // milliseconds
    for (const auto &[camera, family] : {std::pair("WW24011101", 0), {"WW24012104", 3}}) {
        service.changeCamera(camera, QString(R"({"alarmDistance": %1})").arg(distance).toStdString());
        open(camera, family);
        const QDateTime midnight = QDate::currentDate().addDays(-1).startOfDay();
        const QDateTime begin = midnight.addSecs(-45), end = midnight.addSecs(45);
        search(begin, end);
        page.on_pBtn_more_clicked();

        std::vector<qint64> starts;
        const int pageCount = QString::fromStdString(pageNumber()).section('/', 1).toInt();
        for (int number = 1; number <= pageCount; ++number) {
            goTo(number);
            // The id carries the start in milliseconds after its first character.
            for (const LISTVIEW_ITEM_INFO &card : checkAllCards())
                starts.push_back(card.eventId.mid(1).toLongLong());
        }
        EXPECT_EQ(takeToasts(), "") << camera;
        ASSERT_GT(starts.size(), 200u) << camera;
        // Newest first with equal steps: a larger step would mean a lost alarm, and a step of 0 a
        // repeated one.
        for (std::size_t i = 1; i < starts.size(); ++i)
            ASSERT_EQ(starts[i - 1] - starts[i], distance) << camera << ' ' << i;
        EXPECT_LE(end.toMSecsSinceEpoch() - starts.front(), distance) << camera;
        EXPECT_LE(starts.back() - begin.toMSecsSinceEpoch(), distance) << camera;
    }
}

TEST_F(AlarmList, CanBeClosedDuringASearchOverMonths)
{
    open("WW24012104", 3);
    const int before = requestCount(jxAlarms);
    const QWidget &button = widget<QWidget>("pBtnClose");
    onceRequested(jxAlarms, [&] {
        // The click goes to the window at the button's position and not to the button itself, so
        // it takes the way of a real click.
        QTest::mouseClick(page.windowHandle(), Qt::LeftButton, {}, button.mapTo(&page, button.rect().center()));
    });
    const QDateTime tomorrow = QDateTime::currentDateTime().addDays(1);
    search(tomorrow, tomorrow.addDays(90));
    EXPECT_TRUE(page.isHidden());
    EXPECT_LT(requestCount(jxAlarms) - before, 90);
}

TEST_F(AlarmList, ShowsTheFirstPageWhileItCountsTheRest)
{
    const QDateTime now = QDateTime::currentDateTime();
    const struct
    {
        std::function<void()> act; // during the second request of the count
        std::string pageNumber;
        int cards;
    } cases[] = {{[] {}, "1/10", 20},
                 {[&] { page.on_nextPage_clicked(); }, "2/10", 20},
                 {[&] { search(now.addSecs(-20 * 60), now); }, "1/1", 3},
                 {[&] { page.hide(); }, "1/1", 0}};
    for (const auto &c : cases) {
        open("WW24011101", 0);
        std::string pageNumberBefore;
        int cardsBefore = 0;
        // Uses up the first request of the count without a delay, so that the 1000 ms fall on the
        // second, when five pages are known.
        service.addFault(ownEvents, {Fault::Slow, 0});
        service.addFault(ownEvents, {Fault::Slow, 1000});
        QTimer watch;
        watch.callOnTimeout([&, wanted = requestCount(ownEvents) + 2] {
            if (requestCount(ownEvents) < wanted)
                return;
            watch.stop();
            pageNumberBefore = pageNumber();
            cardsBefore = model->cardCount();
            c.act();
        });
        watch.start(5);
        search(now.addDays(-3), now);
        EXPECT_EQ(pageNumberBefore, "1/5…");
        EXPECT_EQ(cardsBefore, 20);
        EXPECT_EQ(pageNumber(), c.pageNumber);
        // Twenty minutes with an alarm every 7 hold two or three, depending on the clock, so only
        // the case with 3 cards gets a tolerance of 1.
        EXPECT_NEAR(model->cardCount(), c.cards, c.cards == 3);
    }
}

TEST_F(AlarmList, GetsTheImagesInViewFirst)
{
    page.resize(1000, 420);
    service.silence({"thumbnails/", "timeline/batch/event/thumbnail"});
    open("WW24011101", 0);
    search(QDateTime::currentDateTime().addDays(-1), QDateTime::currentDateTime());
    widget<QListView>("listView").scrollToBottom();
    service.silence({"thumbnails/"}); // now the images are known, but only the first few are requested
    const auto requests = [this](int row, int column) {
        const auto *card = model->cellData(model->index(row), column, 4).value<const LISTVIEW_ITEM_INFO *>();
        // The -1 tells an empty cell from a card whose image has not been requested; otherwise the
        // check for 0 below would pass without a card.
        return card ? requestCount("thumbnails/" + card->eventId.toStdString()) : -1;
    };
    EXPECT_TRUE(waitFor([&] { return requests(5, 3) == 1; }));
    EXPECT_EQ(requests(1, 0), 0);
    service.silence({});
}

TEST_F(AlarmList, TurnsThePageWhileItCountsMore)
{
    open("WW24012104", 3);
    search(QDateTime::currentDateTime().addDays(-3), QDateTime::currentDateTime());
    ASSERT_EQ(pageNumber(), "1/10");
    onceRequested(jxAlarms, [&] {
        goTo(2);
        EXPECT_EQ(model->cardCount(), 20);
    });
    page.on_pBtn_more_clicked();
    // Three days at 10 minutes hold about 432 alarms, or 22 pages, so 20 is ten pages from the
    // search and ten more from the button. The page chosen during the count has to survive it.
    EXPECT_EQ(pageNumber(), "2/20");
}

TEST_F(AlarmList, LooksPastADayWithoutAlarms)
{
    device("WW24012104")->maskDetection = true;
    open("WW24012104", 3);
    EXPECT_EQ(widget<QComboBox>("comboBox").currentData(), "MoveDetection,VOICE,FACE,ALERT,PIR,BUTTON,FACIAL_MASK");
    // The days ahead have no alarms yet, so the search has to go back through them to the last
    // hour, which holds 6 or 7 alarms at 10 minutes.
    search(QDateTime::currentDateTime().addSecs(-3600), QDateTime::currentDateTime().addDays(2));
    EXPECT_GE(checkAllCards().size(), 6u);
}

TEST_F(AlarmList, FindsTheAlarmsOfAnEarlierDayWithoutABegin)
{
    open("WW24012104", 3);
    const QDate yesterday = QDate::currentDate().addDays(-1);
    // An empty begin is filled with the start of the day of the end, here yesterday at 0:00.
    search({}, QDateTime(yesterday, QTime(23, 59, 59)));
    EXPECT_EQ(widget<DateTimeField>("wgtBeginDate").dateTime(), yesterday.startOfDay());
    EXPECT_GT(model->cardCount(), 0) << qPrintable(message());
}

TEST_F(AlarmList, OffersAllTypesOfACameraWhoseTokenHasEnded)
{
    constexpr int vehicle = 67, ebike = 65;
    // Set up by hand because open() would give the device the token of a new session.
    device("WW24011101")->setType(0);
    device("WW24011101")->setDeviceToken("ended");
    const Qv_DEVICE_INFO record = device("WW24011101")->GetDeviceInfo();
    page.showList(&record, 1);
    for (const int type : {vehicle, ebike})
        EXPECT_TRUE(waitFor([&] { return widget<QComboBox>("comboBox").findData(type) >= 0; })) << type;
}

TEST_F(AlarmList, ShowsTheAlarmsWhileItWaitsForTheRestOfTheTypes)
{
    constexpr int lingering = 13, vehicle = 67;
    auto &types = widget<QComboBox>("comboBox");
    bool wasLocked = false;
    QTimer watch;
    watch.callOnTimeout([&] { wasLocked |= QApplication::activeModalWidget() != nullptr; });
    watch.start(5);
    // The rest of the types stays unanswered until the empty silence() below. Then the list grows,
    // and the entry chosen before has to stay chosen.
    service.silence({"pavro/", "lookup/"});
    open("WW24011101", 0);
    search(QDateTime::currentDateTime().addDays(-1), QDateTime::currentDateTime());
    EXPECT_GT(model->cardCount(), 0);
    EXPECT_FALSE(wasLocked);

    EXPECT_EQ(types.findData(vehicle), -1);
    types.setCurrentIndex(types.findData(lingering));
    service.silence({});
    EXPECT_TRUE(waitFor([&] { return types.findData(vehicle) >= 0; }));
    EXPECT_EQ(types.currentData(), lingering);
}

TEST_F(AlarmList, TellsAFailureFromNoAlarms)
{
    page.showList(nullptr, 1);
    EXPECT_EQ(message(), "暂无数据");

    service.addFault(jxAlarms, {Fault::NotJson});
    open("WW24012104", 3);
    EXPECT_EQ(message(), "The alarms could not be loaded");

    // With the usual lifetime the next page could come from results already loaded, and the fault
    // would not be met.
    AlarmSearch::timeToLive = std::chrono::milliseconds(0); // each page is requested
    open("WW24011101", 0);
    search(QDateTime::currentDateTime().addDays(-1), QDateTime::currentDateTime());
    EXPECT_EQ(message(), "");
    service.addFault(ownEvents, {Fault::Code, 38004, 10});
    page.on_nextPage_clicked();
    EXPECT_EQ(message(), "The alarms could not be loaded");
    EXPECT_EQ(model->cardCount(), 0);
}

TEST_F(AlarmList, WarnsWhenTheEarlierDayFails)
{
    open("WW24012104", 3);
    const QDateTime midnight = QDate::currentDate().addDays(-1).startOfDay();
    // Two hours across midnight touch two days and hold 12 or 13 alarms, which fit on one page, so
    // the card counts can be compared.
    search(midnight.addSecs(-3600), midnight.addSecs(3600));
    const int allCards = model->cardCount();
    EXPECT_EQ(takeToasts(), "");

    service.addFault(jxAlarms, {Fault::Slow, 0}); // the count of the later day
    service.addFault(jxAlarms, {Fault::NotJson});
    page.onSearch();
    EXPECT_GT(model->cardCount(), 0);
    EXPECT_LT(model->cardCount(), allCards);
    EXPECT_EQ(takeToasts(), "Older alarms could not be loaded");

    // Now the count succeeds for both days and the cards of the earlier one fail, since nothing
    // may be reused from the count.
    AlarmSearch::timeToLive = std::chrono::milliseconds(0);
    service.addFault(jxAlarms, {Fault::Slow, 0, 3}); // the count of both days, and the later day's cards
    service.addFault(jxAlarms, {Fault::NotJson});
    page.onSearch();
    EXPECT_LT(model->cardCount(), allCards);
    EXPECT_EQ(takeToasts(), "Older alarms could not be loaded");
}

TEST_F(AlarmList, DeletesOnlyTheCachedThumbnails)
{
    const QDir folder(QString::fromStdString(os::writableFolder()) + "/thumbnail");
    folder.mkpath(".");
    for (const char *name : {"1.jpg", "notes.txt"})
        ASSERT_TRUE(QFile(folder.filePath(name)).open(QIODevice::WriteOnly));
    page.onLoginout();
    EXPECT_EQ(folder.entryList(QDir::Files), QStringList{"notes.txt"});
}

TEST_F(AlarmList, NeverPicksABeginAfterTheEnd)
{
    page.showList(nullptr, 1);
    auto &begin = widget<DateTimeField>("wgtBeginDate"), &end = widget<DateTimeField>("wgtEndDate");
    // Emitted directly, as if the date had been picked in the field. The checks ask only for equal
    // times and leave open which field gives way.
    emit begin.picked(end.dateTime().addDays(1));
    EXPECT_EQ(begin.dateTime(), end.dateTime());
    emit end.picked(begin.dateTime().addDays(-1));
    EXPECT_EQ(begin.dateTime(), end.dateTime());
}

TEST_F(AlarmList, ClosesTheFolderDialogWhenItIsHidden)
{
    // This setting decides whether the confirm button asks for a folder first; the download test
    // turns it off.
    localConfigInstance()->SetShowAlarmListPathConfig(true);
    page.show();
    widget<QPushButton>("pBtnConfirm").click();
    const QWidget *const dialog = widget<QWidget>("WgtFilePathConfig").window();
    ASSERT_TRUE(dialog->isVisible());
    page.hide();
    EXPECT_FALSE(dialog->isVisible()) << "it would download none of the alarms that were checked";
}

TEST_F(AlarmList, DownloadsTheCheckedClipsOfItsOwnCamera)
{
    VideoManager::Instance()->initAdapters();
    localConfigInstance()->SetShowAlarmListPathConfig(false);
    localConfigInstance()->SetAlarmListPath("");
    open("WW24012104", 3);
    search(QDateTime::currentDateTime().addSecs(-1800), QDateTime::currentDateTime());
    const QSignalSpy requests(core, &QvCore::signalCreateDownloadTask);
    // Also checks the cards that onConfirm is to download, 3 or 4 for 30 minutes.
    const int count = int(checkAllCards().size());
    page.onConfirm();

    ASSERT_EQ(requests.size(), count);
    EXPECT_EQ(requests[0][0], "WW24012104");
    EXPECT_EQ(requests[0][2].toLongLong() - requests[0][1].toLongLong(), 60000);
    EXPECT_TRUE(requests[0][3].toString().contains("/Orvane/alarmList")) << qPrintable(requests[0][3].toString());
    EXPECT_EQ(page.findChild<QWidget *>("wgt_DownloadStatus"), nullptr) << "nobody has created a task";
    VideoManager::Instance()->shutDown();
}

} // namespace
