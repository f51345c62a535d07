/*
 * Drives the label menu, the label editor and the layout of label chips against a test service,
 * and compares the requests sent, the data held in the client and what the service has afterwards.
 * A menu is first asked to show labels, needs settle() to take in the responses, and saves a
 * changed choice when it is hidden. The editor reads the labels when it opens, creates new labels
 * on confirmation and then gives the ticked ones to the chosen cameras. Faults added to the
 * service make requests fail or come late, and must be added before the step that sends them.
 */
#include "PanelTest.h"

#include <devicetree/labels/FlowLayout.h>
#include <devicetree/labels/LabelChip.h>
#include <devicetree/labels/PopupDeviceLabelFeature.h>
#include <devicetree/labels/WgtDeviceLabel.h>

#include <QCheckBox>
#include <QLineEdit>
#include <QListView>
#include <QPointer>

namespace {

const QString sortingLine = "WW24014003", loadingBay = "WW24014005";

// What the service has for a camera.
QStringList labelsAtService(const QString &deviceId)
{
    QJsonObject reply;
    // The service has its own ids, made of "SN" and the last five characters, so WW24014005 is
    // asked for as SN14005.
    BmsNetClient::getDevLabel("SN" + deviceId.right(5), reply);
    QStringList names;
    // A reply without `data` gives an empty list, because toArray() of a missing value is an empty
    // array.
    for (const Label &label : labelsFromJson(reply["data"].toArray()))
        names << label.name;
    return names;
}

// Opens branch 140 before each test, so that its cameras are known to the client and have rows in
// the tree.
class LabelMenu : public PanelTest
{
protected:
    LabelMenu() { open(tree, {"140"}); }

    // The menu must have been asked to show labels and have settled, or there are no check boxes
    // to find. A click toggles, so an id that is given twice ends as it began, and an empty list
    // closes the menu unchanged.
    void tickAndClose(const QList<int> &labelIds)
    {
        menu.show();
        for (const int id : labelIds)
            find(qPrintable(QString("label_%1").arg(id)), &menu)->click();
        // Hiding the menu is what saves the choice; settle() then lets the request and its
        // response pass before a test looks at the result.
        menu.hide();
        settle();
    }

    PopupDeviceLabelFeature menu;
};

// Holds an editor of its own beside the panel. Its tests call openEditor() themselves, because
// some must add faults or change stored data before the editor reads its labels.
class LabelEditor : public PanelTest
{
protected:
    void openEditor()
    {
        editor.ShowWgt();
        editor.show();
        editor.adjustWgtLabelHeight();
        settle();
        // The editor has its own tree of cameras, so branch 140 must be opened here as well before
        // tickCamera() can find a row.
        open(source, {"140"});
    }

    void tickCamera(const QString &id) { click(source, cameraRow(source, id), Qt::LeftButton, 40); }
    // Gives nullptr when there is no chip of that name, which the tests use to check that a name
    // was refused.
    LabelChip *chip(const QString &name) const { return editor.findChild<LabelChip *>("chip_" + name); }

    void typeLabel(const QString &name)
    {
        find("pBtnCustom", &editor)->click();
        find<QLineEdit>("lineEdit", &editor)->setText(name);
        find("pBtnTextDetermine", &editor)->click();
    }

    void deleteLabel(const QString &name)
    {
        find("pBtn", chip(name))->click();
        find("pBtnDelete", &editor)->click();
    }

    WgtDeviceLabel editor;
    // Looked up inside `editor`, so it has to be declared after it: members are initialised in the
    // order of their declaration.
    StoreDelegateBase *const source = find<StoreDelegateBase>("treeView_Org", &editor);
};

} // namespace

