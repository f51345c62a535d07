// How long an operator waits for what a click asks for, while the service is far away. Runs only for the benchmark
// Distance, which compares two distances and so counts round trips.

#include "support/DeviceTree.h"
#include "support/Toolbar.h"
#include "support/Wall.h"
#include "support/WebPage.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/models/ModelListView.h>
#include <core/models/ModelStore.h>
#include <pages/faces/library/FaceItem.h>
#include <pages/faces/records/FaceTableModel.h>
#include <pages/recordings/downloads/QtTableModel.h>
#include <restmgr/faces/JxSuspectAlertModel.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QApplication>
#include <QCalendarWidget>
#include <QDateTimeEdit>
#include <QLabel>
#include <QListView>
#include <QMouseEvent>
#include <QStackedWidget>
#include <QTableView>
#include <QTreeView>

#include <atomic>
#include <cstdlib>
#include <iostream>
#include <thread>

namespace {

using tour::User;
using Clock = std::chrono::steady_clock;

const char tree[] = "treeView_SelectOrg";
const char largeBranch[] = "1000012"; // the first one that the service generates
// Used both to generate the branch and to tell when it has loaded completely, so the two cannot
// drift apart. The printed texts repeat the number and have to be changed with it.
constexpr int largeBranchSize = 500;
const char camera[] = "WW24011101";

// Tells when the last click ended.
class LastClick : public QObject
{
public:
    // A filter on the application sees the events of all widgets, whichever window they are in. It
    // has to live in the GUI thread, so the object is created there.
    LastClick() { qApp->installEventFilter(this); }
    Clock::time_point time() const { return m_time; }

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        // Runs before the widget handles the release, so the work done in its click handler counts
        // as waiting time. Key presses leave the time as it is, so a measurement must follow a
        // mouse click.
        if (event->type() == QEvent::MouseButtonRelease)
            m_time = Clock::now();
        // Passes the event on; true would swallow it and the click would do nothing.
        return false;
    }

    // Atomic because the GUI thread writes it while the tour's own thread reads it.
    std::atomic<Clock::time_point> m_time{};
};

// Carries the user and the time of the last click through the parts of the tour. Several
// measurements may follow one click, and each counts from that click, not from the measurement
// before it: rows after 1.2 s and pictures after 3.5 s means that the pictures took 2.3 s more.
class Journey
{
public:
    explicit Journey(User &user) : m_user(user), m_lastClick(tour::inGui([] { return new LastClick; })) {}

    // Prints how long after the last click the condition holds.
    void measure(const char *what, const std::function<bool()> &holds)
    {
        tour::waitLong(m_user, what, holds, 200);
        // The clock has been running since the click, so a pause between the click and the
        // measurement would be counted. Parts therefore rest before they click.
        const std::chrono::duration<double> time = Clock::now() - m_lastClick->time();
        std::cout << "after " << time.count() << " s: " << what << std::endl;
    }

    // What follows a step in the background must not slow down the next one.
    void rest() { std::this_thread::sleep_for(std::chrono::seconds(4)); }

private:
    User &m_user;
    LastClick *const m_lastClick;
};

// Looks the tree up below the main window, so it may be called only once sign-in has brought that
// window up.
const ModelStore *branches()
{
    return static_cast<const ModelStore *>(g_pMainWindow->findChild<QTreeView *>(tree)->model());
}

int rowCountOf(const char *branch)
{
    // Counts the children that have arrived so far, which lets one function tell both the first
    // rows and the whole branch.
    return branches()->rowCount(tour::findRow(branches(), branch));
}

// Each branch below the root says how many of its cameras are online.
bool isTreeComplete()
{
    const store_node *root = store_node::of(branches()->index(0, 0));
    // The check for children is needed because all_of holds for an empty range, and a root without
    // branches would pass as complete.
    return root && !root->children.empty() &&
           std::all_of(root->children.begin(), root->children.end(), [](const auto &branch) {
               // Cameras directly below the root have no count to wait for. With branches at 3, 0
               // and 5 online cameras, the tree is still incomplete.
               return branch->info.type != NODE_BRANCH || branch->info.onlineCount > 0;
           });
}

