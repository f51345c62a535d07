/*
 * Runs the settings window against a test service that can delay, refuse or cut off answers, and
 * checks which pages are offered, what they show and what a save writes. A test opens a camera,
 * acts through the widgets, then compares the widgets, the recorded requests and the stored data.
 * Faults are used up by the requests they hit, so the order of addFault, open and save matters.
 * whileWaitingFor starts a request with its last argument and runs the one before it while that
 * request is pending.
 */
#include "WindowTest.h"
#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "core/devices/StoredOsdTexts.h"
#include "core/tests/WhileWaiting.h"
#include "pages/devicesettings/ConfigDocument.h"
#include "widgets/controls/SwitchButton.h"

#include <Fennick/WgtLoading.h>

#include <QClipboard>
#include <QComboBox>
#include <QLineEdit>
#include <QTableWidget>

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const char deviceList[] = "pavro/service/device/deviceListApp";
const char documentPath[] = "dcs/device/getConfigInfo";
const char renamePath[] = "v1/store/updateDeviceName";

using SettingsWindow = WindowTest;

TEST_F(SettingsWindow, OffersThePagesOfEachCamera)
{
    change(otherJx, R"({"abilities":{"osd_text":true,"AI":{"kitchen_detection":true}}})");
    addRecord("WW24011304");
    change(otherOwn, R"({"settings":{"sdCard":""}})");
    const std::pair<QString, std::vector<int>> cases[] = {
        {jx, {BasicPage, OsdPage, EbikePage, KitchenPage, CloudKitchenPage, AlertPage}},
        {otherJx, {BasicPage, OsdPage, KitchenPage}},
        {own, {BasicPage, OsdPage, ThrownObjectPage, EbikePage, AlertPage, StoragePage}},
        {otherOwn, {BasicPage, OsdPage, ThrownObjectPage, EbikePage, CloudKitchenPage, AlertPage}},
        {"WW24011304", {BasicPage}},
        {"unknown", {BasicPage}}};
    for (const auto &[id, pages] : cases) {
        open(id);
        EXPECT_EQ(offeredPages(), pages) << id.toStdString();
        EXPECT_EQ(the<QStackedWidget>(window, "stgWgt_Main").currentIndex(), BasicPage);
        // Leaves the last offered page selected, so that the next open has to bring the window
        // back to BasicPage by itself.
        pick(pages.back());
    }

    for (const char *texts : {R"("osd_text":[])", R"("osd_text":null)"}) { // as before the first one is written
        storeChannel(jx, texts);
        open(jx);
        EXPECT_EQ(offeredPages(), cases[0].second);
    }
    // Without this privilege OsdPage alone drops out of the list; the other pages of the camera
    // stay.
    JxPermissionsManager::Instance()->osdPrivilege = 0;
    open(jx);
    EXPECT_THAT(offeredPages(), ElementsAre(BasicPage, EbikePage, KitchenPage, CloudKitchenPage, AlertPage));
    device(otherOwn)->isSouth = true;
    open(otherOwn);
    EXPECT_THAT(offeredPages(), ElementsAre(BasicPage));
}

TEST_F(SettingsWindow, StaysClosedWhenClosedDuringTheLoad)
{
    const auto close = [this] { window.closeSettings(); };
    // The window is closed from inside the load that open has started, so the load has to notice
    // on its return that nobody wants its result.
    whileWaitingFor(service, documentPath, close, [this] { open(jx); });
    EXPECT_TRUE(window.isHidden());
    EXPECT_TRUE(offeredPages().empty());
    EXPECT_EQ(manager->getDeviceId(), "");
    // One request shows that the abandoned load was not started again.
    EXPECT_EQ(requestCount(documentPath), 1);
}

TEST_F(SettingsWindow, DisablesThePagesThatItCouldNotLoad)
{
    // One cut-off answer disables four pages, because they all depend on this document.
    // CloudKitchenPage has a request of its own and stays usable.
    service.addFault(documentPath, {Fault::CutOff});
    open(jx);
    EXPECT_THAT(toasts.take(), ElementsAre("Some settings could not be loaded. Please open them again later"));
    for (const int page : {OsdPage, EbikePage, KitchenPage, AlertPage})
        EXPECT_FALSE(pick(page).isEnabled()) << page;
    EXPECT_TRUE(pick(CloudKitchenPage).isEnabled());
    // The fault was used up by the first load, so opening again must enable the pages without a
    // new window.
    open(jx);
    EXPECT_TRUE(pick(OsdPage).isEnabled());
}

