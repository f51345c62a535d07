/*
 * Checks what happens when the operator clicks on or is signed out while a request waits for its
 * response. interrupt() slows the service down, starts an action and runs a second one as soon as
 * the action's request has gone out. signOutDuring() uses it with a sign-out, lets the late
 * responses arrive and then checks that they have brought nothing of the old session back. Where
 * an action consists of several requests, the tests also check that the later ones are not sent.
 * Menus and branches that a test starts from must be opened before the service becomes slow.
 */
#include "PanelTest.h"

#include <core/models/ModelPollingTask.h>
#include <devicetree/branches/JxSelectOrganization.h>
#include <devicetree/labels/LabelChip.h>
#include <devicetree/labels/WgtDeviceLabel.h>

#include <QCheckBox>
#include <QLineEdit>

namespace {

const QString sortingLine = "WW24014003", loadingBay = "WW24014005";

// The operator goes on clicking, or is signed out, while every response is two seconds late.
class LateResponses : public PanelTest
{
protected:
    LateResponses() { open(tree, {"140"}); }

    // Runs `action` with all responses late, and `interruption` while the request for `path` waits for its response.
    void interrupt(const std::string &path, const std::function<void()> &action,
                   const std::function<void()> &interruption)
    {
        service.addFault("*", {Fault::Slow, 2000, 1000});
        // An earlier request for the same path, as from opening a menu, must not set off the
        // interruption.
        const int earlierRequests = requestCount(path);
        bool wasInterrupted = false;
        // The action may itself wait for its response and return only afterwards. The timer fires
        // during that wait, so it has to be running before the action starts.
        QTimer poll;
        QObject::connect(&poll, &QTimer::timeout, [&] {
            // The flag is set before the interruption runs, because the interruption may process
            // events too and the timer would then start it a second time. std::exchange is reached
            // only once there is a new request, so the flag isn't set early.
            if (requestCount(path) > earlierRequests && !std::exchange(wasInterrupted, true))
                interruption();
        });
        poll.start(10);
        action();
        // Covers actions that return at once, and fails the test if the request was never sent.
        // The timer ends with this function, so its references to the local variables stay valid.
        EXPECT_TRUE(waitFor([&] { return wasInterrupted; }));
    }

    void signOutDuring(const std::string &path, const std::function<void()> &action)
    {
        interrupt(path, action, [&] { core->RequestLogout(false); });
        // The responses come after the sign-out. Checking before they have arrived would miss what
        // they might still add or open.
        settle();
        expectNothingOfTheSession();
    }

    // A late response could open a menu or dialog, select a camera, start polling or fill one of
    // the panel's trees, so each of these is checked.
    void expectNothingOfTheSession() const
    {
        EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
        EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
        EXPECT_EQ(data->GetCurrentDeviceId(), "");
        EXPECT_FALSE(VideoPollManager::Instance()->isPolling());
        for (const QTreeView *view : panel->findChildren<QTreeView *>())
            EXPECT_EQ(view->model()->rowCount(), 0) << qPrintable(view->objectName());
    }

    void openMenuOf(const QString &camera) { click(tree, cameraRow(tree, camera), Qt::RightButton); }

    void clickBadgeOf(const QString &camera)
    {
        // The label badge is at the right end of the row, so its position is counted back from the
        // width of the view.
        click(tree, cameraRow(tree, camera), Qt::LeftButton, tree->viewport()->width() - 40);
    }

    void pollBranch(const QString &id)
    {
        click(tree, branchRow(tree, id), Qt::RightButton);
        choose("storeMenu", "pBtn_OneKeyPoll");
    }

    void openMenuOfFirstTask()
    {
        find("m_pBtnPolling")->click();
        polling_node *task = nullptr;
        // The menu belongs to the task with id 1, the same one that a deletion names in its path.
        click(tasks, static_cast<ModelPollingTask *>(tasks->model())->GetModeIndexById(task, "1"), Qt::RightButton);
    }

    void openMenuOfAFollowedCamera()
    {
        // Follows the camera by a direct request, since the list of followed cameras needs an
        // entry before its menu can be opened.
        data->RequestSgFollowDevice({}, sortingLine);
        settle();
        find("m_pBtnFollow")->click();
        click(followed, firstChild(followed), Qt::RightButton);
    }

    static QModelIndex firstChild(const QTreeView *view)
    {
        // The first row below the first top-level row.
        return view->model()->index(0, 0, view->model()->index(0, 0));
    }

    bool onlyRequestContains(const std::string &path, const QString &text) const
    {
        const auto requests = service.requests(path);
        // Just one request may have been sent, so a second one for another camera fails the check
        // as well. Ids may be in the query or in the body, so both are searched.
        return requests.size() == 1 && QString::fromStdString(requests[0].query + requests[0].body).contains(text);
    }

    QTreeView *const tasks = find<QTreeView>("treeView_PollingTask");
    QTreeView *const followed = find<QTreeView>("treeView_Follow");
};

} // namespace

