/*
 * Shows the volume and zoom controls side by side on a bare page and operates them with the mouse.
 * openSliders() sets the start values, and slide() reads the sliders back after each drag, so its
 * steps depend on their order.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <Fennick/WgtVolumeCtrl.h>
#include <Fennick/WgtZoomCtrl.h>

#include <QHBoxLayout>
#include <QSlider>

using Fennick::WgtVolumeCtrl;
using Fennick::WgtZoomCtrl;

namespace {

QWidget *openSliders()
{
    auto *page = new QWidget;
    page->setObjectName("page");
    page->setWindowTitle(tour::say("Sound and zoom", "音量和缩放"));
    page->setStyleSheet("#page { background: white; }");
    auto *layout = new QHBoxLayout(page);
    auto *volume = new WgtVolumeCtrl(page);
    volume->setVolEnable(false, 40);
    auto *zoom = new WgtZoomCtrl(page);
    zoom->setZoomEnable(25);
    layout->addWidget(volume);
    layout->addWidget(zoom);
    return page;
}

// Returns a copy of the number, so no widget is touched outside withWidget().
int valueOf(tour::User &user, const char *slider)
{
    return user.withWidget<QSlider>(slider, [](QSlider &slider) { return slider.value(); });
}

void slide(tour::User &user)
{
    user.step("the volume is 40, the zoom 25");
    EXPECT_EQ(valueOf(user, "m_pSliderVolume"), 40);
    EXPECT_EQ(valueOf(user, "m_pSliderZoom"), 25);

    user.step("the speaker is muted");
    user.click("m_pBtnVolume");
    user.moveTo("m_labMax");

    user.step("the volume is turned up and the picture zoomed in");
    // The volume slider is vertical with its maximum at the top, so going from y = 60 to 20 raises
    // it. The zoom grows to the right.
    user.drag("m_pSliderVolume", {{7, 60}, {7, 20}});
    user.drag("m_pSliderZoom", {{38, 10}, {110, 10}});
    // The exact value depends on the slider's size, so a lower bound is checked.
    EXPECT_GT(valueOf(user, "m_pSliderVolume"), 60);
    EXPECT_GT(valueOf(user, "m_pSliderZoom"), 60);

    user.step("without sound the speaker can't be used");
    // Ends far below the start, at y = 120, to reach exactly 0. That value also disables the
    // speaker button.
    user.drag("m_pSliderVolume", {{7, 20}, {7, 120}});
    EXPECT_EQ(valueOf(user, "m_pSliderVolume"), 0);
    EXPECT_FALSE(user.withWidget<QWidget>("m_pBtnVolume", [](QWidget &speaker) { return speaker.isEnabled(); }));
}

} // namespace

static const tour::TestCase sliders("Sliders", openSliders, slide);
