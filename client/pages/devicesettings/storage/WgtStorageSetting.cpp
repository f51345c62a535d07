#include "pages/devicesettings/storage/WgtStorageSetting.h"

#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/SettingsParts.h"
#include "records/DeviceMgr.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <QComboBox>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QTextEdit>

#include <cmath>

using form::named;

namespace {

const char look[] = R"(
QLabel { font-size: 14px; }
#labVolume { font-size: 12px; color: #7D8B99; }
#textEditTip { background: transparent; border: none; color: gray; }
#pBtnSave { border: none; background: transparent; color: #26A5FF; font-weight: bold; })";

const char barStyle[] = "QProgressBar { background: rgba(230,234,238,255); border-radius: 5px; }"
                        "QProgressBar::chunk { background: %1; border-radius: 5px; }";

constexpr int usableCard = 3;
constexpr int nearlyFullPercent = 70;

QString gigabytes(double bytes)
{
    const float value = float(bytes / 1024 / 1024 / 1024);
    return QString::number(std::trunc((value + 0.005) * 100) / 100);
}

} // namespace

WgtStorageSetting::WgtStorageSetting(QWidget *parent)
    : QWidget(parent)
    , m_status(named<QLabel>("labStatus", tr("可用")))
    , m_volume(named<QLabel>("labVolume"))
    , m_usage(named<QProgressBar>("progressBar"))
    , m_loading(named<settingsParts::Spinner>("labLoading"))
    , m_recordModel(settingsParts::comboBox("cBoxRecordModel"))
{
    resize(586, 482);
    setStyleSheet(look);
    m_volume->setFixedHeight(18);
    m_usage->setFixedSize(264, 10);
    m_usage->setTextVisible(false);
    m_recordModel->setFixedSize(264, 32);
    m_recordModel->addItems({tr("不录制"), tr("事件录制"), tr("全天录制")});

    m_loading->setFixedSize(32, 32);

    layOut();
    setCardAvailable(true); // or the page would say both until it is loaded
    connectManager();
}

void WgtStorageSetting::layOut()
{
    auto *const tipCaption = named<QLabel>("label_5");
    auto *const tip = named<QTextEdit>("textEditTip");
    tip->setPlainText(tr("系统未监测到存储卡，请确认是否插入存储卡，或重新拔插存储卡"));
    tip->setReadOnly(true);
    tip->setFixedHeight(60);
    tip->document()->setDocumentMargin(0);

    auto *const capacityCaption = named<QLabel>("label_2", tr("存储卡容量"));
    auto *const capacity = named<QWidget>("widget_2");
    capacity->setFixedHeight(55);
    QVBoxLayout *const capacityColumn = form::column(capacity, 4, {0, 8, 0, 8});
    capacityColumn->addWidget(m_volume);
    capacityColumn->addWidget(m_usage);

    auto *const modeCaption = named<QLabel>("label_3", tr("存储卡录制模式"));
    auto *const save = named<QPushButton>("pBtnSave", tr("保存"));
    save->setFixedWidth(48);
    save->setCursor(Qt::PointingHandCursor);
    auto *const format = named<QPushButton>("pBtnFormat", tr("格式化存储卡"));
    format->setFixedHeight(36);
    format->setProperty("primary", true);
    connect(save, &QPushButton::clicked, this, &WgtStorageSetting::on_pBtnSave_clicked);
    connect(format, &QPushButton::clicked, this, &WgtStorageSetting::on_pBtnFormat_clicked);

    auto *const grid = new QGridLayout;
    grid->setHorizontalSpacing(18);
    grid->setVerticalSpacing(30);
    const auto stacked = [](QWidget *upper, QWidget *lower) {
        QVBoxLayout *const column = form::column(nullptr, 8);
        column->addWidget(upper);
        column->addWidget(lower, 1);
        return column;
    };
    grid->addLayout(stacked(named<QLabel>("label_4", tr("存储卡状态")), tipCaption), 0, 0);
    grid->addLayout(stacked(m_status, tip), 0, 1);
    grid->addWidget(capacityCaption, 1, 0);
    grid->addWidget(capacity, 1, 1);
    grid->addWidget(m_loading, 1, 2);
    grid->addWidget(modeCaption, 2, 0);
    grid->addWidget(m_recordModel, 2, 1);
    grid->addWidget(save, 2, 2);
    grid->addWidget(format, 3, 1, Qt::AlignLeft);
    grid->setColumnStretch(3, 1);

    QVBoxLayout *const column = form::column(this, 0, {40, 30, 40, 10});
    column->addLayout(grid);
    column->addStretch(1);

    m_shownWithCard = {format, capacityCaption, m_volume, m_usage, modeCaption, m_recordModel, save};
    m_shownWithoutCard = {tip, tipCaption};
}

