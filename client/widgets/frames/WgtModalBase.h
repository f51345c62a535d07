#pragma once

#include <QWidget>

// The part of WgtModalBase that does not depend on the content's type.
class DimmedWindow : public QWidget
{
protected:
    explicit DimmedWindow(QWidget *parent);

    QWidget *background() const { return m_background; }
    void centreContent(QWidget *content);

    void paintEvent(QPaintEvent *event) override;

private:
    QWidget *const m_background;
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
