#include "FacesTest.h"
#include "pages/faces/records/FaceAlertDlg.h"
#include "pages/faces/records/FaceTableModel.h"
#include "restmgr/faces/JxSuspectAlertModel.h"
#include "widgets/controls/JxPageNavigator.h"

#include <PlatformPush/QvGrpc.h>

#include <QHeaderView>
#include <QTableView>

namespace {

const char recordsPath[] = "ai/suspect/records";
const char deletePath[] = "ai/suspect/deleteRecords";
const char exportPath[] = "ai/suspect/downloadRecords";

class FaceRecords : public FacesTest
{
protected:
    FaceRecords() { click("pBtn_Record"); }

    int rows() const { return table->model()->rowCount(); }
    void selectAll() { QTest::mouseClick(table->horizontalHeader()->viewport(), Qt::LeftButton, {}, {38, 20}); }

    // A negative `x` counts from the cell's right edge.
    void press(int row, int column, int x)
    {
        QCoreApplication::processEvents(); // the columns are sized by a timer
        const QRect cell = table->visualRect(table->model()->index(row, column));
        QTest::mouseClick(table->viewport(), Qt::LeftButton, {},
                          {(x < 0 ? cell.right() : cell.left()) + x, cell.center().y()});
    }

    QTableView *const table = page.findChild<QTableView *>("pWgt_table");
    FaceAlertDlg *details() const { return page.findChild<FaceAlertDlg *>(); }
};

} // namespace

TEST_F(FaceRecords, ArePagedAndFiltered)
{
    auto *const navigator = shown<JxPageNavigator>(&page, "pWgt_page");
    for (const auto &[number, count] : {std::pair(1, 20), {2, 20}, {3, 5}}) {
        navigator->setCurrentPage(number, true);
        EXPECT_EQ(rows(), count);
        EXPECT_EQ(navigator->currentPage(), number);
    }
    EXPECT_EQ(lastField(recordsPath, "startTime").toLongLong(), QDate::currentDate().startOfDay().toMSecsSinceEpoch());

    const auto chooseLibrary = [&](int type) { return [=] { choose("pComboBox_searchBaseType", type); }; };
    whileWaitingFor(service, "ai/white/getOrgTypeList", chooseLibrary(2), chooseLibrary(1));
    EXPECT_EQ(shown<QComboBox>(&page, "pComboBox_searchTypeName")->count(), 3);
    choose("pComboBox_searchTypeName", 1);
    choose("pComboBox_searchCondition", 2);
    enter("pEdit_search", "赵");
    click("pBtn_search");
    EXPECT_EQ(lastField(recordsPath, "typeName"), "Watch list 关注");
    EXPECT_EQ(rows(), 1);

    service.addFault(recordsPath, {Fault::Code, 7});
    click("pBtn_search");
    EXPECT_EQ(takeToast(), "somebody asked for this fault");
    EXPECT_EQ(textOf("pLbl_tip"), "somebody asked for this fault") << "not that there are no records";
    service.addFault(recordsPath, {Fault::CutOff});
    click("pBtn_search");
    EXPECT_EQ(takeToast(), "Net break");
    EXPECT_EQ(textOf("pLbl_tip"), "Net break");
    navigator->setCurrentPage(1, true);
    EXPECT_EQ(rows(), 1) << "a failed page can be chosen again";
    enter("pEdit_search", "nobody");
    click("pBtn_search");
    EXPECT_EQ(textOf("pLbl_tip"), "no data temporarily");
}

TEST_F(FaceRecords, AreDeletedAsSelected)
{
    press(0, FaceTableModel::Time, 10);
    press(1, FaceTableModel::Time, 38);
    press(2, FaceTableModel::Time, -10);
    EXPECT_FALSE(details());
    service.addFault(deletePath, {Fault::Code, 7});
    click("pBtn_deleteRecord");
    EXPECT_EQ(takeToast(), "delete failed");
    click("pBtn_deleteRecord");
    EXPECT_EQ(lastField(deletePath, "idList"), "30002,30003");

    press(1, FaceTableModel::Operation, -10);
    EXPECT_EQ(lastField(deletePath, "idList"), "30004");
    EXPECT_EQ(rows(), 20) << "filled up from the next page";
}

TEST_F(FaceRecords, ThePageAfterADeletedOneTakesItsPlace)
{
    auto *const navigator = shown<JxPageNavigator>(&page, "pWgt_page");
    const auto deletePage = [&](int number) {
        navigator->setCurrentPage(number, true);
        selectAll();
        click("pBtn_deleteRecord");
        return std::pair(navigator->currentPage(), rows());
    };
    EXPECT_EQ(deletePage(1), std::pair(1, 20));
    EXPECT_EQ(deletePage(2), std::pair(1, 20)) << "the last page that is left";
    EXPECT_EQ(deletePage(1), std::pair(1, 0));
    EXPECT_EQ(textOf("pLbl_tip"), "no data temporarily");
}

TEST_F(FaceRecords, OfAnotherOrganisationCannotBeDeleted)
{
    const auto expectNone = [&] { EXPECT_EQ(rows(), 0); };
    whileWaitingFor(service, recordsPath, expectNone, [&] { page.setOrganization("110", "East"); });
    ASSERT_GT(rows(), 0);
    selectAll();
    click("pBtn_deleteRecord");
    press(0, FaceTableModel::Operation, -10);
    EXPECT_TRUE(details() && details()->isVisible());
    EXPECT_EQ(boxes.texts.size() + requestCount(deletePath), 0);
}

