/*
 * Loads the offline alarm setting of one device, lets the operator edit it and sends it back.
 * showSetWgt() first shows an empty setting with saving disabled, then load() fetches the real one
 * and showSetting() fills the widgets. save() checks the input, collects it with enteredSetting()
 * and either adds or updates a setting, depending on m_settingId. Events are still handled while a
 * request runs, so another device may be opened in the meantime; the guards on m_requests tell
 * whether a result still belongs to the page.
 */
#include "pages/alarms/offline/WgtOfflineAlarmSet.h"

#include "core/QvCore.h"
#include "core/devices/SettingsSaves.h"
#include "pages/alarms/offline/PhoneList.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/JxHttpData.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/frames/Translucency.h"
#include "widgets/notices/CommonUi.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QGuiApplication>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QStackedWidget>
#include <QStyle>
#include <QTimeEdit>

namespace {

constexpr QSize collapsedSize(400, 200);
constexpr QSize expandedSize(590, 530);
constexpr int captionWidth = 120;
constexpr int toastSeconds = 1;
// Used for reading and writing, so that a time such as 13:05 survives a round trip. Without an
// AM/PM part, hh counts from 00 to 23.
constexpr auto timeFormat = "hh:mm";

// The values are page indexes, in the order in which createBody() adds the pages.
enum SecondPeriodPage { AddPeriodPage, PeriodPage };

// The # selectors match the object names given to the widgets, also inside child widgets such as
// the add button of the phone list. Renaming a widget loses its style.
constexpr auto styles = R"(
QFrame#frame { border: 1px solid #d9e0eb; border-radius: 10px; background: white; }
QCheckBox::indicator, QCheckBox::indicator:hover {
    width: 30px; height: 18px; image: url(:/CheckBox/Assets/Image/CheckBox/btn_close.png);
}
QCheckBox::indicator:checked { image: url(:/CheckBox/Assets/Image/CheckBox/btn_open.png); }
QPushButton { border: none; font-size: 12px; color: #26A5FF; }
QPushButton#pBtn_AddTime, QPushButton#pBtn_AddPhone { border-bottom: 1px solid #26A5FF; min-height: 20px; }
QPushButton#pBtn_Close { border-radius: 4px; padding: 4px; image: url(:/Orvane/Assets/Image/close.png); }
QPushButton#pBtn_Close:hover { background: #e8ebef; }
QPushButton#pBtn_Cancel, QPushButton#pBtn_Enter { border-radius: 4px; padding: 0 12px; font-weight: 600; }
QPushButton#pBtn_Cancel { background: white; border: 1px solid #d0d9e4; color: #36414c; }
QPushButton#pBtn_Enter { background: #26A5FF; color: white; }
QPushButton#pBtn_Enter:disabled { background: #bfe3ff; }
QLabel#label_title { font-size: 16px; font-weight: bold; color: #36414c; }
QLabel#label_alarm, QLabel#label_time, QLabel#label_phone { font-size: 12px; font-weight: 600; color: #36414c; }
QTimeEdit { font-size: 13px; color: #383b3f; border: 1px solid #d9e0eb; border-radius: 4px; padding: 0; }
QTimeEdit:focus { border-color: #26A5FF; }
QTimeEdit::up-button, QTimeEdit::down-button { width: 0; })";

QTimeEdit *timeEdit(const char *name)
{
    auto *edit = form::named<QTimeEdit>(name);
    edit->setDisplayFormat("HH:mm");
    edit->setAlignment(Qt::AlignCenter);
    edit->setButtonSymbols(QAbstractSpinBox::NoButtons);
    edit->setFixedSize(120, 24);
    return edit;
}

QLabel *caption(const char *name, const QString &text)
{
    auto *label = form::named<QLabel>(name, text);
    label->setFixedSize(captionWidth, 26);
    return label;
}

} // namespace

void WgtOfflineAlarmSet::Period::load(const QJsonObject &json) const
{
    for (const auto &[edit, key] : {std::pair(start, "startTime"), std::pair(end, "endTime")}) {
        const QTime time = QTime::fromString(GetJsonString(json, key), timeFormat);
        // A text that is no time, such as an empty one, becomes 00:00, so no value of the device
        // shown before remains.
        edit->setTime(time.isValid() ? time : QTime(0, 0));
    }
}

QJsonObject WgtOfflineAlarmSet::Period::toJson() const
{
    return {{"startTime", start->time().toString(timeFormat)}, {"endTime", end->time().toString(timeFormat)}};
}

bool WgtOfflineAlarmSet::Period::contains(const QTime &time) const
{
    // Both ends belong to the period: 08:00 to 12:00 contains 12:00.
    return start->time() <= time && time <= end->time();
}

bool WgtOfflineAlarmSet::Period::isReversed() const
{
    // Equal times are not reversed, so 00:00 to 00:00 passes.
    return start->time() > end->time();
}

QHBoxLayout *WgtOfflineAlarmSet::Period::createRow(QWidget *owner) const
{
    auto *row = form::row(owner, 7);
    row->addWidget(start);
    row->addWidget(new QLabel("-"));
    row->addWidget(end);
    // The stretch has to stay the last item, since createBody() inserts the delete button right
    // before it.
    row->addStretch();
    return row;
}

WgtOfflineAlarmSet::WgtOfflineAlarmSet(QWidget *parent)
    : QWidget(parent, Qt::Dialog | Qt::FramelessWindowHint)
    , m_title(form::named<QLabel>("label_title", tr(" 告警设置")))
    , m_switch(form::named<QCheckBox>("checkBox_switchStatus"))
    , m_body(form::named<QWidget>("widget_body"))
    , m_first{timeEdit("timeEdit_b1"), timeEdit("timeEdit_e1")}
    , m_second{timeEdit("timeEdit_b2"), timeEdit("timeEdit_e2")}
    , m_secondPeriodPages(form::named<QStackedWidget>("stackedWidget_time"))
    , m_phones(form::named<PhoneList>("listWidget"))
    , m_save(form::named<QPushButton>("pBtn_Enter", tr(" 保存设置")))
{
    setObjectName("WgtOfflineAlarmSet");
    setWindowTitle(m_title->text().trimmed());
    setWindowModality(Qt::WindowModal);
    makeTranslucent(this);
    setStyleSheet(styles);

    auto *switchRow = form::row(nullptr);
    switchRow->addWidget(caption("label_alarm", tr(" 短信告警")));
    switchRow->addWidget(m_switch);
    switchRow->addStretch();
    createBody();

    auto *column = form::column(form::panel(this, "frame"), 16, {40, 20, 20, 24});
    column->addLayout(createHeader());
    column->addLayout(switchRow);
    column->addWidget(m_body, 1);
    column->addStretch();
    column->addLayout(createFooter());
    layout()->setSizeConstraint(QLayout::SetNoConstraint); // the switch decides the size

    m_resize.setDuration(20);
    connect(m_switch, &QCheckBox::toggled, this, &WgtOfflineAlarmSet::setExpanded);
    // The signal comes only when the switch changes, so the initial collapsed state is set
    // directly.
    setExpanded(false);
}

QLayout *WgtOfflineAlarmSet::createHeader()
{
    // The title is a device name, in which markup must not be interpreted.
    m_title->setTextFormat(Qt::PlainText);
    // A long name is cut off instead of widening the window.
    m_title->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    auto *closeButton = form::named<CloseButton>("pBtn_Close");
    closeButton->setFixedSize(20, 20);
    connect(closeButton, &QPushButton::clicked, this, &QWidget::close);

    auto *row = form::row(nullptr, 8);
    row->addWidget(m_title, 1);
    row->addWidget(closeButton);
    return row;
}

void WgtOfflineAlarmSet::createBody()
{
    auto *addPeriod = form::named<QPushButton>("pBtn_AddTime", tr(" + 添加告警时间段"));
    auto *addPage = form::named<QWidget>("page");
    form::row(addPage)->addWidget(addPeriod, 0, Qt::AlignLeft);
    auto *deletePeriod = form::named<QPushButton>("pBt_time_del", tr(" 删除"));
    auto *periodPage = form::named<QWidget>("page_2");
    QHBoxLayout *secondRow = m_second.createRow(periodPage);
    // The row holds start, dash, end and stretch, so the button goes to index 3, before the
    // stretch.
    secondRow->insertWidget(secondRow->count() - 1, deletePeriod);
    m_secondPeriodPages->addWidget(addPage);
    m_secondPeriodPages->addWidget(periodPage);
    m_secondPeriodPages->setFixedHeight(56);
    connect(addPeriod, &QPushButton::clicked, this, [this] { m_secondPeriodPages->setCurrentIndex(PeriodPage); });
    // Only the page changes. The times stay in their fields and reappear if the period is added
    // again before another setting is shown.
    connect(deletePeriod, &QPushButton::clicked, this, [this] { m_secondPeriodPages->setCurrentIndex(AddPeriodPage); });

    auto *grid = new QGridLayout(m_body);
    grid->setContentsMargins({});
    grid->setHorizontalSpacing(0);
    grid->addWidget(caption("label_time", tr(" 告警时段")), 0, 0);
    grid->addLayout(m_first.createRow(nullptr), 0, 1);
    grid->addWidget(m_secondPeriodPages, 1, 1);
    grid->addWidget(caption("label_phone", tr(" 告警手机号")), 2, 0, Qt::AlignTop);
    grid->addWidget(m_phones, 2, 1);
}

QLayout *WgtOfflineAlarmSet::createFooter()
{
    auto *cancel = form::named<QPushButton>("pBtn_Cancel", tr(" 暂不设置"));
    connect(cancel, &QPushButton::clicked, this, &QWidget::close);
    connect(m_save, &QPushButton::clicked, this, &WgtOfflineAlarmSet::save);

    auto *row = form::row(nullptr, 20, {0, 0, 20, 0});
    row->setAlignment(Qt::AlignCenter);
    for (QPushButton *button : {cancel, m_save}) {
        button->setMinimumSize(80, 32);
        row->addWidget(button);
    }
    return row;
}

void WgtOfflineAlarmSet::setExpanded(bool isExpanded)
{
    m_body->setVisible(isExpanded);
    // A running animation would otherwise overwrite the geometry set below.
    m_resize.stop();
    // Size and position change together: a move that follows a resize can get lost in the window manager.
    const QScreen *screen = (parentWidget() ? parentWidget() : this)->screen();
    // On a free area of 1920 x 1040 at the origin, the expanded page is placed at (665, 255).
    const QRect centred = QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter,
                                              isExpanded ? expandedSize : collapsedSize, screen->availableGeometry());
    // Before the page is shown there is nothing to animate, so it takes its final place at once.
    if (isHidden())
        return setGeometry(centred);
    m_resize.setStartValue(geometry());
    m_resize.setEndValue(centred);
    m_resize.start();
}

void WgtOfflineAlarmSet::showSetWgt(QString deviceId, QString deviceName)
{
    // Uses the same series as save(), so a save still running for the previous device no longer
    // counts as belonging to the page.
    const RequestGuard guard(this, m_requests);
    m_deviceId = deviceId;
    m_title->setText(deviceName);
    // Clears the values of the previous device before the page becomes visible.
    showSetting({});
    // Without knowing what the service holds, a save could replace it.
    m_save->setEnabled(false);
    // The reply sets the switch, so a change made while loading would be lost.
    m_switch->setEnabled(false);
    show();
    // The key must be built exactly as in save(), or loads and saves of a device are not matched.
    // The guard is captured by value and so does not depend on this call's stack.
    settingsSaves::loadAfter("offline alarm " + deviceId, guard, [=] { load(guard); });
}

void WgtOfflineAlarmSet::load(const RequestGuard &guard)
{
    QJsonObject reply;
    // The id is copied because m_deviceId changes if another device is opened while the task runs.
    RunTaskInside({}, this, [&, deviceId = m_deviceId] { BmsNetClient::alarmDetail(deviceId, reply); });
    // The guard is asked first: only a request that is still wanted may touch the page.
    if (!guard.isWanted() || isHidden())
        return;

    showSetting(GetJsonObject(reply, "data"));
    // After a failed load saving stays disabled. A successful reply without data is a device with
    // no setting yet, which can be saved as a new one.
    m_save->setEnabled(isSuccess(reply));
    m_switch->setEnabled(true);
    if (!isSuccess(reply))
        ShowToast(ToastError, tr("failed to load"), nullptr);
}

void WgtOfflineAlarmSet::showSetting(const QJsonObject &setting)
{
    // -1 makes save() add a setting instead of updating one.
    m_settingId = setting.isEmpty() ? -1 : GetJsonInt(setting, "id");
    m_loadedSwitch = setting.isEmpty() ? -1 : GetJsonInt(setting, "switchStatus");
    m_switch->setChecked(m_loadedSwitch == 1);
    // Needed as well as the signal, which does not come if the switch already had this state.
    setExpanded(m_switch->isChecked());

    const QJsonArray periods = GetJsonArray(setting, "alarmTimes");
    // Must come before m_second is loaded, because hasSecondPeriod() reads the current page. Any
    // count other than two shows just the first period.
    m_secondPeriodPages->setCurrentIndex(periods.size() == 2 ? PeriodPage : AddPeriodPage);
    // at(0) of an empty array gives an undefined value, hence an empty object and 00:00 in both
    // fields.
    m_first.load(periods.at(0).toObject());
    m_second.load(hasSecondPeriod() ? periods.at(1).toObject() : QJsonObject());

    // Only a device without a setting gets the default number; a stored setting without numbers
    // keeps its empty list.
    if (setting.isEmpty())
        resetWgtPhone();
    else
        m_phones->setPhones(GetJsonString(setting, "phones").split(',', Qt::SkipEmptyParts));
}

void WgtOfflineAlarmSet::resetWgtPhone()
{
    m_phones->setPhones({JxHttpData::Instance()->m_phone});
}

void WgtOfflineAlarmSet::checkCnt()
{
    if (--m_countdown == 0)
        resetWgtPhone();
}

bool WgtOfflineAlarmSet::hasSecondPeriod() const
{
    return m_secondPeriodPages->currentIndex() == PeriodPage;
}

// Periods that merely touch count as overlapping, and none may cross midnight.
QString WgtOfflineAlarmSet::findPeriodError() const
{
    // Both directions are needed: 10:00 to 11:00 does not contain the start of 09:00 to 12:00, but
    // the second contains the start of the first.
    if (hasSecondPeriod() && (m_first.contains(m_second.start->time()) || m_second.contains(m_first.start->time())))
        return tr("The warning period overlaps");
    // A reversed period such as 22:00 to 06:00 contains no time at all, so the test above cannot
    // find it.
    if (m_first.isReversed() || (hasSecondPeriod() && m_second.isReversed()))
        return tr("The start time of the alarm period is greater than the end time");
    return {};
}

QJsonObject WgtOfflineAlarmSet::enteredSetting() const
{
    QJsonArray periods;
    periods.append(m_first.toJson());
    // A deleted second period still has times in its fields, so the page decides whether it is
    // sent.
    if (hasSecondPeriod())
        periods.append(m_second.toJson());
    // showSetting() splits the numbers at the same comma.
    return {{"switchStatus", int(m_switch->isChecked())},
            {"alarmTimes", periods},
            {"phones", m_phones->phones().join(',')}};
}

void WgtOfflineAlarmSet::save()
{
    // No message is needed, as the row concerned already shows its error.
    if (m_phones->hasError())
        return;
    if (const QString error = findPeriodError(); !error.isEmpty()) {
        ShowToast(ToastWarning, error, nullptr, toastSeconds);
        return;
    }

    // The first guard asks only whether the page is still there, the second also whether it still
    // shows this device.
    const RequestGuard session(this), sameCamera(this, m_requests);
    const auto running = settingsSaves::begin("offline alarm " + m_deviceId);
    // Copied before the request, like the entered setting, because opening another device replaces
    // the members.
    const int loadedSwitch = m_loadedSwitch;
    QJsonObject setting = enteredSetting(), reply;
    // Prevents a second save while this one is running.
    m_save->setEnabled(false);
    const bool isNew = m_settingId == -1;
    // A new setting is tied to the device by its mac, an existing one is found by its id.
    if (isNew)
        setting["mac"] = m_deviceId;
    else
        setting["id"] = m_settingId;
    const auto send = isNew ? BmsNetClient::addAlarm : BmsNetClient::updateAlarm;
    RunTaskInside(tr("Saving…"), this, [&] { send(setting, reply); });
    // From here on members are used, so the page must still exist.
    if (!session.isWanted())
        return;

    // The result is reported even if another camera's settings were opened meanwhile.
    const bool isOpen = sameCamera.isWanted();
    // If another device is open, the button belongs to its load, which decides when to enable it.
    if (isOpen)
        m_save->setEnabled(true);
    if (!isSuccess(reply)) {
        ShowToast(ToastError, tr("failed to save"), nullptr, toastSeconds);
        // The reply lists the refused numbers. They are marked only while the rows still belong to
        // this device.
        for (const QJsonValue &phone : isOpen ? GetJsonArray(reply, "data") : QJsonArray())
            m_phones->markRefused(phone.toString());
        return;
    }
    ShowToast(ToastDone, tr("successfully to save"), nullptr, toastSeconds);
    // For a new setting the loaded value is -1, which differs from both 0 and 1, so its first save
    // is announced too.
    if (GetJsonInt(setting, "switchStatus") != loadedSwitch)
        emit QvCore::Instance()->signalChangeConfig();
    if (isOpen)
        close();
}