TEST_F(SettingsWindow, OffersEachPageAsSoonAsItIsLoaded)
{
    const char cloudKitchen[] = "ai/third/cloud/queryConfig";
    const auto look = [this] {
        EXPECT_TRUE(pick(AlertPage).isEnabled());
        EXPECT_FALSE(pick(CloudKitchenPage).isEnabled()) << "a save would overwrite what is stored";
    };
    // The look happens while the cloud kitchen answer is pending: AlertPage is ready by then,
    // CloudKitchenPage must wait for its own data.
    whileWaitingFor(service, cloudKitchen, look, [this] { open(jx); });
    EXPECT_TRUE(pick(CloudKitchenPage).isEnabled());
}

TEST_F(SettingsWindow, CanBeOpenedAgainForTheSameCameraWhileItLoads)
{
    for (const auto &[id, path] : {std::pair(own, "v1/sg/get/deviceInfo"), {jx, "dcs/device/fullInfo"}}) {
        open(id);
        // Read after an undisturbed load, as the value that the interrupted one has to reach too.
        const QString serialNo = label(window, "lab_DeviceId");
        const auto openAgain = [this, id = id] {
            window.closeSettings();
            open(id);
        };
        whileWaitingFor(service, path, openAgain, [this, id = id] { open(id); });
        // Delivers what the abandoned load may still have queued, so that a late result would show
        // up in the checks below.
        QCoreApplication::processEvents();
        EXPECT_EQ(label(window, "lab_DeviceId"), serialNo);
        EXPECT_NE(label(window, "lab_Firmware"), "-");
    }
}

TEST_F(SettingsWindow, LoadsWhenTheCamerasLastChangeHasEnded)
{
    open(own);
    const std::vector<int> pages = offeredPages();
    // Opened during the rename, the window must not yet show the full list of pages: the load
    // waits until the change has ended.
    const auto openAgain = [&] {
        open(own);
        EXPECT_NE(offeredPages(), pages);
    };
    whileWaitingFor(service, renamePath, openAgain, [&] {
        emit manager->signalModifyCameraTitle("New name");
        // The first open made one device list request, so a count of 2 means that the list has
        // been asked for again.
        EXPECT_TRUE(waitFor([&] { return requestCount(deviceList) == 2; }));
    });
    EXPECT_TRUE(waitFor([&] { return offeredPages() == pages; }));
}

TEST_F(SettingsWindow, NoSignOfTheFormerCamerasLoadStays)
{
    const char cloudKitchen[] = "ai/third/cloud/queryConfig";
    // The two delays keep both loads open long enough for the timers to look: the former camera's
    // card settings take 2000 ms, the next camera's cloud kitchen 1000 ms.
    service.addFault("pavro/service/profile/app/getCurrentSetting", {Fault::Slow, 2000});
    service.addFault(cloudKitchen, {Fault::Slow, 1000});
    const auto sign = [this] { return pick(StoragePage).findChild<Fennick::WgtLoading *>(); };
    // Starts as true, so the test fails if the second timer does not get to its check.
    bool hadSign = true;
    QTimer former, next;
    former.callOnTimeout([&] {
        if (offeredPages().back() != StoragePage || !sign() || !sign()->isVisible())
            return;
        // Stopped before open, which handles events while it waits; the timer would otherwise fire
        // again inside it and open the camera repeatedly.
        former.stop();
        next.start(1);
        open(otherOwn);
    });
    next.callOnTimeout([&] {
        // Of the two cameras only otherOwn has a cloud kitchen page, so a request for it proves
        // that the second load is under way. The enabled StoragePage shows that its card settings
        // have arrived.
        if (requestCount(cloudKitchen) == 0 || !pick(StoragePage).isEnabled())
            return;
        next.stop();
        hadSign = sign();
    });
    former.start(1);
    open(own);
    EXPECT_FALSE(hadSign);
}

