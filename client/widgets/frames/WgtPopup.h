#pragma once

#include <QWidget>

// The part of WgtPopup that does not depend on the content's type.
class PopupWindow : public QWidget
{
protected:
    PopupWindow(QWidget *parent, int shadowWidth);

    void wrap(QWidget *content);
    void resizeAround(const QWidget *content);

private:
    const int m_shadowWidth;
};

// A pop-up that shows a T with a soft shadow and closes on a click outside. Its opener moves and shows it.
// T takes its parent in the constructor.
template <class T>
class WgtPopup : public PopupWindow
{
public:
    explicit WgtPopup(QWidget *parent = nullptr, int shadowWidth = 5)
        : PopupWindow(parent, shadowWidth), m_content(new T(this))
    {
        wrap(m_content);
    }

    T *content() const { return m_content; }

    // Call it after the content's size has changed.
    void adjustToContent() { resizeAround(m_content); }

private:
    T *const m_content;
};
