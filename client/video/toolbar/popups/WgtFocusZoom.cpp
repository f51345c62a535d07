/*
 * Builds a pop-up with a stepper for zoom, one for focus and a reset button, and turns each click
 * into a command for the camera of the current window. Slots are bound by object name, so the
 * names built in makeStepper(), the selectors in the style sheet and the slot names have to agree.
 * The slots share sendToLens(), which drops a command unless the window is live and its camera is
 * of the own family.
 */
#include "WgtFocusZoom.h"

#include "video/toolbar/CurrentWindow.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <QLabel>
#include <QPushButton>

namespace {

// Direction argument of zoomStep and focusStep.
constexpr int stepDown = 1;
constexpr int stepUp = 2;

constexpr auto styles = R"(
QFrame#frame { border: none; border-radius: 8px; background: #ffffff; }
QFrame#frame_left { border: none; border-right: 1px solid #e6ebf0; }
QFrame#frame_right { border: none; border-left: 1px solid #e6ebf0; }
QLabel { font: 14px "微软雅黑"; color: #3d5266; }
QPushButton { border: none; outline: none; }
#pbt_zoomstep_add, #pbt_focusstep_add { image: url(:/Jujiao/Assets/Image/jujiao/add_nm.png); }
#pbt_zoomstep_add:pressed, #pbt_focusstep_add:pressed { image: url(:/Jujiao/Assets/Image/jujiao/add_hover.png); }
#pbt_zoomstep_sub, #pbt_focusstep_sub { image: url(:/Jujiao/Assets/Image/jujiao/jian_nm.png); }
#pbt_zoomstep_sub:pressed, #pbt_focusstep_sub:pressed { image: url(:/Jujiao/Assets/Image/jujiao/jian_hover.png); }
#pbt_ResetFocusZoom {
    font: bold 13px "微软雅黑"; color: #26A5FF; min-height: 25px;
    border: 1px solid #26A5FF; border-radius: 5px; padding-left: 10px;
    background: url(:/Jujiao/Assets/Image/jujiao/fuwei_nm.png) no-repeat left center; background-origin: content;
}
#pbt_ResetFocusZoom:pressed {
    color: white; background-color: #26A5FF; background-image: url(:/Jujiao/Assets/Image/jujiao/fuwei_hover.png);
})";

// A caption between a plus and a minus, which repeat while they are held. `subject` is "zoom" or "focus".
QFrame *makeStepper(const char *name, const QByteArray &subject, const QString &caption)
{
    // The object names derive from `subject`: "zoom" gives pbt_zoomstep_add, label_zoom and
    // pbt_zoomstep_sub. Renaming one breaks its style and its slot.
    auto *frame = form::named<QFrame>(name);
    auto *column = form::column(frame, 6);
    const auto addButton = [&](const char *suffix) {
        auto *button = form::named<QPushButton>(QByteArray("pbt_" + subject + suffix));
        button->setFixedSize(25, 25);
        // A held button emits clicked at each repeat, so every repeat sends one more step to the
        // camera.
        button->setAutoRepeat(true);
        button->setAutoRepeatInterval(500);
        column->addWidget(button, 0, Qt::AlignHCenter);
    };
    addButton("step_add");
    column->addWidget(form::named<QLabel>(QByteArray("label_" + subject), caption), 0, Qt::AlignCenter);
    addButton("step_sub");
    return frame;
}

// The argument types are deduced both from the command and from the values, and must match
// exactly: an int constant needs a command that takes an int.
template <class... Arguments>
void sendToLens(void (VideoCtrlAdapter::*command)(Arguments...), Arguments... arguments)
{
    // Looked up at each call, so that a repeat goes to the window that is current at that moment.
    const CurrentWindow current;
    if (current.isLive() && isOwnFamily(current.family))
        (*current.adapter.*command)(arguments...);
}

} // namespace

WgtFocusZoom::WgtFocusZoom(QWidget *parent) : QWidget(parent, Qt::Popup | Qt::FramelessWindowHint)
{
    setObjectName("WgtFocusZoom");
    setAttribute(Qt::WA_DeleteOnClose);
    makeTranslucent(this);
    setStyleSheet(styles);
    resize(146, 166);

    auto *column = form::column(form::panel(this, "frame"), 12, {12, 14, 12, 12});
    auto *steppers = form::row(nullptr);
    steppers->addWidget(makeStepper("frame_left", "zoom", tr("变焦")));
    steppers->addWidget(makeStepper("frame_right", "focus", tr("聚焦")));
    column->addLayout(steppers);
    column->addWidget(form::named<QPushButton>("pbt_ResetFocusZoom", tr("复位")));
    // Connects slots named on_<object name>_<signal> to existing children, so it has to follow the
    // creation of the buttons.
    QMetaObject::connectSlotsByName(this);
}

void WgtFocusZoom::on_pbt_zoomstep_add_clicked()
{
    sendToLens(&VideoCtrlAdapter::zoomStep, stepUp);
}

void WgtFocusZoom::on_pbt_zoomstep_sub_clicked()
{
    sendToLens(&VideoCtrlAdapter::zoomStep, stepDown);
}

void WgtFocusZoom::on_pbt_focusstep_add_clicked()
{
    sendToLens(&VideoCtrlAdapter::focusStep, stepUp);
}

void WgtFocusZoom::on_pbt_focusstep_sub_clicked()
{
    sendToLens(&VideoCtrlAdapter::focusStep, stepDown);
}

void WgtFocusZoom::on_pbt_ResetFocusZoom_clicked()
{
    sendToLens(&VideoCtrlAdapter::resetFocusZoom);
}