TEST_F(LabelMenu, SavesAChangedChoiceInItsOrderAndWithinTheLimit)
{
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay)); // it has labels 5 and 6
    settle();
    tickAndClose({});
    // Closing without a change must not send the same labels again.
    EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 0);

    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    // The camera starts with 5 and 6. The first click on 5 takes it away, the second appends it
    // behind 6, then 1, 2 and 3 fill the five places and 4 is refused. That leaves 6, 5, 1, 2, 3.
    tickAndClose({5, 5, 1, 2, 3, 4});
    EXPECT_EQ(device(loadingBay)->GetLabelList(), (QVariantList{6, 5, 1, 2, 3}));
    // The name shown for a camera is that of its first label, which is now 6.
    EXPECT_EQ(device(loadingBay)->GetLabelName(), "停车 Parking");
    EXPECT_EQ(labelsAtService(loadingBay).size(), 5);

    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    tickAndClose({});
    // The one request is that of the second closing; the third opening and closing has added none.
    EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 1);
}

TEST_F(LabelMenu, SaysThatItCouldNotReadTheLabelsAndChangesNone)
{
    // The camera's own labels and the organisation's list are separate requests. The left-click
    // menu is tested with a failure of the first, the sort menu with a failure of the second, and
    // the right-click menu with either, since it needs both.
    const std::string ofCamera = "api/v1/cameras/getCameraLabel/SN14005";
    const std::string ofOrganisation = "api/v1/branches/labelList";
    using Show = std::function<bool()>;
    const Show ownLabels = [&] { return menu.leftClickedShowWgt(loadingBay); };
    const Show allLabels = [&] { return menu.rightClickedShowWgt(loadingBay); };
    const Show sortOrder = [&] { return menu.labelSortShowWgt(); };
    for (const auto &[path, show] : {std::pair(ofCamera, ownLabels),
                                     {ofCamera, allLabels},
                                     {ofOrganisation, allLabels},
                                     {ofOrganisation, sortOrder}}) {
        device(loadingBay)->setLabels({});
        service.addFault(path, {Fault::Code, 500});
        // Showing still succeeds, because the failure becomes known only with the response.
        ASSERT_TRUE(show());
        settle();
        menu.show();
        const auto *message = find<QLabel>("label_failure", &menu);
        ASSERT_TRUE(message && message->isVisible()) << path;
        // Without check boxes there is no choice to save, so that closing the menu can't mistake
        // an unread list for an empty one and clear the camera's labels.
        EXPECT_TRUE(menu.findChildren<QCheckBox *>().isEmpty()) << path;
        menu.hide();
        settle();
    }
    EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 0);
    EXPECT_EQ(device(loadingBay)->GetLabelList(), (QVariantList{5, 6}));
    EXPECT_EQ(data->GetDevSortRole(), DEV_SORT_DEFAULT);

    // The faults are used up by now, so this opening reads everything. The message must be gone
    // and not just be covered by the check boxes.
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    EXPECT_FALSE(menu.findChildren<QCheckBox *>().isEmpty());
    EXPECT_EQ(find<QLabel>("label_failure", &menu), nullptr);
}

TEST_F(LabelMenu, KeepsTheLabelsOfACameraThatOnlyASearchHasFound)
{
    const QString staffEntrance = "WW24011305"; // in a branch that the tree has not loaded
    // The search makes the camera known to the client although its branch has no rows for it; 0
    // means success.
    ASSERT_EQ(BmsNetClient::searchBranchCameras(staffEntrance, false), 0);
    ASSERT_TRUE(menu.rightClickedShowWgt(staffEntrance));
    settle();
    tickAndClose({});
    EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 0);

    ASSERT_TRUE(menu.rightClickedShowWgt(staffEntrance));
    settle();
    tickAndClose({5});
    // The whole list is sent on each save. If the menu had not known the camera's earlier labels,
    // 5 would have replaced them and just one would be left.
    EXPECT_EQ(labelsAtService(staffEntrance).size(), 3);
}

TEST_F(LabelMenu, KeepsWhatAnotherOperatorHasChangedMeanwhile)
{
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    QJsonObject reply;
    // These calls go straight to the service and stand for the other operator: label 6 is deleted,
    // "new" is created, and the camera now has 1 and 5.
    BmsNetClient::delStoreCustomLabel("100", {6}, reply);
    BmsNetClient::addStoreCustomLabel("100", {"new"}, reply);
    // `reply` now holds the response to the second call. The service chooses the id, so the test
    // has to read it from there.
    const int newLabel = labelsOfReply(reply).value().first().id;
    ASSERT_EQ(BmsNetClient::updateDevRelationLabel({"SN14005"}, {1, 5}), 200);

    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    ASSERT_TRUE(find(qPrintable(QString("label_%1").arg(newLabel)), &menu));
    // Starting from 1 and 5, the two clicks make four labels. Had the menu kept its earlier 5 and
    // 6, it would send the deleted 6 again.
    tickAndClose({2, newLabel});
    EXPECT_EQ(labelsAtService(loadingBay).size(), 4);
}

