#include "support/Toolbar.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>

#include <QApplication>

using tour::User;

namespace {

void closeDialogs(User &user)
{
    const std::tuple<const char *, const char *, std::function<void()>> dialogs[] = {
        {"preferences", "WgtPathConfig", [] { g_pMainWindow->slotShowPathSettingWnd(); }},
        {"about", "WgtAbout", [] { g_pMainWindow->slotShowAboutWnd(); }},
        {"language", "WgtChangeLanguage", [] { g_pMainWindow->slotShowChangeLanguageWnd(); }},
        {"alarm list", "WgtAlarmList", [] { g_pMainWindow->slotShowEventList(0); }},
        {"polling task", "WgtPollTask", [] { g_pMainWindow->slotShowAddDevicePool(); }},
        {"offline alarm", "WgtOfflineAlarmSet", [] { g_pMainWindow->slotAlarmOfflineSet("WW24011101", "Gate"); }},
        {"sensor", "CFireCtrMsglDlg",
         [] { emit QvCore::Instance()->signalshowYanganWgt("WW24014006", "Smoke", false); }},
    };
    tour::signIn(user);
    for (const auto &[name, type, open] : dialogs) {
        user.step(name);
        tour::postToGui(open);
        QWidget *dialog = nullptr;
        user.waitUntil(QString("%1 opens").arg(type), [&, type = type] {
            for (QWidget *widget : QApplication::allWidgets()) {
                if (widget->isVisible() && widget->inherits(type))
                    dialog = widget->window();
            }
            return dialog && dialog->isActiveWindow();
        });
        user.settle();
        user.press(QKeySequence("Esc"));
        user.waitUntil(QString("%1 closes").arg(type), [=] { return dialog->isHidden(); });
    }
}

} // namespace

static const tour::TestCase escapeKey("EscapeKey", closeDialogs);
