#include "support/Push.h"
#include "support/QrCode.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvDataCore.h>
#include <pages/faces/JxSuspectAlertDlg.h>
#include <pages/faces/library/FaceItem.h>
#include <pages/faces/records/FaceTableModel.h>
#include <restmgr/JxWebImageManager.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QApplication>
#include <QComboBox>
#include <QDateTime>
#include <QJsonDocument>
#include <QLabel>
#include <QListWidget>
#include <QTableView>
#include <QTreeView>

using tour::Person;
using tour::say;
using tour::Spot;

namespace {

QString textOf(Person &person, const char *widget)
{
    return person.ask<QWidget>(widget, [](auto &found) { return found.property("text").toString(); });
}

QString serviceUrl(const QString &path)
{
    return QString::fromStdString(tour::service().url()) + '/' + path;
}

QStringList cardNames()
{
    QStringList names;
    for (const FaceItem *card : g_pMainWindow->findChildren<FaceItem *>())
        names.append(card->findChild<QLabel *>("pLbl_name")->text());
    return names;
}

int recordCount()
{
    return g_pMainWindow->findChild<FaceTableModel *>()->rowCount();
}

void expectCards(Person &person, int count)
{
    person.waitUntil(QString("%1 cards are shown").arg(count),
                     [=] { return cardNames().size() == count && !QApplication::activeModalWidget(); });
}

void expectRecords(Person &person, int count)
{
    person.waitUntil(QString("%1 records are shown").arg(count),
                     [=] { return recordCount() == count && !QApplication::activeModalWidget(); });
}

void waitForToastToClose(Person &person)
{
    person.waitUntil("the toast has closed", [] { return !g_pMainWindow->findChild<QWidget *>("JxToastDlg"); });
}

// A point of a card in the first row.
Spot card(int index, QPoint point)
{
    return {"listWidget", point + QPoint(index * FaceItem::cardSize.width(), 0)};
}

// `percent` of the way across the cell.
Spot cell(Person &person, int row, int column, int percent)
{
    return {"pWgt_table", person.ask<QTableView>("pWgt_table", [=](QTableView &table) {
                const QRect rect = table.visualRect(table.model()->index(row, column));
                return table.viewport()->mapToParent({rect.left() + rect.width() * percent / 100, rect.center().y()});
            })};
}

void choose(Person &person, const char *box, int index)
{
    person.click(box);
    person.press(Qt::Key_Home);
    for (int i = 0; i < index; ++i)
        person.press(Qt::Key_Down);
    person.press(Qt::Key_Return);
}

void answerFileDialog(Person &person, const QString &text)
{
    person.see("fileNameEdit");
    person.settle();
    tour::inGui(
        [&] { QApplication::activeModalWidget()->findChild<QWidget *>("fileNameEdit")->setProperty("text", text); });
    person.press(Qt::Key_Return);
}

void openFaces(Person &person)
{
    tour::signIn(person);
    person.click("m_pBtnFaceLib");
    expectCards(person, 16);
}

void signOut(Person &person)
{
    person.moveTo("lab_Avatar");
    person.click("AccountLogout");
    person.click("pBtn_Confirm");
    person.waitUntil("the session has ended", [] { return !QvDataCore::Instance()->IsUserLogin(); });
}

// The service refuses the last of them, which is a BMP file in spite of its name.
QString makePhotos(const QTemporaryDir &folder)
{
    QString paths;
    int face = 200;
    for (const QString name : {"Ann.jpg", "Bo.png", "Cy.jpg"}) {
        const bool isSaved = tour::inGui([&] {
            QPixmap photo;
            JxWebImageManager::downloadImage(serviceUrl(QString("faces/snapshots/%1/1").arg(++face)), &photo, nullptr);
            return photo.save(folder.filePath(name), name == "Cy.jpg" ? "bmp" : nullptr);
        });
        EXPECT_TRUE(isSaved);
        paths += '"' + folder.filePath(name) + "\" ";
    }
    return paths;
}

void manageLibraries(Person &person)
{
    person.step("the black list");
    openFaces(person);
    person.moveTo(card(1, {100, 100}));
    person.see("pBtn_modify");

    person.step("a person is edited");
    person.click("pBtn_modify");
    person.click("lineEdit_Name");
    person.press(QKeySequence("Ctrl+A"));
    person.type("Lee <b>Park</b>");

    person.step("the search finds the new name");
    person.click("pBtn_add_Confirm");
    person.waitUntil("the card has changed", [] { return cardNames().value(1) == "Lee <b>Park</b>"; });
    person.click("pEdit_search");
    person.type("Park");
    person.press(Qt::Key_Return);
    expectCards(person, 1);

    person.step("photos for a new category");
    const QTemporaryDir folder;
    const QString photos = makePhotos(folder);
    person.click("pBtn_addFace");
    person.click("pBtn_Upload");
    answerFileDialog(person, photos);
    choose(person, "pBox_Types", 2);
    person.click("pEdit_TypeName");
    person.type("Guests");

    person.step("one photo is refused");
    person.click("pBtn_add_Confirm");
    EXPECT_TRUE(textOf(person, "JxToastDlg/label_text").contains("not a JPEG or PNG file"));

    person.step("the new category holds the others");
    expectCards(person, 16);
    waitForToastToClose(person);
    person.click("pBtn_add_Cancel");
    choose(person, "pComboBox_types", 2);
    expectCards(person, 2);
    EXPECT_EQ(tour::inGui(cardNames), (QStringList{"Ann", "Bo"}));

    person.step("the import code");
    person.click("pBtn_QRcode");
    person.see("lab_QRcode");
    person.settle();
    EXPECT_EQ(QString(tour::readQrCode(person.screenshot())),
              serviceUrl("aiweb/faceSample?orgId=100&typeId=5&baseType=suspect"));

    person.step("deleting asks first");
    person.click("WgtModalBase/pBtn_Close");
    person.click(card(0, {7, 252}));
    person.click("pBtn_deleteFace");
    person.see("lab_Desc");

    person.step("the second page");
    person.click("pBtn_Confirm");
    expectCards(person, 1);
    EXPECT_EQ(tour::inGui(cardNames), QStringList{"Bo"});
    choose(person, "pComboBox_types", 0);
    expectCards(person, 16);
    person.click("pBtn_right");
    expectCards(person, 2);

    person.step("the white list is enabled");
    person.click("pBtn_White");
    expectCards(person, 8);
    choose(person, "pComboBox_EnabledBaseType", 1);
    person.click("pBtn_Confirm");
    EXPECT_EQ(textOf(person, "lab_Desc"), say("The library was switched.", "切换底库成功"));

    person.step("a narrow window");
    person.click("pBtn_Confirm");
    person.click("pBtn_Max");
    person.waitUntil("the window has its smallest width", [] { return g_pMainWindow->width() == 1120; });
    for (const char *control : {"pBtn_deleteFace", "pComboBox_EnabledBaseType"})
        person.moveTo(control);

    person.step("nobody is left after signing out");
    signOut(person);
    expectCards(person, 0);
}

void manageRecords(Person &person)
{
    person.step("the records of today");
    openFaces(person);
    person.click("pBtn_Record");
    expectRecords(person, 20);

    person.step("the details of a record");
    person.click(cell(person, 0, FaceTableModel::Operation, 25));
    EXPECT_EQ(textOf(person, "pLbl_similarity"), "93%");

    person.step("the details of a stranger");
    person.click("pBtn_close");
    person.click(cell(person, 2, FaceTableModel::Operation, 25));
    person.see("pLb_lStrangerImg");

    person.step("the records are exported");
    person.click("pBtn_close");
    const QTemporaryDir folder;
    QFile exported(folder.filePath("today.xls"));
    person.click("pBtn_downloadRecord");
    answerFileDialog(person, folder.filePath("today"));
    person.waitUntil("the file is written", [&] { return exported.open(QIODevice::ReadOnly); });
    EXPECT_EQ(exported.readAll().count('\n'), 45);

    person.step("the last page is selected");
    person.click("pWgt_page/lineEdit");
    person.type("3");
    person.click("pBtn_goto");
    expectRecords(person, 5);
    person.click({"FaceRecordHeaderView", QPoint(38, 20)});

    person.step("a search after they are deleted");
    person.click("pBtn_deleteRecord");
    person.click("pBtn_Confirm");
    expectRecords(person, 0);
    choose(person, "pComboBox_searchCondition", 1);
    person.click("pBtn_search");
    expectRecords(person, 7);

    person.step("a branch is read-only");
    const QPoint branch = person.ask<QTreeView>("m_pOrgTreeWidget/treeView", [](QTreeView &tree) {
        const QModelIndex root = tree.model()->index(0, 0);
        tree.expand(root);
        return QPoint(100, tree.visualRect(root).height() * 3 / 2);
    });
    person.waitUntil("the branches are shown", [=] {
        const auto *tree = g_pMainWindow->findChild<QWidget *>("m_pOrgTreeWidget")->findChild<QTreeView *>();
        return tree->indexAt(branch).parent().isValid();
    });
    person.doubleClick({"m_pOrgTreeWidget/treeView", branch});
    EXPECT_TRUE(textOf(person, "pLbl_OrgName").endsWith(say("(view only)", "当前权限：仅查看")));
    person.waitUntil("its records are shown", [] { return recordCount() > 0 && !QApplication::activeModalWidget(); });

    person.step("no record is left after signing out");
    signOut(person);
    expectRecords(person, 0);
}

void expectAlarm(Person &person, const QString &title, const QStringList &images)
{
    const QLabel *label = person.ask<QLabel>("titleLbl", [](QLabel &found) { return &found; });
    person.waitUntil(title + " is shown", [=] { return label->text() == title; });
    for (const QString &name : images) {
        const QLabel *image = person.ask<QLabel>(name, [](QLabel &found) { return &found; });
        person.waitUntil(name + " has an image", [=] { return !image->pixmap(Qt::ReturnByValue).isNull(); });
    }
}

void pushStranger()
{
    const QJsonObject details = {{"libType", 0},
                                 {"eventTime", QDateTime::currentMSecsSinceEpoch()},
                                 {"macId", "WW24011101"},
                                 {"macName", "<h1>Door</h1>"},
                                 {"picUrl", serviceUrl("faces/snapshots/103/2")}};
    const QJsonObject message = {{"code", "FACE_DETECT_ALARM"},
                                 {"extendInfo", QString(QJsonDocument(details).toJson())}};
    tour::pushService().push("13800000001", QJsonDocument(message).toJson().toStdString());
}

void receiveAlarms(Person &person)
{
    person.step("a suspected person");
    tour::signInWithRelay(person);
    tour::push("FACE_DETECT_ALARM");
    expectAlarm(person, say("Suspected person found", "发现可疑人员"), {"leftImg", "rightImg"});

    person.step("a stranger");
    pushStranger();
    expectAlarm(person, say("Possible stranger", "发现疑似陌生人员"), {"m_pLblStrangerImg"});

    person.step("a health code");
    tour::push("HEALTH_CODE_ALARM");
    expectAlarm(person, say("Abnormal health code", "健康码异常告警"), {"leftHealthImg", "rightHealthImg"});

    person.step("a thrown object");
    tour::push("HIGH_THROW_ALARM");
    expectAlarm(person, say("Object thrown from a height", "高空抛物告警"), {"m_pLblElevatorImg"});

    person.step("an e-bike");
    tour::push("ELEVATOR_ELECRIC_CAR_ALARM");
    expectAlarm(person, say("E-bike in a lift", "发现违规行为"), {"m_pLblElevatorImg"});

    person.step("family care");
    tour::push("FAMILY_CARE_ALARM");
    expectAlarm(person, say("Family care alarm", "亲情看护告警"), {});

    person.step("an earlier alarm opens its recording");
    person.click("JxSuspectAlertDlg/pBtn_Right");
    EXPECT_EQ(textOf(person, "pageLbl"), "2/6");
    person.click("JxSuspectAlertDlg/pBtn_Playback");
    person.waitUntil("the camera is played back", [] {
        return VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK) == "WW24011101";
    });

    person.step("no alarm is left after a kick-out");
    tour::push("FACE_DETECT_ALARM");
    const auto *popup = person.ask<JxSuspectAlertDlg>("JxSuspectAlertDlg", [](auto &found) { return &found; });
    tour::push("K1");
    person.waitUntil("the pop-up is gone", [=] { return !popup->isVisible() && !popup->hasAlerts(); });
}

} // namespace

static const tour::TestCase libraries("FaceLibraries", manageLibraries);
static const tour::TestCase records("FaceRecords", manageRecords);
static const tour::TestCase alarms("FaceAlarms", receiveAlarms);
