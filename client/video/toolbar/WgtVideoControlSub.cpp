/*
 * Shows borrowed controls in a frameless pop-up that keeps to the size of its contents, and
 * reports when it hides so that their owner can take them back.
 */
#include "WgtVideoControlSub.h"

#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

WgtVideoControlSub::WgtVideoControlSub(QWidget *parent)
    : QWidget(parent, Qt::Popup | Qt::FramelessWindowHint), m_frame(form::panel(this, "frame"))
{
    setObjectName("WgtVideoControlSub");
    makeTranslucent(this);
    setStyleSheet("QFrame#frame { background: #F2F4F7; border: none; border-radius: 6px; }");
    layout()->setSizeConstraint(QLayout::SetFixedSize);
    form::row(m_frame, 6, {6, 0, 6, 0})->addStrut(74);
}

void WgtVideoControlSub::setControlList(QList<Fennick::WgtAdaptiveTool::Entry> controls)
{
    for (const auto &[widget, wanted] : controls) {
        // setParent hides a widget even if it was visible before, so show has to follow once it is
        // in the layout.
        widget->setParent(m_frame);
        m_frame->layout()->addWidget(widget);
        widget->show();
    }
    m_frame->layout()->activate();
    layout()->activate();
}

void WgtVideoControlSub::hideEvent(QHideEvent *event)
{
    emit signalRecoveryControl();
    QWidget::hideEvent(event);
}
