/*
 * Checks how a PopupBaseFeature menu computes its size from its entries and which entry it deletes
 * for a number. addEntry gives the menu a button and returns a guarded pointer, which becomes null
 * once the button is deleted.
 */
#include <Fennick/PopupBaseFeature.h>
#include <Fennick/WgtPopupButton.h>

#include <QPointer>

#include <gtest/gtest.h>

using namespace Fennick;

namespace {

QPointer<WgtPopupButton> addEntry(PopupBaseFeature &menu, int index, const QString &text)
{
    auto *button = new WgtPopupButton(&menu, text, {}, WgtPopupBtnPositon::Middle, 5);
    menu.pushSubMenu(button, index);
    return button;
}

TEST(PopupBaseFeature, IsAsLargeAsItsEnabledEntriesNeed)
{
    PopupBaseFeature menu;
    addEntry(menu, 1, "A");
    const auto wide = addEntry(menu, 2, "An entry that is wider than the others");
    addEntry(menu, 3, "B");
    const int textWidth = wide->fontMetrics().horizontalAdvance(wide->text());
    // Each entry is 30 high and the first argument is added above and below: 3 * 30 + 2 * 4 = 98.
    // The widest text sets the width.
    EXPECT_EQ(menu.resizeMenuSize(4, 10), QSize(textWidth + 50, 98));
    EXPECT_EQ(menu.resizeMenuSize(4, textWidth), QSize(2 * textWidth + 50, 98));

    wide->setEnableVisible(false);
    // A disabled entry counts for neither height nor width: 2 * 30 + 8 = 68, and the width falls
    // back to its minimum of 120.
    EXPECT_EQ(menu.resizeMenuSize(4, 10), QSize(120, 68));
}

TEST(PopupBaseFeature, RemovesTheEntryThatANumberStandsFor)
{
    PopupBaseFeature menu;
    const auto replaced = addEntry(menu, 1, "A");
    // Takes over number 1 from the first entry, which is not deleted by this and also survives the
    // removal of that number.
    const auto current = addEntry(menu, 1, "B");
    const auto other = addEntry(menu, 2, "C");
    // No entry has the number 7, so nothing happens.
    menu.removeSubMenu(7);
    menu.removeSubMenu(1);
    EXPECT_TRUE(replaced);
    EXPECT_FALSE(current);
    EXPECT_TRUE(other);
    menu.removeAllMenu();
    EXPECT_FALSE(other);
    // An empty menu keeps the minimum width and twice the margin of 5.
    EXPECT_EQ(menu.resizeMenuSize(5, 0), QSize(120, 10));
}

} // namespace
