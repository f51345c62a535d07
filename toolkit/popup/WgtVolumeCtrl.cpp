/*
 * Keeps a slider, its tooltip and a speaker button in step and reports changes. The button's
 * "duplex" property is both its look and the record of whether sound is on, and lastVolume is what
 * unmuting brings back. Until setVolEnable() connects the slider, its movements are not reported.
 */
#include <Fennick/WgtVolumeCtrl.h>

#include "ui_WgtVolumeCtrl.h"

#include "StyledWidget.h"

#include <QSignalBlocker>

namespace Fennick {
namespace {

int lastVolume = 0;

} // namespace

WgtVolumeCtrl::WgtVolumeCtrl(QWidget *parent) : QWidget(parent), m_ui(std::make_unique<Ui::WgtVolumeCtrl>())
{
    m_ui->setupUi(this);
    connect(m_ui->m_pBtnVolume, &QPushButton::clicked, this, &WgtVolumeCtrl::slotSetMute);
    showSound(false);
    m_ui->m_pSliderVolume->setValue(0);
    showVolumeTip(0);
}

WgtVolumeCtrl::~WgtVolumeCtrl() = default;

void WgtVolumeCtrl::setVolEnable(bool muted, int volume)
{
    lastVolume = volume;
    showSound(!muted);
    m_ui->m_pBtnVolume->setEnabled(true);
    {
        // Not reported back: the caller knows the volume, and the report would unmute a muted player.
        const QSignalBlocker quiet(m_ui->m_pSliderVolume);
        m_ui->m_pSliderVolume->setValue(volume);
    }
    showVolumeTip(volume);
    // A unique connection keeps repeated calls from reporting each change twice.
    connect(m_ui->m_pSliderVolume, &QSlider::valueChanged, this, &WgtVolumeCtrl::slotVolumeChange,
            Qt::UniqueConnection);
}

void WgtVolumeCtrl::slotSetMute()
{
    const int volume = m_ui->m_pSliderVolume->value();
    const bool mute = m_ui->m_pBtnVolume->property("duplex").toBool() && volume != 0;
    showSound(!mute);
    // Muting leaves the slider where it is: at 40, signalMute() carries 40 while the tip shows 0.
    if (mute) {
        showVolumeTip(0);
        emit signalMute(true, volume);
    } else {
        // If another control has meanwhile set lastVolume to 70 and this slider stands at 40, it
        // moves, and signalVolumeChange(70) goes out before signalMute(false, 70).
        m_ui->m_pSliderVolume->setValue(lastVolume);
        showVolumeTip(lastVolume);
        emit signalMute(false, lastVolume);
    }
}

void WgtVolumeCtrl::slotVolumeChange(int nVol)
{
    showSound(nVol != 0);
    showVolumeTip(nVol);
    m_ui->m_pBtnVolume->setEnabled(nVol != 0);
    lastVolume = nVol;
    emit signalVolumeChange(nVol);
}

// The style sheet chooses the speaker's image by this property.
void WgtVolumeCtrl::showSound(bool on)
{
    m_ui->m_pBtnVolume->setProperty("duplex", on ? "true" : "false");
    // Qt does not re-evaluate property selectors by itself when a dynamic property changes.
    reapplyStyleSheet(m_ui->m_pBtnVolume);
}

void WgtVolumeCtrl::showVolumeTip(int volume)
{
    m_ui->m_pSliderVolume->setToolTip(QString::number(volume));
}

} // namespace Fennick
