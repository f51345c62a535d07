// The module buttons: which are shown, what a click does, and the strip that scrolls in a narrow window.

#include "app/titlebar/CTitleWidget.h"

#include "app/SharedActions.h"
#include "app/titlebar/CButtonGroup.h"
#include "app/titlebar/CTiltlePushButton.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/queue/UserEvents.h"
#include "globals/UsageEvents.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "video/VideoManager.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Gorrin/TimeText.h>

#include <algorithm>

namespace {

// How many buttons the strip shows at narrowWidth or below; fitStrip() adds more for wider
// windows.
constexpr int fewestButtons = 4;

} // namespace

void CTitleWidget::_ShowDefaultButtons()
{
    // Everything is shown first and the optional modules are then taken away, so the result does
    // not depend on what was visible before.
    m_pButtonGroup->SetButtonsVisible(true);
    for (const Module optional : {TovrinModule, EmergencyModule, OfflineAlarmModule, MerrowDaleModule, MoreModule})
        ui.moduleButtons[optional]->hide();
}

void CTitleWidget::slotShowAlarm(bool isShow)
{
    showModule(OfflineAlarmModule, isShow);
}

void CTitleWidget::showTovrinIfAvailable(bool isSupported)
{
    // The guard ties the answer to this request, so that a reply for a former region can be told
    // from one still wanted.
    const RequestGuard guard(this, m_regionRequests);
    if (!isSupported)
        return showModule(TovrinModule, false);
    loadUntilDone(guard, [this, guard] {
        const std::optional<QJsonObject> reply = fetchRegionPage();
        // An empty object does not count as available, even if its missing code should read as 0.
        const bool isAvailable = reply && !reply->isEmpty() && GetJsonInt(*reply, "code") == 0;
        if (reply)
            QvDataCore::Instance()->Deliver(guard, [=] { showModule(TovrinModule, isAvailable); });
        // Only a missing reply counts as not done. A reply that refuses the module is final too.
        return reply.has_value();
    });
}

// A service may say only later whether the organisation has a module. What the operator has scrolled to stays in its
// place then.
void CTitleWidget::showModule(int module, bool isShown)
{
    QAbstractButton *const button = ui.moduleButtons[module];
    if (m_visibleButtons.isEmpty()) // UpdateVisibleButtons() is still to come
        return button->setVisible(isShown);
    const int former = m_visibleButtons.indexOf(button);
    // Already in the wanted state. This also keeps a button from entering the list twice.
    if (isShown == (former >= 0))
        return;
    if (!isShown) {
        m_visibleButtons.removeAt(former);
        button->hide();
        // Removing a button left of the view moves the rest down by one, and the view follows.
        // With m_nLeftHidden 1 and m_nRightBound 6, buttons 2 to 5 show; after button 0 goes they
        // are 1 to 4, and the bounds become 0 and 5.
        return scrollStrip(former <= m_nLeftHidden ? -1 : 0);
    }
    const QList<QAbstractButton *> all = m_pButtonGroup->buttons();
    const auto isBefore = [&](QAbstractButton *other) { return all.indexOf(other) < all.indexOf(button); };
    // The number of listed buttons that precede this one in the group, which is its index in the
    // list.
    const int position = int(std::count_if(m_visibleButtons.begin(), m_visibleButtons.end(), isBefore));
    const bool joinsHiddenOnes = m_nLeftHidden >= 0 && position < m_nRightBound;
    // With bounds 1 and 6, a button due at 4 would land amid those on show. It goes in at 2
    // instead and the bounds become 2 and 7, so the same buttons stay in view and the new one
    // waits on the left. In an unscrolled strip it takes its own place, and may push the last
    // button out on the right.
    m_visibleButtons.insert(joinsHiddenOnes ? std::min(position, m_nLeftHidden + 1) : position, button);
    scrollStrip(joinsHiddenOnes ? 1 : 0);
}

