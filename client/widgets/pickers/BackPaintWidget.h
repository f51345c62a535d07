#pragma once

#include <QWidget>

// The window that carries a picker. It hides when it loses the focus while the pointer is outside it.
class BackPaintWidget : public QWidget
{
public:
    // Unless `childrenKeepFocus` is set, it takes back a focus that it loses while the pointer is over it.
    explicit BackPaintWidget(QWidget *parent = nullptr, bool childrenKeepFocus = false);

    // Makes it a translucent pop-up with the white, shadowed background of the pickers.
    void makePickerPopup();

    // Shows it under `edit`, or above it where the screen ends.
    void showAt(const QWidget *edit);

    static constexpr int borderWidth = 8;

protected:
    void focusOutEvent(QFocusEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    const bool m_childrenKeepFocus;
};
