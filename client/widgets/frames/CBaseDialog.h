#pragma once

#include <QWidget>

// A window that follows a drag with the left button. Flags and look are up to the derived class.
class CBaseDialog : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    // The window's position minus its parent's, as of the last drag.
    QPoint m_ptOffset;

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

    // The window may take one step across its parent's edge, and then follows only steps that bring it back.
    bool m_limitToParent = false;

private:
    bool mayMoveBy(const QPoint &step) const;

    bool m_dragging = false;
    QPoint m_lastGlobalPos;
};
