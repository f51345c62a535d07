/*
 * Checks small controls by using them as a person or their owner would: clicking buttons, moving
 * sliders, resizing a strip of tools, and reading the signals and child widgets afterwards.
 * Children are found by type or object name, so renaming one breaks its test. A recurring rule is
 * that a change is reported once, and that values set by the owner of the volume control are not
 * reported back. The tool strip tests follow which tools are wanted apart from which ones fit.
 */
#include <Fennick/WgtAdaptiveTool.h>
#include <Fennick/WgtLoading.h>
#include <Fennick/WgtPopupTopBottom.h>
#include <Fennick/WgtVolumeCtrl.h>
#include <Fennick/WgtZoomCtrl.h>

#include <QLabel>
#include <QMovie>
#include <QPushButton>
#include <QSignalSpy>
#include <QSlider>
#include <QTest>

#include <gtest/gtest.h>

#include <memory>

using namespace Fennick;

namespace {

QMovie *spinner(const WgtLoading &overlay)
{
    return overlay.findChild<QLabel *>("lab_Waiting")->movie();
}

TEST(WgtLoading, KeepsTurningWhenAnotherOverlayCloses)
{
    auto first = std::make_unique<WgtLoading>();
    auto second = std::make_unique<WgtLoading>();
    // The overlays share one animation. It has to outlive the first of them, and after the last
    // one is gone a new overlay must get a running one again.
    EXPECT_EQ(spinner(*first), spinner(*second));
    first.reset();
    ASSERT_TRUE(spinner(*second));
    EXPECT_EQ(spinner(*second)->state(), QMovie::Running);
    second.reset();
    // The temporary overlay lives until the end of the whole expression, so its animation can
    // still be read.
    EXPECT_EQ(spinner(WgtLoading())->state(), QMovie::Running);
}

TEST(WgtLoading, KeepsItsTextWhenGivenNone)
{
    WgtLoading overlay;
    overlay.SetTextInfo("");
    EXPECT_EQ(overlay.findChild<QLabel *>("lab_PleaseWait")->text(), "Data loading...");
}

class ToolStrip : public testing::Test
{
protected:
    // The tools are wanted from the start, and the strip is shown because a child only counts as
    // visible when its parent is.
    ToolStrip()
    {
        for (QWidget &tool : tools) {
            tool.setParent(&strip);
            tool.resize(30, 40);
            strip.insertWidgetNeedShow(&tool, true);
        }
        strip.resize(100, 120);
        strip.show();
    }

    // The tools that don't fit with the strip's usual spacing.
    QList<WgtAdaptiveTool::Entry> leftOut()
    {
        QList<WgtAdaptiveTool::Entry> overflow;
        strip.reszieWidget(overflow, 6, 20);
        return overflow;
    }

