#include "app/login/WgtLoadingProgress.h"

#include "core/QvDataCore.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <Tervain/Logger.h>

#include <QIcon>
#include <QLabel>
#include <QMouseEvent>
#include <QProgressBar>

namespace {

const char *const stageImages[] = {
    ":/Orvane/Assets/Image/Common/loading_step1.png",
    ":/Orvane/Assets/Image/Common/loading_step2.png",
    ":/Orvane/Assets/Image/Common/loading_step3.png",
    ":/Orvane/Assets/Image/Common/loading_step4.png",
};

constexpr auto styles = R"(
#widget_3 { border-image: url(:/Image/back.png); border-width: 8px; }
#pBarUpdate { border: 1px solid #26A5FF; border-radius: 4px; }
#pBarUpdate::chunk { background: qlineargradient(x1:0, y1:0, x2:1, y2:0, stop:0 #3CA3FF, stop:1 #6FD0FF); })";

} // namespace

WgtLoadingProgress::WgtLoadingProgress(QWidget *parent)
    : QDialog(parent, Qt::Dialog | Qt::FramelessWindowHint | Qt::WindowSystemMenuHint | Qt::WindowMinMaxButtonsHint)
    , m_image(form::named<QLabel>("lab_Waiting"))
    , m_bar(form::named<QProgressBar>("pBarUpdate"))
{
    setObjectName("WgtLoadingProgress");
    makeTranslucent(this);
    setStyleSheet(styles);
    setFixedSize(600, 400);

    m_image->setAlignment(Qt::AlignCenter);
    m_bar->setFixedHeight(14);
    m_bar->setTextVisible(false);
    m_bar->setValue(0);
    auto *column = form::column(form::panel(this, "widget_3"), 0, {24, 0, 24, 24});
    column->addWidget(m_image, 1);
    column->addWidget(m_bar);

    connect(QvDataCore::Instance(), &QvDataCore::signalLoginProgress, this, &WgtLoadingProgress::slotSetProgress);
    showStage();
}

void WgtLoadingProgress::slotSetProgress(double nProgress)
{
    ++m_reportCount;
    m_bar->setValue(int(nProgress));
    showStage();
    if (nProgress == 100) {
        hide();
        m_bar->setValue(0);
        m_reportCount = 0;
    }
    Log::error("WgtLoadingProgress::slotSetProgress", "=============================================:nProgress{}",
               nProgress);
}

// The image follows the number of reports, not their value.
void WgtLoadingProgress::showStage()
{
    const int stage = (m_reportCount > 1) + (m_reportCount > 40) + (m_reportCount > 67);
    m_image->setPixmap(QIcon(stageImages[stage]).pixmap(500, 280));
}

void WgtLoadingProgress::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        m_drag.start(this, *event);
}

void WgtLoadingProgress::mouseMoveEvent(QMouseEvent *event)
{
    m_drag.follow(this, *event);
}
