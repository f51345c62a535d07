#include "FacesTest.h"
#include "cloudapi/transport/tests/WrittenLog.h"
#include "pages/faces/library/FaceItem.h"
#include "pages/faces/library/FaceListWgt.h"
#include "pages/faces/library/WgtPicture.h"
#include "widgets/controls/JxPageNavigator.h"

#include <Footage/Mp4Check.h>

#include <QCheckBox>
#include <QImageWriter>
#include <QPushButton>
#include <QTextDocumentFragment>
#include <QTextEdit>

using testing::HasSubstr;
using testing::Not;

namespace {

const char typeList[] = "ai/suspect/getOrgTypeList";
const char personList[] = "ai/suspect/getPersonList";
const char addPerson[] = "ai/suspect/addPerson";
const QStringList barred = {"Dale Korr", "曹斌", "Mina Thorne", "邓超然"};

QStringList namesIn(const QWidget &widget)
{
    QStringList names;
    for (const QLabel *label : widget.findChildren<QLabel *>("pLbl_name"))
        names.append(label->text());
    return names;
}

class FaceLibrary : public FacesTest
{
protected:
    FaceLibrary() { expectCards(16); }

    QStringList names() const { return namesIn(page); }
    QList<FaceItem *> cards() const { return page.findChildren<FaceItem *>(); }
    QStringList pageNumbers()
    {
        QStringList numbers;
        for (const QPushButton *button :
             navigator()->findChild<QWidget *>("centerWgt")->findChildren<QPushButton *>()) {
            if (button->isVisible())
                numbers << button->text();
        }
        return numbers;
    }

    JxPageNavigator *navigator() { return shown<JxPageNavigator>(&page, "pWgt_page"); }
    std::string fileList() { return shown<QTextEdit>(&page, "pEdit_files")->toPlainText().toStdString(); }

    void expectCards(int count)
    {
        EXPECT_TRUE(waitFor([&] { return cards().size() == count; })) << cards().size() << " cards";
    }

    // Empty until it has been loaded.
    QSize photoOf(int card)
    {
        auto *const box = cards()[card]->findChild<QCheckBox *>();
        box->setChecked(true);
        const QSize size = page.findChild<FaceListWgt *>()->selectedModels().value(0)->picture.size();
        box->setChecked(false);
        return size;
    }

    void checkAllCards()
    {
        for (const FaceItem *card : cards())
            card->findChild<QCheckBox *>()->click();
    }

    void search(const QString &keyword)
    {
        enter("pEdit_search", keyword);
        click("pBtn_search");
    }

    QString photo(const QString &name, QSize size = {150, 200}, const char *format = "png", int fileSize = 0)
    {
        QImage image(size, QImage::Format_Mono);
        image.fill(1);
        const QString path = folder.filePath(name);
        EXPECT_TRUE(image.save(path, format) && (fileSize == 0 || QFile::resize(path, fileSize)));
        return path;
    }

    void chooseFiles(const QStringList &paths)
    {
        fileDialogs.files = paths;
        click("pBtn_Upload");
    }
};

} // namespace

TEST_F(FaceLibrary, ShowsMaskedCardsAndSavesAnEdit)
{
    EXPECT_THAT(textOf("pLbl_IdNumber").toStdString(), testing::MatchesRegex(R"(990\*{6}[0-9]{3})"));
    cards()[1]->findChild<QAbstractButton *>("pBtn_modify")->click();
    EXPECT_EQ(textOf("lineEdit_Name"), "Unknown, blue jacket");

    search("Unknown"); // frees the record that the editor was given
    expectCards(1);
    enter("lineEdit_Name", "<b>A & B</b>");
    QTest::keyClicks(shown(&page, "lineEdit_Phone"), "a2123912345678999");
    enter("lineEdit_IdentifyCode", "1234");
    click("pBtn_add_Confirm");
    EXPECT_EQ(lastField("ai/suspect/modifyPerson", "personId"), "20008");
    EXPECT_EQ(lastField("ai/suspect/modifyPerson", "phone"), "13912345678");
    EXPECT_EQ(textOf("pLbl_IdNumber"), "123******234");
    const QLabel *name = shown<QLabel>(&page, "pLbl_name");
    EXPECT_EQ(name->text(), "<b>A & B</b>");
    EXPECT_EQ(name->textFormat(), Qt::PlainText);
    EXPECT_EQ(QTextDocumentFragment::fromHtml(name->toolTip()).toPlainText(), "<b>A & B</b>");

    cards()[0]->findChild<QAbstractButton *>("pBtn_modify")->click();
    enter("lineEdit_Name", "refused");
    service.addFault("ai/suspect/modifyPerson", {Fault::Code, 7});
    enter("lineEdit_Phone", "");
    QTest::keyClick(shown(&page, "lineEdit_Phone"), Qt::Key_Return);
    EXPECT_EQ(takeToast(), "Modify failure");
    EXPECT_EQ(names(), QStringList{"<b>A & B</b>"});
}

