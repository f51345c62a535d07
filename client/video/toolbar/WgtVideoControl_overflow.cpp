/*
 * Fits the toolbar's controls into its width and lends those left out to an overflow bar that the
 * more button opens. setWanted() records which controls are wanted, and refit() lays them out in
 * two passes, the second with room kept for the more button if it is needed. m_listHideWidget
 * carries the left-out controls to the overflow bar, and slotRecoveryControl() later puts them
 * back in their old places. initOverflow() has to run before the rest, which uses the bar it
 * creates.
 */
#include "WgtVideoControl.h"

#include "video/toolbar/VideoControlForm.h"
#include "video/toolbar/WgtVideoControlSub.h"
#include "widgets/StyleProperty.h"

void WgtVideoControl::initOverflow()
{
    m_listAdaptiveWidget = {
        ui->deviceName,
        ui->frame,
        ui->internalFrame,
        ui->pBtn_SwitchPolling,
        ui->m_pBtnPollPreviousPage,
        ui->m_pBtnPollNextPage,
        ui->pBtn_Quality,
        ui->stopSingleFrame,
        ui->playbackFrame,
        ui->screenShotFrame,
        ui->recordFrame,
        ui->volumeFrame,
        ui->talkFrame,
        ui->downloadFrame,
        ui->messageFrame,
        ui->intellectFrame,
        ui->focusZoonFrame,
        ui->cancelAlarmFrame,
        ui->ptzFrame,
        ui->pBtn_Speed,
    };
    for (QWidget *control : qAsConst(m_listAdaptiveWidget))
        ui->wgt_Left->insertWidgetNeedShow(control, false);
    ui->moreFrame->hide();

    m_pWgtControlSub = new WgtVideoControlSub(this);
    m_pWgtControlSub->installEventFilter(this);
    connect(ui->moreBtn, &QPushButton::clicked, this, &WgtVideoControl::onShowWgtSubControl);
    connect(m_pWgtControlSub, &WgtVideoControlSub::signalRecoveryControl, this, &WgtVideoControl::slotRecoveryControl);
}

void WgtVideoControl::setWanted(QWidget *control, bool isWanted)
{
    // An unchanged wish must neither close the overflow bar nor list a control twice. The new
    // choice is fitted at the next refit().
    if (m_listShowWidget.contains(control) == isWanted)
        return;
    m_pWgtControlSub->hide(); // gives its controls back
    if (isWanted)
        m_listShowWidget.append(control);
    else
        m_listShowWidget.removeOne(control);
    ui->wgt_Left->setSubWigetVisibleStatus(control, isWanted);
}

void WgtVideoControl::refit()
{
    showHiddenTalk();
    // The camera reports all the time. While the operator uses the overflow bar, its controls stay where they are.
    if (m_pWgtControlSub->isVisible())
        return;
    // While the toolbar is hidden every control counts as left out; showEvent catches up.
    if (!isVisible())
        return;
    // The first pass measures without the more button. setMoreBtnVisible() then shows it if
    // something was left out, and measures again.
    ui->moreFrame->hide();
    adjustLeftWidth();
    setMoreBtnVisible();
}

void WgtVideoControl::adjustLeftWidth()
{
    // Unlike a fixed width, this leaves the window free to become narrower again.
    ui->wgt_Left->setMaximumWidth(width() / 3 * 2);
    // Carries out pending layout work now, so that the widths used below are current.
    ui->widgetControl->layout()->activate();
    const int reserved = ui->moreFrame->isHidden() ? 0 : ui->moreFrame->width();
    ui->wgt_Left->reszieWidget(m_listHideWidget, ui->controlLayout->spacing(), reserved);
}

void WgtVideoControl::setMoreBtnVisible()
{
    ui->moreFrame->setVisible(!m_listHideWidget.isEmpty());
    adjustLeftWidth();
    showHiddenTalk();
}

void WgtVideoControl::showHiddenTalk()
{
    const bool isHidden = std::any_of(m_listHideWidget.cbegin(), m_listHideWidget.cend(),
                                      [this](const auto &entry) { return std::get<0>(entry) == ui->talkFrame; });
    const bool isOn = isHidden && ui->pBtn_Talk->isChecked();
    setStyleProperty(ui->moreBtn, "isTalking", isOn);
    setStyleProperty(ui->moreBtn, "isStarting", isOn && ui->pBtn_Talk->property("isStarting").toBool());
}

void WgtVideoControl::resizeEvent(QResizeEvent *event)
{
    // Has to come first, because refit() leaves the layout alone while the bar is visible.
    m_pWgtControlSub->hide();
    refit();
    QWidget::resizeEvent(event);
}

void WgtVideoControl::showEvent(QShowEvent *event)
{
    onVideoInfoChange();
    QWidget::showEvent(event);
}

void WgtVideoControl::onShowWgtSubControl()
{
    if (m_pWgtControlSub->isVisible())
        return m_pWgtControlSub->hide();
    m_pWgtControlSub->setControlList(m_listHideWidget);
    const QWidget *more = ui->moreFrame;
    // Centres the bar over the more button: with 3 controls left out and a button frame 40 wide
    // and 40 high, it starts 2 * 45 / 2 = 45 to the left and 50 higher.
    const QPoint offset((m_listHideWidget.size() - 1) * (more->width() + 5) / 2, more->height() + 10);
    m_pWgtControlSub->move(more->mapToGlobal({0, 0}) - offset);
    m_pWgtControlSub->show();
}

void WgtVideoControl::slotRecoveryControl()
{
    // Goes from left to right, because each position is right only once the controls before it are
    // back. With 5 and 7 away, 5 must return first, or 7 would land one place too far right.
    for (int position = 0; position < m_listAdaptiveWidget.size(); ++position) {
        QWidget *control = m_listAdaptiveWidget[position];
        if (control->window() != m_pWgtControlSub)
            continue;
        const bool isSpeed = control == ui->pBtn_Speed; // which begins the right part
        QHBoxLayout *const row = isSpeed ? ui->rightLayout : ui->controlLayout;
        control->setParent(row->parentWidget());
        row->insertWidget(isSpeed ? 0 : position, control);
    }
    refit();
}