TEST_F(SettingsWindow, ShowsWhatAnotherUserHasChangedMeanwhile)
{
    open(own);
    const QWidget &page = pick(AlertPage);
    const bool wasOn = the<SwitchButton>(page).isChecked();
    // Writes the opposite of what is shown: a switch that is on gets the value 0, one that is off
    // gets 1. The test thus holds for either starting state.
    change(own, QString(R"({"attributes":{"1057":{"value":%1}}})").arg(!wasOn));
    open(own);
    EXPECT_EQ(the<SwitchButton>(page).isChecked(), !wasOn);
    EXPECT_EQ(requestCount("pavro/sig/profile/saveJsonSettings"), 0) << "showing the settings must not write them";
}

TEST_F(SettingsWindow, LoadsACameraWhoseKnownTokenHasEnded)
{
    open(own);
    const std::vector<int> pages = offeredPages();
    // The window is handed a token that the service refuses, and has to obtain another without
    // telling the user.
    device(own)->setDeviceToken("ended");
    open(own);
    EXPECT_EQ(offeredPages(), pages);
    EXPECT_TRUE(toasts.take().isEmpty());
    // Saving has to work with the renewed token as well, not just loading.
    saveText("pBtn_EditLeft", "text");
    EXPECT_EQ(requestCount("osd/watermark/edit"), 1);
    EXPECT_TRUE(toasts.take().isEmpty());
}

TEST_F(SettingsWindow, SaysWhenItCouldNotAskWhichPagesACameraHas)
{
    // Each kind of camera learns its pages from a different request. When that one fails, just
    // BasicPage can be offered, and the toast tells the user that something is absent.
    for (const auto &[path, id] : {std::pair{deviceList, own}, {"dcs/device/macCap", otherJx}}) {
        SCOPED_TRACE(path);
        service.addFault(path, {Fault::Code, 500});
        open(id);
        EXPECT_THAT(offeredPages(), ElementsAre(BasicPage));
        EXPECT_THAT(toasts.take(), ElementsAre("Some settings could not be loaded. Please open them again later"));
    }
}

TEST_F(SettingsWindow, ShowsTheMemoryCardAsTheCameraHasIt)
{
    change(own, R"({"attributes":{"2025":{"value":3}}})");
    open(own);
    QWidget &page = pick(StoragePage);
    EXPECT_TRUE(page.isEnabled());
    // The stored value 3 belongs to index 2, because the combo box counts from 0.
    EXPECT_EQ(the<QComboBox>(page).currentIndex(), 2);
    // The card's size arrives after open has returned, so it is waited for.
    EXPECT_TRUE(waitFor([&] { return label(page, "labVolume").contains("Total space:64GB"); }));

    // Nine faults outlast repeated attempts, so no retry can succeed during this load.
    service.addFault("kolva/device/entity/get", {Fault::Code, 500, 9});
    service.addFault("pavro/service/profile/app/getCurrentSetting", {Fault::Code, 500});
    open(own);
    EXPECT_FALSE(pick(StoragePage).isEnabled());
    EXPECT_THAT(toasts.take(), ElementsAre("Some settings could not be loaded. Please open them again later"));
}

TEST_F(SettingsWindow, ShowsTheCardWhenItIsClosedAndOpenedAgainAtOnce)
{
    // The delay keeps the request for the card's size pending while the window is closed and
    // opened again.
    service.setDistance(std::chrono::milliseconds(50));
    open(own);
    const QWidget &page = pick(StoragePage);
    EXPECT_EQ(label(page, "labVolume"), "") << "zeros would look like the card's size";
    window.closeSettings();
    open(own);
    // The answers come from worker threads. First the pool has to be idle, then processEvents
    // delivers the results they have queued for this thread; the label is final only after both.
    EXPECT_TRUE(waitFor([] { return QThreadPool::globalInstance()->activeThreadCount() == 0; }));
    QCoreApplication::processEvents();
    EXPECT_THAT(label(page, "labVolume").toStdString(), HasSubstr("Total space:64GB"));
}

