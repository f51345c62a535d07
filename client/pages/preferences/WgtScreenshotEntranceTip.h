#pragma once

#include <QWidget>

// PLACEHOLDER: the tip that says where screenshots are saved. This one counts as dismissed for good.
class WgtScreenshotEntranceTip : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    bool getShowFlag() const { return true; }
    void startCountdown() {}
};
