#include "WgtPlayBack.h"

#include "core/QvCore.h"
#include "globals/GlobalObj.h"
#include "pages/recordings/clips/ClipForm.h"
#include "pages/recordings/clips/QVideoTimeBar.h"
#include "restmgr/RequestGuard.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlSingleAdapter.h"
#include "video/downloads/DownloadRequest.h"
#include "video/toolbar/popups/WgtSelectVideoSpeed.h"
#include "video/wall/WgtVideoItem.h"
#include "widgets/FormParts.h"
#include "widgets/StyleProperty.h"
#include "widgets/frames/WgtPopup.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/video/WgtFullScreenHelper.h"

#include <Brannock/QvLocalConfig.h>
#include <Fennick/BaseTitleBar.h>
#include <Gorrin/TimeText.h>

#include <QLabel>
#include <QPushButton>
#include <QShortcut>
#include <QSlider>

namespace {

constexpr int noWallWindow = -1;
constexpr int maxReportGapSeconds = 3;

// The style sheet chooses a button's icon by this property.
void setStatus(QPushButton *button, const char *status)
{
    setStyleProperty(button, "status", QString(status));
}

bool hasStatus(const QPushButton *button, const char *status)
{
    return button->property("status").toString() == status;
}

QString clockText(int seconds)
{
    return QString::asprintf("%02d:%02d:%02d", seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

} // namespace

WgtPlayBack::WgtPlayBack(QWidget *parent)
    : WinAeroShadowWindow(parent, true)
    , ui(std::make_unique<ClipForm>(this))
    , m_adapter(std::make_shared<VideoCtrlSingleAdapter>(noWallWindow))
    , m_speedPopup(new WgtPopup<WgtSelectVideoSpeed>(this, 5))
{
    setWindowFlag(Qt::FramelessWindowHint);
    setUpTitleBar();
    MoveToDesktopCenter(this);

    auto *video = new WgtVideoItem(ui->wgtFullHelper, noWallWindow, VIDEO_MODE_LIVE);
    video->hideIdleTipText();
    video->setItemBarsEnabled(false);
    form::column(ui->wgtFullHelper)->addWidget(video);
    m_adapter->addListener(this);
    video->AttachAdapter(m_adapter, VIDEO_MODE_SINGLE_PLAYBACK);

    setStatus(ui->pBtnVolume, "open");
    setStatus(ui->pBtnVideoStatus, "play");
    ui->sliderVolume->setValue(30);
    showSpeed(VIDEO_SPEED_NORMAL);
    ui->pBtnChgSpeed->hide();
    ui->pBtnDownload->setVisible(localConfigInstance()->IsShowAlarmListDownload());

    QMetaObject::connectSlotsByName(this);
    auto *space = new QShortcut(Qt::Key_Space, ui->wgtFullHelper); // which may be in the full-screen window
    space->setAutoRepeat(false);
    connect(space, &QShortcut::activated, ui->pBtnVideoStatus, &QPushButton::click);
    connect(m_speedPopup->content(), &WgtSelectVideoSpeed::signalSwitchVideoSpeed, this, [this](VIDEO_SPEED speed) {
        showSpeed(speed);
        m_adapter->setPlaybackSpeed(speed);
    });
    connect(ui->timeBar, &QVideoTimeBar::signalCurrentPlaryTimeChange, this, &WgtPlayBack::onVideoSeek);
    connect(ui->sliderVolume, &QSlider::valueChanged, this, &WgtPlayBack::onVolumeChanged);
    connect(this, &WgtPlayBack::signalUpdateTimeline, this, &WgtPlayBack::onPosition);
    connect(VideoManager::Instance(), &VideoManager::signalUpdateTalkState, this, &WgtPlayBack::muteForTalk);
    connect(QvCore::Instance(), &QvCore::signalTryToViewTimeExpire, this, &QWidget::close);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &QWidget::close);
}

WgtPlayBack::~WgtPlayBack()
{
    m_adapter->stopPlayback();
    m_adapter->removeListener(this);
}

void WgtPlayBack::setUpTitleBar()
{
    setTitleBar(ui->wgtTitle);
    setClientWidget(ui->wgtCenter, 0, 0, 0, 0);
    ui->wgtTitle->setMinimumBtn(ui->pBtnMin);
    ui->wgtTitle->setMaximumBtn(ui->pBtnMax);
    ui->wgtTitle->setCloseBtn(ui->pBtnClose);
    ui->wgtTitle->setShadowContainerWidget(this);
    ui->wgtTitle->setParentWidget(this);
    ui->wgtTitle->setCanResize(true);
    updateMaxBtnStyle(false);
    connect(ui->wgtTitle, &Fennick::BaseTitleBar::UpdateMaximize, this, &WgtPlayBack::updateMaxBtnStyle);
}

void WgtPlayBack::setTitle(const QString &deviceName)
{
    ui->labDeviceName->setText(deviceName);
    setWindowTitle(deviceName);
}

void WgtPlayBack::setAlarmType(int alarmType)
{
    m_alarmType = alarmType;
    ui->labTypeIcon->setStyleSheet(ClipForm::alarmIconStyle(alarmType));
}

void WgtPlayBack::startPlay(const QString &deviceId, const QString &startTime, const QString &endTime, int family)
{
    const bool hasFailed = m_adapter->playState(VIDEO_MODE_PLAYBACK).controls.playStatus == PLAY_STATUS_FAILED;
    if (!hasFailed && deviceId == m_deviceId && startTime == m_start.toString(Gorrin::timeFormat) &&
        endTime == m_end.toString(Gorrin::timeFormat))
        return;
    setStatus(ui->pBtnVideoStatus, "play");
    ui->pBtnDownload->setEnabled(true);
    m_deviceId = deviceId;
    m_start = QDateTime::fromString(startTime, Gorrin::timeFormat);
    m_end = QDateTime::fromString(endTime, Gorrin::timeFormat);
    m_seconds = m_totalSeconds = 0;
    ui->timeBar->setTimeRange(m_start, m_end);
    updateProgress(0, int(m_start.secsTo(m_end)));

    m_adapter->stopPlayback();
    m_adapter->startPlayback(deviceId, m_start, m_end, family);
    applySound();
}

// On the adapter's thread.
void WgtPlayBack::updatePlaybackStatus(PLAY_STATUS_E status, QVariant value, int)
{
    QMetaObject::invokeMethod(this, &WgtPlayBack::showPlayState, Qt::QueuedConnection);
    if (status == PLAY_STATUS_FAILED && value == PLAY_ERROR_NO_RECORDING)
        QMetaObject::invokeMethod(this, &WgtPlayBack::onMissingRecording, Qt::QueuedConnection);
}

// The player may refuse a pause, and a recording may end before its clip.
void WgtPlayBack::showPlayState()
{
    const PLAY_STATUS_E status = m_adapter->playState(VIDEO_MODE_PLAYBACK).controls.playStatus;
    if (status == PLAY_STATUS_PAUSED)
        setStatus(ui->pBtnVideoStatus, "pause");
    else if (isRunningStatus(status))
        setStatus(ui->pBtnVideoStatus, "play");
    else if (status == PLAY_STATUS_FINISHED || status == PLAY_STATUS_FAILED)
        setStatus(ui->pBtnVideoStatus, "replay");
}

void WgtPlayBack::onMissingRecording()
{
    // Another clip may have been opened meanwhile.
    const bool isCurrent = m_adapter->playState(VIDEO_MODE_PLAYBACK).controls.playStatus == PLAY_STATUS_FAILED;
    if (m_deviceId.isEmpty() || !isCurrent || m_adapter->cloudStorageDays() != 0)
        return;
    close();
    emit signalNoCloudService(ui->labDeviceName->text(), m_alarmType);
}

void WgtPlayBack::onPosition(qlonglong time)
{
    if (m_deviceId.isEmpty())
        return;
    int seconds = int(m_start.secsTo(QDateTime::fromMSecsSinceEpoch(time)));
    // On a busy computer no report may fall into the clip's last second.
    if (seconds > m_totalSeconds && seconds - m_seconds <= maxReportGapSeconds && m_seconds < m_totalSeconds)
        seconds = m_totalSeconds;
    updateProgress(seconds, m_totalSeconds);
}

void WgtPlayBack::updateProgress(int seconds, int totalSeconds)
{
    if (seconds > totalSeconds || seconds < 0 || totalSeconds == 0)
        return;
    m_seconds = seconds;
    m_totalSeconds = totalSeconds;
    if (seconds == totalSeconds)
        onPlayFinished();
    ui->labelTimeProgress->setText(clockText(seconds) + " / " + clockText(totalSeconds));
    ui->timeBar->setCurrentTime(m_start.addSecs(seconds));
}

void WgtPlayBack::onPlayFinished()
{
    setStatus(ui->pBtnVideoStatus, "replay");
    m_adapter->updatePlaybackStatus(PLAY_STATUS_FINISHED, {}, m_adapter->getWindowIndex());
    m_adapter->setMute(true, VIDEO_MODE_PLAYBACK);
    showSpeed(VIDEO_SPEED_NORMAL);
}

void WgtPlayBack::on_pBtnVideoStatus_clicked()
{
    if (hasStatus(ui->pBtnVideoStatus, "replay"))
        return onVideoSeek(m_start);
    const bool pauses = hasStatus(ui->pBtnVideoStatus, "play");
    pauses ? m_adapter->pausePlayback() : m_adapter->resumePlayback();
    setStatus(ui->pBtnVideoStatus, pauses ? "pause" : "play");
    applySound();
}

void WgtPlayBack::onVideoSeek(QDateTime time)
{
    m_adapter->seekPlayback(time);
    setStatus(ui->pBtnVideoStatus, "play");
    applySound();
}

void WgtPlayBack::on_pBtnVolume_clicked()
{
    setStatus(ui->pBtnVolume, hasStatus(ui->pBtnVolume, "close") ? "open" : "close");
    applySound();
}

void WgtPlayBack::onVolumeChanged()
{
    setStatus(ui->pBtnVolume, "open");
    applySound();
}

// A volume above 0 also unmutes.
void WgtPlayBack::applySound()
{
    const int volume = ui->sliderVolume->value();
    if (hasStatus(ui->pBtnVolume, "close"))
        return m_adapter->setMute(true, VIDEO_MODE_PLAYBACK);
    if (volume > 0)
        VideoManager::Instance()->silence();
    m_adapter->setVolume(volume, VIDEO_MODE_PLAYBACK);
}

// The microphone would pick up the clip.
void WgtPlayBack::muteForTalk(bool isStarting, QvStatus status)
{
    if (!isStarting || status != 0 || m_deviceId.isEmpty())
        return;
    setStatus(ui->pBtnVolume, "close");
    applySound();
}

void WgtPlayBack::on_pBtnChgSpeed_clicked()
{
    const QPoint offset((m_speedPopup->width() - ui->pBtnChgSpeed->width()) / 2, m_speedPopup->height() + 31);
    m_speedPopup->move(ui->pBtnChgSpeed->mapToGlobal({0, 0}) - offset);
    m_speedPopup->show();
}

void WgtPlayBack::showSpeed(VIDEO_SPEED speed)
{
    ui->pBtnChgSpeed->setText(GlobalObj::Instance()->GetVideoSpeedName(speed));
    m_speedPopup->content()->setCheckedSpeed(speed);
}

void WgtPlayBack::updateMaxBtnStyle(bool bIsMaximized)
{
    setStatus(ui->pBtnMax, bIsMaximized ? "max" : "normal");
}

void WgtPlayBack::on_pBtnDownload_clicked()
{
    const RequestGuard guard(this);
    ui->pBtnDownload->setEnabled(false); // until another clip is opened, which may be during the request
    const bool isRequested = requestDownload(m_deviceId, m_start.toMSecsSinceEpoch(), m_end.toMSecsSinceEpoch());
    if (!guard.isWanted())
        return;
    if (isRequested)
        ShowToast(ToastDone, tr("Added to the download list"), this);
    else
        ui->pBtnDownload->setEnabled(true);
}

void WgtPlayBack::on_pBtnFull_clicked()
{
    ui->wgtFullHelper->ToggleFullScreen(true);
}

void WgtPlayBack::exitFullScreen()
{
    ui->wgtFullHelper->ExitFullScreen();
}

void WgtPlayBack::closeEvent(QCloseEvent *event)
{
    exitFullScreen();
    if (!std::exchange(m_deviceId, {}).isEmpty())
        m_adapter->stopPlayback();
    WinAeroShadowWindow::closeEvent(event);
}
