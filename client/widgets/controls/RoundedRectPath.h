#pragma once

#include <QPainterPath>

// The outline of `rect`, through its outermost pixels, with corners that are quarter circles of that diameter.
QPainterPath CreateRoundedRectPath(QRect rect, int diameter);
