/*
 * Builds the settings menu and turns its clicks into signals, usage records or a notice. The click
 * handlers hide the menu before they pass the request on. The update entry also follows the
 * installer download: it is greyed when a download starts and enabled when it finishes.
 */
#include "app/titlebar/menus/WgtSetting.h"

#include "core/QvDataCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "pages/preferences/update/InstallerDownload.h"
#include "widgets/notices/CommonUi.h"

#include <Deployment/Deployment.h>

#include <QDesktopServices>
#include <QUrl>

WgtSetting::WgtSetting(QWidget *parent) : TitleMenu("WgtSetting", parent)
{
    addEntry(
        UserManual, "UserManual", tr("UserManual"), [this] { onUserManualClicked(); }, Position::First, 10);
    addEntry(RecordDown, "RecordDown", tr("RecordDown"), [this] { onRecordDownClicked(); });
    addEntry(CheckUpdate, "CheckUpdate", tr("CheckUpdate"), [this] { onCheckUpdateClicked(); });
    addEntry(Setting, "Setting", tr("Setting"), [this] { onSettingClicked(); });
    addEntry(About, "About", tr("About"), [this] { onAboutClicked(); });
    addEntry(ChgLanguage, "ChgLanguage", tr("ChgLanguage"), [this] { onChgLanguageClicked(); });
    addEntry(OpenHome, "OpenHome", tr("OpenHome"),
             [] { QDesktopServices::openUrl(QString::fromStdString(deployment::text("webPages.homePage"))); });
    addEntry(
        OtherExplain, "OtherExplain", tr("OtherExplain"), [this] { onOtherExplainClicked(); }, Position::Last, 10);
    // Both entries are still created, so their indexes stay valid in m_menu.
    for (const Entry hidden : {UserManual, About})
        m_menu[hidden]->setEnableVisible(false);

    // The download can start and finish while the menu is closed, so the entry is kept up to date
    // by signals and not on opening.
    connect(InstallerDownload::Instance(), &InstallerDownload::started, this, &WgtSetting::onCheckUpdateGrey);
    connect(InstallerDownload::Instance(), &InstallerDownload::finished, this, &WgtSetting::onCheckUpdateEnabled);
}

// Puts a red dot on an entry or takes it off, and can open the menu as well. An index without an
// entry changes no icon.
void WgtSetting::setRedDot(bool show, int index, bool showMenu)
{
    if (Fennick::WgtPopupButton *entry = m_menu.value(index))
        entry->updateIcon(show ? QIcon(":/Orvane/Assets/Image/red_dot.png") : QIcon(), !show);
    if (showMenu)
        this->show();
    update();
}

void WgtSetting::setLoginEntriesVisible(bool visible)
{
    m_menu[RecordDown]->setEnableVisible(visible);
    m_menu[CheckUpdate]->setEnableVisible(visible);
    // Comes after the entries are shown, so that a sign-in during a download still leaves the
    // update entry greyed.
    if (InstallerDownload::Instance()->isRunning())
        onCheckUpdateGrey();
}

void WgtSetting::onSettingClicked()
{
    RecordEventAspect::Before(g_usageEvents.pc_set);
    hide();
    emit signalShowPathSettingWnd();
}

void WgtSetting::onCheckUpdateClicked()
{
    RecordEventAspect::Before(g_usageEvents.pc_set_update);
    hide();
    // Only asks for the check; the signal belongs to QvDataCore, so this menu needs no signal of
    // its own for it.
    emit QvDataCore::Instance()->signalCheckUpdate();
}

void WgtSetting::onAboutClicked()
{
    hide();
    emit signalShowAboutWnd();
}

void WgtSetting::onChgLanguageClicked()
{
    hide();
    emit signalChangeLanguage();
}

void WgtSetting::onRecordDownClicked()
{
    hide();
    emit signalRecordDown();
}

void WgtSetting::onUserManualClicked()
{
    hide();
    emit signalUserManual();
}

void WgtSetting::onOtherExplainClicked()
{
    hide();
    ShowToast(ToastWarning,
              tr("This application has different display effects with different screen resolutions and different zoom "
                 "layouts. It is recommended to adjust the screen resolution to 1080p, which has the best effect."),
              parentWidget(), 5);
}

void WgtSetting::onCheckUpdateGrey()
{
    // The dot goes when the download starts, and onCheckUpdateEnabled() does not bring it back.
    setRedDot(false, CheckUpdate, false);
    m_menu[CheckUpdate]->setEnabled(false);
}

void WgtSetting::onCheckUpdateEnabled()
{
    m_menu[CheckUpdate]->setEnabled(true);
}
