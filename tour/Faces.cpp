/*
 * Plays through the face pages of the client as a user would: managing the libraries, managing the
 * records, and receiving alarms that are pushed to the client. The small functions at the top wait
 * for a state or carry out one gesture, and the three test cases at the end are built from them.
 * Within a test case, the steps share the session and the data of the service, so a step relies on
 * what the earlier ones added, deleted or left open, and the expected counts follow from that
 * order.
 */
#include "support/AlarmPopups.h"
#include "support/OtherProgram.h"
#include "support/Push.h"
#include "support/QrCode.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvDataCore.h>
#include <pages/alarms/pushed/JxSuspectAlertDlg.h>
#include <pages/faces/library/FaceItem.h>
#include <pages/faces/records/FaceTableModel.h>
#include <restmgr/JxWebImageManager.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <Fennick/WgtLoading.h>

#include <QApplication>
#include <QComboBox>
#include <QDateTime>
#include <QJsonDocument>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QTableView>
#include <QTreeView>

using tour::say;
using tour::Spot;
using tour::User;

namespace {

QString serviceUrl(const QString &path)
{
    return QString::fromStdString(tour::service().url()) + '/' + path;
}

// Goes by the order in which findChildren() returns the cards, on which the comparisons by index
// and by list rely. It reads widgets, so outside the condition of a wait it is called through
// tour::inGui().
QStringList cardNames()
{
    QStringList names;
    for (const FaceItem *card : g_pMainWindow->findChildren<FaceItem *>())
        names.append(card->findChild<QLabel *>("pLbl_name")->text());
    return names;
}

// The model holds one page, not the whole result: 45 records appear as 20, 20 and 5.
int recordCount()
{
    return g_pMainWindow->findChild<FaceTableModel *>()->rowCount();
}

// Any modal window counts as loading. A dialog must therefore be closed before expectCards() or
// expectRecords() can succeed.
bool isLoading()
{
    return QApplication::activeModalWidget() || g_pMainWindow->findChild<Fennick::WgtLoading *>();
}

void expectCards(User &user, int count)
{
    // The number alone could already be right while the old cards are still there and the new ones
    // are being fetched, so loading must have ended too.
    user.waitUntil(QString("%1 cards are shown").arg(count),
                   [=] { return cardNames().size() == count && !isLoading(); });
}

void expectRecords(User &user, int count)
{
    user.waitUntil(QString("%1 records are shown").arg(count), [=] { return recordCount() == count && !isLoading(); });
}

void waitForToastToClose(User &user)
{
    // findChild() finds hidden widgets as well, so the toast must have been deleted or detached
    // from the main window, not merely hidden.
    user.waitUntil("the toast has closed", [] { return !g_pMainWindow->findChild<QWidget *>("JxToastDlg"); });
}

// A point of a card in the first row.
Spot card(int index, QPoint point)
{
    // Takes the cards to follow each other at intervals of cardSize.width(): card(1, {100, 100})
    // is 100 pixels into the second card.
    return {"listWidget", point + QPoint(index * FaceItem::cardSize.width(), 0)};
}

// `percent` of the way across the cell.
Spot cell(User &user, int row, int column, int percent)
{
    // visualRect() counts from the viewport, which begins below the header, while the spot counts
    // from the table, hence mapToParent(). With a cell that starts at 400 and is 200 wide, 25
    // percent gives x = 450.
    return {"pWgt_table", user.withWidget<QTableView>("pWgt_table", [=](QTableView &table) {
                const QRect rect = table.visualRect(table.model()->index(row, column));
                return table.viewport()->mapToParent({rect.left() + rect.width() * percent / 100, rect.center().y()});
            })};
}

void choose(User &user, const char *box, int index)
{
    user.click(box);
    // Home makes the result independent of the current choice. Index 2 is then reached with two
    // presses of Down.
    user.press(Qt::Key_Home);
    for (int i = 0; i < index; ++i)
        user.press(Qt::Key_Down);
    user.press(Qt::Key_Return);
}

void answerFileDialog(User &user, const QString &text)
{
    user.waitFor("fileNameEdit");
    user.settle();
    // Sets the whole text at once instead of typing it. For several files, it is a row of quoted
    // paths, as makePhotos() returns it.
    tour::inGui(
        [&] { QApplication::activeModalWidget()->findChild<QWidget *>("fileNameEdit")->setProperty("text", text); });
    user.press(Qt::Key_Return);
}

void openFaces(User &user)
{
    tour::signIn(user);
    user.click("m_pBtnFaceLib");
    expectCards(user, 16);
}

void askToSignOut(User &user)
{
    // The entry for signing out is reached by way of the avatar, so the pointer has to go there
    // first.
    user.moveTo("lab_Avatar");
    user.click("AccountLogout");
    user.waitFor("pBtn_Confirm");
}

void signOut(User &user)
{
    askToSignOut(user);
    user.click("pBtn_Confirm");
    // The pages may be emptied later than the session ends, so callers wait for their empty lists
    // separately.
    user.waitUntil("the session has ended", [] { return !QvDataCore::Instance()->IsUserLogin(); });
}

// The service refuses the last of them, which is a BMP file in spite of its name.
QString makePhotos(const QTemporaryDir &folder)
{
    QString paths;
    int face = 200;
    for (const QString name : {"Ann.jpg", "Bo.png", "Cy.jpg"}) {
        // A QPixmap belongs in the GUI thread, so the download and the saving both happen there.
        const bool isSaved = tour::inGui([&] {
            QPixmap photo;
            JxWebImageManager::downloadImage(serviceUrl(QString("faces/snapshots/%1/1").arg(++face)), &photo, nullptr);
            // Without a format, save() goes by the suffix. The pictures come from the snapshots
            // 201, 202 and 203, and the third is written as BMP under the name Cy.jpg.
            return photo.save(folder.filePath(name), name == "Cy.jpg" ? "bmp" : nullptr);
        });
        EXPECT_TRUE(isSaved);
        paths += '"' + folder.filePath(name) + "\" ";
    }
    return paths;
}

void manageLibraries(User &user)
{
    user.step("the black list");
    openFaces(user);
    user.moveTo(card(1, {100, 100}));
    user.waitFor("pBtn_modify");

    user.step("a person is edited");
    user.click("pBtn_modify");
    user.replaceText("lineEdit_Name", "Lee <b>Park</b>");

    user.step("the search finds the new name");
    user.click("pBtn_add_Confirm");
    // value() returns an empty string when there are fewer than two cards, so the condition may be
    // checked while the list is being rebuilt.
    user.waitUntil("the card has changed", [] { return cardNames().value(1) == "Lee <b>Park</b>"; });
    user.click("pEdit_search");
    user.type("Park");
    user.press(Qt::Key_Return);
    expectCards(user, 1);

    user.step("photos for a new category");
    // Deletes the photos when it goes out of scope, so it has to live until they are uploaded.
    const QTemporaryDir folder;
    const QString photos = makePhotos(folder);
    user.click("pBtn_addFace");
    user.click("pBtn_Upload");
    answerFileDialog(user, photos);
    choose(user, "pBox_Types", 2);
    user.click("pEdit_TypeName");
    user.type("Guests");

    user.step("one photo is refused");
    user.click("pBtn_add_Confirm");
    EXPECT_TRUE(user.textOf("JxToastDlg/label_text").contains("not a JPEG or PNG file"));

    user.step("the new category holds the others");
    waitForToastToClose(user);
    user.click("pBtn_add_Cancel");
    // This is the filter of the page, not the box of the same kind in the dialog. The new category
    // is its third entry.
    choose(user, "pComboBox_types", 2);
    expectCards(user, 2);
    // The names of the new persons are those of the files without their suffix. Cy is absent
    // because its photo was refused.
    EXPECT_EQ(tour::inGui(cardNames), (QStringList{"Ann", "Bo"}));

    user.step("the import code");
    user.click("pBtn_QRcode");
    user.waitFor("lab_QRcode");
    user.settle();
    // Reads the code from the picture on the screen, so this covers its drawing as well as the
    // address in it. It has to be fully drawn, hence settle().
    EXPECT_EQ(QString(tour::readQrCode(user.screenshot())),
              serviceUrl("aiweb/faceSample?orgId=100&typeId=5&baseType=suspect"));

    user.step("deleting asks first");
    user.click("WgtModalBase/pBtn_Close");
    // Near the lower left corner of the first card, which selects Ann. Bo is the one left after
    // the deletion.
    user.click(card(0, {7, 252}));
    user.click("pBtn_deleteFace");
    user.waitFor("lab_Desc");

    user.step("the second page");
    user.click("pBtn_Confirm");
    expectCards(user, 1);
    EXPECT_EQ(tour::inGui(cardNames), QStringList{"Bo"});
    // Back to the first entry of the filter, with 18 cards on two pages: 17 from the start, two
    // added and one deleted.
    choose(user, "pComboBox_types", 0);
    expectCards(user, 16);
    user.click("pBtn_right");
    expectCards(user, 2);

    user.step("the white list is enabled");
    user.click("pBtn_White");
    expectCards(user, 8);
    choose(user, "pComboBox_EnabledBaseType", 1);
    user.click("pBtn_Confirm");
    EXPECT_EQ(user.textOf("lab_Desc"), say("The library was switched.", "切换底库成功"));

    user.step("a narrow window");
    user.click("pBtn_Confirm");
    user.click("pBtn_Max");
    // The button makes the window smaller here, and both controls must still be within reach at
    // that width.
    user.waitUntil("the window has its smallest width", [] { return g_pMainWindow->width() == 1120; });
    for (const char *control : {"pBtn_deleteFace", "pComboBox_EnabledBaseType"})
        user.moveTo(control);

    user.step("nobody is left after signing out");
    signOut(user);
    expectCards(user, 0);
}

void manageRecords(User &user)
{
    user.step("the records of today");
    openFaces(user);
    user.click("pBtn_Record");
    expectRecords(user, 20);

    user.step("the details of a record");
    // A quarter of the way across the cell lies the button for the details.
    user.click(cell(user, 0, FaceTableModel::Operation, 25));
    EXPECT_EQ(user.textOf("pLbl_similarity"), "93%");

    user.step("the details of a stranger");
    user.click("pBtn_close");
    user.click(cell(user, 2, FaceTableModel::Operation, 25));
    user.waitFor("pLb_lStrangerImg");

    user.step("the records are exported");
    user.click("pBtn_close");
    const QTemporaryDir folder;
    // The dialog is given "today" without a suffix, so the client has to add ".xls" itself.
    QFile exported(folder.filePath("today.xls"));
    user.click("pBtn_downloadRecord");
    answerFileDialog(user, folder.filePath("today"));
    // Opening fails until the file exists, so it serves as the condition. The file then stays open
    // for readAll().
    user.waitUntil("the file is written", [&] { return exported.open(QIODevice::ReadOnly); });
    // More lines than the 20 records on the page, so the export has to cover the other pages too.
    EXPECT_EQ(exported.readAll().count('\n'), 45);

    user.step("the last page is selected");
    user.click("pWgt_page/lineEdit");
    user.type("3");
    user.click("pBtn_goto");
    expectRecords(user, 5);
    // A click in the header selects all five records of the page, so that deleting them leaves the
    // last page empty.
    user.click({"FaceRecordHeaderView", QPoint(38, 20)});

    user.step("a search after they are deleted");
    user.click("pBtn_deleteRecord");
    user.click("pBtn_Confirm");
    expectRecords(user, 20); // of the page before it
    choose(user, "pComboBox_searchCondition", 1);
    user.click("pBtn_search");
    expectRecords(user, 7);

    user.step("a branch is read-only");
    // One and a half row heights down is the middle of the second row, the first child of the
    // root. With rows of 30 pixels, y is 45.
    const QPoint branch = user.withWidget<QTreeView>("m_pOrgTreeWidget/treeView", [](QTreeView &tree) {
        const QModelIndex root = tree.model()->index(0, 0);
        tree.expand(root);
        return QPoint(100, tree.visualRect(root).height() * 3 / 2);
    });
    // Until the children have arrived, there is either nothing at that point or a row without a
    // parent, and the double click would miss the branch.
    user.waitUntil("the branches are shown", [=] {
        const auto *tree = g_pMainWindow->findChild<QWidget *>("m_pOrgTreeWidget")->findChild<QTreeView *>();
        return tree->indexAt(branch).parent().isValid();
    });
    user.doubleClick({"m_pOrgTreeWidget/treeView", branch});
    EXPECT_TRUE(user.textOf("pLbl_OrgName").endsWith(say("(view only)", "当前权限：仅查看")));
    user.waitUntil("its records are shown", [] { return recordCount() > 0 && !isLoading(); });

    user.step("no record is left after signing out");
    signOut(user);
    expectRecords(user, 0);
}

void expectAlarm(User &user, const QString &title, const QStringList &images)
{
    // The label is looked up once and then watched, since it may still show the title of the
    // previous alarm.
    const QLabel *label = user.withWidget<QLabel>("titleLbl", [](QLabel &found) { return &found; });
    user.waitUntil(title + " is shown", [=] { return label->text() == title; });
    for (const QString &name : images) {
        const QLabel *image = user.withWidget<QLabel>(name, [](QLabel &found) { return &found; });
        user.waitUntil(name + " has an image", [=] { return !image->pixmap(Qt::ReturnByValue).isNull(); });
    }
}

void pushStranger()
{
    // The address of the picture depends on the running service and the time is the current one,
    // so this message is put together here. The markup in the name of the device is deliberate
    // input.
    const QJsonObject details = {{"libType", 0},
                                 {"eventTime", QDateTime::currentMSecsSinceEpoch()},
                                 {"macId", "WW24011101"},
                                 {"macName", "<h1>Door</h1>"},
                                 {"picUrl", serviceUrl("faces/snapshots/103/2")}};
    // The details travel as a string that contains JSON, not as a nested object, so they are
    // serialised on their own first.
    const QJsonObject message = {{"code", "FACE_DETECT_ALARM"},
                                 {"extendInfo", QString(QJsonDocument(details).toJson())}};
    tour::pushService().push("13800000001", QJsonDocument(message).toJson().toStdString());
}

void receiveAlarms(User &user)
{
    user.step("a suspected person");
    tour::signInWithRelay(user);
    tour::push("FACE_DETECT_ALARM");
    expectAlarm(user, say("Suspected person found", "发现可疑人员"), {"leftImg", "rightImg"});

    user.step("a question opens above it");
    // Cancel can be clicked only if the question lies above the pop-up, which is what this step
    // checks.
    askToSignOut(user);
    user.click("pBtn_Cancel");
    clickAiAlarm(user, "pBtn_Close");

    user.step("another one leaves the question above it");
    askToSignOut(user);
    // The other order: the pop-up appears while the question is already open, and Cancel must
    // still be within reach.
    tour::push("FACE_DETECT_ALARM");
    user.waitFor("JxSuspectAlertDlg");
    user.settle();
    user.click("pBtn_Cancel");

    user.step("another one while the user is typing");
    clickAiAlarm(user, "pBtn_Close");
    user.click("lineEdit_search");
    tour::push("FACE_DETECT_ALARM");
    user.waitFor("JxSuspectAlertDlg");
    user.settle();
    // If the pop-up took the focus, the space or Return could press one of its buttons. The text
    // must arrive complete in the field, and the pop-up must still be there afterwards.
    user.type("a b");
    user.press(QKeySequence("Return"));
    EXPECT_EQ(user.withWidget<QLineEdit>("lineEdit_search", [](auto &field) { return field.text(); }), "a b");
    user.waitFor("JxSuspectAlertDlg");

    user.step("a stranger");
    pushStranger();
    expectAlarm(user, say("Possible stranger", "发现疑似陌生人员"), {"m_pLblStrangerImg"});

    user.step("a health code");
    tour::push("HEALTH_CODE_ALARM");
    expectAlarm(user, say("Abnormal health code", "健康码异常告警"), {"leftHealthImg", "rightHealthImg"});

    user.step("a thrown object");
    tour::push("HIGH_THROW_ALARM");
    expectAlarm(user, say("Object thrown from a height", "高空抛物告警"), {"m_pLblElevatorImg"});

    user.step("an e-bike");
    tour::push("ELEVATOR_ELECRIC_CAR_ALARM");
    expectAlarm(user, say("E-bike in a lift", "发现违规行为"), {"m_pLblElevatorImg"});

    user.step("family care");
    tour::push("FAMILY_CARE_ALARM");
    expectAlarm(user, say("Family care alarm", "亲情看护告警"), {});

    user.step("an earlier alarm opens its recording in front of another program");
    tour::OtherProgram program;
    user.settle();
    program.takeFocus();
    // The click on the pop-up has to happen while the client is inactive, or the last wait of this
    // step would prove nothing.
    user.waitUntil("it is active", [] { return QApplication::applicationState() != Qt::ApplicationActive; });
    user.click("JxSuspectAlertDlg/pBtn_Right");
    // Six alarms have arrived since the pop-up was last closed: the suspect while typing, the
    // stranger, the health code, the thrown object, the e-bike and family care. The newest comes
    // first, so one step to the right leads to the e-bike.
    EXPECT_EQ(user.textOf("pageLbl"), "2/6");
    clickAiAlarm(user, "pBtn_Playback");
    user.waitUntil("the camera is played back", [] {
        return VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK) == "WW24011101";
    });
    user.waitUntil("the client is in front", [] { return g_pMainWindow->isActiveWindow(); });

    user.step("no alarm is left after a kick-out");
    tour::push("FACE_DETECT_ALARM");
    // The pointer is still read after the kick-out, so this relies on the pop-up being hidden and
    // emptied, not deleted.
    const auto *popup = user.withWidget<JxSuspectAlertDlg>("JxSuspectAlertDlg", [](auto &found) { return &found; });
    tour::push("K1");
    user.waitUntil("the pop-up is gone", [=] { return !popup->isVisible() && !popup->hasAlerts(); });
}

} // namespace

static const tour::TestCase libraries("FaceLibraries", manageLibraries);
static const tour::TestCase records("FaceRecords", manageRecords);
static const tour::TestCase alarms("FaceAlarms", receiveAlarms);