TEST_F(FaceLibrary, RetriesAPartlyRefusedUploadIntoTheNewType)
{
    click("pBtn_addFace");
    chooseFiles({photo("a.b.png"), photo("c.png"), photo("d.png")});
    choose("pBox_Types", 2);
    click("pBtn_add_Confirm");
    EXPECT_EQ(takeToast(), "Please enter a custom classification name");
    enter("pEdit_TypeName", "Definition");
    click("pBtn_add_Confirm");
    EXPECT_EQ(takeToast(), "Duplicate custom classification name, Please reenter");

    enter("pEdit_TypeName", "Guests");
    service.addFault("ai/suspect/addOrganization", {Fault::Code, 9209});
    click("pBtn_add_Confirm");
    EXPECT_EQ(takeToast(), "Guestserror9209");
    EXPECT_EQ(requestCount(addPerson), 0);

    service.addFault(addPerson, {Fault::Code, 7});
    service.addFault(addPerson, {Fault::Empty});
    click("pBtn_add_Confirm");
    EXPECT_EQ(takeToast(), "添加自定义类型“Guests”成功 Photos added: d. "
                           "Photos not added: a (somebody asked for this fault), c (Net break).");
    EXPECT_THAT(fileList(), testing::EndsWith("\na.b.png\nsomebody asked for this fault\nc.png\nNet break"));
    click("pBtn_add_Confirm");
    EXPECT_EQ(takeToast(), "Photos added: a, c.");
    EXPECT_FALSE(page.findChild<QWidget *>("pEdit_files")->isVisible());

    choose("pComboBox_types", 2);
    expectCards(3);
    EXPECT_EQ(names(), (QStringList{"d", "a", "c"}));

    click("pBtn_DeleteType");
    EXPECT_EQ(shown<QComboBox>(&page, "pComboBox_types")->count(), 2);
}

TEST_F(FaceLibrary, UploadsWhileTheOperatorGoesOn)
{
    click("pBtn_addFace");
    chooseFiles({photo("a.png"), photo("b.png")});
    choose("pBox_Types", 1);
    const auto goOn = [&] {
        EXPECT_FALSE(shown(&page, "pBtn_add_Confirm")->isEnabled());
        click("pBtn_add_Cancel");
        click("pBtn_White");
        expectCards(8);
    };
    whileWaitingFor(service, addPerson, goOn, [&] { click("pBtn_add_Confirm"); });
    EXPECT_EQ(takeToast(), "Photos added: a, b.");
    EXPECT_EQ(cards().size(), 8);
    click("pBtn_BaseLib");
    choose("pComboBox_types", 1);
    expectCards(6);
}

TEST_F(FaceLibrary, AnUploadLeavesAloneWhatTheOperatorDoesMeanwhile)
{
    const auto box = [this](int card) { return cards()[card]->findChild<QCheckBox *>(); };
    for (const int type : {1, 2}) { // the one that is shown, and a new one
        click("pBtn_addFace");
        chooseFiles({photo("a.png")});
        choose("pBox_Types", type);
        if (type == 2)
            enter("pEdit_TypeName", "Guests");
        const auto goOn = [&] {
            click("pBtn_add_Cancel");
            choose("pComboBox_types", 1);
            expectCards(type + 3);
            box(2)->click();
            cards()[1]->findChild<QAbstractButton *>("pBtn_modify")->click();
            enter("lineEdit_Name", "typed");
        };
        whileWaitingFor(service, addPerson, goOn, [&] { click("pBtn_add_Confirm"); });
        EXPECT_TRUE(takeToast().endsWith("Photos added: a."));
        expectCards(5);
        EXPECT_EQ(shown<QComboBox>(&page, "pComboBox_types")->count(), type + 1);
        EXPECT_TRUE(box(2)->isChecked()) << type;
        EXPECT_FALSE(box(1)->isChecked()) << type;
        EXPECT_EQ(textOf("lineEdit_Name"), "typed");
        click("pBtn_add_Cancel");
        box(2)->click();
    }
}