bool isShown(const char *name)
{
    const QWidgetList widgets = QApplication::allWidgets();
    // Hidden widgets of the same name do no harm, as one visible match is enough. A widget covered
    // by another window still counts as visible.
    return std::any_of(widgets.begin(), widgets.end(),
                       [=](const QWidget *widget) { return widget->isVisible() && widget->objectName() == name; });
}

// Follows the selected view and its present mode, so the same conditions serve live video and
// playback.
PlayState current()
{
    const VideoManager *manager = VideoManager::Instance();
    return manager->getVideoCtrlAdapter(manager->curVideoIndex())->playState(manager->videoMode());
}

bool isPlaying()
{
    return current().controls.playStatus == PLAY_STATUS_PLAYING;
}

void signIn(User &user, Journey &journey)
{
    tour::dismissTips("13800000001");
    tour::fillInSignIn(user, "13800000001", "246810");
    // Lets anything set off by filling in the form finish, so that it is not charged to sign-in.
    journey.rest();
    user.click("m_pBtnLogin");
    journey.measure("sign-in: main window", [] { return isShown("Orvane"); });
    // Comes after the wait for the main window, since the condition reads the tree inside it.
    journey.measure("sign-in: complete tree", isTreeComplete);
    tour::ignoreBusyMachine();
    journey.rest();
}

void openLargeBranch(User &user, Journey &journey)
{
    user.click(tour::row(user, tree, largeBranch));
    journey.measure("branch with 500 cameras: first rows", [] { return rowCountOf(largeBranch) > 0; });
    journey.measure("branch with 500 cameras: all", [] { return rowCountOf(largeBranch) >= largeBranchSize; });
    journey.rest();
    user.click(tour::row(user, tree, largeBranch), Qt::RightButton);
    user.click("pBtn_OneKeyPoll");
    // Polling is on before there is a picture, so both are required. The time starts at the click
    // on the menu entry, not at the right click that opened the menu.
    journey.measure("poll this branch", [] { return VideoPollManager::Instance()->isPolling() && isPlaying(); });
    // Otherwise the poll would go on changing cameras under the parts that follow.
    tour::inGui([] { VideoPollManager::Instance()->stopPoll(); });
    user.click(tour::row(user, tree, largeBranch)); // closes it
}

void watch(User &user, Journey &journey)
{
    tour::openBranches(user, tree, {"110", "111"});
    // Opening the same camera twice shows how much of the first wait was setting up and is saved
    // the second time.
    for (const char *what : {"first picture live, of a new camera", "first picture live, the same again"}) {
        journey.rest();
        user.doubleClick(tour::row(user, tree, camera));
        // The device is compared as well, so that a picture left from another camera cannot end
        // the wait.
        journey.measure(what, [] { return current().deviceId == camera && isPlaying(); });
        useToolbar(user, "m_btnStopPlay");
    }
    // The first camera of a session also has to open connections to the services of its region.
    const char nextCamera[] = "WW24011102";
    journey.rest();
    user.doubleClick(tour::row(user, tree, nextCamera));
    journey.measure("first picture live, of the next new camera",
                    [&] { return current().deviceId == nextCamera && isPlaying(); });
    useToolbar(user, "m_btnStopPlay");
    user.doubleClick(tour::row(user, tree, camera));
    // Playback was stopped just before, so any picture is the new one. The camera is left playing,
    // because the next part starts its playback from it.
    journey.measure("first picture live, once more", isPlaying);
}

