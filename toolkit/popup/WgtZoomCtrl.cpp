/*
 * Couples a slider with its tooltip and with two labels that step it when pressed. The limits, the
 * page step and setValue() take values from 0 to 100, both included, and drop others. Slider
 * movements reach signalZoomChange() through slotZoomChange(), once setZoomEnable() has made the
 * connection.
 */
#include <Fennick/WgtZoomCtrl.h>

#include "ui_WgtZoomCtrl.h"

#include <QMouseEvent>

namespace Fennick {
namespace {

bool isAllowed(int value)
{
    return 0 <= value && value <= 100;
}

} // namespace

WgtZoomCtrl::WgtZoomCtrl(QWidget *parent) : QWidget(parent), m_ui(std::make_unique<Ui::WgtZoomCtrl>())
{
    m_ui->setupUi(this);
    m_ui->m_pSliderZoom->setValue(0);
    showZoomTip(0);
}

WgtZoomCtrl::~WgtZoomCtrl() = default;

void WgtZoomCtrl::setSliderMax(int value)
{
    // QSlider keeps its range in order: a maximum of 20 under a minimum of 50 pulls the minimum
    // down to 20.
    if (isAllowed(value))
        m_ui->m_pSliderZoom->setMaximum(value);
}

void WgtZoomCtrl::setSliderMin(int value)
{
    if (isAllowed(value))
        m_ui->m_pSliderZoom->setMinimum(value);
}

void WgtZoomCtrl::setSliderPageStep(int value)
{
    if (isAllowed(value))
        m_ui->m_pSliderZoom->setPageStep(value);
}

void WgtZoomCtrl::setValue(int value)
{
    if (isAllowed(value))
        m_ui->m_pSliderZoom->setValue(value);
}

void WgtZoomCtrl::setZoomEnable(int value)
{
    m_ui->m_labMin->setVisible(true);
    m_ui->m_labMax->setVisible(true);
    // The first value goes unreported, as it is set before the connection is made; a later call
    // that changes the value does report it.
    m_ui->m_pSliderZoom->setValue(value);
    showZoomTip(value);
    connect(m_ui->m_pSliderZoom, &QSlider::valueChanged, this, &WgtZoomCtrl::slotZoomChange, Qt::UniqueConnection);
}

void WgtZoomCtrl::slotZoomChange(int nZoom)
{
    showZoomTip(nZoom);
    emit signalZoomChange(nZoom);
}

void WgtZoomCtrl::mousePressEvent(QMouseEvent *event)
{
    const QWidget *const pressed = childAt(event->pos());
    // The slider stops at its limits: from 95, a step of 10 under a maximum of 100 ends at 100.
    if (pressed == m_ui->m_labMin)
        m_ui->m_pSliderZoom->triggerAction(QAbstractSlider::SliderPageStepSub);
    else if (pressed == m_ui->m_labMax)
        m_ui->m_pSliderZoom->triggerAction(QAbstractSlider::SliderPageStepAdd);
}

void WgtZoomCtrl::showZoomTip(int zoom)
{
    m_ui->m_pSliderZoom->setToolTip(QString::number(zoom));
}

} // namespace Fennick
