#pragma once

#include <Fennick/WindowDrag.h>

#include <QDialog>
#include <QPointer>

// A dialog without a system frame that can still be resized at its edges, dragged by a title bar and maximised.
class FramelessWindow : public QDialog
{
    Q_OBJECT

public:
    enum HitArea {
        HitNothing = 0,
        HitCaption = 2,
        HitLeft = 10,
        HitRight,
        HitTop,
        HitTopLeft,
        HitTopRight,
        HitBottom,
        HitBottomLeft,
        HitBottomRight,
    };

    static constexpr int shadowWidth = 20; // around the content, unless the window is maximised

    explicit FramelessWindow(QWidget *parent = nullptr);

    // Changes the window flags: call it before the window is shown.
    void setResizable(bool resizable);
    // In physical pixels, at least 1.
    void setResizeBorderWidth(int width);

    void setTitleBar(QWidget *titleBar);
    // A child of the title bar, such as a label, by which the window can be dragged too.
    void addCaptionWidget(QWidget *widget);

    // What a press at `point`, in the window's coordinates, would grab.
    HitArea hitTest(const QPointF &point) const;

signals:
    void signalMax(bool maximized);

protected:
    bool event(QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;

private:
    Qt::Edges edgesAt(const QPointF &point) const;
    bool isCaption(const QPoint &point) const;
    void showCursorFor(HitArea area);

    QPointer<QWidget> m_titleBar;
    QList<QWidget *> m_captionWidgets; // only compared, never dereferenced
    Fennick::WindowDrag m_drag;
    int m_borderWidth = 5;
    bool m_resizable = true;
    bool m_maximized = false;
};
