/*
 * Builds the dialog for opened fire alarms and keeps it in step with the FireAlarmInfos store,
 * which holds the data and the current position. The constructor lays out named fields;
 * setManual() then ties those names to the store's columns, so that the mapper fills them. The
 * arrows and buttons call the store, whose signalEnableBtns comes back to update the pager, the
 * refresh button and the highlighted sensor. Collapsing hides the dialog and passes the title on
 * through signalPickup, while closing also ends the highlight.
 */
#include "pages/alarms/pushed/CFireCtrMsglDlg.h"

#include "core/QvCore.h"
#include "pages/alarms/pushed/AlarmCorner.h"
#include "pages/alarms/pushed/AlarmPager.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "pages/alarms/pushed/RollLineEdit.h"
#include "pages/alarms/pushed/StrayKeys.h"
#include "records/DeviceFactoryType.h"
#include "records/DeviceMgr.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/Translucency.h"
#include "widgets/notices/CommonUi.h"

#include <QDataWidgetMapper>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QShowEvent>
#include <QTextEdit>

#include <algorithm>

namespace {

constexpr int fieldHeight = 28;

// The selectors go by object names. setManual() finds the fields by their names too, so a widget
// has to be renamed in all these places together.
constexpr auto styles = R"(
QFrame#frame { border: 1px solid #b8c7cc; border-radius: 10px; background: white; }
QLineEdit, QTextEdit { border: none; padding: 0 4px; font-size: 12px; background: transparent; }
QTextEdit#alarmContents { background: #f5f8fa; border: 2px solid #d9e0eb; border-radius: 2px; }
QLineEdit#m_pLabelTitle { font-size: 20px; font-weight: bold; color: #36414d; }
QLabel { font-size: 12px; font-weight: 600; color: #616366; }
QLabel#m_pLabelDevInfo, QLabel#label_18, QLabel#m_pLabelAlarm { font-size: 16px; font-weight: bold; color: #35404a; }
QPushButton#m_pBtnClose { border: none; image: url(:/Orvane/Assets/Image/ico_close.png); }
QPushButton#m_pBtnReflash {
    border: 1px solid transparent; border-radius: 4px; padding: 0 4px; font-size: 12px; font-weight: 600; color: #36414c;
}
QPushButton#m_pBtnReflash:disabled { color: gray; }
QPushButton#m_pBtnReflash:pressed { border-color: gray; background: rgb(85, 170, 255); }
QPushButton#m_pBtnPickup, QPushButton#m_pBtnSubmit { border-radius: 4px; padding: 0 16px; font-size: 15px; }
QPushButton#m_pBtnPickup { background: white; border: 1px solid #d0d9e4; color: #36414c; }
QPushButton#m_pBtnPickup:hover { border-color: #89808b; }
QPushButton#m_pBtnSubmit {
    background: #26A5FF; border: none; color: white;
}
QPushButton#m_pBtnSubmit:hover { border: 1px solid #f9f0fb; })";

QLineEdit *lineField(const char *name)
{
    auto *field = form::named<QLineEdit>(name);
    field->setReadOnly(true);
    field->setFocusPolicy(Qt::ClickFocus); // Tab would select the text
    field->setFixedHeight(fieldHeight);
    // setText() leaves the cursor at the end, which would scroll a long value to its tail.
    QObject::connect(field, &QLineEdit::textChanged, field, [field] { field->home(false); }); // shows how it begins
    return field;
}

// With maximumHeight equal to fieldHeight, minimum and maximum meet at 28 and fix the height.
// Without the argument the field grows with the layout.
QTextEdit *textField(const char *name, int maximumHeight = QWIDGETSIZE_MAX)
{
    auto *field = form::named<QTextEdit>(name);
    field->setReadOnly(true);
    field->setMinimumHeight(fieldHeight);
    field->setMaximumHeight(maximumHeight);
    field->document()->setDocumentMargin(2);
    field->setStyleSheet("QTextEdit { padding-top: 4px; }");
    return field;
}

// A heading above rows of captions and fields.
class Section : public QWidget
{
public:
    Section(const char *name, const char *headingName, const QString &title)
        : heading(form::row(nullptr, 14)), m_rows(new QFormLayout)
    {
        setObjectName(name);
        auto *label = form::named<QLabel>(headingName, title);
        label->setFixedHeight(40);
        heading->addWidget(label);
        heading->addStretch();
        m_rows->setHorizontalSpacing(8);
        m_rows->setVerticalSpacing(3);
        auto *column = form::column(this);
        column->addLayout(heading);
        column->addLayout(m_rows, 1);
    }

    void addRow(const QString &caption, QWidget *field)
    {
        auto *label = new QLabel(caption);
        label->setFixedHeight(fieldHeight);
        m_rows->addRow(label, field);
    }

    QHBoxLayout *const heading;

private:
    QFormLayout *const m_rows;
};

} // namespace