TEST_F(FaceLibrary, ChecksEachChosenPhoto)
{
    QFile text(folder.filePath("text.png"));
    ASSERT_TRUE(text.open(QIODevice::WriteOnly));
    const QString cutOff[] = {photo("damaged.png", {400, 400}), photo("damaged.jpg", {400, 400}, "jpg")};
    for (const QString &path : cutOff)
        ASSERT_TRUE(QFile::resize(path, QFileInfo(path).size() / 2));
    const std::pair<QString, const char *> cases[] = {
        {photo("limit.png", {150, 150}, "png", 2097152), "limit.png"},
        {photo("big.png", {150, 150}, "png", 2097153), "SizeTooBig"},
        {photo("narrow.png", {100, 300}), "narrow.png"},
        {photo("small.png", {149, 200}), "ResolutionTooLow"},
        {photo("jpeg.png", {150, 200}, "jpg"), "jpeg.png"},
        {photo("bomb.png", {20000, 20000}), "50 million pixels are allowed"},
        {photo("<h1>x.png"), "<h1>x.png"},
        {cutOff[0], "The file is damaged or not an image"},
        {cutOff[1], "The file is damaged or not an image"},
        {text.fileName(), "The file is damaged or not an image"}};
    click("pBtn_addFace");
    QStringList all;
    for (const auto &[path, lastLine] : cases) {
        chooseFiles({path});
        EXPECT_THAT(fileList(), testing::EndsWith(lastLine));
        const bool isAccepted = path.endsWith(lastLine);
        EXPECT_EQ(shown(&page, "pBtn_add_Confirm")->isEnabled(), isAccepted) << lastLine;
        all.append(path);
    }

    chooseFiles(all);
    EXPECT_EQ(textOf("pLbl_count"), "etc10images");
    EXPECT_THAT(fileList(), testing::EndsWith("narrow.png"));
    chooseFiles({}); // cancelling keeps the choice
    click("pBtn_add_Confirm");
    EXPECT_EQ(requestCount(addPerson), 4);
    EXPECT_THAT(fileList(), testing::HasSubstr("\nbig.png\nSizeTooBig\n")) << "the first that was left out";
}

TEST_F(FaceLibrary, ReturnsToTheLastPageThatHasPersons)
{
    navigator()->setCurrentPage(2, true);
    expectCards(2);
    checkAllCards();
    boxes.answer = "pBtn_Cancel";
    click("pBtn_deleteFace");
    EXPECT_EQ(requestCount("ai/suspect/deletePersons"), 0);

    boxes.answer = "pBtn_Confirm";
    click("pBtn_deleteFace");
    expectCards(16);
    EXPECT_EQ(navigator()->currentPage(), 1);
}

TEST_F(FaceLibrary, APageThatCouldNotBeLoadedCanBeChosenAgain)
{
    for (const auto &[number, count] : {std::pair(1, 16), {2, 2}}) {
        service.addFault(personList, {Fault::CutOff});
        navigator()->setCurrentPage(2, true);
        EXPECT_EQ(takeToast(), "Net break");
        EXPECT_EQ(navigator()->currentPage(), 2) << "the arrows lead on from there";
        navigator()->setCurrentPage(number, true);
        expectCards(count);
    }
}

TEST_F(FaceLibrary, DeletesNobodyWhoIsNotShown)
{
    checkAllCards();
    search("nobody");
    EXPECT_EQ(textOf("pLbl_tip"), "no data temporarily");
    EXPECT_EQ(pageNumbers(), QStringList{"1"}) << "the former search had two pages";
    click("pBtn_deleteFace");
    EXPECT_EQ(takeToast(), "Cannot select none");

    search("");
    expectCards(16);
    checkAllCards();
    const auto deleteChecked = [&] { click("pBtn_deleteFace"); };
    whileWaitingFor(service, personList, deleteChecked, [&] { choose("pComboBox_types", 1); });
    EXPECT_EQ(requestCount("ai/suspect/deletePersons"), 0);
}

TEST_F(FaceLibrary, DropsTheLateResponseOfAnEarlierType)
{
    choose("pComboBox_types", 1);
    const QSignalSpy pages(hub, &FaceManagerCenter::signalGetSuspectList);
    const auto chooseType = [&](int type) { return [=] { choose("pComboBox_types", type); }; };
    whileWaitingFor(service, personList, chooseType(1), chooseType(0));
    expectCards(4);
    EXPECT_EQ(names(), barred);
    EXPECT_EQ(pages.size(), 1);
}

