/*
 * Offers the speeds of g_videoSpeedFactors and acts on the press, not on the release: it moves the
 * check, signals the speed and closes the pop-up.
 */
#include "WgtSelectVideoSpeed.h"

#include <QAbstractButton>

namespace {

QList<int> allSpeeds()
{
    QList<int> speeds;
    for (const auto &[speed, factor] : g_videoSpeedFactors)
        speeds << speed;
    return speeds;
}

} // namespace

WgtSelectVideoSpeed::WgtSelectVideoSpeed(QWidget *parent)
    : ChoiceList(parent, "WgtSelectVideoSpeed", allSpeeds(), &GlobalObj::GetVideoSpeedName)
{
    connect(m_group, &QButtonGroup::idPressed, this, [this](int speed) {
        // The pop-up is gone before the release, which would leave the button pressed.
        m_group->button(speed)->setDown(false);
        // Pressing the checked speed only closes the pop-up.
        if (speed != m_group->checkedId()) {
            // A button checks itself on release, which is not awaited here.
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