void WgtStorageSetting::connectManager()
{
    const MgrPcSetting *const manager = MgrPcSetting::Instance();
    connect(manager, &MgrPcSetting::signalStartGetSdCardInfo, this, [this] {
        m_loading->show();
        setCapacity(0, 0);
        m_volume->clear(); // zeros would pass for the card's size
    });
    connect(manager, &MgrPcSetting::signalGetSdCardInfo, this,
            [this](QvStatus status, QvInt64 freeSize, QvInt64 totalSize) {
                m_loading->hide();
                setCapacity(double(freeSize), double(totalSize));
                if (status != 0)
                    m_volume->setText(tr("Unavailable"));
            });
    connect(manager, &MgrPcSetting::signalStartWaitting, this, [this] {
        if (isVisible()) // the settings may have been closed meanwhile
            ShowDlgWaiting(tr("Please waitting..."), std::chrono::milliseconds(MgrPcSetting::longestFormat).count(),
                           this);
    });
    connect(manager, &MgrPcSetting::signalFormatSdCardEnd, this, [this](int result) {
        HideDlgWaiting();
        if (result == 0)
            ShowSuccessTip(tr("Format SD card successfully!"), this);
        else
            ShowErrorTip(tr("Failed to format SD card!"), this);
    });
}

void WgtStorageSetting::setDeviceSetting(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings)
{
    setCardAvailable(settings->SdCardSetting.Status == usableCard);
    setRecordModel(settings->SdCardSetting.RecordModel);
}

void WgtStorageSetting::setCardAvailable(bool available)
{
    m_status->setText(available ? tr("Available") : tr("Unavailable"));
    for (QWidget *const widget : qAsConst(m_shownWithCard))
        widget->setVisible(available);
    for (QWidget *const widget : qAsConst(m_shownWithoutCard))
        widget->setVisible(!available);
}

void WgtStorageSetting::setCapacity(double freeBytes, double totalBytes)
{
    const double percent = totalBytes > 0 ? qBound(0.0, (totalBytes - freeBytes) / totalBytes, 1.0) * 100 : 0;
    m_usage->setValue(int(percent));
    m_usage->setStyleSheet(QString(barStyle).arg(percent > nearlyFullPercent ? "rgba(255,81,38,230)" : "rgb(0,200,9)"));
    m_volume->setText(tr("Total space:") + gigabytes(totalBytes) + tr("GB") + tr("  ") + tr("Remaining space:") +
                      gigabytes(freeBytes) + tr("GB"));
}

void WgtStorageSetting::setRecordModel(int recordModel)
{
    m_recordModel->setCurrentIndex(recordModel - 1);
}

void WgtStorageSetting::on_pBtnFormat_clicked()
{
    MgrPcSetting *const manager = MgrPcSetting::Instance();
    if (!DeviceMgr::Instance()->GetDevice(QString::fromStdString(manager->getDeviceId()))->isOnline())
        ShowMessageBox(MessageWarning, tr("Warn"), tr("Format function can not be used when camera is offline"), this);
    else if (settingsParts::confirmForCurrentDevice(tr("Tips"), tr("Are you sure you want to format the memory card?"),
                                                    this))
        emit manager->signalFormatSDCard();
}

void WgtStorageSetting::on_pBtnSave_clicked()
{
    const int index = m_recordModel->currentIndex();
    if (index >= 0 && settingsParts::confirmForCurrentDevice(
                          tr("Tips"), tr("Are you sure you want to change the record model?"), this))
        emit MgrPcSetting::Instance()->signalChangeRecordModel(index + 1);
}
