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

int valueOf(tour::Person &person, const char *slider)
{
    return person.ask<QSlider>(slider, [](QSlider &slider) { return slider.value(); });
}

void slide(tour::Person &person)
{
    person.step("the volume is 40, the zoom 25");
    EXPECT_EQ(valueOf(person, "m_pSliderVolume"), 40);
    EXPECT_EQ(valueOf(person, "m_pSliderZoom"), 25);

    person.step("the speaker is muted");
    person.click("m_pBtnVolume");
    person.moveTo("m_labMax");

    person.step("the volume is turned up and the picture zoomed in");
    person.drag("m_pSliderVolume", {{7, 60}, {7, 20}});
    person.drag("m_pSliderZoom", {{38, 10}, {110, 10}});
    EXPECT_GT(valueOf(person, "m_pSliderVolume"), 60);
    EXPECT_GT(valueOf(person, "m_pSliderZoom"), 60);

    person.step("without sound the speaker can't be used");
    person.drag("m_pSliderVolume", {{7, 20}, {7, 120}});
    EXPECT_EQ(valueOf(person, "m_pSliderVolume"), 0);
    EXPECT_FALSE(person.ask<QWidget>("m_pBtnVolume", [](QWidget &speaker) { return speaker.isEnabled(); }));
}

} // namespace

static const tour::TestCase sliders("Sliders", openSliders, slide);
