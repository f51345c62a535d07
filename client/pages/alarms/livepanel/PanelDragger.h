#pragma once

#include <QObject>
#include <QPoint>

#include <optional>

// Lets the operator move a panel inside its parent with the left button, and resize it by its edges.
class PanelDragger : public QObject
{
public:
    enum Hit { Inside = 0, Left = 10, Right, Top, TopLeft, TopRight, Bottom, BottomLeft, BottomRight };

    // What a press at (x, y) takes hold of, in a panel of that width and height.
    static Hit hitTest(int x, int y, int w, int h);

    explicit PanelDragger(QWidget *panel);

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    Hit hitAt(const QPoint &position) const;
    void moveBy(const QPoint &step);
    void dragEdgesTo(const QPoint &globalPosition);

    QWidget *const m_panel;
    std::optional<Hit> m_held;
    QPoint m_lastPosition; // global
};
