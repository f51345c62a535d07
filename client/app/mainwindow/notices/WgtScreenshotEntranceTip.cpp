/*
 * Shows a tip with a countdown and a box to decline it in future. Each tick of the timer lowers
 * the count; at zero, or on a click on the close button, the state of the box is stored for the
 * user and the tip closes. The countdown does not begin by itself: startCountdown() has to be
 * called. The widget can serve several sign-ins, since closing resets the count and
 * loadUserState() resets the rest.
 */
#include "app/mainwindow/notices/WgtScreenshotEntranceTip.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"

#include <Pennock/Pennock.h>

#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

namespace {

constexpr int countdownSeconds = 10;

constexpr auto styles = R"(
#WgtScreenshotEntranceTip { background: white; border: 1px solid #D9E0EB; border-radius: 5px; }
QLabel { color: #36414C; font-size: 14px; }
QCheckBox { color: #5C6166; font-size: 12px; }
#m_route, #m_showTime { color: #00BFFF; })";

} // namespace

WgtScreenshotEntranceTip::WgtScreenshotEntranceTip(QWidget *parent)
    : QWidget(parent)
    , m_noShowAnymore(form::named<QCheckBox>("m_noShowAnymore", tr("下次不再提示")))
    , m_showTime(makeLabel("m_showTime"))
{
    setObjectName("WgtScreenshotEntranceTip");
    // A subclass of QWidget paints the background and border of its style sheet only with this
    // attribute.
    setAttribute(Qt::WA_StyledBackground);
    // The tip appears unasked, so it must not take the keyboard focus from the window in use.
    setAttribute(Qt::WA_ShowWithoutActivating);
    setAttribute(Qt::WA_NativeWindow); // only a native window can lie above the video windows
    setStyleSheet(styles);

    auto *sentence = form::row(nullptr, 3);
    sentence->addWidget(makeLabel("m_textFormer", tr("截图/录像存储路径在：")));
    sentence->addWidget(makeLabel("m_route", tr("更多__设置")));
    sentence->addWidget(makeLabel("m_textLater", tr("中查看")), 1);
    auto *lines = form::column(nullptr, 2);
    lines->addLayout(sentence);
    lines->addWidget(m_noShowAnymore);

    QPushButton *close = makeCloseButton("m_btnClose");
    auto *row = form::row(this, 8, {10, 10, 8, 10});
    row->addWidget(makeImage("m_figure", ":/Orvane/Assets/Image/img_wenjianjia2x.png", {48, 48}));
    row->addLayout(lines, 1);
    row->addWidget(m_showTime, 0, Qt::AlignVCenter);
    row->addWidget(close);

    m_timer.setInterval(1000);
    connect(&m_timer, &QTimer::timeout, this, &WgtScreenshotEntranceTip::countDown);
    connect(close, &QPushButton::clicked, this, &WgtScreenshotEntranceTip::finish);
    // Goes to dismiss() and not to finish(): a box that was ticked but not confirmed by closing or
    // by the countdown is not stored.
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &WgtScreenshotEntranceTip::dismiss);
    setSecondsLeft(countdownSeconds);
    // At least 418 by 68, but larger if the translated texts or the font need more room.
    resize(sizeHint().expandedTo({418, 68}));
    loadUserState();
}

void WgtScreenshotEntranceTip::loadUserState()
{
    m_userId = QvDataCore::Instance()->getUserId();
    // Reset first, so that a failed query that leaves the flag alone means the tip is wanted,
    // whatever the previous user chose.
    m_isDeclined = false;
    Pennock::Instance()->QueryScreenshotEntranceStatus(m_isDeclined, m_userId);
    m_noShowAnymore->setChecked(false);
}

void WgtScreenshotEntranceTip::setSecondsLeft(int seconds)
{
    m_secondsLeft = seconds;
    m_showTime->setText(QString("%1s").arg(seconds));
}

void WgtScreenshotEntranceTip::countDown()
{
    setSecondsLeft(m_secondsLeft - 1);
    // Starting from 10, the tenth tick sets 0 and ends the tip, about ten seconds after the start.
    if (m_secondsLeft < 1)
        finish();
}

void WgtScreenshotEntranceTip::finish()
{
    m_isDeclined = m_noShowAnymore->isChecked();
    Pennock::Instance()->UpdateScreenshotEntranceStatus(m_isDeclined, m_userId);
    dismiss();
}

void WgtScreenshotEntranceTip::dismiss()
{
    m_timer.stop();
    setSecondsLeft(countdownSeconds);
    close();
}
