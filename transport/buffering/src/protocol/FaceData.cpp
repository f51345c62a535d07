#include "protocol/FaceData.h"

#include "common/Json.h"
#include "common/Log.h"
#include "common/Strings.h"

namespace KESH {

namespace {

constexpr std::size_t overhead = 10; // the info length, the image's tag and its length
constexpr unsigned imageTag = 10100;

void appendItem(std::string &info, unsigned tag, const std::string &value)
{
    AppendBigEndian(info, tag, 2);
    AppendBigEndian(info, value.size(), 2);
    info += value;
}

} // namespace

std::optional<FaceReport> MakeFaceReport(const std::string &json, std::string_view image)
{
    CORVANE_LOG("before parse: %s\n", json.c_str());
    const std::optional<Json::Value> root = ParseJsonObject(json);
    if (!root) {
        CORVANE_LOG("cannot parse json\n");
        return std::nullopt;
    }
    const auto number = [&](const char *group, const char *name) {
        return IntMember(Member(Member(*root, "data"), group), name).value_or(0);
    };
    const auto number16 = [&](const char *group, const char *name) { return number(group, name) & 0xFFFF; };
    const long long time = Int64Member(*root, "timeStamp").value_or(0);
    const int width = number16("picInfo", "picWidth"), height = number16("picInfo", "picHeight");
    const int id = number16("picInfo", "picID"), score = number16("picInfo", "picScore");
    const int angle = number16("picInfo", "picAngle");
    const int x = number("struRect", "picX"), y = number("struRect", "picY");
    const int w = number("struRect", "picW"), h = number("struRect", "picH");
    const int age = number16("faceFeature", "age"), gender = number16("faceFeature", "gender");
    const int clarity = number16("faceFeature", "clarity"), quality = number16("faceFeature", "score");
    CORVANE_LOG("width: %d height: %d id : %d score: %d angle: %d x: %d y: %d w: %d h: %d age: %d gender: %d "
                "clarity: %d quality: %d\n",
                width, height, id, score, angle, x, y, w, h, age, gender, clarity, quality);

    const std::pair<long long, int> fields[] = {
        {width, 2}, {height, 2}, {image.size(), 4}, {quality, 2}, {angle, 2},  {id, 2},      {x, 4},    {y, 4},
        {w, 4},     {h, 4},      {time, 8},         {age, 2},     {gender, 2}, {clarity, 2}, {score, 2}};
    std::string face;
    for (const auto &[value, size] : fields)
        AppendBigEndian(face, value, size);

    std::string info;
    appendItem(info, 10000, std::string(4, '\0'));
    appendItem(info, 10001, std::string(4, '\0'));
    appendItem(info, 10002, std::string(2, '\0'));
    appendItem(info, 10003, face);
    appendItem(info, 10004, std::string(8, '\0'));

    FaceReport report;
    AppendBigEndian(report.blob, info.size(), 4);
    report.blob += info;
    if (!image.empty()) {
        AppendBigEndian(report.blob, imageTag, 2);
        AppendBigEndian(report.blob, image.size(), 4);
        report.blob += image;
    }
    report.properties = FormatText("personAge:%d|personGender:%d|startTime:%d|quality:%d|ipcamTime:%lld", age, gender,
                                   0, quality, time);
    return report;
}

int GetFaceDataOffset(std::string_view blob)
{
    if (blob.size() <= overhead) {
        CORVANE_LOG("invalid info buf len %zu.\n", blob.size());
        return -1;
    }
    const std::size_t infoLength = ReadBigEndian(blob, 0, 4);
    const std::size_t offset = infoLength + overhead;
    if (offset >= blob.size()) {
        CORVANE_LOG("invalid info buf len %zu, info len %zu.\n", blob.size(), infoLength);
        return -1;
    }
    const std::size_t imageLength = ReadBigEndian(blob, offset - 4, 4);
    if (offset + imageLength != blob.size()) {
        CORVANE_LOG("invalid info buf len %zu, info len %zu, data len %zu.\n", blob.size(), infoLength, imageLength);
        return -1;
    }
    return static_cast<int>(offset);
}

} // namespace KESH