TEST_F(LateResponses, ABranchThatIsClickedTwiceEndsOpenWithEachRowOnce)
{
    const auto clickBranch = [&] { click(tree, branchRow(tree, "110")); };
    // The second click comes while the children are still loading. It must not close the branch
    // again, nor add its three rows twice.
    interrupt("api/v1/branches/110", clickBranch, clickBranch);
    settle();
    EXPECT_TRUE(tree->isExpanded(branchRow(tree, "110")));
    EXPECT_EQ(tree->model()->rowCount(branchRow(tree, "110")), 3);
}

TEST_F(LateResponses, OtherMenusDoNotChangeTheCameraOfAWaitingMenu)
{
    service.addFault("*", {Fault::Slow, 2000, 1000});
    // Queued first, so that it runs while the menu of the sorting line waits for its responses.
    // The clicks inside it must open no other menu.
    QTimer::singleShot(0, [&] {
        openMenuOf(loadingBay);
        clickBadgeOf(loadingBay);
        click(tree, branchRow(tree, "140"), Qt::RightButton);
        EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
    });
    openMenuOf(sortingLine);
    ASSERT_EQ(QApplication::activePopupWidget(), find<QWidget>("deviceMenu"));
    choose("deviceMenu", "pBtn_Follow");
    // The loading bay was clicked last, but the menu was opened for the sorting line and has to
    // act on that.
    EXPECT_TRUE(onlyRequestContains("v1/sg/add/device", sortingLine));
}

TEST_F(LateResponses, TheLabelMenuKeepsItsCameraThroughAnotherClickAndAReload)
{
    service.addFault("*", {Fault::Slow, 2000, 1000});
    QTimer::singleShot(0, [&] {
        clickBadgeOf(loadingBay);
        // The menu must therefore remember the camera's id and not its node in the tree, which no
        // longer exists when the label is chosen.
        tree->GetModel()->AppendBmsRootItems("100"); // frees the clicked node
    });
    clickBadgeOf(sortingLine);
    EXPECT_EQ(data->GetCurrentDeviceId(), sortingLine);
    choose("labelMenu", "label_5");
    find<QWidget>("labelMenu")->close();
    settle();
    // This is the service's id for the sorting line; the loading bay would be SN14005.
    EXPECT_TRUE(onlyRequestContains("api/v1/cameras/updateCameraLabel", "SN14003"));
}

TEST_F(LateResponses, OneKeyPollKeepsItsBranchWhenTheOperatorDecidesAgainstAnother)
{
    open(tree, {"110"});
    // Presses the entry directly, so that it can be used within the interruption while the first
    // poll still waits.
    const auto pollAnother = [&](const char *id) {
        click(tree, branchRow(tree, id), Qt::RightButton);
        find("pBtn_OneKeyPoll", find<QWidget>("storeMenu"))->click();
    };
    interrupt(
        "api/v1/pollinges", [&] { pollBranch("140"); },
        [&] {
            pollAnother("110"); // it has no cameras of its own
            // The question about branch 113 is answered with "cancel", which must end that request
            // alone and not the poll of branch 140.
            answering("pBtn_Cancel", [&] { pollAnother("113"); });
        });
    settle();
    // Kunshan is part of the name of branch 140, so the one new task was made for the branch
    // chosen first.
    EXPECT_TRUE(onlyRequestContains("api/v1/pollinges/add", "Kunshan"));
    EXPECT_TRUE(VideoPollManager::Instance()->isPolling());
}

TEST_F(LateResponses, ATaskThatIsRemovedWhileItsCamerasLoadGetsNoMenu)
{
    interrupt(
        "api/v1/pollinges/camerasPage", [&] { openMenuOfFirstTask(); },
        [&] {
            // Replaces the list of tasks by one with id 77. Task 1 is gone when its cameras
            // arrive, and its menu would have nothing to act on.
            emit data->signalGetPollSetting({QJsonObject{{"id", 77}, {"name", "Another"}}}, nullptr);
        });
    EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
}

TEST_F(LateResponses, SignOutWhileABranchLoads)
{
    signOutDuring("api/v1/branches/110/children", [&] { click(tree, branchRow(tree, "110")); });
}

TEST_F(LateResponses, SignOutBetweenTwoPagesOfABranch)
{
    service.generate(1, 45);
    // Makes the panel load the generated branches as after a sign-in.
    emit data->signalLoginFinish();
    settle();
    // Faults for a path are used in turn. This one takes the first page and lets it through almost
    // at once, so that the next one holds back the second page.
    service.addFault("api/v1/branches/camerasPage", {Fault::Slow, 1});
    service.addFault("api/v1/branches/camerasPage", {Fault::Held});
    click(tree, branchRow(tree, "1000012"));
    // The 20 rows of the first page show that loading is under way; release() then lets the second
    // page go on.
    ASSERT_EVENTUALLY(tree->model()->rowCount(branchRow(tree, "1000012")) == 20);
    signOutDuring("api/v1/branches/camerasPage", [&] { service.release(); });
}

TEST_F(LateResponses, SignOutDuringASearch)
{
    find<QLineEdit>("lineEdit_search")->setText("London");
    signOutDuring("api/v1/branches/search", [&] { find("pushButton")->click(); });
}

