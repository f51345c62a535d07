#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Json {
class Value;
}

// The values of device settings that are kept as attributes: each is a small JSON string, and has one of these shapes.

// The common base of these records.
class SettingItem
{
public:
    virtual ~SettingItem() = default;

    // Reads the members that are present and of the right type. Returns 0, or -1 when there is nothing to read.
    virtual int FromJson(const Json::Value &json) = 0;

    virtual void ToJson(Json::Value &json) const = 0;

    // -1, and nothing has changed, when the string is not JSON.
    int Parse(const std::string &text);

    // Without spaces, and with a line feed at its end.
    std::string ToText() const;
};

// {"value":3}
struct ValueAttr : SettingItem
{
    ValueAttr() = default;
    explicit ValueAttr(const std::string &text) { Parse(text); }
    int FromJson(const Json::Value &json) override;
    void ToJson(Json::Value &json) const override;

    std::int32_t value = 0;
};

// {"status":1}
struct StatusAttr : SettingItem
{
    StatusAttr() = default;
    explicit StatusAttr(const std::string &text) { Parse(text); }
    int FromJson(const Json::Value &json) override;
    void ToJson(Json::Value &json) const override;

    std::int32_t status = 0;
};

// A time span of the schedule below.
struct ScheduleSpanAttr : SettingItem
{
    ScheduleSpanAttr() = default;
    explicit ScheduleSpanAttr(const std::string &text) { Parse(text); }
    int FromJson(const Json::Value &json) override;
    void ToJson(Json::Value &json) const override;

    std::int64_t end = 0;
    std::int32_t rpt = 0; // how it repeats
    std::int32_t sta = 0; // 1 when it is on
    std::int64_t start = 0;
    std::int32_t wk = 0; // on which days
};

// The schedule by which a camera switches itself off. Reading appends to the existing spans.
struct ScheduleAttr : SettingItem
{
    ScheduleAttr() = default;
    explicit ScheduleAttr(const std::string &text) { Parse(text); }
    int FromJson(const Json::Value &json) override; // -1 when there is no list of spans
    void ToJson(Json::Value &json) const override;

    std::vector<ScheduleSpanAttr> sch;
    std::int32_t sta = 0; // 1 when it is on
    std::int32_t tp = 0;
};

// {"title":"Gate"}
struct TitleAttr : SettingItem
{
    TitleAttr() = default;
    explicit TitleAttr(const std::string &text) { Parse(text); }
    int FromJson(const Json::Value &json) override;
    void ToJson(Json::Value &json) const override;

    std::string title;
};

// {"ssid":"the name of a Wi-Fi network"}
struct SsidAttr : SettingItem
{
    SsidAttr() = default;
    explicit SsidAttr(const std::string &text) { Parse(text); }
    int FromJson(const Json::Value &json) override;
    void ToJson(Json::Value &json) const override;

    std::string ssid;
};

struct TimeZoneAttr : SettingItem
{
    TimeZoneAttr() = default;
    explicit TimeZoneAttr(const std::string &text) { Parse(text); }
    int FromJson(const Json::Value &json) override;
    void ToJson(Json::Value &json) const override;

    std::string dst; // daylight-saving time
    std::string timezone;
};
