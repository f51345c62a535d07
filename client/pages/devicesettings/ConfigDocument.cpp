#include "pages/devicesettings/ConfigDocument.h"

#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"

ConfigDocument ConfigDocument::fetch(const QString &deviceId)
{
    QJsonObject reply;
    const int status = JxNetManager::Instance()->getAiDocumentConfig(deviceId, &reply);
    return ConfigDocument(reply, status == 0 && !reply.isEmpty());
}

ConfigDocument::ConfigDocument(const QJsonObject &reply, bool isFetched)
    : m_data(GetJsonObject(reply, "data")), m_isFetched(isFetched)
{
}

QJsonObject ConfigDocument::channels() const
{
    return GetJsonObject(m_data, "channels");
}

QJsonObject ConfigDocument::channel() const
{
    return GetJsonObject(channels(), "0");
}

QJsonObject ConfigDocument::aiSection(const QString &name) const
{
    return GetJsonObject(GetJsonObject(channel(), "AI"), name);
}

KitchenSection ConfigDocument::kitchen() const
{
    const QJsonObject section = aiSection("kitchen_detection");
    KitchenSection kitchen;
    if (section.isEmpty())
        return kitchen;
    kitchen.on = GetJsonBool(section, "on");
    kitchen.maskOn = GetJsonBool(section, "mask_on");
    kitchen.capOn = GetJsonBool(section, "cap_on");
    kitchen.clothesOn = GetJsonBool(section, "clothes_on");
    kitchen.clothesColor = GetJsonString(section, "clothes_color");
    kitchen.sensitivity = GetJsonInt(section, "alarm_sensitivity");
    kitchen.zones = GetJsonArray(section, "alarm_zone");
    return kitchen;
}

QJsonArray ConfigDocument::osdTexts() const
{
    return GetJsonArray(channel(), "osd_text");
}

std::optional<QJsonObject> ConfigDocument::alertArea() const
{
    const QJsonObject alarms = GetJsonObject(channel(), "alarms");
    if (alarms.isEmpty())
        return std::nullopt;
    return GetJsonObject(alarms, "alertarea");
}

std::optional<EbikeSection> ConfigDocument::ebikes() const
{
    const QJsonObject section = aiSection("nonmotorvehicle_detection");
    if (section.isEmpty())
        return std::nullopt;
    return EbikeSection{GetJsonString(section, "detect_mode_list"), GetJsonArray(section, "alarm_zone"),
                        GetJsonInt(section, "alarm_sensitivity")};
}
