/*
 * Creates the toolbar's widgets, puts them in their rows and leaves the pointers in the form's
 * members. The constructor sets up an adaptive left part and a fixed right part, and its helpers
 * fill them from left to right, so the order of calls is the order on screen. Every button goes
 * through addButton(), which gives it the name and look that the style sheet selects by. Checkable
 * states and the style sheet come last, when all buttons exist.
 */
#include "VideoControlForm.h"

#include "globals/GlobalObj.h"
#include "video/toolbar/ToolbarStyle.h"
#include "video/toolbar/WgtVideoControl.h"
#include "widgets/FormParts.h"

namespace {

// A kind of button. It is wider than `size` when its text needs more room.
struct Look
{
    // Becomes the button's "look" property, so it must be spelled as in the style sheet's
    // selectors.
    const char *name; // for the style sheet
    QSize size;
    // In pixels, and the same as in the style sheet, because the text is measured before that
    // sheet is applied.
    int fontSize;
    // Width added to the text. It has to cover the borders from the style sheet: 34 for "dropDown"
    // is 8 + 20 and 6 to spare, 32 for "command" is 22 + 6 and 4 to spare.
    int padding;
};

constexpr Look action{"action", {36, 66}, 12, 2};
constexpr Look mode{"mode", {62, 32}, 12, 18};
constexpr Look dropDown{"dropDown", {70, 36}, 14, 34};
constexpr Look command{"command", {88, 36}, 14, 32};
constexpr Look page{"page", {80, 36}, 14, 16};
constexpr Look icon{"icon", {30, 30}, 14, 0};

// The button shows the first of `texts` and has room for all of them.
QPushButton *addButton(QBoxLayout *layout, const char *name, const Look &look, const QStringList &texts = {})
{
    // value(0) gives an empty text for an empty list, as with the icon buttons.
    auto *button = form::named<QPushButton>(name, texts.value(0));
    button->setProperty("look", look.name);
    // After a click on "Playback", Space would start it anew, and the left arrow key end it.
    button->setFocusPolicy(Qt::TabFocus);
    // The larger width wins and the height stays. For "command", a text of 70 pixels gives 70 + 32
    // = 102, while one of 40 gives 72 and the button keeps its 88.
    button->setFixedSize(look.size.expandedTo({toolbar::textWidth(texts, look.fontSize) + look.padding, 0}));
    layout->addWidget(button);
    return button;
}

} // namespace

VideoControlForm::VideoControlForm(QWidget *toolbar)
{
    toolbar->setObjectName("WgtVideoControl");
    toolbar->setFixedHeight(80);
    toolbar->resize(2040, 80);
    toolbar->setMouseTracking(true);

    widgetControl = form::named<QWidget>("widgetControl", toolbar);
    widgetControl->setMinimumSize(100, 80);
    form::row(toolbar)->addWidget(widgetControl);
    auto *row = form::row(widgetControl, 0, {20, 4, 20, 0});
    wgt_Left = form::named<Fennick::WgtAdaptiveTool>("wgt_Left", widgetControl);
    wgt_Left->setFixedHeight(76);
    // The hint of the content is ignored, so a crowded row cannot force the window to be wider.
    wgt_Left->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed); // as wide as its maximum allows
    row->addWidget(wgt_Left, 1);
    row->addStretch();

    controlLayout = form::row(wgt_Left, 10);
    deviceName = form::named<QLabel>("deviceName");
    deviceName->setFixedSize(130, 50);
    // A device name that contains markup is shown as it was typed.
    deviceName->setTextFormat(Qt::PlainText);
    controlLayout->addWidget(deviceName);
    addModeSwitch();
    addPollingControls();
    // The text changes later without a new measurement, so a second quality name is measured now
    // as well.
    pBtn_Quality = addButton(controlLayout, "pBtn_Quality", dropDown,
                             {WgtVideoControl::tr("HD"), GlobalObj::Instance()->GetVideoQualityName(VIDEO_QUALITY_UC)});
    pBtn_Quality->setToolTip(WgtVideoControl::tr("清晰度"));
    addActionButtons();
    controlLayout->addStretch();
    addRightButtons(row);

    // These pointers are set by the helpers above, so the loop has to follow them. setChecked()
    // has no effect on a button that is not yet checkable.
    for (QPushButton *button :
         {pBtn_Live, pBtn_Playback, pBtn_Record, pBtn_Volume, pBtn_Talk, m_btnPlayBack, pBtn_SwitchPolling})
        button->setCheckable(true);
    pBtn_Live->setChecked(true);
    // Applied at the end, when names and looks are set, so each button is styled once and with the
    // right rules.
    toolbar->setStyleSheet(toolbar::styleSheet());
}

void VideoControlForm::addModeSwitch()
{
    frame = form::named<QFrame>("frame");
    auto *row = form::row(frame, 0, {10, 0, 42, 0});
    pBtn_Live = addButton(row, "pBtn_Live", mode, {WgtVideoControl::tr("Live")});
    pBtn_Playback = addButton(row, "pBtn_Playback", mode, {WgtVideoControl::tr("Playback")});
    // Taken after both buttons are in the row, so the frame grows with long translations.
    frame->setFixedSize(row->sizeHint());
    controlLayout->addWidget(frame);
}

