/*
 * Measures the time and memory it takes to turn a device list of 10,000 cameras with all their
 * settings from JSON into a message. reply() builds the text from plain device records and the
 * setting records of attributes(); measure() then times a reader on it and reports the peak memory
 * above the level before the first read. The two readers differ in depth: one merges the settings
 * into the devices, the other leaves them as text within the message.
 */
#include "cloudapi/services/EsdApi.h"
#include "cloudapi/settings/SettingNames.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <benchmark/benchmark.h>

#include <google/protobuf/util/json_util.h>
#include <nlohmann/json.hpp>

#include <malloc.h>

#include <fstream>
#include <map>

namespace {

using Json = nlohmann::json;
using List = iot::api::DeviceListByUserIdResp;

// The service's complete record of a camera on which every setting has a value.
Json attributes(int number)
{
    const Json zones = {{"detectList", {{{"region", {{{"p", {1, 2}}}, {{"p", {90, 2}}}, {{"p", {90, 80}}}}}}}}};
    std::map<int, Json> values = {
        {501, {{"desc", {65761, 117735424, 2080376096, 1040512, 0, 0, 0, 0, 0, 0, 74589446, 49152}}}},
        {995, {{"sch", {{{"act", {{{"tp", 1}, {"tm", 10}}}}, {"start", 0}, {"end", 86400}, {"wk", 127}}}}}},
        {1060, {{"regionList", {{{"x", "1"}, {"y", "2"}, {"id", "1"}}, {{"x", "90"}, {"y", "2"}, {"id", "2"}}}}}},
        {1063, {{"value", R"({"osd":[{"id":1,"fontsize":20,"pos":{"x":1,"y":2}}]})"}, {"encode", 0}}},
        {1068, zones},
        {1107, zones},
        {2000, {{"dst", ""}, {"timezone", "Asia/Shanghai"}}},
        {2001, {{"ssid", "Wren & Willow"}}},
        {2066, {{"title", "Camera " + std::to_string(number)}}},
    };
    for (const int code : {1067, 1102, 1103, 1104, 2016})
        values[code] = {{"status", 1}};
    Json list;
    for (const int code : SettingCodeList) {
        const auto value = values.find(code);
        const Json plain = {{"value", 1}};
        // The value is dumped to text and stored as a string, so a reader has to parse JSON within
        // JSON to get at it. A code without an entry in the map gets {"value":1}.
        list[std::to_string(code)] = {{"id", code}, {"value", (value == values.end() ? plain : value->second).dump()}};
    }
    return {{"attributeList", list}};
}

std::string reply()
{
    Json devices, extends, settings, support;
    // Only the part after the last slash becomes the key: "a/b" gives "b", and a path without a
    // slash stays whole, because npos + 1 is 0.
    for (const std::string &path : SettingPathList)
        settings[path.substr(path.rfind('/') + 1)] = "On";
    for (const std::string &path : SupportPathList)
        support[path.substr(path.rfind('/') + 1)] = "1";
    for (int i = 0; i < 10000; ++i) {
        devices.push_back({{"devicename", "Old name"},
                           {"did", std::to_string(i)},
                           {"serialNumber", "WW" + std::to_string(24000000 + i)},
                           {"token", std::string(32, 'a')},
                           {"comment", R"(["FEATURE":1,"HWDID":"W1"])"},
                           {"deviceStatus", "On"},
                           {"settingValues", settings},
                           {"supportValues", support}});
        extends.push_back(attributes(i));
    }
    return Json{{"failflag", "0"}, {"devicelist", devices}, {"settingExtends", extends.dump()}}.dump();
}

// A field of /proc/self/status in MB, such as "VmHWM:" (peak memory).
double memory(const std::string &name)
{
    std::ifstream status("/proc/self/status");
    std::string word;
    // Stops at the name or at the end of the file; in the second case no number can be read and
    // the result is 0.
    while (status >> word && word != name) {
    }
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
}

template <typename Read>
void measure(benchmark::State &state, Read read)
{
    const std::string json = reply();
    // Gives freed heap pages back to the system, so that what reply() left behind does not count
    // as memory in use before the reads.
    malloc_trim(0);
    std::ofstream("/proc/self/clear_refs") << 5; // resets the peak
    const double before = memory("VmRSS:");
    for (auto _ : state) {
        List list;
        if (!read(json, list) || list.devicelist_size() != 10000)
            state.SkipWithError("the list could not be read");
    }
    state.counters["MB"] = memory("VmHWM:") - before;
}

void withCloudApi(benchmark::State &state)
{
    measure(state, [](const std::string &json, List &list) {
        const int status = iot::ParseResponse(json, list, false);
        // The devices arrive as "Old name". Only the title in setting 2066 makes number 7 "Camera
        // 7", so the check below fails if the merge did not happen.
        iot::EsdApi::MergeAttributes(list);
        return status == 0 && list.devicelist(7).devicename() == "Camera 7";
    });
}

// Reads the attributes of all cameras as one text.
void withProtobuf(benchmark::State &state)
{
    measure(state, [](const std::string &json, List &list) {
        google::protobuf::util::JsonParseOptions options;
        options.ignore_unknown_fields = true;
        return google::protobuf::util::JsonStringToMessage(json, &list, options).ok();
    });
}

BENCHMARK(withCloudApi)->Name("10000 cameras with all settings/ours")->Unit(benchmark::kMillisecond);
BENCHMARK(withProtobuf)->Name("10000 cameras with all settings/plain")->Unit(benchmark::kMillisecond);

} // namespace
