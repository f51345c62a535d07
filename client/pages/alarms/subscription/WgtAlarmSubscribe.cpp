/*
 * Shows a page with an on/off row for each listed alarm type that a camera's device supports, and
 * saves the choice as the camera's subscription. loadAlarmSubscribe resets the page and runs load,
 * which turns three replies into rows; onSaveAlarmSubscirbe sends the keys of the rows that are on
 * and closes the page a second later. Both wait in nested event loops, so the page can be closed
 * or given another camera meanwhile. That is why clearAlarmTypeRows cancels m_requests, and why
 * both check a guard after their requests.
 */
#include "pages/alarms/subscription/WgtAlarmSubscribe.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/devices/SettingsSaves.h"
#include "pages/alarms/subscription/AlarmTypeSupport.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/tools/SideBySide.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Tervain/Logger.h>

#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>

#include <algorithm>

namespace {

constexpr int lockedLimit = 2;
constexpr int rowHeight = 34;
constexpr int maxVisibleRows = 9;
constexpr int nameWidth = 220;
constexpr int tableIndent = 30;

// The # selectors match the object names given where the widgets are created, odd spellings such
// as wgtAlarmComtent included. A name changed on one side alone loses its style without an error.
constexpr auto styles = R"(
QFrame#widget { border: 1px solid #d9e0eb; border-radius: 5px; background: white; }
QFrame#wgtAlarmComtent { border: 1px solid #d9e0eb; border-radius: 5px; background: #F5F8FA; }
QScrollArea, QWidget#widget_list { border: none; background: transparent; }
QLabel { font-size: 16px; color: rgb(54, 65, 76); }
QLabel#pLabelDevName { font-size: 18px; }
QLabel#pLabelAlarmType, QLabel#pLabelPcPopup { font-weight: 600; }
QLabel#tipsContent, QLabel#loadError { font-size: 14px; color: rgb(92, 97, 102); }
QPushButton { border: none; border-radius: 4px; padding: 0 12px; font-size: 14px; }
QPushButton#pBtn_Close { padding: 7px; image: url(:/Orvane/Assets/Image/close.png); }
QPushButton#pBtn_Save { color: white; background: #26A5FF; }
QPushButton#pBtn_Save:disabled { background: #BFE3FF; }
QPushButton#pBtn_UnSave { color: #36414C; background: white; border: 1px solid #D0D9E4; }
QRadioButton { font-size: 14px; color: #36414C; }
QRadioButton:disabled { color: #ADB9C7; }
QRadioButton::indicator { width: 20px; height: 20px; image: url(:/CheckBox/Assets/Image/CheckBox/img_radio_nor.svg); }
QRadioButton::indicator:checked { image: url(:/CheckBox/Assets/Image/CheckBox/img_radio_sel.svg); }
QRadioButton::indicator:unchecked:disabled {
    image: url(:/CheckBox/Assets/Image/CheckBox/ico_round_unchecked_normal.png);
})";

QString keyOf(const QJsonValue &type)
{
    return GetJsonString(type.toObject(), "type");
}

bool sendSubscription(int cameraId, const QString &keys)
{
    QJsonObject reply;
    if (keys.isEmpty())
        BmsNetClient::cancelAlarmSubscribe({{"cameraId", cameraId}}, reply);
    else
        BmsNetClient::alarmSubscribe({{"cameraId", cameraId}, {"alarmTypes", keys}}, reply);
    return isSuccess(reply);
}

} // namespace

WgtAlarmSubscribe::WgtAlarmSubscribe(QWidget *parent)
    : QWidget(parent)
    , m_scrollArea(form::named<QScrollArea>("wgtAlarmType"))
    , m_loadError(form::named<QLabel>("loadError", tr("The alarm types could not be loaded.")))
    , m_save(form::named<QPushButton>("pBtn_Save", tr("保存设置")))
{
    setObjectName("WgtAlarmSubscribe");
    setWindowTitle(tr("WgtAlarmSubcribe"));
    setStyleSheet(styles);
    setFixedWidth(537);

    auto *body = form::column(nullptr, 20, {50, 0, 50, 30});
    body->addWidget(createTable());
    body->addLayout(createButtons());
    body->addLayout(createHint());
    auto *column = form::column(form::panel(this, "widget"));
    column->addLayout(createHeader());
    column->addLayout(body);

    m_closeDelay.setSingleShot(true);
    m_closeDelay.setInterval(1000);
    connect(&m_closeDelay, &QTimer::timeout, this, &QWidget::close);
    // A logout takes the same way out as the close buttons, through closeEvent, so a load that is
    // still waiting is cancelled too.
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &QWidget::close);
}

QLayout *WgtAlarmSubscribe::createHeader()
{
    auto *closeButton = form::named<CloseButton>("pBtn_Close");
    closeButton->setFixedSize(26, 26);
    connect(closeButton, &QPushButton::clicked, this, &QWidget::close);

    auto *row = form::row(nullptr, 5, {25, 15, 20, 25});
    row->addWidget(form::named<QLabel>("pLabelDevName", tr("Alarm subscribe")), 1);
    row->addWidget(closeButton);
    return row;
}

