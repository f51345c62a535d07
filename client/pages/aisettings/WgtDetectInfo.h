#pragma once

#include <QWidget>

#include <memory>
#include <string>

namespace iot::api {
class DetectSetting;
}

// PLACEHOLDER: the page's interface only.
class WgtDetectInfo : public QWidget
{
public:
    using QWidget::QWidget;
    void setDevice(const std::string &, const std::string &) {}
    void refreshPicture() {}
    void setSwitchOn(int) {}
    void setSensitivityLevel(int) {}
    void setConfidence(int) {}
    void setDetectSetting(const iot::api::DetectSetting &) {}
    void setOsdTextsLoaded(bool) {}
};
