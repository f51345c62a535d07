#include "pages/preferences/update/WgtUpdateProgress.h"

#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "pages/preferences/update/WgtUpdateDetail.h"
#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"

#include <QLabel>
#include <QProgressBar>

WgtUpdateProgress::WgtUpdateProgress(QWidget *parent) : QWidget(parent), m_bar(form::named<QProgressBar>("pBarUpdate"))
{
    setFixedSize(617, 332);
    const DialogCard card(this, tr("版本更新"));
    m_bar->setFixedSize(360, 14);
    m_bar->setValue(0);
    m_bar->setStyleSheet(
        "QProgressBar { border: 1px solid #26A5FF; font-size: 10px; }"
        "QProgressBar::chunk { border-radius: 3px;"
        "  background: qlineargradient(x1: 0, y1: 0, x2: 1, y2: 0, stop: 0 #3CA3FF, stop: 1 #6FD0FF); }");
    QLabel *status = makeLabel("label", tr("新版本下载中"));
    status->setProperty("role", "status");

    card.body->setSpacing(20);
    card.body->addStretch();
    card.body->addWidget(makeImage("labelLogo", ":/Orvane/Assets/Image/logo/sys_logo.ico", {60, 60}), 0,
                         Qt::AlignHCenter);
    card.body->addWidget(m_bar, 0, Qt::AlignHCenter);
    card.body->addWidget(status, 0, Qt::AlignHCenter);
    card.body->addStretch();
    QMetaObject::connectSlotsByName(this);
}

// The window stays until the stopped download has reported back.
void WgtUpdateProgress::on_pBtnClose_clicked()
{
    emit signalStopDownLoad();
    if (m_isForced)
        WgtUpdateDetail::quitClient();
}

void WgtUpdateProgress::slotSetProgress(double nProgress)
{
    m_bar->setValue(int(nProgress));
}

void WgtUpdateProgress::showEvent(QShowEvent *event)
{
    m_shownFor.start();
    QWidget::showEvent(event);
}

void WgtUpdateProgress::hideEvent(QHideEvent *event)
{
    QWidget::hideEvent(event);
    if (m_shownFor.isValid())
        UsageEventAspect::After(g_usageEvents.pc_set_update_updating_duration, m_shownFor.elapsed());
    m_shownFor.invalidate();
}