QWidget *WgtAlarmSubscribe::createTable()
{
    auto *typeHeading = form::named<QLabel>("pLabelAlarmType", tr("告警类型"));
    typeHeading->setFixedWidth(nameWidth);
    auto *headings = form::row(nullptr, 0, {tableIndent, 0, 0, 0});
    headings->addWidget(typeHeading);
    headings->addWidget(form::named<QLabel>("pLabelPcPopup", tr("pc弹窗")), 1);

    m_loadError->setAlignment(Qt::AlignCenter);
    m_scrollArea->setWidget(form::named<QWidget>("widget_list"));
    m_scrollArea->setWidgetResizable(true);
    m_scrollArea->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_pLayoutAlarm = form::column(m_scrollArea->widget());
    m_pLayoutAlarm->addWidget(m_loadError);

    auto *table = form::named<QFrame>("wgtAlarmComtent");
    auto *column = form::column(table, 6, {0, 12, 0, 8});
    column->addLayout(headings);
    column->addWidget(m_scrollArea);
    return table;
}

QLayout *WgtAlarmSubscribe::createButtons()
{
    auto *cancel = form::named<QPushButton>("pBtn_UnSave", tr("暂不设置"));
    connect(cancel, &QPushButton::clicked, this, &QWidget::close);
    connect(m_save, &QPushButton::clicked, this, &WgtAlarmSubscribe::onSaveAlarmSubscirbe);

    auto *row = form::row(nullptr, 15);
    row->addStretch();
    for (QPushButton *button : {cancel, m_save}) {
        button->setMinimumSize(90, 30);
        row->addWidget(button);
    }
    return row;
}

QLayout *WgtAlarmSubscribe::createHint()
{
    auto *hint = form::named<QLabel>("tipsContent", tr("若您订阅后未收到告警弹窗，可能存在如下原因：\n"
                                                       "1. 订阅设备不支持所选告警类型的功能；\n"
                                                       "2. 用户在HallowkinAPP对应功能是关闭状态；\n"
                                                       "3. 设备离线、休眠、网络不稳定等原因。"));
    auto *column = form::column(nullptr, 10);
    column->addWidget(form::named<QLabel>("cozyTips", tr("温馨提示")));
    column->addWidget(hint);
    return column;
}

void WgtAlarmSubscribe::loadAlarmSubscribe(const QString &deviceId, const QString &cameraId, const QString &branchId)
{
    // The page already shows this camera or is loading it, and starting again would throw away
    // choices that are not saved yet. closeEvent resets m_bLoaded, so a reopened page loads
    // afresh.
    if (m_bLoaded && deviceId == m_strDeviceId && cameraId == m_strCameraId && branchId == m_strBranchId)
        return;
    clearAlarmTypeRows();
    fitTable();
    // fitTable has just shown the error label because there are no rows, but while the load runs
    // that is not a failure yet.
    m_loadError->hide();
    show();
    m_bLoaded = true;
    m_strDeviceId = deviceId;
    m_strCameraId = cameraId;
    m_strBranchId = branchId;
    m_bOwnOrg = branchId == QvDataCore::Instance()->GetManagerOrgId();

    // The guard has to be made after clearAlarmTypeRows, whose cancel() ends the guards of earlier
    // loads. The key below is the one used in onSaveAlarmSubscirbe, so that a load follows a save
    // of this device that is still running.
    const RequestGuard guard(this, m_requests);
    settingsSaves::loadAfter("subscription " + deviceId, guard, [=] { load(guard); });
}

void WgtAlarmSubscribe::load(const RequestGuard &guard)
{
    // Copies, because the nested event loop may let another loadAlarmSubscribe change the members
    // while the requests still need them.
    const QString deviceId = m_strDeviceId, cameraId = m_strCameraId, branchId = m_strBranchId;
    QJsonObject types, subscription;
    std::optional<QStringList> supported;
    // Each request fills a variable of its own, so they can run at the same time. The rows need
    // all three, and has_value() in the last one is what makes it valid to dereference supported
    // once isComplete is true.
    const std::vector<std::function<bool()>> requests = {
        [&] {
            BmsNetClient::getAlarmTypeList(types);
            return isSuccess(types);
        },
        [&] {
            BmsNetClient::getDeviceSubscribeInfo({{"cameraId", cameraId.toInt()}}, subscription);
            return isSuccess(subscription);
        },
        [&] { return (supported = querySupportedAlarmTypes(deviceId, branchId)).has_value(); }};
    bool isComplete = false;
    RunTaskInside({}, this, [&] { isComplete = requestSideBySide(guard, requests); });
    if (!guard.isWanted())
        return;

    // Without rows the page cannot be saved, so a failed load cannot replace the subscription.
    if (isComplete)
        buildAlarmTypeRows(GetJsonArray(types, "data"), GetJsonArray(subscription, "data"), *supported);
    fitTable();
}