    // Declared before the tools, so these are destroyed first and leave their parent. Otherwise
    // the strip would delete its children, which are part of an array and not on the heap.
    WgtAdaptiveTool strip{nullptr};
    QWidget tools[3];
};

TEST_F(ToolStrip, HidesWhatDoesNotFit)
{
    using Overflow = QList<WgtAdaptiveTool::Entry>;
    // Three tools need 3 * 30 + 3 * 6 + 20 = 128 and the strip has 100, so the last one is left
    // out. It is still marked as wanted.
    EXPECT_EQ(leftOut(), (Overflow{{&tools[2], true}}));
    EXPECT_TRUE(tools[1].isVisible());

    strip.setSubWigetVisibleStatus(&tools[0], false);
    EXPECT_FALSE(tools[0].isVisible());
    EXPECT_TRUE(tools[2].isVisible()) << "The place of an unwanted tool is free.";

    // The two wanted tools need 2 * 30 + 2 * 6 + 20 = 92, and the strip must be larger than that:
    // 92 is too small and 93 is enough.
    strip.resize(92, 120);
    EXPECT_FALSE(tools[2].isVisible());
    strip.resize(93, 120);
    EXPECT_TRUE(tools[2].isVisible());

    // Now the heights count: 2 * 40 + 2 * 6 + 20 = 112, so 120 is enough and 112 is not.
    strip.setWidgetOrientation(WidgetOrientation::Vertical);
    EXPECT_EQ(leftOut(), (Overflow{}));
    strip.resize(93, 112);
    EXPECT_EQ(leftOut(), (Overflow{{&tools[2], true}}));
}

TEST_F(ToolStrip, WantsWhatIsVisible)
{
    QList<WgtAdaptiveTool::Entry> shown;
    // Takes what is visible now as what is wanted. The third tool was hidden for lack of room, so
    // from here on it stays hidden even when there is plenty.
    strip.updateSubWigetVisibleStatus(shown);
    EXPECT_EQ(shown, (QList<WgtAdaptiveTool::Entry>{{&tools[0], true}, {&tools[1], true}}));
    strip.resize(1000, 120);
    EXPECT_FALSE(tools[2].isVisible());
    strip.removeWidget(&tools[0]);
    // Removing a tool that is no longer in the strip must do no harm.
    strip.removeWidget(&tools[0]);
}

TEST(WgtPopupTopBottom, ReportsEachOfItsButtons)
{
    WgtPopupTopBottom panel;
    QStringList reports;
    QObject::connect(&panel, &WgtPopupTopBottom::signalClose, [&] { reports << "close"; });
    QObject::connect(&panel, &WgtPopupTopBottom::signalCancel, [&] { reports << "cancel"; });
    QObject::connect(&panel, &WgtPopupTopBottom::signalConfirm, [&] { reports << "confirm"; });
    panel.show();
    for (const char *button : {"pBtn_Close", "pBtn_add_Cancel", "pBtn_add_Confirm"})
        panel.findChild<QPushButton *>(button)->click();
    EXPECT_EQ(reports, (QStringList{"close", "cancel", "confirm"}));
    // The panel only reports; closing it is left to whoever listens.
    EXPECT_TRUE(panel.isVisible());
}

class VolumeControl : public testing::Test
{
protected:
    // Declared first, since the members below are initialised from its children and signals.
    WgtVolumeCtrl control;
    QPushButton *const speaker = control.findChild<QPushButton *>();
    QSlider *const slider = control.findChild<QSlider *>();
    QSignalSpy changes{&control, &WgtVolumeCtrl::signalVolumeChange};
    QSignalSpy mutes{&control, &WgtVolumeCtrl::signalMute};
};

TEST_F(VolumeControl, MutesAndRestores)
{
    control.setVolEnable(false, 40);
    // The property is "true" while there is sound and "false" while it is muted.
    EXPECT_EQ(speaker->property("duplex"), "true");

    speaker->click();
    EXPECT_EQ(mutes.takeFirst(), (QVariantList{true, 40}));
    EXPECT_EQ(speaker->property("duplex"), "false");
    // Muting shows 0 in the tool tip but leaves the slider at 40, which is the volume that the
    // next click restores. Neither click counts as a change of volume.
    EXPECT_EQ(slider->toolTip(), "0");
    EXPECT_EQ(slider->value(), 40);

    speaker->click();
    EXPECT_EQ(mutes.takeFirst(), (QVariantList{false, 40}));
    EXPECT_EQ(speaker->property("duplex"), "true");
    EXPECT_EQ(slider->toolTip(), "40");
    EXPECT_TRUE(changes.isEmpty());
}

TEST_F(VolumeControl, ReportsEachChangeOnceAndNoneOfItsOwner)
{
    control.setVolEnable(false, 40);
    control.setVolEnable(true, 60);
    EXPECT_TRUE(changes.isEmpty());
    EXPECT_EQ(speaker->property("duplex"), "false") << "The player is muted.";

    slider->setValue(0);
    EXPECT_EQ(changes.size(), 1);
    EXPECT_EQ(changes.takeFirst(), QVariantList{0});
    // At volume 0 there is nothing to mute, so the speaker is disabled until a volume above 0 is
    // set.
    EXPECT_FALSE(speaker->isEnabled());
    control.setVolEnable(false, 40);
    EXPECT_TRUE(speaker->isEnabled());
}

TEST(WgtZoomCtrl, ReportsEachChangeOnceAndIgnoresWhatIsOutOfRange)
{
    WgtZoomCtrl control;
    control.setZoomEnable(3);
    // Enabling twice must not connect the slider twice, or the single change below would be
    // reported two times.
    control.setZoomEnable(3);
    control.setSliderMax(4);
    // A maximum of -1 and a minimum of 101 are ignored, so the range stays 0 to 4.
    control.setSliderMax(-1);
    control.setSliderMin(101);
    QSignalSpy changes(&control, &WgtZoomCtrl::signalZoomChange);
    // 150 is dropped and not cut to the maximum of 4, which would have been reported as a change.
    control.setValue(150);
    control.setValue(2);
    EXPECT_EQ(changes.size(), 1);
    EXPECT_EQ(changes.takeFirst(), QVariantList{2});
    const auto *slider = control.findChild<QSlider *>();
    EXPECT_EQ(slider->toolTip(), "2");
    EXPECT_EQ(slider->maximum(), 4);
    EXPECT_EQ(slider->minimum(), 0);
}

TEST(WgtZoomCtrl, MinusAndPlusMoveTheSlider)
{
    WgtZoomCtrl control;
    control.setZoomEnable(1);
    control.setSliderMax(4);
    control.setSliderPageStep(1);
    control.show();
    QSignalSpy changes(&control, &WgtZoomCtrl::signalZoomChange);
    // Starting from 1 with a step of 1, two clicks on plus and one on minus give 2, 3 and 2.
    for (const char *label : {"m_labMax", "m_labMax", "m_labMin"})
        QTest::mouseClick(control.findChild<QLabel *>(label), Qt::LeftButton);
    EXPECT_EQ(QList<QVariantList>(changes), (QList<QVariantList>{{2}, {3}, {2}}));
}

} // namespace
