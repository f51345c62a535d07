#include "pages/devicesettings/passengerflow/WgtPassengerFlowSetting.h"

#include "core/QvDataCore.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/passengerflow/QDrawRegionWgt.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/pickers/QCalendarTimeEdit.h"

#include <QCheckBox>
#include <QDateTime>
#include <QLabel>
#include <QPushButton>

using form::named;

namespace {

constexpr char timeFormat[] = "HH:mm";
constexpr int drawingWidth = 389;
constexpr int thumbnailPauseMs = 5000;

constexpr auto styles = R"(
#wgtOperator { background: rgba(250,250,250,1); }
#pBtnDraw { border-image: url(:/QvPcSettings/Assets/images/draw_normal.png); }
#pBtnDraw:hover { border-image: url(:/QvPcSettings/Assets/images/draw_hover.png); }
#pBtnDelete { border-image: url(:/QvPcSettings/Assets/images/delete_normal.png); }
#pBtnDelete:hover { border-image: url(:/QvPcSettings/Assets/images/delete_hover.png); })";

// Cameras store points in time, of which only the time of day matters.
qint64 secondsOf(QTime time)
{
    return QDateTime({2019, 6, 29}, time).toSecsSinceEpoch();
}

QString timeOfDay(qint64 seconds)
{
    return QDateTime::fromSecsSinceEpoch(seconds).toString(timeFormat);
}

QPushButton *button(const char *name, const QString &text, QSize size)
{
    auto *button = named<QPushButton>(name, text);
    button->setFixedSize(size);
    return button;
}

} // namespace

WgtPassengerFlowSetting::WgtPassengerFlowSetting(QWidget *parent)
    : QWidget(parent)
    , m_region(named<QDrawRegionWgt>("wgtDrawRegion"))
    , m_on(named<QCheckBox>("checkBoxOn", tr("开启")))
    , m_off(named<QCheckBox>("checkBoxOff", tr("关闭")))
    , m_start(named<QCalendarTimeEdit>("editStartTime"))
    , m_end(named<QCalendarTimeEdit>("editEndTime"))
{
    setObjectName("WgtPassengerFlowSetting");
    setStyleSheet(styles);

    QHBoxLayout *columns = form::row(nullptr, 32);
    columns->addStretch();
    columns->addLayout(makeDrawingColumn());
    columns->addLayout(makeSettingsColumn());
    columns->addStretch();

    QPushButton *confirm = button("pBtnSure", tr("确定"), {122, 36});
    confirm->setProperty("primary", true);
    QHBoxLayout *buttons = form::row(nullptr, 16);
    buttons->addStretch();
    buttons->addWidget(confirm);
    buttons->addWidget(button("pBtnCancel", tr("取消"), {122, 36}));
    buttons->addStretch();

    QVBoxLayout *layout = form::column(this, 16, {24, 32, 30, 18});
    layout->addLayout(columns, 1);
    layout->addLayout(buttons);

    QMetaObject::connectSlotsByName(this);
    connect(m_on, &QCheckBox::toggled, m_off, [this](bool on) { m_off->setChecked(!on); });
    connect(m_off, &QCheckBox::toggled, m_on, [this](bool off) { m_on->setChecked(!off); });
    connect(QvDataCore::Instance(), &QvDataCore::signalUpdateThumbnail, this, &WgtPassengerFlowSetting::showThumbnail);
}

void WgtPassengerFlowSetting::setDeviceSetting(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings)
{
    const auto &regions = settings->PersonRegion.Value;
    const qv::PERSON_REGION region = regions.empty() ? qv::PERSON_REGION() : regions.front();
    const auto bounded = [](QvUInt32 thousandths) { return int(std::min<QvUInt32>(thousandths, 10000)); };
    m_region->setRegion(bounded(region.x), bounded(region.y), bounded(region.width), bounded(region.height));

    const auto &periods = settings->PersonSchedules.Value;
    m_start->setText(periods.empty() ? "00:00" : timeOfDay(periods.front().Start));
    m_end->setText(periods.empty() ? "00:00" : timeOfDay(periods.front().End));
    (settings->PersonStatus.Value == 0 ? m_on : m_off)->setChecked(true);

    m_region->setPixmap({});
    emit MgrPcSetting::Instance()->signalGetThumbnail();
}

