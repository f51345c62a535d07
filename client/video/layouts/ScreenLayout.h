#pragma once

#include <QJsonObject>
#include <QRect>
#include <QString>

#include <optional>
#include <vector>

// How the wall is divided into windows: a grid in which a window covers one cell or a rectangle of cells.
struct ScreenLayout
{
    static constexpr int maxSide = 8;

    int mode = 0;
    QString name;
    int rows = 1;
    int columns = 1;
    std::vector<QRect> cells; // one per window, in grid units: x is the column, y the row

    static ScreenLayout grid(int rows, int columns);

    // Nothing when the layout is not valid.
    static std::optional<ScreenLayout> fromJson(const QJsonObject &json);
    QJsonObject toJson() const;

    // At least one window, all inside the grid, none overlapping another.
    bool isValid() const;
    int windowCount() const { return int(cells.size()); }

    // Where a window lies when the layout fills `area`, with `gap` pixels between neighbours.
    QRect geometry(const QRect &cell, const QRect &area, int gap) const;

    // The smallest rectangle that holds `area` and cuts through no window.
    QRect enclosing(QRect area) const;

    // Both keep the windows in reading order.
    void merge(const QRect &area);
    void split(const QPoint &cell);
};
