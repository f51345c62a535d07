#pragma once

#include <QWidget>

#include <memory>
#include <string>

// PLACEHOLDER: the page's interface only.
class WgtHighThrowDetect : public QWidget
{
public:
    using QWidget::QWidget;
    void setDevice(const std::string &, const std::string &) {}
    void refreshPicture() {}
};
