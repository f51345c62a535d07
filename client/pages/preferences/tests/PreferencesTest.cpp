/*
 * Drives the preference dialogs, the settings menu and two tips through their widgets, and checks
 * both what they show and what has been stored. A test opens a dialog, types into or clicks
 * children found by object name, and reads the toast or message box that follows. Where a failure
 * matters, it first adds a fault for one service path, which the next request to that path meets.
 */
#include "PageTest.h"
#include "core/tests/WhileWaiting.h"

#include "app/mainwindow/notices/WgtFeedBackNavigation.h"
#include "app/mainwindow/notices/WgtScreenshotEntranceTip.h"
#include "app/titlebar/menus/WgtSetting.h"
#include "pages/preferences/WgtChangeLanguage.h"
#include "pages/preferences/WgtPathConfig.h"
#include "records/JxPermissionsManager.h"

#include <Brannock/QvInIConfig.h>

#include <QComboBox>

namespace {

class Preferences : public PageTest
{
protected:
    // Waits until the service's values are shown too.
    void open(WgtPathConfig &dialog)
    {
        // Showing the dialog makes it fetch the name, which announces a title once it has arrived.
        // That one is cleared, so titles later holds only what the test itself caused.
        dialog.show();
        ASSERT_TRUE(waitFor([&] { return !titles.isEmpty(); }));
        titles.clear();
    }

    void switchTo(const QString &user)
    {
        core->RequestLogout(true);
        signIn(user);
    }