void playBack(User &user, Journey &journey)
{
    // Measures one move within a recording. The old position is read after the rest and just
    // before the action, since playback goes on meanwhile.
    const auto jump = [&](const char *what, const std::function<void()> &act) {
        journey.rest();
        const qint64 before = tour::inGui([] { return current().position; });
        user.moveTo("wgt_Playback"); // shows the buttons
        act();
        // The new position is shown at once, and the window loads until there is a picture.
        journey.measure(what, [before] {
            const PlayState now = current();
            // The distance tells a jump from ordinary progress: from 500000, a position of 505000
            // is not enough but 511000 is. It may go either way, hence the absolute value.
            return std::abs(now.position - before) > 10'000 && now.controls.playStatus == PLAY_STATUS_PLAYING;
        });
    };
    useToolbar(user, "pBtn_Playback");
    journey.measure("playback from the cloud", [] { return isPlaying() && current().position > 0; });
    jump("seek in the cloud", [&] { user.click("pBtn_Backward"); });
    jump("another day", [&] {
        user.click("pBtn_DatePicker");
        // Picks the day before the latest one the calendar allows, so the tour does not depend on
        // a fixed date. The button only serves to find the calendar in the same window, and its
        // click afterwards starts the clock.
        user.withWidget<QWidget>("CalendarEnsureBtn", [](QWidget &button) {
            auto *calendar = button.window()->findChild<QCalendarWidget *>();
            return calendar->setSelectedDate(calendar->maximumDate().addDays(-1)), true;
        });
        user.click("CalendarEnsureBtn");
    });

    journey.rest();
    useToolbar(user, "pBtn_Download");
    auto *start = user.withWidget<QDateTimeEdit>("edit_Start", [](auto &field) { return &field; });
    auto *end = user.withWidget<QDateTimeEdit>("edit_End", [](auto &field) { return &field; });
    tour::inGui([=] { end->setDateTime(start->dateTime().addSecs(5 * 60)); });
    user.click("pBtn_Confirm");
    // Any completed download ends this wait, so none may be in the list beforehand.
    journey.measure("download of 5 minutes",
                    [] { return !g_pMainWindow->findChild<QtTableModel *>()->CompleteDataVector().isEmpty(); });

    journey.rest();
    useToolbar(user, "pBtn_SwitchTimeLine");
    user.click("WgtSelectTimeLine/pBtn_Choice2");
    // The recording from the cloud may still be playing right after the click, so the type of
    // timeline has to have changed too.
    journey.measure("playback from the card", [] {
        return current().controls.timelineType == VIEW_TIMELINE_SD_CARD && isPlaying() && current().position > 0;
    });
    jump("seek on the card", [&] { user.click("pBtn_Backward"); });
    useToolbar(user, "pBtn_Live");
}

void openMenus(User &user, Journey &journey)
{
    journey.rest();
    // The parts before this one did not open this camera by its row, so its menu and settings are
    // met for the first time.
    user.click(tour::row(user, tree, "WW24011103"), Qt::RightButton);
    journey.measure("camera menu", [] { return isShown("deviceMenu"); });
    user.click("pBtn_DeviceLabel");
    journey.measure("camera labels", [] { return isShown("label_8"); });
    // One Escape for the labels and one for the menu beneath them.
    user.press(Qt::Key_Escape);
    user.press(Qt::Key_Escape);
    journey.rest();
    user.click(tour::row(user, tree, "WW24011103"), Qt::RightButton);
    user.click("pBtn_DeviceSetting");
    journey.measure("camera settings: window", [] { // it opens at once, but then has only the camera's name
        // The label does not exist until the window has been built, and is empty until the details
        // arrive.
        const auto *id = g_pMainWindow->findChild<QLabel *>("lab_DeviceId");
        return id && !id->text().isEmpty();
    });
    journey.measure("camera settings: all tabs", [] {
        const auto *pages = g_pMainWindow->findChild<QStackedWidget *>("stgWgt_Main");
        for (int page = 0; page < pages->count(); ++page) {
            if (!pages->widget(page)->isEnabled()) // it is still loading
                return false;
        }
        // The loop alone would also accept a stack without pages.
        return isShown("pBtn_StorageSetting");
    });
    user.click("WgtModalBase/pBtn_Close");
}

