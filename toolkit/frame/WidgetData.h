#pragma once

#include "FramelessSettings.h"
#include "WindowEdgeZones.h"

#include <QMargins>
#include <QPointer>
#include <QRubberBand>
#include <QWidget>

#include <memory>

class QMouseEvent;

namespace Fennick {

// Moves and resizes one frameless window as the mouse says. What a press grabs (title strip, edge, nothing) holds
// until the release.
class WidgetData : public QObject
{
    Q_OBJECT

public:
    WidgetData(const FramelessSettings &settings, QWidget *widget, QWidget *shadowContainer);
    ~WidgetData() override;

    void handleEvent(QEvent *event);
    void release();
    void setShadowWidth(int width);
    void updateRubberBand();

private:
    void press(const QMouseEvent &event);
    void drag(const QMouseEvent &event);
    void updateCursorShape(const QPoint &cursor);

    void resizeTo(const QPoint &cursor);
    void moveTo(const QPoint &cursor);
    void restoreUnderCursor();

    bool hasFixedPlace() const;
    QRect withoutShadow(const QRect &frame) const;
    QRect withShadow(const QRect &visible) const;

    const FramelessSettings &m_settings;
    const QPointer<QWidget> m_widget;
    const QPointer<QWidget> m_shadowContainer;
    std::unique_ptr<QRubberBand> m_rubberBand;

    WindowEdgeZones m_pressZones;
    bool m_leftButtonPressed = false;
    bool m_titlePressed = false;
    bool m_cursorShapeChanged = false;

    // A maximised window takes its normal size back as soon as it is dragged.
    bool m_restoresOnMove = false;
    QSize m_dragSize;
    // Where the press was: from the top left of the frame, as a share of the visible width, and from the right.
    QPoint m_dragOffset;
    double m_pressRatio = 0;
    int m_rightDistance = 0;

    int m_shadowWidth = 0;
    int m_titleTopOffset = 0;
    // The container's margins while the window is not maximised. A maximised one shows no shadow.
    QMargins m_savedMargins;
};

} // namespace Fennick
