/*
 * Connects the title bar with the rest of the client and decides when its menus open and close.
 * Initialize first groups the module buttons and then connects the signals, which needs the group.
 * Hovering over a module button arrives through the group in slotHovered, over the two account
 * buttons in eventFilter. Both ask for a menu at a point below the button, and on leaving ask to
 * hide it unless the pointer has moved into the menu's area.
 */
#include "app/titlebar/CTitleWidget.h"

#include "app/mainwindow/Orvane.h"
#include "app/titlebar/CButtonGroup.h"
#include "app/titlebar/CTiltlePushButton.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "pages/preferences/update/WgtUpdateManager.h"
#include "widgets/StyleProperty.h"

#include <PlatformPush/QvGrpc.h>
#include <Quenby/Quenby.h>

#include <QEvent>
#include <QLabel>
#include <QTextDocument>

namespace {

// A menu stays open when the pointer leaves its button into this area.
constexpr QSize bigScreenMenuArea(40, 220);
constexpr QSize settingsMenuArea(93, 160);
constexpr QSize feedbackMenuArea(120, 72);

// The area starts at the button's lower left corner, in screen coordinates. With that corner at
// (500, 80), the settings menu covers x from 500 to 592 and y from 80 to 239.
bool isPointerBelow(const QWidget *button, const QSize &area)
{
    return QRect(button->mapToGlobal(button->rect().bottomLeft()), area).contains(QCursor::pos());
}

} // namespace

CTitleWidget::CTitleWidget(QWidget *parent) : BaseTitleBar(parent), ui(this)
{
    // The time in the first module counts from here. An elapsed timer that was never started is
    // invalid.
    m_stay.start();
    // Without this, a subclass of QWidget doesn't paint the background of its style sheet.
    setAttribute(Qt::WA_StyledBackground);
    setCanResize(true);
    setMinimumBtn(ui.pBtn_Min);
    setMaximumBtn(ui.pBtn_Max);
    // An empty title shows the logo.
    OnSetTitleText({});
}

void CTitleWidget::Initialize()
{
    _InitButtons();
    _InitSlots();
}

void CTitleWidget::_InitButtons()
{
    m_pButtonGroup = new CButtonGroup(this);
    // From left to right, but a narrow window scrolls the big screen out first.
    QList<CTiltlePushButton *> buttons = findChildren<CTiltlePushButton *>();
    buttons.swapItemsAt(0, buttons.indexOf(ui.moduleButtons[BigScreenModule]));
    for (CTiltlePushButton *button : buttons) {
        // The id is the module's number, so idClicked and button() can be used with modules
        // directly.
        m_pButtonGroup->addButton(button, button->GetIndex());
        connect(button, &CTiltlePushButton::signalHideBigScreenSetting, this,
                &CTitleWidget::signalHideBigScreenSetting);
    }
    // Only now, because it connects just the buttons that are already in the group.
    m_pButtonGroup->Init();
    checkButton(MonitorModule);
    updateNewMark();
    _ShowDefaultButtons();
    _UpdateScrollButtons();
    showAccount();

    // Hover events are sent only to widgets with this attribute. They arrive in eventFilter.
    for (QWidget *button : {ui.lab_Avatar, ui.pBtn_LogOut}) {
        button->setAttribute(Qt::WA_Hover);
        button->installEventFilter(this);
    }
}

