#pragma once

#include <QJsonArray>
#include <QWidget>

#include <memory>
#include <string>

// PLACEHOLDER: the page's interface only.
class WgtBrightKitchen : public QWidget
{
public:
    using QWidget::QWidget;
    void setDevice(const std::string &, const std::string &) {}
    void refreshPicture() {}
    void setAbility(const QString &, const QString &, qint16) {}
    void setSwitchOn(bool) {}
    void setKitchenConfig(int, bool, bool, bool, const QString &, const QString &, const QJsonArray &) {}
};