void CTitleWidget::openModules()
{
    m_canOpenModules = true;
    // The click is cleared before it is replayed, so it cannot run twice.
    if (m_waitingClick)
        slotButtonClicked(*std::exchange(m_waitingClick, std::nullopt));
}

void CTitleWidget::slotButtonClicked(int index)
{
    if (m_bLoggedIn && !m_canOpenModules) {
        // Only the latest click is kept; openModules() replays it.
        m_waitingClick = index;
        return;
    }
    const RequestGuard click(this, m_clicks);
    // The click has already checked the new button, so a refusal must check the last module's
    // button again.
    if (!confirmStopPolling(window()) || !prepareModule(index, click))
        return checkButton(m_nLastIndex);

    if (!m_bLoggedIn) {
        checkButton(m_nLastIndex);
        emit signalShowLogin();
        // Without a sign-in every click leads to the monitor page, whichever button was pressed.
        index = MonitorModule;
    }
    // Outside the internet screen the village button only opens a menu, so the module before it
    // remains the one to return to.
    if (m_bInternetScreen || index != VillageModule)
        m_nLastIndex = index;
    _ReportModuleStay();
    emit signalSwitchHomeMenu(index);
}

// False after a notice, or when the user has signed out or clicked another button meanwhile. The right may have been
// given since the sign-in.
bool CTitleWidget::mayBroadcast(const RequestGuard &click)
{
    if (m_bHalveskPermission || JxPermissionsManager::Instance()->GetRoleType() == JxPermissionsManager::Admin_Branch)
        return true;
    bool isOpen = false, hasResponse = false;
    RunTaskInside(tr("Logining..."), window(), [&] {
        JxNetManager::Instance()->checkBroadcast(JxHttpData::Instance()->m_phone, isOpen, &hasResponse);
    });
    // Tested before the answer is stored, so that a reply for a user who has since signed out does
    // not become the next user's right.
    if (!click.isWanted())
        return false;
    // A granted right is remembered and spares later clicks the request; a refusal is asked for
    // again on the next click.
    m_bHalveskPermission = isOpen;
    if (!hasResponse)
        ShowToast(ToastError, tr("The smart speaker service is not responding. Please try again later"), window(), 3);
    else if (!isOpen)
        ShowToast(ToastWarning,
                  tr("You don't have smart speaker permission at present.Please contact your superior "
                     "administrator to open it"),
                  window(), 3);
    return isOpen;
}

// Returns false when the click is refused. The buttons of the big screen and the village are checked later, by the main
// window, once it shows their page.
bool CTitleWidget::prepareModule(int index, const RequestGuard &click)
{
    switch (index) {
    case SpeakerModule:
        if (!mayBroadcast(click))
            return false;
        LoginHalvesk();
        return click.isWanted();
    case MoreModule:
        return false;
    case BigScreenModule:
        if (m_nLastIndex != BigScreenModule)
            QvCore::Instance()->bigScreenClicked = true;
        checkButton(m_nLastIndex);
        return true;
    case VillageModule:
        if (!m_bInternetScreen) {
            checkButton(m_nLastIndex);
            emit signalShowQuorvale(pointBelow(ui.moduleButtons[VillageModule]) + QPoint(0, 5));
        }
        return true;
    default:
        return true;
    }
}

// The index must belong to a button of the group, since the result is used without a check.
void CTitleWidget::checkButton(int index)
{
    m_pButtonGroup->button(index)->setChecked(true);
    m_pButtonGroup->HighlightIndex(index);
}

// Selects a module without asking the main window to change the page; switchToMonitor() emits that
// signal itself. An index without a button is ignored.
void CTitleWidget::SetCurSelectIndex(int index)
{
    if (index == m_pButtonGroup->checkedId() || !m_pButtonGroup->button(index))
        return;
    checkButton(index);
    m_nLastIndex = index;
    _ReportModuleStay();
}

