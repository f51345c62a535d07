/*
 * Opens the client's dialogs one after another and checks that Escape closes each of them, but
 * that Escape in an open drop-down list closes just that list. closeDialogs() brings the client
 * into the state that a group of dialogs needs and passes the group to closeEach(), which opens a
 * dialog, has closeLists() go through its combo boxes and then closes it. A dialog has to be gone
 * before the next one opens, so the order of the groups and of their entries matters.
 */
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <pages/faces/library/FaceItem.h>
#include <video/VideoManager.h>

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>

using tour::User;

namespace {

struct Dialog
{
    const char *name;
    // The class name as QObject::inherits() takes it. It may belong to a widget inside the
    // dialog's window rather than to the window itself.
    const char *type;
    std::function<void()> open;
};

// Escape closes an open list, and leaves the dialog.
void closeLists(User &user, QWidget *dialog)
{
    for (QComboBox *box : tour::inGui([=] { return dialog->findChildren<QComboBox *>(); })) {
        // Without entries, showPopup() opens nothing, and the Escape meant for the list would
        // close the dialog.
        if (!tour::inGui([=] { return box->isVisible() && box->isEnabled() && box->count() > 0; }))
            continue;
        tour::inGui([=] { box->showPopup(); });
        user.settle();
        user.press(QKeySequence("Esc"));
        user.waitUntil("the list closes", [] { return !QApplication::activePopupWidget(); });
        EXPECT_TRUE(tour::inGui([=] { return dialog->isVisible(); }))
            << "with the list " << box->objectName().toStdString();
    }
}

void closeEach(User &user, const std::vector<Dialog> &dialogs)
{
    for (const auto &[name, type, open] : dialogs) {
        user.step(name);
        tour::postToGui(open);
        QWidget *dialog = nullptr;
        // C++17 doesn't let a lambda capture a structured binding, hence the copy `type = type`.
        user.waitUntil(QString("%1 opens").arg(type), [&, type = type] {
            for (QWidget *widget : QApplication::allWidgets()) {
                if (widget->isVisible() && widget->inherits(type))
                    dialog = widget->window();
            }
            // A different modal window would receive the Escape key instead, so the dialog counts
            // as open only when none is in front of it.
            const QWidget *modal = QApplication::activeModalWidget();
            return dialog && (!modal || modal == dialog);
        });
        user.settle();
        closeLists(user, dialog);
        user.press(QKeySequence("Esc"));
        user.waitUntil(QString("%1 closes").arg(type), [=] { return dialog->isHidden(); });
    }
}

void closeDialogs(User &user)
{
    tour::signIn(user);
    closeEach(user, {
                        {"preferences", "WgtPathConfig", [] { g_pMainWindow->slotShowPathSettingWnd(); }},
                        {"about", "WgtAbout", [] { g_pMainWindow->slotShowAboutWnd(); }},
                        {"language", "WgtChangeLanguage", [] { g_pMainWindow->slotShowChangeLanguageWnd(); }},
                        {"alarm list", "WgtAlarmList", [] { g_pMainWindow->slotShowEventList(0); }},
                        {"polling task", "WgtPollTask", [] { g_pMainWindow->slotShowAddDevicePool(); }},
                        {"offline alarm", "WgtOfflineAlarmSet",
                         [] { g_pMainWindow->slotAlarmOfflineSet("WW24011101", "Gate"); }},
                        {"sensor", "CFireCtrMsglDlg",
                         [] { emit QvCore::Instance()->signalshowYanganWgt("WW24014006", "Smoke", false); }},
                    });

    // These ask the service for their content when they are already open.
    tour::inGui([] { VideoManager::Instance()->requestPreview("WW24011101", 0); });
    // The same slots open the lists of a camera now, so it has to play before they are called.
    user.waitUntil("the camera plays", [] { return VideoManager::Instance()->playingWindowCount() == 1; });
    tour::service().silence({"pc/homepage/ai-event-list"}); // also while a page loads
    closeEach(user,
              {{"alarm list of a camera", "WgtAlarmList", [] { g_pMainWindow->slotShowEventList(0); }},
               {"intelligent events of a camera", "WgtEventListMiniBlink", [] { g_pMainWindow->slotShowEventList(1); }},
               {"polling task", "WgtPollTask", [] { g_pMainWindow->showModifyPollTask("1", "Doors"); }}});
    user.click("m_pBtnFaceLib");
    user.waitUntil("the faces are loaded",
                   [] { return g_pMainWindow->findChild<FaceItem *>() && !QApplication::activeModalWidget(); });
    // click() also works on a button that isn't visible, so the pointer needn't be over a card.
    // The wait above ensures that a card exists.
    closeEach(user, {{"person", "ModifyPersonInfoWgt",
                      [] { g_pMainWindow->findChild<QAbstractButton *>("pBtn_modify")->click(); }},
                     {"photos", "WgtAddAbnormalFace",
                      [] { g_pMainWindow->findChild<QAbstractButton *>("pBtn_addFace")->click(); }}});
}

} // namespace

static const tour::TestCase escapeKey("EscapeKey", closeDialogs);
