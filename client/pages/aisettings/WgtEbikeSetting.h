#pragma once

#include <QWidget>

#include <memory>
#include <string>

// PLACEHOLDER: the page's interface only.
class WgtEbikeSetting : public QWidget
{
public:
    using QWidget::QWidget;
    void setDevice(const std::string &, const std::string &) {}
    void refreshPicture() {}
    void setConfigText(std::string) {}
    void setSensitivity(int) {}
    void SetDefensealarm(std::string) {}
    void setAbilityFlags(quint64) {}
    void showDeviceName() {}
};