TEST_F(LabelMenu, ShowsWhatIsKnownWhileItAsksForChanges)
{
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    ASSERT_EQ(BmsNetClient::updateDevRelationLabel({"SN14005"}, {1}), 200); // by another operator

    // Keeps the organisation's list away for two seconds, while the labels read at the first
    // opening can be shown at once.
    service.addFault("api/v1/branches/labelList", {Fault::Slow, 2000});
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    menu.show();
    auto *known = find<QCheckBox>("label_5", &menu);
    ASSERT_TRUE(known && known->isChecked());
    // childAt() gives the child that a click at this point would reach, so a different result
    // shows that the check box is visible but out of reach until the responses are there.
    EXPECT_NE(menu.childAt(known->mapTo(&menu, known->rect().center())), known) << "it can't be clicked yet";
    menu.hide();
    settle();
    // The one request counted is that of the other operator above. A save from the closed menu
    // would have written the outdated 5 and 6 over it.
    EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 1) << "closing the menu has saved nothing";

    // With the responses taken in, the menu shows what the other operator left: 1 and no longer 5.
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    menu.show();
    EXPECT_FALSE(find<QCheckBox>("label_5", &menu)->isChecked());
    EXPECT_TRUE(find<QCheckBox>("label_1", &menu)->isChecked());
}

TEST_F(LabelMenu, TakesBackAChoiceThatCouldNotBeSaved)
{
    service.addFault("api/v1/cameras/updateCameraLabel", {Fault::Code, 500});
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    tickAndClose({1});
    // The menu may show the new choice before the service has agreed, but after a failure the
    // client must hold 5 and 6 again, as the service still does.
    EXPECT_EQ(device(loadingBay)->GetLabelList(), (QVariantList{5, 6}));
    EXPECT_TRUE(toasts.take().contains("The change could not be saved, please try again"));
}

TEST_F(LabelMenu, SavesTheLastOfTwoQuickChanges)
{
    // The first save is answered half a second late.
    service.addFault("api/v1/cameras/updateCameraLabel", {Fault::Slow, 500});
    for (const int label : {1, 2}) {
        ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
        settle();
        menu.show();
        find(qPrintable(QString("label_%1").arg(label)), &menu)->click();
        menu.hide();
        // Makes sure that the first change is on its way before the second begins. In the second
        // round the count is already above zero, so this returns at once.
        ASSERT_TRUE(waitFor([&] { return requestCount("api/v1/cameras/updateCameraLabel") > 0; }));
    }
    settle();
    // The second choice must build on the first: 5 and 6, then 1, then 2. Starting again from the
    // service's older state would lose label 1.
    EXPECT_EQ(device(loadingBay)->GetLabelList(), (QVariantList{5, 6, 1, 2}));
    EXPECT_EQ(labelsAtService(loadingBay).size(), 4);
}