TEST_F(SettingsWindow, ClosesWhenItsCameraIsRemoved)
{
    QWidget frame;
    // Placed in a parent, which also deletes it. The spy is declared later than the frame and so
    // is gone before its sender.
    auto *const framed = new WgtSettingsMain(&frame);
    QSignalSpy closes(framed, &WgtSettingsMain::signalClose);
    frame.show();
    framed->setDevice(otherOwn.toStdString(), {}, device(otherOwn)->getToken().toStdString());
    // Even an answer of cancel must not keep the window open, since its camera no longer exists.
    boxes.answer = "pBtn_Cancel";
    emit manager->signalRemoveDevice();
    ASSERT_TRUE(waitFor([&] { return !closes.isEmpty(); }));
    EXPECT_THAT(boxes.texts,
                ElementsAre("The device was deleted successfully and the configuration page is about to close!"));
}

TEST(ConfigDocument, UsesKitchenDefaultsOnlyWithoutTheSection)
{
    const auto withAi = [](const QString &ai) {
        return ConfigDocument(JsonObjectFromString(R"({"data":{"channels":{"0":{"AI":)" + ai + "}}}}"));
    };
    // An empty section counts as absent and gives the default, mask on. As soon as the section has
    // content, a mask that it does not mention is off.
    EXPECT_TRUE(withAi(R"({"kitchen_detection":{}})").kitchen().maskOn);
    EXPECT_FALSE(withAi(R"({"kitchen_detection":{"on":1}})").kitchen().maskOn);
}

class BasicSettings : public WindowTest
{
protected:
    // The same button opens the editor and then saves. The name goes in through insert, which the
    // validator can refuse, whereas setText would bypass it; "a/b" therefore leaves the editor
    // empty.
    void rename(const QString &name)
    {
        the(window, "pBtn_ChangeName").click();
        editor.clear();
        editor.insert(name);
        the(window, "pBtn_ChangeName").click();
        finishRequests();
    }

    // The location comes last because it arrives after open has returned: the tests wait until the
    // last entry is filled before they compare the others.
    QStringList details() const
    {
        QStringList values;
        for (const char *name : {"lab_CameraType", "lab_MacAddress", "lab_DeviceId", "lab_Firmware", "m_labelLocation"})
            values << label(window, name);
        return values;
    }

    // A member of the derived class, so it is bound after the base class has built the window.
    QLineEdit &editor = the<QLineEdit>(window, "lEdt_CameraName");
};

TEST_F(BasicSettings, ShowTheDetailsOfTheCurrentCameraOnly)
{
    const QString location = "深圳市福田区福华三路 88 号";
    EXPECT_TRUE(the(window, "m_pBtnCopy").isHidden()) << "there is nothing to copy";
    open(own);
    ASSERT_TRUE(waitFor([&] { return !details().last().isEmpty(); }));
    EXPECT_THAT(details(), ElementsAre("4", "02:57:57:00:2f:47", "SN12103", "5.2.1", location));
    open(otherOwn); // its id holds no MAC address
    ASSERT_TRUE(waitFor([&] { return !details().last().isEmpty(); }));
    EXPECT_THAT(details().mid(0, 3), ElementsAre("4", "-", "SN11105"));
    open(jx);
    ASSERT_TRUE(waitFor([&] { return !details().last().isEmpty(); }));
    EXPECT_THAT(details(), ElementsAre("W3", "02:57:57:00:2f:48", jx, "7.1.4", location));

    // Without the full record, type, MAC address and firmware fall back to "-", while the id and
    // the location already known remain.
    service.addFault("dcs/device/fullInfo", {Fault::Code, 500});
    open(jx);
    EXPECT_THAT(details(), ElementsAre("-", "-", jx, "-", location));
    EXPECT_EQ(requestCount("api/v1/branches/121"), 2) << "each record keeps its location";
    the(window, "m_pBtnCopy").click();
    EXPECT_EQ(QGuiApplication::clipboard()->text(), jx);
}

TEST_F(BasicSettings, GiveUpOnTheLocationAfterThreeTries)
{
    // More faults than tries, so the count of 3 below comes from the client's own limit and not
    // from a success.
    service.addFault("api/v1/branches/121", {Fault::Code, 500, 9});
    open(own);
    QStringList shown;
    ASSERT_TRUE(waitFor([&] { return !(shown = toasts.take()).isEmpty(); }));
    EXPECT_THAT(shown, ElementsAre("Failed to obtain the organization path!"));
    EXPECT_EQ(requestCount("api/v1/branches/121"), 3);
}

