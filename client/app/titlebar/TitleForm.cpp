/*
 * Builds the widgets of the title bar in a single row and gives them their look. The constructor
 * sets one style sheet on the bar, then fills the row from left to right: title, module strip, a
 * stretch, and the account and window buttons. The table of modules drives both the style rules
 * and the buttons, and the object names in it join the two. The form only creates and lays out;
 * behaviour is attached by whoever uses its pointers.
 */
#include "app/titlebar/TitleForm.h"

#include "app/titlebar/CTiltlePushButton.h"
#include "app/titlebar/CTitleWidget.h"
#include "widgets/FormParts.h"

#include <QLabel>

namespace {

constexpr int barHeight = 80;
constexpr QSize iconButtonSize(32, 32);

// One module of the strip. The name is both the button's object name and its selector in styles(),
// so the two cannot drift apart. The text is only marked for translation here and is translated
// when the button is made.
struct ModuleButton
{
    Module module;
    const char *name;
    const char *text;
    // The middle of the file names: "gd" stands for "icon_top_gd 2.svg" and "icon_top_gd_press
    // 2.svg".
    const char *icon;
};

// From left to right.
const ModuleButton strip[] = {
    {MerrowDaleModule, "m_pBtnMerrowDale", QT_TRANSLATE_NOOP("CTitleWidget", "merrowdale"), "village"},
    {VillageModule, "m_pBtnQuorvale", QT_TRANSLATE_NOOP("CTitleWidget", "quorvale"), "village"},
    {TovrinModule, "m_pBtnTovrin", QT_TRANSLATE_NOOP("CTitleWidget", "tovrin"), "village"},
    {BigScreenModule, "m_pBtnBigScreen", QT_TRANSLATE_NOOP("CTitleWidget", "data big screen"), "sjdp"},
    {MonitorModule, "m_pBtnMonitor", QT_TRANSLATE_NOOP("CTitleWidget", "monitor"), "spjk"},
    {StaffModule, "m_pBtnPersonMgr", QT_TRANSLATE_NOOP("CTitleWidget", "person store"), "ryzz"},
    {OfflineAlarmModule, "m_pBtnOfflineAlarm", QT_TRANSLATE_NOOP("CTitleWidget", "Offline alarm"), "gjxx"},
    {FaceModule, "m_pBtnFaceLib", QT_TRANSLATE_NOOP("CTitleWidget", "face monitoring"), "rldk"},
    {AlarmCentreModule, "m_pBtnAlarmCenter", QT_TRANSLATE_NOOP("CTitleWidget", "alarm center"), "gjxx"},
    {SpeakerModule, "m_pBtnHalvesk", QT_TRANSLATE_NOOP("CTitleWidget", "smart horn"), "znlb"},
    {AppStoreModule, "m_pBtnAppStore", QT_TRANSLATE_NOOP("CTitleWidget", "app store"), "zzxx"},
    {EmergencyModule, "m_pBtnEMergencyPropagation", QT_TRANSLATE_NOOP("CTitleWidget", "emergency publicity"), "zzxx"},
    {MoreModule, "m_pBtnSetting", QT_TRANSLATE_NOOP("CTitleWidget", "more"), "gd"},
};

// The rules that show one icon normally and another while the button is hovered, pressed or checked.
QString iconRules(const QString &selector, const QString &normal, const QString &active)
{
    // All three values are filled in by one arg() call, so a percent sign in one of them is not
    // taken for a placeholder. The URLs are quoted because some file names contain a space.
    return QString(R"(
%1 { image: url(":/Title/Assets/Image/Title/%2.svg"); }
%1:hover, %1:pressed, %1:checked { image: url(":/Title/Assets/Image/Title/%3.svg"); })")
        .arg(selector, normal, active);
}

QString styles()
{
    QString rules = R"(
#m_pToolBar { background: #FFFFFF; border-bottom: 1px solid #E8EDF3; }
#m_pToolBar > QPushButton { background: transparent; border: none; padding: 0; }
#lab_Icon { border-image: url(:/Orvane/Assets/Image/logo/logo.png); }
#lab_Title { font-size: 18px; color: #00B4FF; }
#lab_Avatar { image: url(:/Title/Assets/Image/Title/icon_avatar.svg); }
#lab_Account, #pBtn_Login { color: rgb(61, 62, 64); font-size: 12px; text-align: left; }
#pBtn_Login:hover, #pBtn_Login:pressed { color: #26A5FF; })";
    for (const ModuleButton &button : strip) {
        const QString icon = QString("icon_top_") + button.icon;
        rules += iconRules(QString("#") + button.name, icon + " 2", icon + "_press 2");
    }
    // A selector with a property is more specific than the plain one, so it wins while the
    // property has that value. Qt does not apply the sheet again when such a property changes; the
    // code that sets "duplex" or "status" has to have the widget polished anew.
    return rules + iconRules(R"(#m_pBtnSetting[duplex="true"])", "icon_top_gd_new 2", "icon_top_gd_press_new 2") +
           iconRules("#m_pBtnLeft", "icon_xiangzuohua 2", "icon_xiangzuohua_press") +
           iconRules("#m_pBtnRight", "icon_xiangyouhua", "icon_xiangyouhua_press") +
           iconRules("#pBtn_LogOut", "icon_dc", "icon_dc_hov") +
           iconRules("#pBtn_UserManual", "icon_um", "icon_um_hov") +
           iconRules("#pBtn_Min", "Minimize_nor", "Minimize_press") +
           iconRules("#pBtn_Max", "Maximize_nor", "Maximize_press") +
           iconRules(R"(#pBtn_Max[status="max"])", "Middle_nor", "Middle_press") +
           iconRules("#pBtnClose", "Close_nor", "Close_press");
}

// Appends to the row, so the order of the calls is the order on screen. A default QSize is invalid
// and leaves the size to the layout. Without NoFocus a click would take the keyboard focus from
// the page.
QPushButton *addButton(QHBoxLayout *row, const char *name, const QSize &size = {}, const QString &toolTip = {})
{
    auto *button = form::named<QPushButton>(name);
    if (size.isValid())
        button->setFixedSize(size);
    button->setToolTip(toolTip);
    button->setFocusPolicy(Qt::NoFocus);
    row->addWidget(button);
    return button;
}

} // namespace