void listAlarms(User &user, Journey &journey)
{
    journey.rest();
    useToolbar(user, "pBtn_Message");
    const auto *cards = user.withWidget<QListView>(
        "m_pWgtEventList/listView", [](auto &list) { return static_cast<const ModelListView *>(list.model()); });
    // Returns one flag for each alarm, true if its picture is there. Each row has four places;
    // those without an alarm, as at the end of the last row, give a null pointer and are left out.
    const auto thumbnails = [=] {
        std::vector<bool> found;
        for (int row = 0; row < cards->rowCount(); ++row) {
            for (int column = 0; column < 4; ++column) {
                if (const auto *card =
                        cards->cellData(cards->index(row, 0), column, 4).value<const LISTVIEW_ITEM_INFO *>())
                    found.push_back(!card->thumbnail.isNull());
            }
        }
        return found;
    };
    journey.measure("alarm list: rows", [=] { return !thumbnails().empty(); });
    // No flags at all would pass as well, so the wait for rows has to come first.
    journey.measure("alarm list: all pictures", [=] {
        const std::vector<bool> found = thumbnails();
        return std::find(found.begin(), found.end(), false) == found.end();
    });
    user.click("WgtModalBase/pBtnClose");
}

void listFaces(User &user, Journey &journey)
{
    journey.rest();
    user.click("m_pBtnFaceLib");
    journey.measure("face library: rows", [] { return !g_pMainWindow->findChildren<FaceItem *>().isEmpty(); });
    // The rows can be there while a modal window still blocks the page, so this is timed
    // separately, from the same click.
    journey.measure("face library: usable", [] { return !QApplication::activeModalWidget(); });
    journey.rest();
    user.click("pBtn_Record");
    const auto *records = tour::inGui([] { return g_pMainWindow->findChild<FaceTableModel *>(); });
    journey.measure("face records: rows",
                    [=] { return records->rowCount() > 0 && !QApplication::activeModalWidget(); });
    journey.measure("face records: all portraits", [=] {
        for (int row = 0; row < records->rowCount(); ++row) {
            const JxSuspectAlertModel &record = *FaceTableModel::recordAt(records->index(row, 0));
            // The second portrait must be there exactly when the record has an address for it.
            // Without an address, a missing portrait is complete; with one, it is still loading.
            if (record.picture.isNull() || record.suspectPicture.isNull() != record.suspectPicUrl.isEmpty())
                return false;
        }
        return true;
    });
}

void openPages(User &user, Journey &journey)
{
    const std::pair<const char *, const char *> pages[] = {{"m_pBtnQuorvale", "villageHome"},
                                                           {"m_pBtnBigScreen", "dataScreen"},
                                                           {"m_pBtnOfflineAlarm", "offlineAlarms"},
                                                           {"m_pBtnAlarmCenter", "alarmCentre"},
                                                           {"m_pBtnHalvesk", "speaker"},
                                                           {"m_pBtnEMergencyPropagation", "publicity"}};
    for (const auto &[button, name] : pages) {
        journey.rest();
        user.click(button);
        const tour::WebPage page(user, name);
        // Constructing the page has already done the waiting, so the condition holds at once and
        // this just prints the time.
        journey.measure(name, [] { return true; });
    }
    journey.rest();
    user.click("m_pBtnAppStore");
    journey.measure("applications", [] { return isShown("m_Item1_2"); });
}

void travel(User &user)
{
    Journey journey(user);
    // The order matters: signing in creates the main window that the other parts search, and
    // playBack continues with the camera that watch leaves playing.
    for (const auto part : {signIn, openLargeBranch, watch, playBack, openMenus, listAlarms, listFaces, openPages})
        part(user, journey);
}

void prepare()
{
    tour::service().generate(1, largeBranchSize);
    // The variable is certain to be set here, because the case is not created without it. Text
    // that is no number gives a distance of 0.
    tour::service().setDistance(std::chrono::milliseconds(std::atoi(std::getenv("DORVIK_DISTANCE"))));
}

} // namespace

// Without the variable the pointer stays null and no case is constructed, so an ordinary run does
// not include this one.
static const auto roundTrips =
    std::getenv("DORVIK_DISTANCE") ? std::make_unique<tour::TestCase>("RoundTrips", travel, prepare) : nullptr;
