#include "WgtSelectVideoSpeed.h"

#include <QAbstractButton>

WgtSelectVideoSpeed::WgtSelectVideoSpeed(QWidget *parent)
    : ChoiceList(parent, "WgtSelectVideoSpeed",
                 {VIDEO_SPEED_QUARTER, VIDEO_SPEED_HALF, VIDEO_SPEED_NORMAL, VIDEO_SPEED_DOUBLE, VIDEO_SPEED_FOURFOLD},
                 &GlobalObj::GetVideoSpeedName)
{
    connect(m_group, &QButtonGroup::idPressed, this, [this](int speed) {
        // The pop-up is gone before the release, which would leave the button pressed.
        m_group->button(speed)->setDown(false);
        if (speed != m_group->checkedId()) {
            check(speed);
            emit signalSwitchVideoSpeed(VIDEO_SPEED(speed));
        }
        closePopup();
    });
}

void WgtSelectVideoSpeed::setSupport4x(bool isSupported)
{
    setOffered(VIDEO_SPEED_FOURFOLD, isSupported);
    if (!isSupported)
        setFixedHeight(132);
}
