/*
 * On a 400 by 300 panel, a point 3 pixels from a side hits the border, one 4 pixels away does not;
 * 0 means no hit.
 */
#include "pages/alarms/livepanel/PanelDragger.h"

#include <gtest/gtest.h>

TEST(PanelDragger, FindsEdgesAndCorners)
{
    const struct
    {
        int x, y, code;
    } cases[] = {{3, 3, 13},   {3, 297, 16}, {397, 3, 14},   {397, 297, 17}, {3, 150, 10},
                 {397, 4, 11}, {4, 3, 12},   {200, 297, 15}, {4, 4, 0},      {396, 296, 0}};
    for (const auto &[x, y, code] : cases)
        EXPECT_EQ(PanelDragger::hitTest(x, y, 400, 300), code) << x << ", " << y;
}
