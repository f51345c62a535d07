#pragma once

#include <QWidget>

#include <memory>
#include <string>

// PLACEHOLDER: the page's interface only.
class WgtCloudBrightKitchen : public QWidget
{
public:
    using QWidget::QWidget;
    void setDevice(const std::string &, const std::string &) {}
    void refreshPicture() {}
    int loadCloudConfig() { return -1; }
};
