#pragma once

#include <QWidget>

#include <memory>
#include <string>

// PLACEHOLDER: the page's interface only.
class WgtPassengerFlowSetting : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

signals:
    void signalCloseSetting();
};
