/*
 * Models a wall layout as rectangles of grid cells. Merging and splitting replace some of these
 * rectangles and sort the list again, with enclosing() making sure that a merge takes in whole
 * windows. Layouts read from JSON are returned only if isValid() accepts them, and geometry()
 * converts grid units to pixels for drawing.
 */
#include "ScreenLayout.h"

#include <QJsonArray>

#include <algorithm>

namespace {

void appendSingleCells(std::vector<QRect> &cells, const QRect &area)
{
    // QRect's bottom and right are the last row and column inside the area, hence the inclusive
    // bounds.
    for (int row = area.top(); row <= area.bottom(); ++row) {
        for (int column = area.left(); column <= area.right(); ++column)
            cells.emplace_back(column, row, 1, 1);
    }
}

void sortIntoReadingOrder(std::vector<QRect> &cells)
{
    std::sort(cells.begin(), cells.end(),
              [](const QRect &a, const QRect &b) { return std::pair(a.y(), a.x()) < std::pair(b.y(), b.x()); });
}

} // namespace

ScreenLayout ScreenLayout::grid(int rows, int columns)
{
    ScreenLayout layout;
    layout.rows = rows;
    layout.columns = columns;
    appendSingleCells(layout.cells, QRect(0, 0, columns, rows));
    return layout;
}

std::optional<ScreenLayout> ScreenLayout::fromJson(const QJsonObject &json)
{
    ScreenLayout layout;
    layout.mode = json["mode"].toInt();
    layout.name = json["name"].toString();
    layout.rows = json["rows"].toInt();
    layout.columns = json["columns"].toInt();
    for (const QJsonValue &cell : json["cells"].toArray()) {
        // Bounded so that QRect cannot overflow; values at the bounds are still invalid.
        const auto number = [&](int index) { return qBound(-1, cell[index].toInt(-1), maxSide + 1); };
        // JSON holds row, column, height, width, while QRect takes x, y, width, height: [0, 1, 2,
        // 3] becomes column 1, row 0, 3 wide and 2 high. A missing number becomes -1 and makes the
        // layout invalid.
        layout.cells.emplace_back(number(1), number(0), number(3), number(2));
    }
    return layout.isValid() ? std::optional(layout) : std::nullopt;
}

QJsonObject ScreenLayout::toJson() const
{
    QJsonArray list;
    for (const QRect &cell : cells)
        list.append(QJsonArray{cell.y(), cell.x(), cell.height(), cell.width()});
    return {{"mode", mode}, {"name", name}, {"rows", rows}, {"columns", columns}, {"cells", list}};
}

bool ScreenLayout::isValid() const
{
    if (rows < 1 || rows > maxSide || columns < 1 || columns > maxSide || cells.empty())
        return false;
    for (auto cell = cells.begin(); cell != cells.end(); ++cell) {
        // Comparing with the earlier windows only still covers each pair once.
        if (cell->isEmpty() || !QRect(0, 0, columns, rows).contains(*cell) ||
            std::any_of(cells.begin(), cell, [&](const QRect &earlier) { return earlier.intersects(*cell); }))
            return false;
    }
    return true;
}

QRect ScreenLayout::geometry(const QRect &cell, const QRect &area, int gap) const
{
    // The extra gap lets the last window end at the area's edge. For 2 columns, width 100 and gap
    // 4, the columns start at 0 and 52, and the windows cover 0 to 47 and 52 to 99.
    const auto x = [&](int column) { return area.x() + column * (area.width() + gap) / columns; };
    const auto y = [&](int row) { return area.y() + row * (area.height() + gap) / rows; };
    return QRect(QPoint(x(cell.left()), y(cell.top())),
                 QPoint(x(cell.right() + 1) - gap - 1, y(cell.bottom() + 1) - gap - 1));
}

QRect ScreenLayout::enclosing(QRect area) const
{
    // Repeats until a pass changes nothing, as a window taken in late may make the area cut one
    // that was checked before.
    for (QRect before; before != area;) {
        before = area;
        for (const QRect &cell : cells) {
            if (cell.intersects(area))
                area |= cell;
        }
    }
    return area;
}

void ScreenLayout::merge(const QRect &area)
{
    const QRect merged = enclosing(area);
    cells.erase(std::remove_if(cells.begin(), cells.end(), [&](const QRect &cell) { return merged.contains(cell); }),
                cells.end());
    cells.push_back(merged);
    sortIntoReadingOrder(cells);
}

void ScreenLayout::split(const QPoint &cell)
{
    const auto found = std::find_if(cells.begin(), cells.end(), [&](const QRect &area) { return area.contains(cell); });
    if (found == cells.end())
        return;
    // Copied first, because erasing invalidates the iterator.
    const QRect area = *found;
    cells.erase(found);
    appendSingleCells(cells, area);
    sortIntoReadingOrder(cells);
}
