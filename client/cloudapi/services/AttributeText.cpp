#include "cloudapi/services/AttributeText.h"

#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/ProtobufJson.h"
#include "cloudapi/transport/RapidJson.h"

#include <charconv>
#include <cmath>

namespace iot {

namespace {

// A document with an inline buffer, so that small values need no allocation.
class SmallDocument
{
public:
    explicit SmallDocument(const std::string &json) : m_isValid(readDocument(json, m_document)) {}

    bool isValid() const { return m_isValid; }

    const rapidjson::Document &operator*() const { return m_document; }

private:
    char m_memory[2048];
    rapidjson::MemoryPoolAllocator<> m_allocator{m_memory, sizeof m_memory};
    rapidjson::Document m_document{&m_allocator};
    const bool m_isValid;
};

// Some services write integers as strings or with a decimal point.
std::optional<std::int64_t> integerIn(const rapidjson::Value &value)
{
    constexpr double exactBelow = 1LL << 53;

    if (value.IsInt64())
        return value.GetInt64();
    if (value.IsString()) {
        const char *const text = value.GetString(), *const end = text + value.GetStringLength();
        std::int64_t number = 0;
        const auto result = std::from_chars(text, end, number);
        return result.ec == std::errc() && result.ptr == end ? std::optional(number) : std::nullopt;
    }
    const double number = value.IsDouble() ? value.GetDouble() : exactBelow;
    if (std::abs(number) >= exactBelow || std::trunc(number) != number)
        return std::nullopt;
    return static_cast<std::int64_t>(number);
}

} // namespace

bool readDocument(const std::string &json, rapidjson::Document &document)
{
    bool isValid = false;
    auto parse = [&](rapidjson::Document &handler) {
        return isValid = parseJson<rapidjson::kParseCommentsFlag>(json, handler, BadValue::BecomesNull);
    };
    document.Populate(parse);
    return isValid;
}

const rapidjson::Value &memberOf(const rapidjson::Value &object, const char *name)
{
    static const rapidjson::Value null;
    if (!object.IsObject())
        return null;
    const auto member = object.FindMember(name);
    return member == object.MemberEnd() ? null : member->value;
}

std::optional<std::int32_t> numberIn(const std::string &json, const char *member)
{
    const SmallDocument document(json);
    const auto number = integerIn(memberOf(*document, member));
    return number ? std::optional(static_cast<std::int32_t>(*number)) : std::nullopt;
}

std::string textIn(const std::string &json, const char *member)
{
    const SmallDocument document(json);
    const rapidjson::Value &value = memberOf(*document, member);
    return value.IsString() ? std::string(value.GetString(), value.GetStringLength()) : "";
}

std::optional<std::vector<std::int64_t>> capabilityWords(const std::string &json)
{
    api::CapabilitySetSupported set;
    if (JsonToProto(json, set) != 0 && !SmallDocument(json).isValid())
        return std::nullopt;
    return std::vector<std::int64_t>(set.desc().begin(), set.desc().end());
}

bool readAttribute(const std::string &json, google::protobuf::Message &message)
{
    std::string error;
    if (readJson(json, message, error))
        return true;
    message.Clear();
    return false;
}

} // namespace iot