void CTitleWidget::_InitSlots()
{
    connect(this, &BaseTitleBar::UpdateMaximize, this, &CTitleWidget::showMaximizeState);
    // The group's own connection to idClicked was made earlier and runs first, so the labels have
    // already changed when slotButtonClicked starts.
    connect(m_pButtonGroup, &QButtonGroup::idClicked, this, &CTitleWidget::slotButtonClicked);
    connect(m_pButtonGroup, &CButtonGroup::signalHovered, this, &CTitleWidget::slotHovered);
    connect(ui.pBtn_Login, &QPushButton::clicked, this, &CTitleWidget::signalShowLogin);
    connect(ui.pBtnClose, &QPushButton::clicked, this, &CTitleWidget::OnClose);
    connect(ui.pBtn_Min, &QPushButton::clicked, this, &CTitleWidget::onMinimized);
    // Hovering opens their menus too, but they close when the window loses the focus.
    connect(ui.pBtn_LogOut, &QPushButton::clicked, this, &CTitleWidget::slotToShowSettings);
    connect(ui.lab_Avatar, &QPushButton::clicked, this, &CTitleWidget::slotToShowFeedback);
    connect(ui.pBtn_UserManual, &QPushButton::clicked, this, &CTitleWidget::slotTitleWgtUserManual);
    connect(ui.m_pBtnLeft, &QPushButton::clicked, this, &CTitleWidget::onLeftBtn);
    connect(ui.m_pBtnRight, &QPushButton::clicked, this, &CTitleWidget::onRightBtn);

    connect(JsBridgeInst(), &Quenby::signalReLogin, this, &CTitleWidget::OnLoginOff);
    // A kick-out can be pushed here and also show in a refused request, which QvCore reports
    // below. acceptKickOut lets only the first of them through.
    const QvGrpc *push = Base::CSingleton<QvGrpc>::Instance();
    connect(push, &QvGrpc::signaluserDidKicked, this, &CTitleWidget::slotKickout);
    connect(push, &QvGrpc::signalKickPassModify, this, &CTitleWidget::slotKickPassModify);
    connect(push, &QvGrpc::signalKickoutByDeleted, this, &CTitleWidget::slotKickoutByDeleted);

    const QvCore *core = QvCore::Instance();
    connect(core, &QvCore::signalKickout, this, &CTitleWidget::onSessionRefused);
    connect(core, &QvCore::signalSwitchHomeMenu, this, &CTitleWidget::SetCurSelectIndex);
    connect(core, &QvCore::signalchangeAppName, this, &CTitleWidget::OnSetTitleText);
    connect(core, &QvCore::signalEmapPlayLiveVideo, this, &CTitleWidget::playFromMap);
    connect(core, &QvCore::signalshowYanganWgt, this, &CTitleWidget::showFireAlarm);
    // This and the next permission are only remembered here. OnLoginOff clears both for the next
    // user.
    connect(core, &QvCore::signalHalveskPermission, this, [this](bool has) { m_bHalveskPermission = has; });
    connect(core, &QvCore::signalInternetScreen, this, [this](bool has) { m_bInternetScreen = has; });
    connect(core, &QvCore::signalShowAlarm, this, &CTitleWidget::slotShowAlarm);
    connect(core, &QvCore::signalTovrin, this, &CTitleWidget::showTovrinIfAvailable);
    connect(core, &QvCore::signalEmergencyPropagation, this, [this](bool has) { showModule(EmergencyModule, has); });
    connect(core, &QvCore::signalMerrowDale, this, [this](bool has) { showModule(MerrowDaleModule, has); });
    connect(QvDataCore::Instance(), &QvDataCore::signalUpdateCheckFinish, this, [this](bool isNeedUpdate) {
        g_bUpdateAvailable = isNeedUpdate;
        updateNewMark();
    });
    createAlarmTips();
}

void CTitleWidget::SetDuplex(bool on)
{
    m_bDuplex = on;
    updateNewMark();
}

// One mark stands for two things, a new download task and an available update. SetDuplex(false) at
// sign-out therefore leaves it on while an update is waiting.
void CTitleWidget::updateNewMark()
{
    setStyleProperty(ui.moduleButtons[MoreModule], "duplex", m_bDuplex || g_bUpdateAvailable ? "true" : "false");
}

void CTitleWidget::showMaximizeState(bool isMaximized)
{
    setStyleProperty(ui.pBtn_Max, "status", isMaximized ? "max" : "normal");
    ui.pBtn_Max->setToolTip(isMaximized ? tr("Restore") : tr("Maximize"));
}

