#include "ClipForm.h"

#include "pages/recordings/clips/QVideoTimeBar.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"
#include "widgets/video/WgtFullScreenHelper.h"

#include <Fennick/BaseTitleBar.h>

#include <QLabel>
#include <QPushButton>
#include <QSlider>

namespace {

// The play button's status is what the clip does; its icon is what a click does.
const char styleSheet[] = R"(
#wgtTitle, #wgtBottom { background: #222222; }
#m_ptrContainer { background: #5C5C5C; }
#wgtFullHelper { background: black; border: none; }
#labDeviceName { color: rgb(204, 204, 204); font-size: 14px; }
#labelTimeProgress { color: white; font-size: 14px; }
#wgtTitle QPushButton, #wgtBottom QPushButton { background: transparent; border: none; padding: 0; }
#pBtnMin { image: url(:/Orvane/Assets/Image/ico_min.png); }
#pBtnMin:hover:!pressed { image: url(:/Orvane/Assets/Image/ico_min_hover.png); }
#pBtnMax[status="normal"] { image: url(:/Orvane/Assets/Image/ico_max.png); }
#pBtnMax[status="normal"]:hover:!pressed { image: url(:/Orvane/Assets/Image/ico_max_hover.png); }
#pBtnMax[status="max"] { image: url(:/Orvane/Assets/Image/ico_restore.png); }
#pBtnMax[status="max"]:hover:!pressed { image: url(:/Orvane/Assets/Image/ico_restore_hov.png); }
#pBtnClose { image: url(:/Orvane/Assets/Image/ico_close.png); }
#pBtnClose:hover:!pressed { image: url(:/Orvane/Assets/Image/ico_close_hover.png); }
#pBtnVideoStatus[status="play"] { image: url(:/Orvane/Assets/Image/btn_pause.png); }
#pBtnVideoStatus[status="play"]:hover:!pressed { image: url(:/Orvane/Assets/Image/btn_pause_hov.png); }
#pBtnVideoStatus[status="pause"] { image: url(:/Orvane/Assets/Image/btn_play.png); }
#pBtnVideoStatus[status="pause"]:hover:!pressed { image: url(:/Orvane/Assets/Image/btn_play_hov.png); }
#pBtnVideoStatus[status="replay"] { image: url(:/Orvane/Assets/Image/ico_Replay.png); }
#pBtnVideoStatus[status="replay"]:hover:!pressed { image: url(:/Orvane/Assets/Image/ico_Replay_hov.png); }
#pBtnVolume[status="open"] { image: url(:/AlarmList/Assets/Image/AlarmList/icon_volumechange.png); }
#pBtnVolume[status="close"] { image: url(:/AlarmList/Assets/Image/AlarmList/icon_mute.png); }
#pBtnDownload { image: url(:/AlarmList/Assets/Image/AlarmList/icon_download.png); }
#pBtnFull { image: url(:/AlarmList/Assets/Image/AlarmList/icon_qp.png); }
#pBtnChgSpeed { image: url(:/Orvane/Assets/Image/border.png); border-radius: 12px; color: white; font-size: 14px; }
#pBtnChgSpeed:hover:!pressed { image: url(:/Orvane/Assets/Image/border_hover.png); color: #26A5FF; }
#sliderVolume::groove { height: 2px; background: #999999; }
#sliderVolume::sub-page { background: #26A5FF; }
#sliderVolume::add-page { background: #D8D8D8; }
#sliderVolume::handle {
    width: 16px; height: 16px; margin: -7px 0; background: transparent; border: none;
    image: url(:/Orvane/Assets/Image/ico_oval_big.png);
}
)";

template <class Button = QPushButton>
QPushButton *button(const char *name, int width, int height)
{
    auto *button = form::named<Button>(name);
    button->setFixedSize(width, height);
    button->setFocusPolicy(Qt::NoFocus);
    return button;
}

} // namespace

ClipForm::ClipForm(QWidget *window)
    : wgtTitle(form::named<Fennick::BaseTitleBar>("wgtTitle", window))
    , labTypeIcon(form::named<QLabel>("labTypeIcon"))
    , labDeviceName(form::named<QLabel>("labDeviceName"))
    , pBtnMin(button("pBtnMin", 24, 24))
    , pBtnMax(button("pBtnMax", 24, 24))
    , pBtnClose(button<CloseButton>("pBtnClose", 24, 24))
    , wgtCenter(form::named<QWidget>("wgtCenter", window))
    , wgtFullHelper(form::named<WgtFullScreenHelper>("wgtFullHelper"))
    , timeBar(form::named<QVideoTimeBar>("timeBar"))
    , labelTimeProgress(form::named<QLabel>("labelTimeProgress"))
    , sliderVolume(form::named<QSlider>("sliderVolume", Qt::Horizontal))
    , pBtnVideoStatus(button("pBtnVideoStatus", 32, 32))
    , pBtnVolume(button("pBtnVolume", 32, 32))
    , pBtnChgSpeed(button("pBtnChgSpeed", 50, 32))
    , pBtnDownload(button("pBtnDownload", 32, 32))
    , pBtnFull(button("pBtnFull", 32, 32))
{
    window->resize(866, 567);
    wgtTitle->setStyleSheet(styleSheet);
    wgtCenter->setStyleSheet(styleSheet);

    wgtTitle->setFixedHeight(56);
    labTypeIcon->setFixedSize(24, 24);
    labDeviceName->setTextFormat(Qt::PlainText);
    auto *title = form::row(wgtTitle, 6, {17, 11, 11, 11});
    title->addWidget(labTypeIcon);
    title->addWidget(labDeviceName, 1);
    for (QPushButton *windowButton : {pBtnMin, pBtnMax, pBtnClose})
        title->addWidget(windowButton);

    auto *container = form::named<QWidget>("m_ptrContainer");
    form::column(container)->addWidget(wgtFullHelper);
    timeBar->setFixedHeight(6);
    sliderVolume->setFixedSize(120, 30);

    auto *bottom = form::named<QWidget>("wgtBottom");
    bottom->setFixedHeight(68);
    auto *controls = form::row(bottom, 10, {28, 0, 28, 0});
    controls->addWidget(pBtnVideoStatus);
    controls->addWidget(labelTimeProgress, 1);
    controls->addWidget(pBtnVolume);
    controls->addWidget(sliderVolume);
    controls->addSpacing(10);
    for (QPushButton *control : {pBtnChgSpeed, pBtnDownload, pBtnFull})
        controls->addWidget(control);

    auto *rows = form::column(wgtCenter);
    rows->addWidget(container, 1);
    rows->addWidget(timeBar);
    rows->addWidget(bottom);
}

QString ClipForm::alarmIconStyle(int alarmType)
{
    const char *const icon = alarmType == 1 ? "alarm_motion" : alarmType == 2 ? "alarm_sound" : nullptr;
    return icon ? QString("background-image:url(:/Orvane/Assets/Image/%1.png)").arg(icon) : QString();
}