    QSignalSpy titles{core, &QvCore::signalchangeAppName};
};

TEST_F(Preferences, TheDeviceLimitStaysInItsRange)
{
    WgtPathConfig dialog;
    open(dialog);
    QLineEdit *limit = field(dialog, "editDevTotal");
    EXPECT_EQ(limit->text(), "500");
    // Both values are refused with the range and leave the stored 500 alone, whereas 9999 below is
    // accepted and lowered to the maximum of 2000.
    for (const char *refused : {"", "0"}) {
        limit->setText(refused);
        click(dialog, "pBtnChgShowTotal");
        EXPECT_EQ(takeToast(), "please enter an integer between 1 and 2000");
    }
    EXPECT_EQ(data->GetPollDeviceLimit(), 500);
    limit->clear();
    QTest::keyClicks(limit, "9999\r");
    EXPECT_EQ(data->GetPollDeviceLimit(), 2000);
    limit->clear();
    limit->insert("12345"); // as pasted
    EXPECT_EQ(limit->text(), "1234");
}

TEST_F(Preferences, ARefusedSimilarityFallsBackToTheServices)
{
    WgtPathConfig dialog;
    open(dialog);
    // Low goes through first and becomes the service's value; the fault then hits only the switch
    // to high, after which low must be checked again.
    click(dialog, "pBtn_FaceSimilarLow");
    service.addFault("ai/faceSimilarityConfig/updateThreshold", {Fault::Code, 500});
    boxes.answer = "pBtn_Confirm";
    click(dialog, "pBtn_FaceSimilarHigh");
    EXPECT_EQ(boxes.texts, QStringList{"Failed to switch ai threshold"});
    EXPECT_TRUE(button(dialog, "pBtn_FaceSimilarLow")->isChecked());
}

TEST_F(Preferences, OnlyAnApprovedNameIsAnnounced)
{
    WgtPathConfig dialog;
    open(dialog);
    QLineEdit *name = field(dialog, "nameField");
    const auto submit = [&](const char *keys) {
        name->clear();
        QTest::keyClicks(name, keys);
        click(dialog, "modifyNameBtn");
        return takeToast();
    };
    EXPECT_TRUE(submit("-!").startsWith("name only supports"));
    EXPECT_EQ(submit("BigSale"), "input content involves advertisement");
    // The two faults strike different steps: first the sending of the name, then the question for
    // its verdict, which stays open and so gives no title.
    service.addFault("fusion/contentCheck/commitContent", {Fault::Code, 500});
    EXPECT_EQ(submit("Shop"), "modify failed, please try again");
    service.addFault("fusion/contentCheck/getContentInfo", {Fault::Empty});
    EXPECT_EQ(submit("Shop"), "Auditing...");
    EXPECT_TRUE(titles.isEmpty());

    EXPECT_EQ(submit("Shop-12345678901234567890"), "modify succeed");
    ASSERT_EQ(titles.size(), 1);
    // The hyphen is dropped and the rest is cut to 20 characters: Shop and the first 16 of the 20
    // digits.
    EXPECT_EQ(titles.first().first(), "Shop1234567890123456");
}

TEST_F(Preferences, CanBeClosedAndOpenedAgainWhileANameIsSaved)
{
    const char path[] = "fusion/contentCheck/commitContent";
    WgtPathConfig dialog;
    QObject::connect(&dialog, &WgtPathConfig::signalClose, &dialog, &QWidget::hide);
    open(dialog);
    // Runs while the first save is unanswered. The second click must not send another request, and
    // showing the dialog again must not replace the typed name.
    const auto closeAndOpen = [&] {
        click(dialog, "modifyNameBtn");
        QTest::mouseClick(button(dialog, "pBtnClose"), Qt::LeftButton);
        EXPECT_TRUE(dialog.isHidden());
        dialog.show();
    };
    field(dialog, "nameField")->setText("Shop");
    whileWaitingFor(service, path, closeAndOpen, [&] { click(dialog, "modifyNameBtn"); });
    EXPECT_EQ(takeToast(), "modify succeed");
    EXPECT_EQ(requestCount(path), 1);
    EXPECT_EQ(field(dialog, "nameField")->text(), "Shop");
}

TEST_F(Preferences, KeepsWhatWasTypedWhileTheWindowWasMinimised)
{
    WgtPathConfig dialog;
    open(dialog);
    field(dialog, "editDevTotal")->setText("64");
    // A spontaneous show event comes from the window system and must not reload the fields the way
    // show() does. event() is protected in QWidget but public in QObject, hence the cast.
    QShowEvent byWindowManager;
    QSpontaneKeyEvent::setSpontaneous(&byWindowManager);
    static_cast<QObject &>(dialog).event(&byWindowManager);
    EXPECT_EQ(field(dialog, "editDevTotal")->text(), "64");
}

TEST_F(Preferences, EachOpeningShowsTheNameInForce)
{
    WgtPathConfig dialog;
    QLineEdit *name = field(dialog, "nameField");
    // Drafts are typed but never saved, so every opening must bring back the service's name, even
    // over an empty field. With the opening after the loop this makes four requests.
    for (const char *typed : {"", "Draft", ""}) {
        open(dialog);
        EXPECT_EQ(name->text(), "Willow View");
        name->clear();
        QTest::keyClicks(name, typed);
        dialog.hide();
    }

    service.addFault("fusion/contentCheck/getContentInfo", {Fault::CutOff});
    dialog.show();
    QCoreApplication::processEvents(); // returns when the service's values have been asked for
    EXPECT_EQ(service.requests("fusion/contentCheck/getContentInfo").size(), 4u);
    EXPECT_TRUE(titles.isEmpty()) << "the title bar must keep the name";
}

TEST_F(Preferences, ATrialUserCannotTurnAlarmPopUpsOn)
{
    data->UpdateAlarmPopStatus(false);
    JxPermissionsManager &rights = *JxPermissionsManager::Instance();
    rights.roleName = QString("user");
    rights.videoViewGranted = 0;
    rights.expireStatus = 1;
    WgtPathConfig dialog;
    // The trial user comes first, while the stored status is still false; the second pass then
    // shows that the same click does turn it on.
    for (const bool isTrial : {true, false}) {
        rights.bizAuthority = isTrial;
        open(dialog);
        click(dialog, "pBtn_AlarmPopAble");
        EXPECT_EQ(button(dialog, "pBtn_AlarmPopUnable")->isChecked(), isTrial);
        EXPECT_EQ(data->QueryAlarmPopStatus(), !isTrial);
        dialog.hide();
    }
}

TEST_F(Preferences, AGreyMenuEntryKeepsItsHeight)
{
    WgtSetting menu;
    menu.setLoginEntriesVisible(true);
    menu.onCheckUpdateGrey();
    menu.popUp({});
    const QRect grey = button(menu, "CheckUpdate")->geometry(), next = button(menu, "Setting")->geometry();
    EXPECT_EQ(grey.height(), next.height());
    EXPECT_FALSE(grey.intersects(next));
}

TEST_F(Preferences, TheLanguageIsStoredOnlyWhenConfirmed)
{
    qv::SetLanguage("french");
    WgtChangeLanguage dialog;
    dialog.show();
    auto *languages = dialog.findChild<QComboBox *>();
    EXPECT_EQ(languages->currentText(), "English");
    // The stored french appears as English here. Index 0 is Chinese: Cancel discards it, also from
    // the list, and only Sure stores it.
    languages->setCurrentIndex(0);
    click(dialog, "pBtnCancel");
    EXPECT_STREQ(qv::GetLanguage(), "french");
    dialog.hide();
    dialog.show();
    EXPECT_EQ(languages->currentText(), "English");
    languages->setCurrentIndex(0);
    click(dialog, "pBtnSure");
    EXPECT_STREQ(qv::GetLanguage(), "chinese");
}

TEST_F(Preferences, TheFeedbackTipIsClosedForOneUserAfterItsAnimation)
{
    data->setUserId(firstUser);
    WgtFeedBackNavigation tip;
    const auto isClosedFor = [&](const QString &user) {
        data->setUserId(user);
        tip.loadUserState();
        bool isClosed = false;
        EXPECT_TRUE(tip.getShowState(isClosed));
        return isClosed;
    };
    tip.show();
    click(tip, "m_btnClose");
    // The click only starts the closing animation; the state is stored for the user by the time
    // the tip is hidden.
    EXPECT_FALSE(isClosedFor(firstUser));
    ASSERT_TRUE(waitFor([&] { return tip.isHidden(); }));
    EXPECT_FALSE(isClosedFor(secondUser));
    EXPECT_TRUE(isClosedFor(firstUser));

    core->RequestLogout(true);
    bool isClosed = false;
    EXPECT_FALSE(tip.getShowState(isClosed)) << "the next user's state is not known yet";
}

TEST_F(Preferences, TheScreenshotTipStoresNothingAtASignOut)
{
    data->setUserId(firstUser);
    WgtScreenshotEntranceTip tip;
    const auto showAndDecline = [&] {
        tip.loadUserState();
        EXPECT_FALSE(tip.getShowFlag());
        EXPECT_EQ(text(tip, "m_showTime"), "10s");
        tip.show();
        tip.startCountdown();
        click(tip, "m_noShowAnymore");
    };
    showAndDecline();
    // Waits for the first tick, so the countdown is running when the user signs out. The choice
    // made so far must then be lost: the first user's flag is still false at the end.
    ASSERT_TRUE(waitFor([&] { return text(tip, "m_showTime") != "10s"; }));
    switchTo(secondUser);
    EXPECT_TRUE(tip.isHidden());

    data->setUserId(secondUser);
    showAndDecline();
    ASSERT_TRUE(waitFor([&] { return tip.isHidden(); }));
    tip.loadUserState();
    EXPECT_TRUE(tip.getShowFlag());
    data->setUserId(firstUser);
    tip.loadUserState();
    EXPECT_FALSE(tip.getShowFlag());
}

} // namespace
