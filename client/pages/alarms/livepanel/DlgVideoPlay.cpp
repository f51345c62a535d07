#include "pages/alarms/livepanel/DlgVideoPlay.h"

#include "core/QvCore.h"
#include "pages/alarms/livepanel/PanelDragger.h"
#include "records/DeviceMgr.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlSingleAdapter.h"
#include "video/wall/WgtVideoItem.h"
#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>
#include <QSlider>

namespace {

constexpr int border = 2;

constexpr auto styles = R"(
DlgVideoPlay { background: rgb(22, 34, 50); }
QFrame#fm_Title { background: rgba(21, 65, 73, 200); }
QLabel#m_pLabelText { font-size: 14px; color: rgb(200, 218, 245); }
QPushButton#pBtn_Vol { border: none; image: url(:/Orvane/Assets/Image/ico_voi.png); }
QPushButton#pBtn_Vol:checked { image: url(:/Orvane/Assets/Image/ico_mute.png); }
QPushButton#m_pBtnClose { background: transparent; border-image: url(:/Orvane/Assets/Image/ico_close.png); }
QPushButton#m_pBtnClose:hover { border-image: url(:/Orvane/Assets/Image/ico_close_hover.png); }
QSlider::groove { height: 2px; background: #999999; }
QSlider::handle { width: 16px; margin: -7px 0; image: url(:/Orvane/Assets/Image/ico_oval_big.png); }
QSlider::sub-page { background: #26A5FF; }
QSlider::add-page, QSlider::sub-page:disabled { background: #D8D8D8; })";

} // namespace

DlgVideoPlay::DlgVideoPlay(QWidget *parent, int windowIndex)
    : QWidget(parent, Qt::FramelessWindowHint)
    , m_windowIndex(windowIndex)
    , m_adapter(std::make_shared<VideoCtrlSingleAdapter>(windowIndex))
    , m_pVideoItem(form::named<WgtVideoItem>("m_pVideoItem", this, windowIndex, VIDEO_MODE_LIVE))
    , m_name(form::named<QLabel>("m_pLabelText"))
    , m_mute(form::named<QPushButton>("pBtn_Vol"))
    , m_volume(form::named<QSlider>("sld_Vol", Qt::Horizontal))
    , m_pBtnClose(form::named<QPushButton>("m_pBtnClose", this))
{
    setObjectName("DlgVideoPlay");
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(styles);
    setMinimumSize(400, 300);
    resize(754, 428);

    auto *column = form::column(this, 0, {border, border, border, border});
    column->addWidget(m_pVideoItem, 1);
    column->addWidget(createTitleBar());
    createCloseButton();
    new PanelDragger(this);

    m_adapter->addListener(this);
    m_pVideoItem->AttachAdapter(m_adapter, VIDEO_MODE_LIVE);
    m_pVideoItem->setItemBarsEnabled(false);

    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] {
        stopPlay();
        hide();
    });
}

DlgVideoPlay::~DlgVideoPlay()
{
    stopPlay();
    m_adapter->removeListener(this);
}

QWidget *DlgVideoPlay::createTitleBar()
{
    m_name->setTextFormat(Qt::PlainText);
    m_name->setMinimumWidth(60);
    m_mute->setFixedSize(16, 16);
    m_mute->setCursor(Qt::PointingHandCursor);
    m_mute->setCheckable(true);
    m_mute->setChecked(true);
    m_volume->setRange(0, 100);
    m_volume->setFocusPolicy(Qt::NoFocus);
    m_volume->setFixedSize(120, 30);
    connect(m_mute, &QPushButton::clicked, this, &DlgVideoPlay::onVolChecked);
    connect(m_volume, &QSlider::valueChanged, this, &DlgVideoPlay::onVolumeChange);

    auto *bar = form::named<QFrame>("fm_Title");
    bar->setFixedHeight(35);
    auto *row = form::row(bar, 8, {10, 0, 10, 0});
    row->addWidget(m_name, 1);
    row->addWidget(m_mute);
    row->addWidget(m_volume);
    return bar;
}

void DlgVideoPlay::createCloseButton()
{
    m_pBtnClose->setFixedSize(26, 26);
    m_pBtnClose->setAttribute(Qt::WA_NativeWindow); // to lie above the native video window
    connect(m_pBtnClose, &QPushButton::clicked, this, &DlgVideoPlay::onClose);
}

void DlgVideoPlay::startPlay(const QString &deviceId)
{
    m_adapter->refreshDeviceDetail(deviceId, false);
    m_adapter->attachDevice(deviceId);
    m_adapter->startPreview(deviceId);
    applyVolume();
    showDeviceName();
}

void DlgVideoPlay::showDeviceName()
{
    if (const QString deviceId = m_adapter->playState(VIDEO_MODE_LIVE).deviceId; !deviceId.isEmpty())
        m_name->setText(DeviceMgr::Instance()->GetDevice(deviceId)->getDeviceName());
}

void DlgVideoPlay::stopPlay()
{
    m_adapter->stopPreview();
}

void DlgVideoPlay::updatePlayStatus(PLAY_STATUS_E status, QVariant, int window)
{
    if (window != m_windowIndex)
        return;
    // A camera that the tree has not loaded has no name until the adapter has looked it up.
    QMetaObject::invokeMethod(this, &DlgVideoPlay::showDeviceName, Qt::QueuedConnection);
    if (status == PLAY_STATUS_PLAYING)
        QMetaObject::invokeMethod(this, &DlgVideoPlay::applyVolume, Qt::QueuedConnection);
}

void DlgVideoPlay::applyVolume()
{
    onVolumeChange(m_volume->value());
}

// The adapter mutes at volume 0 and unmutes above it.
void DlgVideoPlay::onVolumeChange(int volume)
{
    if (m_mute->isChecked())
        return;
    if (volume > 0)
        VideoManager::Instance()->silence();
    m_adapter->setVolume(volume, VIDEO_MODE_LIVE);
}

void DlgVideoPlay::onVolChecked(bool isMuted)
{
    if (!isMuted) {
        if (m_volume->value() == 0)
            m_volume->setValue(PlayControlState().volume);
        applyVolume(); // a play that started muted has not been given it yet
    }
    m_adapter->setMute(isMuted, VIDEO_MODE_LIVE);
    m_mute->setToolTip(isMuted ? tr("Turn on the sound") : tr("Turn off the sound"));
    m_volume->setEnabled(!isMuted);
}

void DlgVideoPlay::onClose()
{
    stopPlay();
    emit signalClose();
    hide();
}

void DlgVideoPlay::enterEvent(QEvent *)
{
    m_pBtnClose->show();
    m_pBtnClose->raise();
}

void DlgVideoPlay::leaveEvent(QEvent *)
{
    m_pBtnClose->hide();
}

void DlgVideoPlay::resizeEvent(QResizeEvent *)
{
    m_pBtnClose->move(width() - m_pBtnClose->width() - border, border);
}
