#include "cloudapi/settings/ItemRecords.h"

#include <json/json.h>

#include <memory>

namespace {

// A member that is missing or of another type leaves the value unchanged.
template <typename Value>
void read(const Json::Value &json, const char *name, Value &value)
{
    if (json.isObject() && json[name].is<Value>())
        value = json[name].as<Value>();
}

} // namespace

int SettingItem::Parse(const std::string &text)
{
    // Camera lists have thousands of these values, and creating a reader takes longer than parsing one.
    static thread_local const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    Json::Value json;
    try {
        if (!reader->parse(text.data(), text.data() + text.size(), &json, nullptr))
            return -1;
    } catch (const Json::Exception &) { // nested too deeply
        return -1;
    }
    FromJson(json);
    return 0;
}

std::string SettingItem::ToText() const
{
    Json::Value json;
    ToJson(json);
    Json::StreamWriterBuilder writer;
    writer["indentation"] = "";
    return Json::writeString(writer, json) + "\n";
}

int ValueAttr::FromJson(const Json::Value &json)
{
    read(json, "value", value);
    return 0;
}

void ValueAttr::ToJson(Json::Value &json) const
{
    json["value"] = value;
}

int StatusAttr::FromJson(const Json::Value &json)
{
    read(json, "status", status);
    return 0;
}

void StatusAttr::ToJson(Json::Value &json) const
{
    json["status"] = status;
}

int ScheduleSpanAttr::FromJson(const Json::Value &json)
{
    read(json, "end", end);
    read(json, "rpt", rpt);
    read(json, "sta", sta);
    read(json, "start", start);
    read(json, "wk", wk);
    return 0;
}

void ScheduleSpanAttr::ToJson(Json::Value &json) const
{
    json["end"] = end;
    json["rpt"] = rpt;
    json["sta"] = sta;
    json["start"] = start;
    json["wk"] = wk;
}

int ScheduleAttr::FromJson(const Json::Value &json)
{
    if (!json.isObject() || !json["sch"].isArray())
        return -1;
    for (const Json::Value &span : json["sch"]) {
        sch.emplace_back();
        sch.back().FromJson(span);
    }
    read(json, "sta", sta);
    read(json, "tp", tp);
    return 0;
}

void ScheduleAttr::ToJson(Json::Value &json) const
{
    for (const ScheduleSpanAttr &span : sch)
        span.ToJson(json["sch"].append({}));
    json["sta"] = sta;
    json["tp"] = tp;
}

int TitleAttr::FromJson(const Json::Value &json)
{
    read(json, "title", title);
    return 0;
}

void TitleAttr::ToJson(Json::Value &json) const
{
    json["title"] = title;
}

int SsidAttr::FromJson(const Json::Value &json)
{
    read(json, "ssid", ssid);
    return 0;
}

void SsidAttr::ToJson(Json::Value &json) const
{
    json["ssid"] = ssid;
}

int TimeZoneAttr::FromJson(const Json::Value &json)
{
    read(json, "dst", dst);
    read(json, "timezone", timezone);
    return 0;
}

void TimeZoneAttr::ToJson(Json::Value &json) const
{
    json["dst"] = dst;
    json["timezone"] = timezone;
}