TEST_F(BasicSettings, RenameTheCameraOrSayWhyNot)
{
    QSignalSpy renamed(data, &QvDataCore::signalUpdateDeviceName);
    open(own);
    rename(" 门 A&B+");
    // The name travels in a form body, where a bare & would end the field and a bare + would be
    // read as a space. Hence %26 and %2B, and %20 for the leading space, which must survive.
    EXPECT_THAT(service.requests(renamePath).at(0).body, HasSubstr("deviceName=%20%E9%97%A8%20A%26B%2B"));
    EXPECT_EQ(stored(own)["name"], " 门 A&B+");
    EXPECT_THAT(renamed, ElementsAre(QVariantList{own, " 门 A&B+"}));

    the(window, "pBtn_ChangeName").click();
    editor.setText("Gate");
    QTest::keyClick(&editor, Qt::Key_Return);
    finishRequests();
    EXPECT_EQ(stored(own)["name"], "Gate");
    EXPECT_FALSE(editor.isVisible());

    service.addFault(renamePath, {Fault::Code, 500});
    rename("refused");
    EXPECT_EQ(label(window, "lab_CameraName"), "Gate");
    rename("a/b"); // the validator lets none of it in
    EXPECT_THAT(boxes.texts, ElementsAre("Update setting fail", "Name is empty"));
    EXPECT_TRUE(editor.isVisible());
    // The three requests are the first name, "Gate" and "refused". The empty name was stopped
    // before sending.
    EXPECT_EQ(requestCount(renamePath), 3);
}

// Looks at a text in three places: rows() reads the table on the page, loaded() what the client
// keeps after a load, storedItems() what the service holds. store() writes past the window, as
// another user would.
class OnScreenText : public WindowTest
{
protected:
    QStringList rows()
    {
        const auto &table = the<QTableWidget>(pick(OsdPage));
        return {table.item(0, 1)->text(), table.item(1, 1)->text()};
    }

    // Only red varies, since store() sets the other two colour components to 0. That is enough to
    // see whether a colour was kept.
    struct Item
    {
        int id;
        const char *text;
        int red, status, x, y;
    };

    void store(const std::vector<Item> &items)
    {
        iot::bms::UpdateCustomOsdReq request;
        request.mutable_data()->set_deviceid(own.toStdString());
        for (const Item &from : items) {
            iot::bms::CustomOsdItem &item = *request.mutable_data()->mutable_data()->add_osd();
            item.set_id(from.id);
            item.set_name(from.text);
            item.set_status(from.status);
            for (const int component : {from.red, 0, 0})
                item.add_color(component);
            item.mutable_pos()->add_location(from.x);
            item.mutable_pos()->add_location(from.y);
        }
        iot::bms::CommResp reply;
        ASSERT_EQ(CRestApiInterface::Instance()->UpdateCustomOsd(tokenOf(own), request, reply), 0);
    }

    // What the camera has: "<id> <text> <red> <status> <position>".
    QStringList storedItems() const
    {
        // Asks the service afresh instead of using the client's data. The items keep the order in
        // which they are stored, which is not sorted by id.
        iot::api::DeviceListByUserIdReq request;
        request.set_deviceid(own.toStdString());
        request.set_token(tokenOf(own));
        iot::api::DeviceListByUserIdResp reply;
        EXPECT_EQ(CRestApiInterface::Instance()->DeviceListByUserId(request, reply), 0);
        QStringList items;
        for (const auto &item : reply.devicelist(0).settingvalues().customosd().osd())
            items << QString::asprintf("%d %s %d %d %d,%d", item.id(), item.name().c_str(), item.color(0),
                                       item.status(), item.pos().location(0), item.pos().location(1));
        return items;
    }

    static std::string tokenOf(const QString &id) { return device(id)->getToken().toStdString(); }

    // Saving a zone also writes the on-screen texts, because a new floor brings a label such as
    // "1layer" with it. The tests use this to rewrite the texts without editing one.
    void saveNewFloor()
    {
        const QWidget &page = pick(ThrownObjectPage);
        the(page, "m_pBtnAddFlour").click();
        the(page, "m_pBtnSave").click();
    }