TEST_F(LateResponses, SignOutWhileTheDeviceMenuWaits)
{
    signOutDuring("v1/star/getCameraStar", [&] { openMenuOf(sortingLine); });
}

TEST_F(LateResponses, SignOutWhileTheLabelMenuWaits)
{
    signOutDuring("api/v1/config/getConfig", [&] { clickBadgeOf(sortingLine); });
}

TEST_F(LateResponses, SignOutWhileACameraIsFollowed)
{
    openMenuOf(sortingLine);
    signOutDuring("v1/star/getCameraStar", [&] { choose("deviceMenu", "pBtn_Follow"); });
    // Following first asks for the camera's state and adds the camera afterwards. After the
    // sign-out that second step must not be taken.
    EXPECT_EQ(requestCount("v1/sg/add/device"), 0);
}

TEST_F(LateResponses, SignOutWhileACameraIsUnfollowed)
{
    openMenuOfAFollowedCamera();
    signOutDuring("v1/sg/del/device", [&] { find("pBtn_FollowDevice")->click(); });
}

TEST_F(LateResponses, SignOutWhileACameraIsRemoved)
{
    openMenuOf(sortingLine);
    // Removing asks for confirmation, so the answer has to be prepared around the choice. The
    // sign-out comes while the camera is being unfollowed, the first step of a removal.
    signOutDuring("v1/sg/del/device", [&] { answering("pBtn_Confirm", [&] { choose("deviceMenu", "pBtn_Remove"); }); });
    // The sum is 0 only if the camera was neither deleted nor its share cancelled.
    EXPECT_EQ(requestCount("v1/device/delete") + requestCount("v1/device/share/cancel"), 0);
}

TEST_F(LateResponses, SignOutWhileOneKeyPollLooksForItsTask)
{
    signOutDuring("api/v1/pollinges", [&] { pollBranch("140"); });
    // The search for an existing task was cut short, so no new one may be created in its place.
    EXPECT_EQ(requestCount("api/v1/pollinges/add"), 0);
}

TEST_F(LateResponses, SignOutWhileOneKeyPollSavesItsTask)
{
    signOutDuring("api/v1/pollinges/add", [&] { pollBranch("140"); });
}

TEST_F(LateResponses, SignOutWhileTheTaskMenuWaits)
{
    signOutDuring("api/v1/pollinges/camerasPage", [&] { openMenuOfFirstTask(); });
}

TEST_F(LateResponses, SignOutWhileATaskIsDeleted)
{
    openMenuOfFirstTask();
    signOutDuring("api/v1/pollinges/1",
                  [&] { answering("pBtn_Confirm", [&] { choose("pollingMenu", "pBtn_DeletePoll"); }); });
}

TEST_F(LateResponses, SignOutWhileTheLabelEditorOpens)
{
    WgtDeviceLabel editor;
    signOutDuring("api/v1/branches/labelList", [&] { editor.ShowWgt(); });
    // The labels arrive after the sign-out and must not become chips.
    EXPECT_TRUE(editor.findChildren<LabelChip *>().isEmpty());
}

TEST_F(LateResponses, SignOutWhileTheLabelEditorCreatesALabel)
{
    WgtDeviceLabel editor;
    editor.ShowWgt();
    settle();
    find<QLineEdit>("lineEdit", &editor)->setText("new");
    find("pBtnTextDetermine", &editor)->click();
    find("CheckBox_3", &editor)->click();
    // Sets the ticked cameras directly, without going through the editor's tree.
    data->SetCheckedDeviceIds({sortingLine});
    signOutDuring("api/v1/branches/addLabel", [&] { find("pBtnDetermine", &editor)->click(); });
    // The label's response comes after the sign-out, so its id must not be given to a camera.
    EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 0);
}

TEST_F(LateResponses, ASignOutClosesAMenuThatIsOpen)
{
    JxSelectOrganization branches;
    branches.show();
    // The tree of this window is loaded again for each use, since sign-outs come before it is
    // opened.
    const auto openBranchMenu = [&] {
        branches.RefreshRoot();
        settle();
        auto *view = find<QTreeView>("treeView", &branches);
        click(view, firstChild(view), Qt::RightButton);
    };
    // The camera's menu comes first: it needs branch 140, which the constructor has opened and
    // which is not opened again after the sign-ins below.
    const std::function<void()> menus[] = {[&] { openMenuOf(sortingLine); }, [&] { openMenuOfFirstTask(); },
                                           [&] { openMenuOfAFollowedCamera(); }, openBranchMenu};
    for (const auto &openMenu : menus) {
        openMenu();
        ASSERT_NE(QApplication::activePopupWidget(), nullptr);
        core->RequestLogout(false);
        // Checked without settle(), so the sign-out itself has to close the menu and not some
        // later event.
        expectNothingOfTheSession();

        // The next menu needs a session again, with its trees loaded.
        signIn(firstUser);
        emit data->signalLoginFinish();
        settle();
    }
}