CFireCtrMsglDlg::CFireCtrMsglDlg(QWidget *parent)
    : CBaseDialog(parent, Qt::Dialog | Qt::FramelessWindowHint)
    , m_title(form::named<RollLineEdit>("m_pLabelTitle"))
    , m_refresh(form::named<QPushButton>("m_pBtnReflash", tr("刷新状态")))
{
    setObjectName("CFireCtrMsglDlg");
    setWindowTitle(tr("FireCtrMsglDlg"));
    makeTranslucent(this);
    setStyleSheet(styles);
    resize(886, 645);

    auto *pager = new AlarmPager(this);
    pager->previous->setObjectName("previousButton");
    pager->next->setObjectName("nextButton");
    auto *sections = form::row(nullptr, 14, {20, 0, 20, 0});
    sections->addWidget(pager->previous);
    sections->addWidget(createDeviceSection(), 1);
    sections->addWidget(createHostingSection(), 1);
    sections->addWidget(pager->next);

    auto *column = form::column(form::panel(this, "frame"));
    column->addLayout(createTitleRow(pager->count));
    column->addLayout(sections);
    column->addLayout(createHistorySection(), 1);
    column->addLayout(createButtonRow());
    keepStrayKeysFromButtons(this);

    const FireAlarmInfos *alarms = FireAlarmInfos::Instance();
    connect(pager->previous, &QPushButton::clicked, alarms, &FireAlarmInfos::slotPrevious);
    connect(pager->next, &QPushButton::clicked, alarms, &FireAlarmInfos::slotNext);
    connect(alarms, &FireAlarmInfos::signalEnableBtns, pager, &AlarmPager::slotEnableBtns);
    connect(alarms, &FireAlarmInfos::signalEnableBtns, this, &CFireCtrMsglDlg::followCurrentAlarm);
    const QvCore *core = QvCore::Instance();
    connect(core, &QvCore::signalLogout, this, &QWidget::close);
    // The close buttons of this dialog and of the collapsed bar emit this. A dialog that is
    // already hidden still gets its close event, which ends the highlight.
    connect(core, &QvCore::signalAlarmWgtClose, this, &QWidget::close);
    // The video of another alarm would be hidden behind the dialog. A sensor has none, and has just opened the dialog.
    connect(core, &QvCore::signalStartPreview, this, [this](const QString &deviceId) {
        if (!isSensor(DeviceMgr::Instance()->GetDevice(deviceId)->getType()))
            collapse();
    });
    // Unlike a preview, a playback collapses the dialog whatever the device is.
    connect(core, &QvCore::signalNeedShowPlayback, this, &CFireCtrMsglDlg::collapse);
}

QLayout *CFireCtrMsglDlg::createTitleRow(QLabel *count)
{
    count->setFixedSize(186, 30);
    m_title->setFixedHeight(60);
    m_title->setAttribute(Qt::WA_TransparentForMouseEvents); // the dialog is dragged by its title
    auto *closeButton = form::named<CloseButton>("m_pBtnClose");
    closeButton->setFixedSize(30, 30);
    // The bar's close button emits just the signal, which keeps the opened alarms; here
    // closeOpened() comes first. The signal then closes this dialog through its own connection.
    connect(closeButton, &QPushButton::clicked, this, [] {
        FireAlarmInfos::Instance()->closeOpened();
        emit QvCore::Instance()->signalAlarmWgtClose();
    });

    auto *row = form::row(nullptr, 6, {20, 0, 20, 0});
    row->addWidget(count);
    row->addWidget(m_title, 1);
    // The 156 of space and the 30 of the button add up to the 186 of the count, which keeps the
    // title in the middle.
    row->addSpacing(156);
    row->addWidget(closeButton);
    return row;
}

QWidget *CFireCtrMsglDlg::createDeviceSection()
{
    m_refresh->setIcon(QIcon(":/Orvane/Assets/Image/Button/icon_refresh.png"));
    m_refresh->setFixedHeight(28);
    connect(m_refresh, &QPushButton::clicked, FireAlarmInfos::Instance(), &FireAlarmInfos::Reflash);

    auto *section = new Section("widgetDeviceInfo", "m_pLabelDevInfo", tr("设备信息 "));
    // Index 0 is the heading's label and the stretch follows it, so the button sits right beside
    // the text.
    section->heading->insertWidget(1, m_refresh);
    section->addRow(tr("设备型号 ："), lineField("deviceType"));
    section->addRow(tr("设备ID    :"), lineField("deviceId"));
    section->addRow(tr("设备状态 ："), textField("protectionStatus", fieldHeight));
    section->addRow(tr("设备电压 ："), textField("voltageStatus", fieldHeight));
    section->addRow(tr("信号强度 ："), lineField("signalStrength"));
    return section;
}

QWidget *CFireCtrMsglDlg::createHostingSection()
{
    auto *section = new Section("widgetHosting", "label_18", tr("托管信息"));
    section->addRow(tr("共享者      ："), lineField("userName"));
    section->addRow(tr("设备位置   ："), textField("location", 50));
    section->addRow(tr("紧急联系人："), textField("emergencyContacts", 80));
    return section;
}