TEST_F(LabelMenu, SortsTheTreeByTheChosenLabels)
{
    ASSERT_TRUE(menu.labelSortShowWgt());
    settle();
    tickAndClose({});
    // Closing the sort menu with nothing ticked must not switch to an empty label order.
    EXPECT_EQ(data->GetDevSortRole(), DEV_SORT_DEFAULT);

    ASSERT_TRUE(menu.labelSortShowWgt());
    settle();
    tickAndClose({5});
    EXPECT_EQ(data->GetDevSortRole(), DEV_SORT_LABEL);
    // Row 0 below its branch, so the camera has moved ahead of the others there.
    EXPECT_EQ(cameraRow(tree, sortingLine).row(), 0);

    // The chosen order has to survive a new sign-in. The tree is built anew by then, so branch 140
    // must be opened again before its rows can be compared.
    core->RequestLogout(false);
    signIn(firstUser);
    emit data->signalLoginFinish();
    settle();
    open(tree, {"140"});
    // Arriving online states can reorder the tree too, and must not replace the order by labels.
    emit data->signalUpdateStoreStatus("140", tree->GetModel()); // the online states have arrived
    EXPECT_EQ(data->GetDevSortRole(), DEV_SORT_LABEL);
    EXPECT_EQ(cameraRow(tree, sortingLine).row(), 0);

    core->RequestLogout(false);
    // Has to happen between sign-out and sign-in, because the role is decided during signIn(); it
    // is checked right after it. A role left from the session before would show up here.
    store("100")->setLabelList({}); // as in an organisation without such an order
    signIn(firstUser);
    EXPECT_EQ(data->GetDevSortRole(), DEV_SORT_DEFAULT);
}

TEST_F(LabelMenu, UntickingTheLastLabelEndsTheSortOrder)
{
    for (const int role : {DEV_SORT_DEFAULT, DEV_SORT_ONLINE}) {
        // The rounds depend on each other: the first ticks 5 and leaves it chosen, so the same
        // click in the second unticks it.
        for (const bool isTicked : {true, false}) {
            ASSERT_TRUE(menu.labelSortShowWgt());
            settle();
            // The role changes after the sort menu has read its labels and before it closes.
            // Unticking the last label may then end the label order, but not the online order that
            // was chosen in between.
            if (!isTicked && role != DEV_SORT_DEFAULT)
                data->SetDevSortRole(role); // chosen meanwhile
            tickAndClose({5});
            EXPECT_EQ(data->GetDevSortRole(), isTicked ? DEV_SORT_LABEL : role);
        }
        // The labels of the sort order are held at the organisation, 100, so an ended order must
        // leave nothing there for the next sign-in.
        EXPECT_TRUE(store("100")->GetLabelList().isEmpty());
    }
}

TEST_F(LabelMenu, CountsNoDeletedLabelsInTheSortOrder)
{
    store("100")->setLabelList({1, 2, 3, 4, 6}); // as many as may be chosen
    QJsonObject reply;
    // Five labels are stored, but 6 no longer exists. If it still counted, the limit would be
    // reached and the click on 5 refused; as it doesn't, 1, 2, 3, 4 and 5 fit.
    BmsNetClient::delStoreCustomLabel("100", {6}, reply);
    ASSERT_TRUE(menu.labelSortShowWgt());
    settle();
    tickAndClose({5});
    EXPECT_EQ(store("100")->GetLabelList(), (QVariantList{1, 2, 3, 4, 5}));
}

TEST_F(LabelEditor, CreatesALabelOnceAndGivesItToTheRemainingCameras)
{
    openEditor();
    // The hyphen, the space and the full-width mark are dropped, which leaves "abc". The second
    // entry is then a duplicate and must not add another chip.
    typeLabel("a-b c！");
    typeLabel("abc");
    ASSERT_EQ(editor.findChildren<LabelChip *>("chip_abc").size(), 1);
    chip("abc")->box()->click();
    find("CheckBox_3", &editor)->click();
    for (const QString &id : {QString("WW24014001"), sortingLine, loadingBay})
        tickCamera(id);

    // Puts the three ticked cameras into the list of chosen ones. The first row, WW24014001, is
    // then ticked there and taken out, which leaves two.
    find("m_pBtnAddDev", &editor)->click();
    auto *chosen = find<QListView>("listView", &editor);
    click(chosen, chosen->model()->index(0, 0), Qt::LeftButton, 40);
    find("m_pBtnDelDev", &editor)->click();
    EXPECT_EQ(chosen->model()->rowCount(), 2);
    // Taking a camera off the list must clear its tick in the tree too, or the two would disagree
    // about what gets saved.
    EXPECT_EQ(store_node::of(cameraRow(source, "WW24014001"))->info.device.checkState, CHECK_UNTICKED);

    const QSignalSpy closed(&editor, &WgtDeviceLabel::signalClose);
    // Queued before the real click, so that it runs while that click waits for its response. This
    // is a double click by an impatient operator: it must neither create the label twice nor close
    // the editor twice.
    QTimer::singleShot(0, [&] { find("pBtnDetermine", &editor)->click(); });
    find("pBtnDetermine", &editor)->click();
    EXPECT_EQ(closed.size(), 1);
    EXPECT_EQ(requestCount("api/v1/branches/addLabel"), 1);
    EXPECT_EQ(labelsAtService(sortingLine), (QStringList{"社区", "abc"}));
    // The editor replaces labels instead of adding to them: this camera had 5 and 6 before.
    EXPECT_EQ(labelsAtService(loadingBay), (QStringList{"社区", "abc"}));
    EXPECT_EQ(labelsAtService("WW24014001"), (QStringList{"入口 Entrance", "停车 Parking"}));
    EXPECT_EQ(device(sortingLine)->GetLabelName(), "社区");
}

