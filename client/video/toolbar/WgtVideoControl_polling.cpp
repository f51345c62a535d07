/*
 * Connects the polling buttons with VideoPollManager and keeps their look in step with it. The
 * checked state of the switch button means paused, whether the operator clicked it or
 * onOptPollTask() set it. The text of the interval button is the current interval, from which the
 * pop-up list takes its selection. The slots for the manager's signals use the overflow bar, so
 * that has to exist before a signal arrives.
 */
#include "WgtVideoControl.h"

#include "globals/GlobalObj.h"
#include "video/VideoPollManager.h"
#include "video/toolbar/VideoControlForm.h"
#include "video/toolbar/WgtVideoControlSub.h"
#include "video/toolbar/popups/FmSelectPollInterval.h"
#include "widgets/notices/CommonUi.h"

void WgtVideoControl::initPolling()
{
    const VideoPollManager *poll = VideoPollManager::Instance();
    connect(ui->pBtn_StopPolling, &QPushButton::clicked, this, &WgtVideoControl::onStopPolling);
    connect(ui->pBtn_SwitchPolling, &QPushButton::clicked, this, &WgtVideoControl::onSwitch);
    connect(ui->m_pBtnPollPreviousPage, &QPushButton::clicked, poll, &VideoPollManager::showPreviousPage);
    connect(ui->m_pBtnPollNextPage, &QPushButton::clicked, poll, &VideoPollManager::showNextPage);
    connect(ui->pBtn_PollingInternal, &QPushButton::clicked, this, &WgtVideoControl::onShowSelectPollInterval);
    connect(poll, &VideoPollManager::signalUpadtePollTimeInterval, this, &WgtVideoControl::onUpdatePollTimeInterval);

    const auto enablePaging = [this](bool enable) {
        for (QPushButton *button : {ui->m_pBtnPollPreviousPage, ui->m_pBtnPollNextPage, ui->pBtn_SwitchPolling})
            button->setEnabled(enable);
    };
    // The lambda is copied into both connections, since the local one ends with this method.
    connect(poll, &VideoPollManager::signalFibiddenPoll, this, [=] { enablePaging(false); });
    connect(poll, &VideoPollManager::signalUpdatePollState, this, [=](bool enable) {
        enablePaging(enable); // a plan can always be stopped
        m_pWgtControlSub->hide();
    });
}

void WgtVideoControl::showPollingPaused(bool isPaused)
{
    ui->pBtn_SwitchPolling->setChecked(isPaused);
    ui->pBtn_SwitchPolling->setText(isPaused ? tr("Continue poll") : tr("Pause poll"));
}

void WgtVideoControl::onStopPolling()
{
    VideoPollManager *poll = VideoPollManager::Instance();
    if (poll->isPolling()) {
        const QString question = tr("The poll task is in process,are you sure to stop current task.");
        // The plan may end while the question is open, so a confirmed stop asks the manager again
        // before it acts.
        if (ShowMessageBox(MessageWarning, tr("Warn"), question, window()) != MessageConfirmed || !poll->isPolling())
            return;
        poll->stopPoll();
        forgetSavedWindows();
    }
    m_pWgtControlSub->hide();
}

void WgtVideoControl::onSwitch()
{
    // A checkable button has already changed its state when clicked() arrives, so this is the
    // state the operator wants, not the one before.
    const bool isPause = ui->pBtn_SwitchPolling->isChecked();
    if (isPause)
        VideoPollManager::Instance()->pausePoll();
    else
        VideoPollManager::Instance()->resumePoll();
    showPollingPaused(isPause);
}

void WgtVideoControl::onOptPollTask(bool bStop)
{
    if (!VideoPollManager::Instance()->isPolling())
        return;
    // setChecked() emits no clicked(), so onSwitch() has to be called by hand. Without a running
    // plan the button is not touched at all.
    ui->pBtn_SwitchPolling->setChecked(bStop);
    onSwitch();
}

void WgtVideoControl::onShowSelectPollInterval()
{
    if (!m_pPopupPollInterval) {
        m_pPopupPollInterval = new WgtPopup<FmSelectPollInterval>(this);
        FmSelectPollInterval *list = m_pPopupPollInterval->content();
        // Selected before the connection below is made, so this first selection can't be taken for
        // a choice by the operator.
        list->setCheckPollTime(GlobalObj::Instance()->GetPollTimeByName(ui->pBtn_PollingInternal->text()));
        connect(list, &FmSelectPollInterval::signalSwitchPollInterval, this, [this](POLL_TIME_E interval) {
            ui->pBtn_PollingInternal->setText(GlobalObj::Instance()->GetPollTimeName(interval));
            VideoPollManager::Instance()->onUpdatePollInterval(interval);
        });
    }
    showList(m_pPopupPollInterval, ui->pBtn_PollingInternal, g_pollIntervals.size() * choiceHeight, 5);
}

void WgtVideoControl::onUpdatePollTimeInterval(int interval)
{
    // The text is also the key for the lookup: 30 becomes "30s", which GetPollTimeByName() turns
    // back into an interval. A list that doesn't exist yet needs nothing, as it reads the button's
    // text when it is created.
    const QString text = tr("%1s").arg(interval);
    ui->pBtn_PollingInternal->setText(text);
    if (m_pPopupPollInterval)
        m_pPopupPollInterval->content()->setCheckPollTime(GlobalObj::Instance()->GetPollTimeByName(text));
}