TEST_F(FaceLibrary, ReportsFailedRequests)
{
    service.addFault(personList, {Fault::CutOff});
    search("");
    EXPECT_EQ(takeToast(), "Net break");
    EXPECT_TRUE(cards().isEmpty());
    EXPECT_EQ(textOf("pLbl_tip"), "Net break") << "not that photos have to be uploaded first";

    service.addFault("ai/white/getOrgTypeList", {Fault::Code, 7});
    click("pBtn_White");
    EXPECT_EQ(takeToast(), "somebody asked for this fault");
    EXPECT_EQ(textOf("pLbl_tip"), "somebody asked for this fault");
    EXPECT_FALSE(shown(&page, "pBtn_QRcode")->isEnabled() || shown(&page, "pBtn_DeleteType")->isEnabled());
    EXPECT_TRUE(shown(&page, "pBtn_addFace")->isEnabled());
}

TEST_F(FaceLibrary, SavesTheQrCodeOrSaysWhyNot)
{
    click("pBtn_QRcode");
    EXPECT_EQ(textOf("m_tipLabel"), "Willow  Watch list 关注");
    fileDialogs.files = QStringList{folder.filePath("code")};
    click("pBtn_Confirm");
    EXPECT_EQ(QImage(folder.filePath("code.png")).size(), QSize(455, 467));
    fileDialogs.files = QStringList{folder.filePath("Store no. 5")};
    click("pBtn_Confirm");
    EXPECT_TRUE(QFile::exists(folder.filePath("Store no. 5.png")));

    fileDialogs.files = QStringList{folder.filePath("unwritten.png")};
    {
        const footage::FileSizeLimit fullDisk(100);
        click("pBtn_Confirm");
    }
    EXPECT_EQ(takeToast(), "The image could not be saved");
    EXPECT_FALSE(QFile::exists(folder.filePath("unwritten.png")));
}

TEST_F(FaceLibrary, ShowsWhoHasJoinedByQrCodeOnceTheCodeIsClosed)
{
    choose("pComboBox_types", 1);
    expectCards(4);
    click("pBtn_QRcode");
    QString refusal;
    ASSERT_EQ(JxNetManager::Instance()->addPerson(hub->m_pCurrentType->typeId, photo("guest.png"), "Guest", "suspect",
                                                  &refusal),
              0);
    click("pBtn_Close");
    expectCards(5);
}

TEST_F(FaceLibrary, ShowsOnlyTheOrganisationThatWasAskedForLast)
{
    const auto showShop = [&] {
        EXPECT_TRUE(cards().isEmpty());
        page.setOrganization("111", "Shop");
    };
    whileWaitingFor(service, typeList, showShop, [&] { page.setOrganization("120", "South"); });
    whileWaitingFor(service, typeList, showShop, [&] { page.setOrganization("100", "Willow"); });

    expectCards(16);
    EXPECT_EQ(textOf("pLbl_OrgName"), "Shop currentPrimission");
    for (const char *name : {"pComboBox_EnabledBaseType", "pBtn_addFace", "pBtn_deleteFace", "pBtn_QRcode"})
        EXPECT_FALSE(shown(&page, name)->isEnabled()) << name;
    EXPECT_TRUE(cards()[0]->findChild<QCheckBox *>()->isHidden());
}

TEST_F(FaceLibrary, ShowsTheEnabledLibraryThatTheServiceConfirmed)
{
    const char path[] = "ai/suspect/baseLib", name[] = "pComboBox_EnabledBaseType";
    const auto *const selector = shown<QComboBox>(&page, name);
    choose(name, 1);
    EXPECT_EQ(boxes.texts.last(), "Switch to base library succeeded");

    service.addFault(path, {Fault::Code, 7, 2}); // the switch, and the read after it
    choose(name, 0);
    EXPECT_EQ(boxes.texts.last(), "Switch to base library failed");
    boxes.answer = "pBtn_Cancel";
    choose(name, 0);
    EXPECT_EQ(selector->currentIndex(), 1);
    EXPECT_EQ(hub->getEnabledBaseType(), "white");
    EXPECT_TRUE(selector->isEnabled());

    service.addFault("ai/faceSimilarityConfig/updateThreshold", {Fault::Code, 7});
    choose("pComboBox_UpdateThreshold", 2);
    EXPECT_EQ(page.findChild<QComboBox *>("pComboBox_UpdateThreshold")->currentText(), "Mid");

    showOrganisation("111", "Shop");
    service.addFault(path, {Fault::CutOff});
    showOrganisation("100", "Willow");
    EXPECT_FALSE(selector->isEnabled());
    EXPECT_EQ(selector->currentText(), "");
}