TEST_F(LabelEditor, ListsTheCamerasThatItWouldLabel)
{
    openEditor();
    const QAbstractItemModel *const list = find<QListView>("listView", &editor)->model();
    // Reads the rows anew on each call, so the same lambda can be used before and after a change.
    const auto listed = [=] {
        QStringList ids;
        for (int row = 0; row < list->rowCount(); ++row)
            ids << store_node::of(list->index(row, 0))->info.device.deviceId;
        return ids;
    };
    tickCamera(sortingLine);
    find("m_pBtnAddDev", &editor)->click();
    tickCamera(loadingBay);
    // The second camera was ticked after the button was pressed, and must join the list without
    // another press. Unticking the first in the tree takes it out in the same way.
    EXPECT_EQ(listed(), (QStringList{sortingLine, loadingBay}));
    tickCamera(sortingLine);
    EXPECT_EQ(listed(), QStringList{loadingBay});
}

TEST_F(LabelEditor, RefusesThePresetsNamesInBothLanguages)
{
    openEditor();
    // Changes the visible text as a translation would. The preset keeps its Chinese name beside
    // it, so both have to be refused, while "community" differs in case and is a name of its own.
    find("CheckBox_3", &editor)->setText("Community");
    for (const char *name : {"社区", "Community", "community"})
        typeLabel(name);
    EXPECT_FALSE(chip("社区"));
    EXPECT_FALSE(chip("Community"));
    EXPECT_TRUE(chip("community"));
}

TEST_F(LabelEditor, StaysOpenUntilItsNewLabelsExist)
{
    openEditor();
    const QSignalSpy closed(&editor, &WgtDeviceLabel::signalClose);
    find("pBtnCustom", &editor)->click();
    find<QLineEdit>("lineEdit", &editor)->setText("new");
    // Confirming the editor while a name is still being typed first turns that name into a chip.
    // The editor stays open, so that the label can still be ticked.
    find("pBtnDetermine", &editor)->click();
    ASSERT_TRUE(chip("new")) << "the name had not been confirmed";
    chip("new")->box()->click();
    chip("办公 Office")->box()->click();
    tickCamera(sortingLine);

    // The two failures differ at the service: after the error code the label does not exist, after
    // the cut-off response it does, though the editor reports both as failures.
    for (const Fault &fault : {Fault{Fault::Code, 500}, Fault{Fault::CutOff}}) {
        service.addFault("api/v1/branches/addLabel", fault);
        find("pBtnDetermine", &editor)->click();
        EXPECT_TRUE(toasts.take().contains("The change could not be saved, please try again"));
        // The cameras must wait until the new label has an id, otherwise they would be saved
        // without it.
        EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 0);
        EXPECT_EQ(closed.size(), 0);
    }
    // The third attempt must find the label from the cut-off request and go on to the cameras.
    // Creating it again would make three requests.
    find("pBtnDetermine", &editor)->click();
    EXPECT_EQ(requestCount("api/v1/branches/addLabel"), 2) << "the cut-off response was a success";
    // The preset comes before the new label although its box was ticked later.
    EXPECT_EQ(labelsAtService(sortingLine), (QStringList{"办公 Office", "new"}));
    EXPECT_EQ(closed.size(), 1);
}