    // As the last load has read them from the camera.
    QStringList loaded(OSDLocationType location) const
    {
        QStringList lines;
        // A local map, because operator[] adds an empty entry for a location that has no texts.
        OsdTextMap texts = data->getOsdTextMap();
        for (const OsdTextItem &line : texts[location])
            lines << QString("%1 %2,%3").arg(line.text).arg(line.x).arg(line.y);
        return lines;
    }
};

TEST_F(OnScreenText, ArrivesAtItsExactPosition)
{
    storeChannel(jx, R"("osd_text":null)");
    // The last line lies at y 9500; lines above it are 450 apart for own and 700 for jx, which
    // gives 9050 and 8800. The x is 9800 less the width: "a b" takes 3 * 120 and starts at 9440. A
    // Chinese character takes 360 for own but 120 for jx.
    const std::pair<QString, QStringList> cases[] = {{own, {"中文 9080,9050", "a b 9440,9500"}},
                                                     {jx, {"中文 9560,8800", "a b 9440,9500"}}};
    for (const auto &[id, lines] : cases) {
        device(id)->setDeviceToken(""); // the load has to fetch one
        open(id);
        saveText("pBtn_EditRight", "中文\na b");
        window.closeSettings();
        open(id);
        EXPECT_EQ(loaded(OSD_RIGHT_BOTTOM), lines);
        EXPECT_THAT(rows(), ElementsAre("temporary no content.", "中文\na b"));
    }
    // Six lines, of which five are kept, so the first lies at 9500 - 4 * 700 = 6700. Ninety
    // characters are wider than the picture, and x stops at 0 instead of going negative.
    saveText("pBtn_EditRight", QString(90, 'x') + "\n2\n3\n4\n5\n6");
    open(jx);
    EXPECT_EQ(loaded(OSD_RIGHT_BOTTOM).size(), 5);
    EXPECT_EQ(loaded(OSD_RIGHT_BOTTOM).value(0), QString(90, 'x') + " 0,6700");
    EXPECT_TRUE(toasts.take().isEmpty());
}

TEST_F(OnScreenText, SaysWhenItIsNotSaved)
{
    open(own);
    service.addFault("osd/watermark/edit", {Fault::Code, 500});
    saveText("pBtn_EditLeft", "refused");
    EXPECT_EQ(toasts.take().filter("Failed to save settings").size(), 1);
    const auto &editor = the<QTextEdit>(window, "text_Content");
    EXPECT_TRUE(editor.isVisible() && editor.toPlainText() == "refused") << "it can be corrected";
    EXPECT_EQ(rows()[0], "temporary no content.");
    saveText("pBtn_EditRight", "accepted");
    EXPECT_FALSE(editor.isVisible());
    // The right text gets id 1, and its x is 9800 - 8 * 120 = 8840.
    EXPECT_THAT(storedItems(), ElementsAre("1 accepted 255 1 8840,9500")) << "without the text that was refused";
}

TEST_F(OnScreenText, IsNotEditedWhileASaveIsUnderWay)
{
    const char path[] = "dcs/device/setConfig";
    open(jx);
    // The second save is tried while the first is pending and has to be dropped, so one request is
    // counted. Once the first has ended, saving works again.
    whileWaitingFor(
        service, path, [&] { saveText("pBtn_EditRight", "too early"); }, [&] { saveText("pBtn_EditLeft", "first"); });
    EXPECT_EQ(requestCount(path), 1);

    saveText("pBtn_EditRight", "second");
    open(jx);
    EXPECT_THAT(rows(), ElementsAre("first", "second"));
}

TEST_F(OnScreenText, SurvivesAZoneSavedByAUserWhoMayNotEditIt)
{
    open(own);
    saveText("pBtn_EditLeft", "kept");
    // Set after the text was saved and before the next open, so that the window loads for a user
    // who may not edit texts but still saves a zone.
    JxPermissionsManager::Instance()->osdPrivilege = 0;
    open(own);
    saveNewFloor();
    open(own);
    EXPECT_EQ(requestCount("osd/watermark/edit"), 2);
    EXPECT_THAT(loaded(OSD_LEFT_BOTTOM), ElementsAre("kept 300,9500"));
}