void CTitleWidget::setBtnSettingChecked()
{
    checkForOwner(MoreModule);
}

void CTitleWidget::setBtnBigSceenChecked()
{
    checkForOwner(BigScreenModule);
}

void CTitleWidget::setBtnQuorvaleChecked()
{
    checkForOwner(VillageModule);
}

void CTitleWidget::checkForOwner(int index)
{
    // Has to come before m_nLastIndex is overwritten, which is what tells that the village is
    // being left.
    if (m_nLastIndex == VillageModule)
        emit signalRecordLeaveQuorvale(QDateTime::currentMSecsSinceEpoch());
    checkButton(index);
    m_nLastIndex = index;
    _ReportModuleStay();
}

void CTitleWidget::switchToMonitor()
{
    SetCurSelectIndex(MonitorModule);
    emit signalSwitchHomeMenu(MonitorModule);
}

void CTitleWidget::playFromMap(const QString &deviceId)
{
    switchToMonitor();
    VideoManager *wall = VideoManager::Instance();
    // A negative index means there is no view to restart.
    if (const int index = wall->attachDevice(deviceId, 0); index >= 0)
        wall->restartPreview(index);
}

// Call it after the checked button has changed. The time since the last change belongs to the
// module just left: 90 seconds on the monitor page and then a switch to staff records 90000 ms for
// the monitor. If the button is the same, the clock runs on.
void CTitleWidget::_ReportModuleStay()
{
    const int current = m_pButtonGroup->checkedId();
    if (current != m_nReportIndex) {
        const qint64 stay = m_stay.restart();
        if (g_moduleDurationEvents.contains(m_nReportIndex))
            recordUserEvent(g_moduleDurationEvents[m_nReportIndex], stay,
                            {{"managerOrgId", QvDataCore::Instance()->GetManagerOrgId()},
                             {"time", Gorrin::timeText(QDateTime::currentMSecsSinceEpoch())}});
    }
    m_nReportIndex = current;
    m_pButtonGroup->HighlightIndex(current);
}

// Run this after each button has been shown or hidden in its own right, as _ShowDefaultButtons()
// does. scrollStrip() hides buttons too, and those would be dropped from the list here.
void CTitleWidget::UpdateVisibleButtons()
{
    m_visibleButtons.clear();
    for (QAbstractButton *button : m_pButtonGroup->buttons()) {
        if (!button->isHidden())
            m_visibleButtons << button;
    }
    fitStrip();
}

void CTitleWidget::fitStrip()
{
    m_nLeftHidden = -1;
    // Whole buttons only: 200 pixels beyond narrowWidth with buttons 80 wide gives 4 + 2 = 6, so
    // indexes 0 to 5 show.
    m_nRightBound = fewestButtons + qMax(0, width() - narrowWidth) / ui.moduleButtons[BigScreenModule]->width();
    scrollStrip(0);
}

void CTitleWidget::onLeftBtn()
{
    scrollStrip(-1);
}

void CTitleWidget::onRightBtn()
{
    scrollStrip(1);
}

// Both bounds are exclusive and move together, which keeps the number of places constant. Nothing
// is clamped here: the arrows set the limits by disappearing at either end.
void CTitleWidget::scrollStrip(int steps)
{
    m_nLeftHidden += steps;
    m_nRightBound += steps;
    for (int i = 0; i < m_visibleButtons.size(); ++i)
        m_visibleButtons[i]->setVisible(m_nLeftHidden < i && i < m_nRightBound);
    _UpdateScrollButtons();
}

void CTitleWidget::_UpdateScrollButtons()
{
    // At -1 nothing is hidden on the left, so there is nowhere to scroll back to.
    ui.m_pBtnLeft->setVisible(m_nLeftHidden >= 0);
    ui.m_pBtnRight->setVisible(!m_visibleButtons.isEmpty() && m_nRightBound < m_visibleButtons.size());
}