void VideoControlForm::addPollingControls()
{
    internalFrame = form::named<QFrame>("internalFrame");
    // 60 for the label, 5 between, 70 for the button and 25 at the right make up the 160. A wider
    // button would need a wider frame.
    internalFrame->setFixedSize(160, 36);
    auto *row = form::row(internalFrame, 5, {0, 0, 25, 0});
    auto *label = form::named<QLabel>("lab_PollingInternal", WgtVideoControl::tr("Polling Internal"));
    label->setFixedWidth(60);
    label->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    row->addWidget(label);
    pBtn_PollingInternal = addButton(row, "pBtn_PollingInternal", dropDown);
    controlLayout->addWidget(internalFrame);

    // The button changes between these texts, so it is given room for the longest.
    pBtn_SwitchPolling = addButton(controlLayout, "pBtn_SwitchPolling", command,
                                   {WgtVideoControl::tr("Pause Polling"), WgtVideoControl::tr("Pause poll"),
                                    WgtVideoControl::tr("Continue poll")});
    m_pBtnPollPreviousPage =
        addButton(controlLayout, "m_pBtnPollPreviousPage", page, {WgtVideoControl::tr("Previous  page")});
    m_pBtnPollNextPage = addButton(controlLayout, "m_pBtnPollNextPage", page, {WgtVideoControl::tr("Next page")});
}

void VideoControlForm::addActionButtons()
{
    // Each button sits in a frame of its own. Hiding the frame closes the gap in the row,
    // including the margin above the button.
    const auto add = [this](const char *frameName, const char *buttonName, const QStringList &texts) {
        auto *holder = form::named<QFrame>(frameName);
        auto *column = form::column(holder, 0, {0, 8, 0, 0});
        QPushButton *button = addButton(column, buttonName, action, texts);
        // The 8 pixels are the column's top margin. A button of 36 x 66 gives a frame of 36 x 74,
        // which fits into the 76 of the left part.
        holder->setFixedSize(button->size() + QSize(0, 8));
        controlLayout->addWidget(holder);
        return std::pair(holder, button);
    };
    std::tie(stopSingleFrame, m_btnStopSingle) =
        add("stopSingleFrame", "m_btnStopSingle", {WgtVideoControl::tr("停止")});
    std::tie(playbackFrame, m_btnPlayBack) =
        add("playbackFrame", "m_btnPlayBack", {WgtVideoControl::tr("暂停"), WgtVideoControl::tr("Replay")});
    // Has to follow add(), since addButton() has just set TabFocus.
    m_btnPlayBack->setFocusPolicy(Qt::StrongFocus); // after a click, Space resumes the playback
    std::tie(screenShotFrame, pBtn_ScreenShot) =
        add("screenShotFrame", "pBtn_ScreenShot", {WgtVideoControl::tr("截图")});
    std::tie(recordFrame, pBtn_Record) = add("recordFrame", "pBtn_Record", {WgtVideoControl::tr("录像")});
    std::tie(volumeFrame, pBtn_Volume) = add("volumeFrame", "pBtn_Volume", {WgtVideoControl::tr("音量")});
    std::tie(talkFrame, pBtn_Talk) = add("talkFrame", "pBtn_Talk", {WgtVideoControl::tr("对讲")});
    std::tie(downloadFrame, pBtn_Download) = add("downloadFrame", "pBtn_Download", {WgtVideoControl::tr("下载")});
    std::tie(messageFrame, pBtn_Message) = add("messageFrame", "pBtn_Message", {WgtVideoControl::tr("告警")});
    std::tie(intellectFrame, pBtn_Intellect) = add("intellectFrame", "pBtn_Intellect", {WgtVideoControl::tr("智能")});
    std::tie(focusZoonFrame, m_btnFocusZoom) = add("focusZoonFrame", "m_btnFocusZoom", {WgtVideoControl::tr("调焦")});
    std::tie(cancelAlarmFrame, pBtn_CancelAlarm) =
        add("cancelAlarmFrame", "pBtn_CancelAlarm", {WgtVideoControl::tr("销控")});
    std::tie(ptzFrame, pBtn_Ptz) = add("ptzFrame", "pBtn_Ptz", {WgtVideoControl::tr("云台")});
    std::tie(moreFrame, moreBtn) = add("moreFrame", "moreBtn", {WgtVideoControl::tr("更多")});
}

void VideoControlForm::addRightButtons(QHBoxLayout *row)
{
    // Made without a widget because it is nested in the row. It joins the row before it is filled,
    // so the buttons get their parent as they are added.
    rightLayout = form::row(nullptr, 10);
    row->addLayout(rightLayout);
    pBtn_Speed = addButton(rightLayout, "pBtn_Speed", dropDown, {WgtVideoControl::tr("1x")});
    // Both timeline names are measured, so switching between them does not cut off the text.
    pBtn_SwitchTimeLine = addButton(
        rightLayout, "pBtn_SwitchTimeLine", dropDown,
        {WgtVideoControl::tr("Cloud playback"), GlobalObj::Instance()->GetTimelineTypeName(VIEW_TIMELINE_SD_CARD)});
    pBtn_StopPolling = addButton(rightLayout, "pBtn_StopPolling", command, {WgtVideoControl::tr("Stop Polling")});
    m_btnStopPlay = addButton(rightLayout, "m_btnStopPlay", command, {WgtVideoControl::tr("Stop All")});
    // With no text on the icon buttons, the tooltip is the only place that says what they do.
    pBtn_Zoom = addButton(rightLayout, "pBtn_Zoom", icon);
    pBtn_Zoom->setToolTip(WgtVideoControl::tr("全屏"));
    pBtn_Split = addButton(rightLayout, "pBtn_Split", icon);
    pBtn_Split->setToolTip(WgtVideoControl::tr("切换分屏"));
}