TEST_F(LabelEditor, StaysOpenUntilTheCamerasHaveTheirLabels)
{
    openEditor();
    find("CheckBox_3", &editor)->click();
    tickCamera(sortingLine);
    // Taken before the save, to compare with what the client holds after the failure.
    const QVariantList former = device(sortingLine)->GetLabelList();
    const QSignalSpy closed(&editor, &WgtDeviceLabel::signalClose);
    service.addFault("api/v1/cameras/updateCameraLabel", {Fault::Code, 500});
    find("pBtnDetermine", &editor)->click();
    EXPECT_EQ(device(sortingLine)->GetLabelList(), former);
    EXPECT_TRUE(toasts.take().contains("The change could not be saved, please try again"));
    EXPECT_EQ(closed.size(), 0);

    // Nothing is ticked again here: the open editor has kept its labels and cameras, so a second
    // click is enough.
    find("pBtnDetermine", &editor)->click();
    EXPECT_EQ(labelsAtService(sortingLine), QStringList{"社区"});
    EXPECT_EQ(closed.size(), 1);
}

TEST_F(LabelEditor, GivesNoPresetWhoseIdItCouldNotRead)
{
    // Must be added before the editor opens, since that is when the ids of the presets are read.
    service.addFault("api/v1/branches/labelList", {Fault::Empty});
    openEditor();
    find("CheckBox_3", &editor)->click();
    tickCamera(sortingLine);
    find("pBtnDetermine", &editor)->click();
    // The preset's id is unknown, so nothing may be sent for the camera; the operator gets one
    // message instead.
    EXPECT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 0);
    EXPECT_EQ(toasts.take(), QStringList{"The change could not be saved, please try again"});
}

TEST_F(LabelEditor, GivesAPresetThatTheServiceDoesNotList)
{
    // The preset is matched to the service's list by this property. With a name that isn't in the
    // list, the reading succeeds but gives no id, unlike the failed reading in the test before.
    find("CheckBox_3", &editor)->setProperty("labelName", "not listed");
    openEditor();
    find("CheckBox_3", &editor)->click();
    tickCamera(sortingLine);
    find("pBtnDetermine", &editor)->click();
    ASSERT_EQ(requestCount("api/v1/cameras/updateCameraLabel"), 1);
    const std::string body = service.requests("api/v1/cameras/updateCameraLabel")[0].body;
    // Such a preset is sent with id 0, which shows that it was neither dropped nor taken for a
    // failure.
    EXPECT_EQ(GetJsonArray(JsonObjectFromString(body.c_str()), "labelIds"), QJsonArray{0});
}

TEST_F(LabelEditor, KeepsTheStoredLabelsWhenItCouldNotReadThem)
{
    // Stored before the editor opens, so that there is something to lose when the empty response
    // arrives and the editor is confirmed.
    const QJsonArray stored = labelsToJson({{7, Label::Custom, "Office", "100"}});
    store("100")->setLabels(stored);
    service.addFault("api/v1/branches/labelList", {Fault::Empty});
    openEditor();
    find("pBtnDetermine", &editor)->click();
    EXPECT_EQ(store("100")->GetLabels(), stored);
}

TEST_F(LabelEditor, RemovesAChipOnlyWhenTheServiceHasDeletedItsLabel)
{
    openEditor();
    for (const Fault &fault : {Fault{Fault::Code, 34521}, Fault{Fault::Code, 500}}) {
        service.addFault("api/v1/branches/removeLabel", fault);
        deleteLabel("办公 Office");
        EXPECT_TRUE(chip("办公 Office")->isVisible());
    }
    // Clears the messages of the first two failures, so that the next check sees just that of the
    // third.
    toasts.take();
    service.addFault("api/v1/branches/removeLabel", {Fault::NotJson}); // which gives no reason
    deleteLabel("办公 Office");
    EXPECT_TRUE(chip("办公 Office")->isVisible());
    EXPECT_EQ(toasts.take(), QStringList{"The change could not be saved, please try again"});

    // The chip may be freed during the deletion. The QPointer turns null in that case, where a
    // plain pointer would dangle in the check below.
    const QPointer<LabelChip> office = chip("办公 Office");
    const QSignalSpy closed(&editor, &WgtDeviceLabel::signalClose);
    // Confirming while the deletion is under way must not close the editor, and the editor must be
    // usable again once the deletion has ended.
    QTimer::singleShot(0, [&] { find("pBtnDetermine", &editor)->click(); }); // while the request waits
    deleteLabel("办公 Office");
    EXPECT_TRUE(!office || office->isHidden());
    EXPECT_EQ(closed.size(), 0);
    EXPECT_TRUE(editor.isEnabled());
}