TEST_F(FaceLibrary, CannotBeSwitchedWhileTheEnabledLibraryIsRead)
{
    const QWidget *const selector = shown(&page, "pComboBox_EnabledBaseType");
    bool wasEnabled = true;
    const auto look = [&] { wasEnabled = selector->isEnabled(); };
    whileWaitingFor(service, "ai/suspect/baseLib", look, [&] { showOrganisation("100", "Willow"); });
    EXPECT_FALSE(wasEnabled);
    EXPECT_TRUE(selector->isEnabled());
}

TEST_F(FaceLibrary, RestoresTheHealthCodeSelectorAfterAFailedSwitch)
{
    const char name[] = "pComboBox_HealthCode";
    choose(name, 1);
    EXPECT_TRUE(boxes.texts.isEmpty());

    service.addFault("ai/healthCodeSwitch/update", {Fault::Code, 7});
    choose(name, 0);
    EXPECT_EQ(boxes.texts, QStringList{"Failed to switch health code"});
    EXPECT_EQ(page.findChild<QComboBox *>(name)->currentText(), "Open");
}

TEST_F(FaceLibrary, KeepsNoNameAfterASignOut)
{
    const WrittenLog log;
    cards()[2]->findChild<QAbstractButton *>("pBtn_modify")->click();
    const auto signOut = [&] { core->RequestLogout(false); };
    whileWaitingFor(service, personList, signOut, [&] { search("Marcus"); });

    EXPECT_TRUE(cards().isEmpty());
    EXPECT_FALSE(page.findChild<QWidget *>("lineEdit_Name")->isVisible());
    for (const QLineEdit *field : page.findChildren<QLineEdit *>())
        EXPECT_FALSE(field->text().contains("Marcus")) << qPrintable(field->objectName());
    EXPECT_EQ(takeToast(), "");
    EXPECT_THAT(log.text(), HasSubstr("getPersonList"));
    EXPECT_THAT(log.text(), Not(HasSubstr("Marcus")));
}

TEST(FaceListWgt, ShowsTheLastOfPagesThatArriveTooSoon)
{
    const auto person = [](const char *name) {
        auto *record = new JxSuspectModel;
        record->name = name;
        return record;
    };
    QElapsedTimer clock;
    clock.start();
    FaceListWgt list;
    const QPointer<JxSuspectModel> replaced = person("first");
    list.setModels({replaced});
    list.setModels({person("second")});
    EXPECT_TRUE(replaced.isNull() || clock.elapsed() >= 300);
    EXPECT_TRUE(QTest::qWaitFor([&] { return namesIn(list) == QStringList{"second"}; }, 30000));
    EXPECT_GE(clock.elapsed(), 299);
}

TEST_F(FaceLibrary, CanBeUsedWhileThePhotosLoad)
{
    service.silence({"faces/"});
    choose("pComboBox_types", 1);
    expectCards(4);
    choose("pComboBox_types", 0);
    expectCards(16);
    EXPECT_TRUE(photoOf(1).isEmpty());

    cards()[1]->findChild<QAbstractButton *>("pBtn_modify")->click();
    enter("lineEdit_Name", "Lee Park");
    click("pBtn_add_Confirm");
    EXPECT_EQ(names()[1], "Lee Park");
    cards()[0]->findChild<QCheckBox *>()->click();
    click("pBtn_deleteFace");
    EXPECT_TRUE(waitFor([&] { return names().value(0) == "Lee Park"; }));
    choose("pComboBox_types", 1);
    expectCards(4);

    QString refusal;
    const int type = hub->m_pCurrentType->typeId;
    ASSERT_EQ(JxNetManager::Instance()->addPerson(type, photo("huge.png", {7000, 7000}), "Huge", "suspect", &refusal),
              0);
    service.silence({});
    search("");
    expectCards(5);
    EXPECT_TRUE(waitFor([&] { return !photoOf(0).isEmpty() && !photoOf(4).isEmpty(); }));
    EXPECT_EQ(photoOf(4), QSize(800, 800));
}

using PersonCell = SessionTest;

TEST_F(PersonCell, CanBeCheckedOnlyForTheOwnOrganisation)
{
    WgtPicture cell;
    cell.show();
    auto *const box = cell.findChild<QCheckBox *>();
    JxSuspectModel person;
    for (const QString orgId : {"100", "111", "100"}) {
        person.orgId = orgId;
        cell.setSuspectModel(&person);
        box->click();
        EXPECT_EQ(cell.isChecked(), orgId == "100");
    }
    cell.setSuspectModel(nullptr);
    EXPECT_FALSE(cell.isChecked());
}