QLayout *CFireCtrMsglDlg::createHistorySection()
{
    auto *heading = form::named<QLabel>("m_pLabelAlarm", tr("告警信息"));
    heading->setFixedHeight(32);
    auto *column = form::column(nullptr, 0, {50, 20, 50, 0});
    column->addWidget(heading);
    column->addWidget(textField("alarmContents"), 1);
    return column;
}

QLayout *CFireCtrMsglDlg::createButtonRow()
{
    auto *pickup = form::named<QPushButton>("m_pBtnPickup", tr("收起"));
    auto *remove = form::named<QPushButton>("m_pBtnSubmit", tr("关闭当前页"));
    connect(pickup, &QPushButton::clicked, this, &CFireCtrMsglDlg::collapse);
    connect(remove, &QPushButton::clicked, this, [this] {
        if (!m_shown.isSeen()) // a double click removes one alarm
            return;
        // The timer restarts before the removal, so the alarm that takes the place has to count as
        // seen before it can be removed in turn.
        m_shown.restart();
        FireAlarmInfos::Instance()->Remove();
    });

    auto *row = form::row(nullptr, 20, {0, 20, 50, 30});
    row->addStretch();
    for (QPushButton *button : {pickup, remove}) {
        button->setFixedHeight(40);
        button->setMinimumWidth(110);
        row->addWidget(button);
    }
    return row;
}

// Has to run after the constructor, since findChild() looks for the finished fields. The third
// argument of map names the property that the mapper writes: html renders markup from the store,
// whereas plainText shows the location literally, so that an angle bracket in it stays a
// character.
void CFireCtrMsglDlg::setManual()
{
    const auto map = [this](const char *field, FireAlarmInfos::Column column, const char *property) {
        FireAlarmInfos::Instance()->mapper()->addMapping(findChild<QWidget *>(field), column, property);
    };
    map("m_pLabelTitle", FireAlarmInfos::NameColumn, "text");
    map("deviceType", FireAlarmInfos::ProductColumn, "text");
    map("protectionStatus", FireAlarmInfos::ProtectionColumn, "html");
    map("voltageStatus", FireAlarmInfos::VoltageColumn, "html");
    map("signalStrength", FireAlarmInfos::SignalColumn, "text");
    map("userName", FireAlarmInfos::SharerColumn, "text");
    map("location", FireAlarmInfos::LocationColumn, "plainText");
    map("emergencyContacts", FireAlarmInfos::ContactsColumn, "html");
    map("alarmContents", FireAlarmInfos::HistoryColumn, "html");
    map("deviceId", FireAlarmInfos::DeviceIdColumn, "text");
}

// Runs when the dialog is shown and when the store reports a change, even if the dialog is closed.
// In that case m_isOpen is false, and the empty id takes the highlight away instead of setting it.
void CFireCtrMsglDlg::followCurrentAlarm()
{
    const FireAlarmInfos *alarms = FireAlarmInfos::Instance();
    m_refresh->setEnabled(!alarms->isFetchingCurrent());
    highlightDevice(m_isOpen ? alarms->currentText(FireAlarmInfos::DeviceIdColumn) : QString());
}

// Moves the flag from the former sensor to the new one; an empty id just clears it. The shared
// pointer keeps the former record alive until its flag has been taken back.
void CFireCtrMsglDlg::highlightDevice(const QString &deviceId)
{
    // Clearing comes before setting: when two alarms in a row belong to the same sensor, the
    // opposite order would switch off the flag just set.
    if (m_highlighted)
        m_highlighted->fireAlarmShown = false;
    m_highlighted.reset();
    if (deviceId.isEmpty())
        return;
    m_highlighted = DeviceMgr::Instance()->GetDevice(deviceId);
    m_highlighted->fireAlarmShown = true;
}

// hide() sends no close event, so m_isOpen and the highlight survive. The check matters for calls
// from QvCore's signals: a closed or already collapsed dialog would otherwise announce itself
// again through signalPickup.
void CFireCtrMsglDlg::collapse()
{
    if (isHidden())
        return;
    emit signalPickup(m_title->text());
    hide();
}

void CFireCtrMsglDlg::showEvent(QShowEvent *event)
{
    if (event->spontaneous()) // it comes back from the task bar
        return;
    m_isOpen = true;
    followCurrentAlarm();

    // The alarms that pop up meanwhile would cover the buttons.
    if (!testAttribute(Qt::WA_Moved) || (parentWidget() && screen() != parentWidget()->screen()))
        MoveToDesktopCenter(this);
    const QRect available = screen()->availableGeometry();
    const int rightmost = available.right() - alarmCorner::aiAlarmSize.width() - width();
    // If the pop-ups were 400 wide, a dialog of 886 on a screen ending at 1919 could start at 1919
    // - 400 - 886 = 633 at most, and one left at 800 would move back there. On a screen from 0 to
    // 1279 the limit would be -7; max() lifts it to 0, because std::clamp() must not get an upper
    // bound below the lower one.
    move(std::clamp(x(), available.left(), std::max(available.left(), rightmost)), y());
}

void CFireCtrMsglDlg::closeEvent(QCloseEvent *)
{
    m_isOpen = false;
    highlightDevice({});
}