TEST_F(OnScreenText, StaysAsTheCameraHasItWhereItIsNotEdited)
{
    // Ids out of order, with gaps, own colours and odd positions: a save that rebuilt items from
    // defaults would change at least one of these.
    store({{200, "extra", 9, 0, 500, 8000},
           {0, "main", 8, 0, 500, 9000},
           {1, "top", 7, 0, 70, 70},
           {3, "bottom", 6, 1, 60, 60},
           {105, "5layer", 5, 0, 5000, 50}});
    open(own);
    the(pick(ThrownObjectPage), "m_pBtnSave").click();
    // The one request is that of store() above, so saving the zones without a change has sent
    // none.
    EXPECT_EQ(requestCount("osd/watermark/edit"), 1) << "no label was touched";
    saveText("pBtn_EditLeft", "edited");
    // Editing gives item 0 the new text and switches it on, 0 to 1. Its colour and position stay,
    // as do the other items.
    EXPECT_THAT(storedItems(), ElementsAre("0 edited 8 1 500,9000", "200 extra 9 0 500,8000", "1 top 7 0 70,70",
                                           "3 bottom 6 1 60,60", "105 5layer 5 0 5000,50"));
    open(own);
    saveText("pBtn_EditRight", "new\ntop\nfloor");
    saveNewFloor();
    // The three lines replace items 1 and 3 and are numbered 1 to 3. "top" is recognised by its
    // text and keeps its colour 7 and status 0 under the new id 2, while the new lines get 255 and
    // 1. The new floor takes id 100 and goes to the end.
    EXPECT_THAT(storedItems(), ElementsAre("0 edited 8 1 500,9000", "200 extra 9 0 500,8000", "1 new 255 1 9440,8600",
                                           "2 top 7 0 9440,9050", "3 floor 255 1 9200,9500", "105 5layer 5 0 5000,50",
                                           "100 2layer 0 1 5000,5000"));

    storeChannel(jx, R"("osd_text":[{"text":"left","pos":{"x":1,"y":2},"on":false,"size":3},
                                    {"text":"right","pos":{"x":4,"y":5},"on":false}])");
    open(jx);
    saveText("pBtn_EditRight", "edited");
    const QJsonValue texts = stored(jx)["configuration"]["channels"]["0"]["osd_text"];
    // Compared as a whole object, so the field "size" has to survive too although the edit was to
    // the other text.
    EXPECT_EQ(texts[0], json(R"({"text":"left","pos":{"x":1,"y":2},"on":false,"size":3})"));
    EXPECT_EQ(texts[1], json(R"({"text":"edited","pos":{"x":9080,"y":9500},"on":true})"));
}

TEST_F(OnScreenText, KeepsWhatAnotherAdministratorHasWrittenMeanwhile)
{
    store({{0, "old", 8, 1, 300, 9500}});
    open(own);
    // Changes the text after the window has loaded "old". The save below must read the list again
    // before it writes, or it would bring "old" back.
    store({{0, "new", 8, 1, 300, 9500}});
    // A failure of this neighbouring request must not make the save fall back on the texts loaded
    // earlier.
    service.addFault("lookup/app/online/status", {Fault::Code, 500}); // asked together with the texts
    saveNewFloor();
    EXPECT_EQ(service.requests(deviceList).at(1).body, service.requests(deviceList).at(0).body)
        << "both name the camera's product key";
    EXPECT_THAT(storedItems(), ElementsAre("0 new 8 1 300,9500", "100 1layer 0 1 5000,5000"));

    storeChannel(jx, R"("osd_text":[{"text":"old"},{"text":"right"}])");
    open(jx);
    storeChannel(jx, R"("osd_text":[{"text":"new"},{"text":"right"}])");
    saveText("pBtn_EditRight", "edited");
    const QJsonValue texts = stored(jx)["configuration"]["channels"]["0"]["osd_text"];
    EXPECT_EQ(texts[0]["text"], "new");
    EXPECT_EQ(texts[1]["text"], "edited");
}