void CTitleWidget::OnSetTitleText(QString strText)
{
    QLabel *label = ui.lab_Title;
    if (strText.isEmpty() || strText == tr("DORVIK")) {
        label->setPixmap(QIcon(":/Orvane/Assets/Image/logo/logo_title.png").pixmap(label->size()));
        label->setToolTip({});
        return;
    }
    // The style sheet's font must be applied before the text is measured, or the title would be
    // shortened for another font.
    label->ensurePolished();
    label->setText(label->fontMetrics().elidedText(strText, Qt::ElideMiddle, label->width()));
    // A tooltip would take a name such as "<b>A</b>" for markup, so the name is converted to show
    // as it was typed.
    label->setToolTip(Qt::mightBeRichText(strText) ? Qt::convertFromPlainText(strText) : strText);
}

void CTitleWidget::onMinimized()
{
    emit signalHideBigScreenSetting();
}

void CTitleWidget::slotTitleWgtUserManual()
{
    g_pMainWindow->slotUserManual();
}

// For menus placed within the window. The checks of the pointer use screen coordinates instead.
QPoint CTitleWidget::pointBelow(const QWidget *button) const
{
    return button->mapTo(window(), button->rect().bottomLeft());
}

void CTitleWidget::slotToShowSettings()
{
    emit signalShowSettingWgt(pointBelow(ui.pBtn_LogOut));
}

void CTitleWidget::slotToShowFeedback()
{
    emit signalShowFeedbackMenu(pointBelow(ui.lab_Avatar));
}

void CTitleWidget::slotHovered(int index, bool bHover)
{
    QvCore *core = QvCore::Instance();
    const QWidget *button = m_pButtonGroup->button(index);
    if (index == BigScreenModule) {
        if (bHover && !core->bigScreenClicked) {
            // On leaving, the area is measured from this corner, the upper left one. Of its 220
            // pixels, the button itself takes 80, and 140 remain for the menu below.
            core->popupAnchor = button->mapToGlobal({0, 0});
            emit signalShowBigScreen(pointBelow(button));
        } else if (!bHover && !QRect(core->popupAnchor, bigScreenMenuArea).contains(QCursor::pos())) {
            emit signalHideBigScreenSetting();
        }
    } else if (index == MoreModule) {
        if (bHover) {
            // The same menu as under pBtn_LogOut, only at another place, so both use
            // settingsMenuArea.
            core->popupAnchor = button->mapToGlobal({0, 0});
            emit signalShowSettingWgt(pointBelow(button));
        } else if (!isPointerBelow(button, settingsMenuArea)) {
            // Unlike the point for showing the menu, this one is in screen coordinates.
            emit signalHideSettingWgt(QCursor::pos());
        }
    }
}

// Only watches: each event is passed on to the base class, so the buttons still react to it.
bool CTitleWidget::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::HoverEnter) {
        if (watched == ui.pBtn_LogOut)
            slotToShowSettings();
        else if (watched == ui.lab_Avatar)
            slotToShowFeedback();
    } else if (event->type() == QEvent::HoverLeave) {
        if (watched == ui.pBtn_LogOut && !isPointerBelow(ui.pBtn_LogOut, settingsMenuArea))
            emit signalHideSettingWgt(QCursor::pos());
        else if (watched == ui.lab_Avatar && !isPointerBelow(ui.lab_Avatar, feedbackMenuArea))
            emit signalHideFeedbackMenu(QCursor::pos());
    }
    return BaseTitleBar::eventFilter(watched, event);
}

void CTitleWidget::resizeEvent(QResizeEvent *event)
{
    // The first resize can come before Initialize has made the group, when there is no strip to
    // fit yet.
    if (!m_pButtonGroup)
        return;
    // The account is shown or hidden for the new width before the strip is fitted beside it.
    showAccount();
    fitStrip();
    BaseTitleBar::resizeEvent(event);
}
