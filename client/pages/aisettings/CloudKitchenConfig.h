#pragma once

#include <QJsonArray>
#include <QJsonObject>

// The cloud's kitchen hygiene configuration of one camera. The members are named after their JSON keys.
struct CloudKitchenConfig
{
    void fromJson(const QJsonObject &object);
    QJsonObject toJson() const;

    bool on = false;

    // What is detected.
    bool clothes_on = false, cap_on = false, mask_on = false, smoke = false, phone = false, bin_open = false;

    // The colours that count as a chef's uniform.
    bool black = false, white = false, gray = false, red = false, orange = false, yellow = false, green = false,
         dark_blue = false, light_blue = false, purple = false, pink = false, brown = false;

    QJsonArray alarm_zone;
};