void WgtAlarmSubscribe::buildAlarmTypeRows(const QJsonArray &types, const QJsonArray &subscribed,
                                           const QStringList &supported)
{
    m_bHasSubscribe = !subscribed.isEmpty();
    for (const QJsonValue &type : types) {
        const QString key = keyOf(type);
        if (!supported.contains(key))
            continue;
        // A type with limit 2 is shown on and disabled when the camera belongs to the managed
        // organisation, whatever the subscription says. In another branch the same type follows
        // the subscription and can be switched.
        const bool isLocked = m_bOwnOrg && GetJsonInt(type.toObject(), "limit") == lockedLimit;
        const bool isSubscribed = std::any_of(subscribed.begin(), subscribed.end(),
                                              [&](const QJsonValue &entry) { return keyOf(entry) == key; });
        addRow(key, isSubscribed || isLocked, isLocked);
    }
}

void WgtAlarmSubscribe::addRow(const QString &key, bool isOn, bool isLocked)
{
    auto *widget = form::named<QWidget>(qUtf8Printable(key));
    widget->setFixedHeight(rowHeight);
    auto *name = new QLabel(alarmTypeName(key));
    name->setFixedWidth(nameWidth);
    // Radio buttons exclude each other among siblings, so each pair needs the row's own widget as
    // parent. With a common parent, switching one type on would switch off another.
    auto *off = form::named<QRadioButton>("off", tr("off"), widget);
    auto *on = form::named<QRadioButton>("on", tr("on"), widget);
    (isOn ? on : off)->setChecked(true);
    off->setEnabled(!isLocked);
    on->setEnabled(!isLocked);

    auto *row = form::row(widget, 0, {tableIndent, 0, 0, 0});
    row->addWidget(name);
    row->addWidget(off);
    row->addSpacing(20);
    row->addWidget(on);
    row->addStretch();
    m_pLayoutAlarm->addWidget(widget);
    m_rows.push_back({key, widget, on, isLocked});
}

// Brings the page in line with m_rows. No rows give the error label, a disabled save button and 2
// * 34 = 68 pixels; 4 rows give 136, and 12 rows stop at 9 * 34 = 306 and scroll.
void WgtAlarmSubscribe::fitTable()
{
    m_loadError->setVisible(m_rows.empty());
    m_save->setEnabled(!m_rows.empty());
    m_scrollArea->setFixedHeight(rowHeight * (m_rows.empty() ? 2 : qMin(int(m_rows.size()), maxVisibleRows)));
}

void WgtAlarmSubscribe::clearAlarmTypeRows()
{
    for (const Row &row : m_rows)
        delete row.widget;
    m_rows.clear();
    m_requests.cancel();
    // A delay left from the last save would otherwise close the page on the camera that is loaded
    // next.
    m_closeDelay.stop();
    m_bLoaded = false;
    setSaving(false);
}

// What is chosen meanwhile would be lost without a word.
void WgtAlarmSubscribe::setSaving(bool isSaving)
{
    // The save button stays enabled; it is this flag that makes onSaveAlarmSubscirbe ignore a
    // second click.
    m_bSaving = isSaving;
    m_scrollArea->setDisabled(isSaving);
}

// With A on, B on but locked and C off the result is "A". With only locked rows on it is empty,
// which sendSubscription turns into a cancellation.
QString WgtAlarmSubscribe::chosenKeys() const
{
    QStringList keys;
    for (const Row &row : m_rows) {
        if (row.on->isChecked() && !row.isLocked)
            keys << row.key;
    }
    return keys.join(',');
}

void WgtAlarmSubscribe::onSaveAlarmSubscirbe()
{
    if (m_bSaving)
        return;
    setSaving(true);
    // session outlasts a change of camera, while sameCamera ends with the cancel() in
    // clearAlarmTypeRows. The first decides whether the result is still reported, the second
    // whether this page may be closed or unlocked.
    const RequestGuard session(this), sameCamera(this, m_requests);
    const QString deviceId = m_strDeviceId, keys = chosenKeys();
    const auto running = settingsSaves::begin("subscription " + deviceId);
    bool isSaved = keys.isEmpty() && m_bOwnOrg && !m_bHasSubscribe; // there is nothing to change
    if (!isSaved) {
        RunTaskInside(tr("Saving…"), this,
                      [&, cameraId = m_strCameraId.toInt()] { isSaved = sendSubscription(cameraId, keys); });
    }
    if (!session.isWanted())
        return;

    // The result is reported even if the page was closed meanwhile.
    if (isSaved) {
        Log::info("WgtAlarmSubscribe::onSaveAlarmSubscirbe", "AlarmSubscribe succese: deviceId:{}, alarmType:{}",
                  deviceId.toStdString(), keys.toStdString());
        emit signalFinishEditAlarmSubscribe({});
        ShowToast(ToastDone, tr("Save success"), this, 1);
    } else {
        ShowToast(ToastError, tr("Save failed"), this, 2);
    }
    if (!sameCamera.isWanted())
        return;
    // After a success m_bSaving stays set, so the list is locked until the timer closes the page
    // and closeEvent clears it. After a failure the choices can be edited again for another try.
    if (isSaved)
        m_closeDelay.start();
    else
        setSaving(false);
}

void WgtAlarmSubscribe::closeEvent(QCloseEvent *)
{
    clearAlarmTypeRows();
    hide();
    emit signalClose();
}
