#pragma once

#include <QJsonObject>
#include <QWidget>

#include <memory>
#include <string>

namespace iot::api {
class DeviceListByUserIdResp;
}

// PLACEHOLDER: the page's interface only.
class WgtAlertSetting : public QWidget
{
public:
    using QWidget::QWidget;
    void setDevice(const std::string &, const std::string &) {}
    void refreshPicture() {}
    void setAlertSetting(const iot::api::DeviceListByUserIdResp &, bool) {}
    void setJxAlertSetting(const QJsonObject &, bool) {}
};