void WgtPassengerFlowSetting::on_pBtnDraw_clicked()
{
    m_region->startDraw();
}

void WgtPassengerFlowSetting::on_pBtnDelete_clicked()
{
    m_region->setRegion(0, 0, 0, 0);
}

void WgtPassengerFlowSetting::on_pBtnSure_clicked()
{
    MgrPcSetting *const manager = MgrPcSetting::Instance();
    const RequestGuard guard(this);
    const std::string deviceId = manager->getDeviceId();
    const int answer =
        ShowMessageBox(MessageWarning, tr("Tips"), tr("Are you sure you want to save the settings?"), this);
    if (answer != MessageConfirmed || !guard.isWanted() || deviceId != manager->getDeviceId())
        return;

    const QTime start = QTime::fromString(m_start->text(), timeFormat);
    const QTime end = QTime::fromString(m_end->text(), timeFormat);
    if (start > end) {
        ShowErrorTip(tr("Start time can not bigger than end time!"), this);
        return;
    }
    const QRect region = m_region->getRegion();
    emit manager->signalSetPassengerFlowStatus(m_on->isChecked());
    emit manager->signalSetPassengerFlowSchedules(secondsOf(start), secondsOf(end));
    emit manager->signalSetPassengerFlowRegion(region.x(), region.y(), region.width(), region.height());
}

void WgtPassengerFlowSetting::on_pBtnCancel_clicked()
{
    emit signalCloseSetting();
}

QLayout *WgtPassengerFlowSetting::makeDrawingColumn()
{
    m_region->setFixedSize(drawingWidth, 244);
    auto *toolBar = named<QWidget>("wgtOperator");
    toolBar->setFixedSize(drawingWidth, 36);
    QHBoxLayout *tools = form::row(toolBar, 28, {16, 0, 0, 0});
    tools->addWidget(button("pBtnDraw", {}, {28, 28}));
    tools->addWidget(button("pBtnDelete", {}, {28, 28}));
    tools->addStretch();

    QVBoxLayout *column = form::column(nullptr);
    column->addWidget(m_region);
    column->addWidget(toolBar);
    column->addStretch();
    return column;
}

QLayout *WgtPassengerFlowSetting::makeSettingsColumn()
{
    QHBoxLayout *status = form::row(nullptr, 24);
    status->addWidget(m_on);
    status->addWidget(m_off);
    status->addStretch();

    QVBoxLayout *column = form::column(nullptr, 8);
    column->addWidget(named<QLabel>("label_2", tr("客流统计")));
    column->addLayout(status);
    const auto addTime = [column](QLabel *label, QCalendarTimeEdit *edit) {
        edit->setTimeColumns(false, 24, 60, 0);
        edit->setFixedSize(216, 32);
        column->addSpacing(24);
        column->addWidget(label);
        column->addWidget(edit);
    };
    addTime(named<QLabel>("label", tr("开始统计时间")), m_start);
    addTime(named<QLabel>("label_3", tr("结束统计时间")), m_end);
    column->addStretch();
    return column;
}

void WgtPassengerFlowSetting::showThumbnail(const QString &deviceId)
{
    MgrPcSetting *const manager = MgrPcSetting::Instance();
    if (deviceId.toStdString() != manager->getDeviceId())
        return;
    const QPixmap thumbnail = DeviceMgr::Instance()->GetDevice(deviceId)->getThumbnail();
    if (!thumbnail.isNull()) {
        m_region->setPixmap(thumbnail);
        update();
    } else if (isVisible() && m_thumbnailPause.hasExpired()) {
        m_thumbnailPause.setRemainingTime(thumbnailPauseMs);
        emit manager->signalGetThumbnail();
    }
}