TitleForm::TitleForm(QWidget *bar)
{
    bar->setObjectName("CTitleWidget");
    bar->setFixedHeight(barHeight);
    bar->setStyleSheet(styles());

    QFrame *toolBar = form::panel(bar, "m_pToolBar");
    // Makes move events arrive even when no mouse button is held.
    toolBar->setMouseTracking(true);
    auto *row = form::row(toolBar, 0, {19, 0, 20, 0});
    addTitle(row);
    addModules(row);
    // Takes up the spare width, which keeps the account and window buttons at the right edge.
    row->addStretch();
    addAccountAndWindowButtons(row);
}

void TitleForm::addTitle(QHBoxLayout *row)
{
    auto *icon = form::named<QLabel>("lab_Icon");
    icon->setFixedSize(30, 30);
    lab_Title = form::named<QLabel>("lab_Title");
    lab_Title->setFixedSize(154, 30);
    // A title that contains markup is shown as written instead of being rendered.
    lab_Title->setTextFormat(Qt::PlainText);
    row->addWidget(icon);
    row->addSpacing(4);
    row->addWidget(lab_Title);
    row->addSpacing(12);
}

void TitleForm::addModules(QHBoxLayout *row)
{
    m_pBtnLeft = addButton(row, "m_pBtnLeft", {20, barHeight});
    for (const ModuleButton &entry : strip) {
        auto *button = form::named<CTiltlePushButton>(entry.name);
        // The translation context must be CTitleWidget, the one under which the table marks its
        // texts.
        button->InitButton(CTitleWidget::tr(entry.text), entry.module);
        row->addWidget(button);
        // Keyed by module and not by position, so the table can be reordered without touching the
        // code that looks buttons up.
        moduleButtons[entry.module] = button;
    }
    m_pBtnRight = addButton(row, "m_pBtnRight", {20, barHeight});
}

void TitleForm::addAccountAndWindowButtons(QHBoxLayout *row)
{
    pBtn_LogOut = addButton(row, "pBtn_LogOut", iconButtonSize);
    pBtn_UserManual = addButton(row, "pBtn_UserManual", iconButtonSize, CTitleWidget::tr("UserManual"));
    for (QPushButton *button : {pBtn_LogOut, pBtn_UserManual})
        button->setCursor(Qt::PointingHandCursor);
    row->addSpacing(20);
    lab_Account = addButton(row, "lab_Account");
    // A button in form only: clicks pass through it to the bar beneath.
    lab_Account->setAttribute(Qt::WA_TransparentForMouseEvents);
    row->addSpacing(8);
    lab_Avatar = addButton(row, "lab_Avatar", iconButtonSize);
    pBtn_Login = addButton(row, "pBtn_Login");
    // The Chinese source text is the key for the translation, so changing it here loses the
    // existing translations.
    pBtn_Login->setText(CTitleWidget::tr("请登录"));
    row->addSpacing(20);
    pBtn_Min = addButton(row, "pBtn_Min", iconButtonSize, CTitleWidget::tr("Minimize"));
    pBtn_Max = addButton(row, "pBtn_Max", iconButtonSize, CTitleWidget::tr("Maximize"));
    pBtnClose = addButton(row, "pBtnClose", iconButtonSize, CTitleWidget::tr("Close"));
}