TEST_F(LabelEditor, TakesADeletedLabelFromItsCameras)
{
    openEditor();
    ASSERT_EQ(device(loadingBay)->GetLabelList(), (QVariantList{5, 6}));
    deleteLabel("停车 Parking");
    // Label 6 has been deleted, and the client must take it off the camera at once, without
    // reading the camera again.
    EXPECT_EQ(device(loadingBay)->GetLabelList(), QVariantList{5});

    PopupDeviceLabelFeature menu;
    ASSERT_TRUE(menu.rightClickedShowWgt(loadingBay));
    settle();
    menu.show();
    // Saves 5 and 1. A forgotten 6 in the list would make the service refuse the whole change.
    find("label_1", &menu)->click();
    menu.hide();
    settle();
    EXPECT_EQ(labelsAtService(loadingBay).size(), 2) << "the service refuses a label that it doesn't have";
}

TEST_F(LabelEditor, TicksNoMoreOfAGroupThanTheServiceAllows)
{
    openEditor();
    QVector<QString> many;
    for (int i = 0; i < 60; ++i)
        many << QString("camera%1").arg(i);
    // Delivers a group of 60 made-up cameras as if the service had sent them, so no request is
    // needed.
    emit data->signalGetBmsStoreItems("140", {"inner"}, many, false, source->GetModel());
    const QModelIndex group = source->model()->index(0, 0, branchRow(source, "140"));

    click(source, group, Qt::LeftButton, 55);
    // The limit is 50, so the click ticks camera0 to camera49 and leaves camera50 to camera59
    // alone.
    EXPECT_EQ(data->GetCheckedDeviceIds(), many.mid(0, 50).toList());
    EXPECT_EQ(store_node::of(cameraRow(source, "camera50"))->info.device.checkState, CHECK_UNTICKED);
    // A group at its limit counts as ticked: the second click clears the 50 instead of trying the
    // remaining ten.
    click(source, group, Qt::LeftButton, 55);
    EXPECT_TRUE(data->GetCheckedDeviceIds().isEmpty());
}

TEST(FlowLayout, WrapsItemsAndLeavesNoGapForHiddenOnes)
{
    QWidget area;
    // No margin, 10 pixels between items in a row and 15 between rows.
    auto *layout = new FlowLayout(&area, 0, 10, 15);
    // An empty layout still counts as one row, and taking an item from it gives nullptr.
    EXPECT_EQ(layout->rowCountForWidth(100), 1);
    EXPECT_EQ(layout->takeAt(0), nullptr);

    QList<QWidget *> items;
    for (const int width : {40, 30, 40, 150, 20}) {
        items << new QWidget;
        items.last()->setFixedSize(width, 20);
        layout->addWidget(items.last());
    }
    area.show();
    // In a width of 100, 40 + 10 + 30 = 80 fits, but another 10 + 40 does not, so the third item
    // starts row two. The 150 is wider than the area and gets row three to itself; the 20 goes to
    // row four.
    EXPECT_EQ(layout->rowCountForWidth(100), 4);
    items[1]->hide();
    // With the 30 hidden, 40 + 10 + 40 = 90 fits in one row, which puts the third item at x = 50.
    // The rows are 20 high and 15 apart, so the next begin at 35 and 70, and the total height is
    // 70 + 20 = 90.
    layout->setGeometry({0, 0, 100, 200});
    EXPECT_EQ(items[2]->pos(), QPoint(50, 0));
    EXPECT_EQ(items[3]->pos(), QPoint(0, 35));
    EXPECT_EQ(items[4]->pos(), QPoint(0, 70));
    EXPECT_EQ(layout->heightForWidth(100), 90);
}
