#pragma once

#include <QWidget>

#include <optional>

class QGridLayout;

// The part of WgtModalBase that does not depend on the content's type. The content can be dragged by its upper edge,
// away from what it covers or from alarms above it.
class DimmedWindow : public QWidget
{
protected:
    explicit DimmedWindow(QWidget *parent);

    QWidget *background() const { return m_background; }
    void centreContent(QWidget *content);

    void paintEvent(QPaintEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *) override { m_grip.reset(); }

private:
    void divideSpace(int left, int right, int above, int below);

    QWidget *const m_background;
    QWidget *m_content = nullptr;
    QGridLayout *m_layout = nullptr;
    std::optional<QPoint> m_grip; // where the pointer holds the content
};

// A window that covers its owner with a translucent grey and shows a T in the middle. Show it with ShowOverlayOn().
// T takes its parent in the constructor and declares signalClose(), which hides the frame and keeps the content.
template <class T, class = void>
class WgtModalBase : public DimmedWindow
{
public:
    explicit WgtModalBase(QWidget *parent = nullptr) : DimmedWindow(parent), m_pWgtChild(new T(background()))
    {
        centreContent(m_pWgtChild);
        connect(m_pWgtChild, &T::signalClose, this, &QWidget::close);
    }

    T *content() const { return m_pWgtChild; }

private:
    T *const m_pWgtChild;
};