TEST_F(OnScreenText, IsKeptWhenTheServiceLeavesItOut)
{
    store({{0, "kept", 8, 1, 300, 9500}});
    open(own);
    // From here the service answers without the texts. Absent must not be taken for empty, or
    // saving the floor would erase "kept". The flag is removed again before the result is read.
    service.changeCamera(own.toStdString(), R"({"lacksAttributes":true})");
    saveNewFloor();
    service.changeCamera(own.toStdString(), R"({"lacksAttributes":null})");
    EXPECT_THAT(storedItems(), ElementsAre("0 kept 8 1 300,9500", "100 1layer 0 1 5000,5000"));

    storeChannel(jx, R"("osd_text":[{"text":"kept"},{"text":"right"}])");
    open(jx);
    // The list is null when the save reads it again, so the left text has to come from what open
    // has loaded.
    storeChannel(jx, R"("osd_text":null)");
    saveText("pBtn_EditRight", "edited");
    EXPECT_EQ(stored(jx)["configuration"]["channels"]["0"]["osd_text"][0]["text"], "kept");
}

TEST_F(OnScreenText, IsLoadedAndSavedWithoutStoppingTheClient)
{
    constexpr int silence = 2000;
    for (const char *path : {deviceList, "pavro/sig/profile/saveJsonSettings", "osd/watermark/edit"})
        service.addFault(path, {Fault::Slow, silence, 2});
    QElapsedTimer sinceLast;
    sinceLast.start();
    qint64 longest = 0;
    QTimer heartbeat;
    // restart() returns the time since the previous tick, so longest holds the widest gap between
    // two ticks. A call that blocked this thread during a slow answer would stretch it to 2000 ms
    // or more.
    heartbeat.callOnTimeout([&] { longest = std::max(longest, sinceLast.restart()); });
    heartbeat.start(1);
    open(own);
    saveText("pBtn_EditLeft", "text");
    saveNewFloor();
    EXPECT_LT(longest, silence);
    EXPECT_EQ(requestCount("osd/watermark/edit"), 2);
}

TEST_F(OnScreenText, StaysWithinItsLimitsWhileTyped)
{
    const QString full(32, 'x');
    // Each case sets the text and cursor, then pastes. In the third, 30 characters leave room for
    // two, so "1 234" loses its space and is cut to "12", while the text behind the cursor stays.
    // In the fourth one place is left, but the emoji needs two UTF-16 units and is refused whole.
    // The fifth shows that setPlainText is limited too.
    const struct
    {
        QString text;
        int cursor;
        QString pasted, result;
    } cases[] = {{"", 0, "a b\nc", "abc"},
                 {"", 0, full + "12345678", full},
                 {"<" + full.mid(4) + ">", 1, "1 234", "<12" + full.mid(4) + ">"},
                 {full.mid(1), 31, "😀", full.mid(1)},
                 {full + "long", 0, "", full}};
    open(own);
    QWidget &page = pick(OsdPage);
    the(page, "pBtn_EditLeft").click();
    auto &box = the<QTextEdit>(page);
    for (const auto &[text, cursor, pasted, result] : cases) {
        box.setPlainText(text);
        QTextCursor position = box.textCursor();
        position.setPosition(cursor);
        box.setTextCursor(position);
        box.insertPlainText(pasted);
        EXPECT_EQ(box.toPlainText(), result);
        EXPECT_EQ(label(page, "lab_Counter"), QString("%1/32").arg(result.size()));
    }
    box.clear();
    // Typed keys take another path than a paste, so space and Return are tried here again.
    QTest::keyClicks(&box, "a b\rc");
    EXPECT_EQ(box.toPlainText(), "abc");
}

TEST(StoredOsdTexts, AreSortedByIdEvenWithoutAPosition)
{
    iot::bms::CustomOsdData items;
    // The ids lie on both sides of the borders 99/100 and 199/200, and each of the three locations
    // has to receive two of them.
    for (const int id : {0, 1, 99, 100, 199, 200})
        items.add_osd()->set_id(id);
    // Item 3 is id 100. It has an x but no y, which must read as 0; the others have no position at
    // all.
    items.mutable_osd(3)->mutable_pos()->add_location(7);
    const OsdTextMap texts = readOsdTexts(items);
    for (const OSDLocationType location : {OSD_LEFT_BOTTOM, OSD_RIGHT_BOTTOM, OSD_POSITIONED})
        EXPECT_EQ(texts.at(location).size(), 2u);
    EXPECT_EQ(QPoint(texts.at(OSD_POSITIONED)[0].x, texts.at(OSD_POSITIONED)[0].y), QPoint(7, 0));
}

} // namespace