TEST_F(FaceRecords, CanBeUsedWhileTheirPicturesLoad)
{
    const auto pictures = [&] {
        int count = 0;
        for (int row = 0; row < rows(); ++row)
            count += !FaceTableModel::recordAt(table->model()->index(row, 0))->picture.isNull();
        return count;
    };
    const QUrl first = FaceTableModel::recordAt(table->model()->index(0, 0))->picUrl;
    service.silence({"faces/"});
    shown<JxPageNavigator>(&page, "pWgt_page")->setCurrentPage(2, true);
    ASSERT_EQ(rows(), 20);
    press(1, FaceTableModel::Operation, -10);
    EXPECT_EQ(lastField(deletePath, "idList"), "30022");
    ASSERT_EQ(rows(), 20);
    EXPECT_EQ(pictures(), 0);

    service.silence({}); // ends the first requests without a picture
    EXPECT_TRUE(waitFor([&] { return pictures() >= 14; }));
    service.addFault(first.path().mid(1).toStdString(), {Fault::Slow, 1000});
    click("pBtn_search");
    press(0, FaceTableModel::Operation, 10);
    const auto *const snapshot = shown<QLabel>(details(), "pWgt_snap");
    EXPECT_TRUE(waitFor([&] { return pictures() == 20; }));
    EXPECT_FALSE(snapshot->pixmap(Qt::ReturnByValue).isNull()) << "the details show it, too, when it comes";
}

TEST_F(FaceRecords, CanBeSearchedWhileOneIsDeleted)
{
    const auto deleteFirst = [&] { press(0, FaceTableModel::Operation, -10); };
    const auto goOn = [&] {
        deleteFirst(); // a second press on the same one
        enter("pEdit_search", "赵");
        click("pBtn_search");
        EXPECT_EQ(rows(), 1);
    };
    whileWaitingFor(service, deletePath, goOn, deleteFirst);
    EXPECT_EQ(requestCount(deletePath), 1);
    EXPECT_EQ(takeToast(), "");
    EXPECT_EQ(textOf("pLbl_tip"), "no data temporarily") << "it was the one that is searched for";
}

TEST_F(FaceRecords, ADeletionLeavesTheSearchOnItsFirstPage)
{
    auto *const navigator = shown<JxPageNavigator>(&page, "pWgt_page");
    navigator->setCurrentPage(2, true);
    const auto deleteFirst = [&] { press(0, FaceTableModel::Operation, -10); };
    whileWaitingFor(service, recordsPath, deleteFirst, [&] { click("pBtn_search"); });
    EXPECT_EQ(requestCount(deletePath), 1);
    EXPECT_EQ(navigator->currentPage(), 1);
}

TEST_F(FaceRecords, StaySelectedWhileAnotherIsDeleted)
{
    press(1, FaceTableModel::Time, 38);
    const auto select = [&] { press(2, FaceTableModel::Time, 38); };
    whileWaitingFor(service, deletePath, select, [&] { press(0, FaceTableModel::Operation, -10); });
    click("pBtn_deleteRecord");
    EXPECT_EQ(lastField(deletePath, "idList"), "30002,30003");
}

TEST_F(FaceRecords, AreExportedOnlyWhenTheServiceAgrees)
{
    click("pBtn_downloadRecord");
    EXPECT_EQ(requestCount(exportPath), 0);
    EXPECT_TRUE(fileDialogs.proposedNames.last().endsWith(".xls")) << "the dialog asks before it replaces such a file";

    fileDialogs.files = QStringList{folder.filePath("records")};
    QFile file(folder.filePath("records.xls"));
    service.addFault(exportPath, {Fault::Code, 7});
    click("pBtn_downloadRecord");
    EXPECT_EQ(takeToast(), "Download failed, error code (7)");
    EXPECT_FALSE(file.exists());
    const QWidget *const notice = page.findChild<QWidget *>("WgtDownloadAlreadySave");
    EXPECT_FALSE(notice->isVisible());

    click("pBtn_downloadRecord");
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll().count('\n'), 45);
    EXPECT_TRUE(notice->isVisible());
}

TEST_F(FaceRecords, DetailsCloseForAPushedAlarmAndAtSignOut)
{
    press(0, FaceTableModel::Operation, 10);
    EXPECT_EQ(textOf("pLbl_baseInfo"), "赵磊");
    emit Base::CSingleton<QvGrpc>::Instance()->signalShowAlarm({}, 3);
    EXPECT_FALSE(details()->isVisible() || details()->parentWidget()->isVisible());

    press(0, FaceTableModel::Operation, 10);
    core->RequestLogout(false);
    EXPECT_FALSE(details()->isVisible());
    EXPECT_EQ(rows(), 0);
}

TEST(FaceAlertDlg, ChoosesItsViewByLibraryAndSimilarity)
{
    const struct
    {
        const char *library;
        double similarity;
        const char *title;
        bool warns;
    } cases[] = {{"white", 0.5, "suspected strangers found", false},
                 {"white", 0.51, "identified persons in the white list", false},
                 {"suspect", 0.1, "suspected person", true},
                 {"", 0.875, "suspected person", true}};
    FaceAlertDlg dialog;
    JxSuspectAlertModel record;
    record.orgName = "Shop";
    record.macName = "Door";
    record.pictureSize = 2047;
    for (const auto &expected : cases) {
        record.libType = expected.library;
        record.similarity = expected.similarity;
        dialog.showAlarmInfo(&record);
        EXPECT_EQ(shown<QLabel>(&dialog, "pLbl_title")->text(), expected.title);
        EXPECT_EQ(shown<QLabel>(&dialog, "pLbl_device")->text(), "Shop Door");
        EXPECT_EQ(dialog.findChild<QWidget *>("label_5")->isVisible(), expected.warns);
    }
    EXPECT_EQ(shown<QLabel>(&dialog, "pLbl_similarity")->text(), "88%");
    EXPECT_EQ(shown<QLabel>(&dialog, "pLbl_snapInfo")->text(), "JPG\n1k");
}
