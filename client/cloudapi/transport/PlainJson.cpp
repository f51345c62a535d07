/*
 * Fills a protobuf message directly from the events of a JSON reader, for the common forms only.
 * MessageFiller keeps one level per open known object: Key looks up the field, and the value,
 * object or list that follows goes into it by reflection. Whatever doesn't fit, such as a value of
 * another type, returns false and ends the reading, so that the caller can fall back on protobuf's
 * own parser.
 */
#include "cloudapi/transport/PlainJson.h"

#include "cloudapi/transport/RapidJson.h"

#include <google/protobuf/message.h>

#include <charconv>
#include <cstdint>
#include <limits>
#include <utility>
#include <vector>

namespace iot {

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

// Puts each value into its field as soon as it is read. A member that the message does not know is skipped, with all
// that is in it. Returning false ends the reading.
class MessageFiller
{
public:
    explicit MessageFiller(Message &message) : m_root(message) {}

    bool StartObject()
    {
        if (m_levels.empty()) {
            m_levels.push_back({&m_root});
            return true;
        }
        if (isSkipped()) {
            // Inside an unknown member only the depth is counted. With x unknown, {"x":{"y":[1]}}
            // counts 1 at the inner object, 2 at the list and is back at 0 after both have ended.
            ++m_skippedLevels;
            return true;
        }
        // A map field is refused here too: it is a repeated message, but JSON writes it as an
        // object outside a list.
        if (!takes(FieldDescriptor::TYPE_MESSAGE) || m_levels.size() == deepest)
            return false;
        const Level level = m_levels.back();
        const Reflection &fields = *level.message->GetReflection();
        if (!level.isInList && fields.HasField(*level.message, level.field))
            return false; // a second object of the same name
        m_levels.push_back({level.isInList ? fields.AddMessage(level.message, level.field)
                                           : fields.MutableMessage(level.message, level.field)});
        return true;
    }

    bool Key(const char *name, rapidjson::SizeType length, bool)
    {
        if (m_skippedLevels > 0)
            return true;
        const google::protobuf::Descriptor &type = *m_levels.back().message->GetDescriptor();
        const std::string text(name, length);
        m_levels.back().field = type.FindFieldByName(text);
        // protobuf also accepts the camel-case form of a name. For a field device_id the key
        // deviceId must therefore not be skipped as unknown, and the reading ends.
        return m_levels.back().field || !type.FindFieldByCamelcaseName(text);
    }

    bool EndObject(rapidjson::SizeType)
    {
        if (m_skippedLevels > 0)
            --m_skippedLevels;
        else
            m_levels.pop_back();
        return true;
    }

    bool StartArray()
    {
        if (m_levels.empty())
            return false;
        if (isSkipped()) {
            ++m_skippedLevels;
            return true;
        }
        Level &level = m_levels.back();
        // exchange returns the old flag, so a list directly within a list is refused.
        return level.field->is_repeated() && !std::exchange(level.isInList, true);
    }

    bool EndArray(rapidjson::SizeType)
    {
        if (m_skippedLevels > 0)
            --m_skippedLevels;
        else
            m_levels.back().isInList = false;
        return true;
    }

    // Null leaves the member's field as it is; as an element of a list it is refused.
    bool Null() { return !m_levels.empty() && (isSkipped() || !m_levels.back().isInList); }

    bool Bool(bool value) { return put(FieldDescriptor::TYPE_BOOL, &Reflection::SetBool, &Reflection::AddBool, value); }

    bool Int64(std::int64_t value)
    {
        if (put(FieldDescriptor::TYPE_INT64, &Reflection::SetInt64, &Reflection::AddInt64, value))
            return true;
        using Int32 = std::numeric_limits<std::int32_t>;
        // An integer also fits an int32 or a double field, so 5 sets a double to 5.0. 3000000000
        // is beyond int32 and fails for both.
        if (value < Int32::min() || value > Int32::max())
            return false;
        const auto small = static_cast<std::int32_t>(value);
        return put(FieldDescriptor::TYPE_INT32, &Reflection::SetInt32, &Reflection::AddInt32, small) || Double(small);
    }
    // Called for numbers above the int64 range, which pass only in a skipped member.
    bool Uint64(std::uint64_t) { return isSkipped(); }
    bool Double(double value)
    {
        return put(FieldDescriptor::TYPE_DOUBLE, &Reflection::SetDouble, &Reflection::AddDouble, value);
    }

    bool String(const char *text, rapidjson::SizeType length, bool)
    {
        if (put(FieldDescriptor::TYPE_STRING, &Reflection::SetString, &Reflection::AddString,
                std::string(text, length)))
            return true;
        std::int64_t number = 0; // 64-bit integers are sent as strings
        const auto [end, error] = std::from_chars(text, text + length, number);
        // The whole text must be the number: "12" is taken, "12 " and "" are not.
        return error == std::errc() && end == text + length &&
               put(FieldDescriptor::TYPE_INT64, &Reflection::SetInt64, &Reflection::AddInt64, number);
    }

private:
    // The limit for known objects open at once, the root included.
    static constexpr std::size_t deepest = 50;

    // An object that is being read.
    struct Level
    {
        Message *message = nullptr;
        const FieldDescriptor *field = nullptr; // of the latest member; null when the message does not know it
        bool isInList = false;
    };

    bool isSkipped() const { return m_skippedLevels > 0 || (!m_levels.empty() && !m_levels.back().field); }

    bool takes(FieldDescriptor::Type type) const
    {
        const Level &level = m_levels.back();
        return level.field->type() == type && level.field->is_repeated() == level.isInList;
    }

    template <typename Value>
    using Operation = void (Reflection::*)(Message *, const FieldDescriptor *, Value) const;

    template <typename Value>
    bool put(FieldDescriptor::Type type, Operation<Value> set, Operation<Value> add, Value value)
    {
        // A value outside any object fails; one in a skipped member is accepted and dropped.
        if (m_levels.empty() || isSkipped())
            return !m_levels.empty();
        if (!takes(type))
            return false;
        const Level &level = m_levels.back();
        (level.message->GetReflection()->*(level.isInList ? add : set))(level.message, level.field, std::move(value));
        return true;
    }

    Message &m_root;
    std::vector<Level> m_levels; // the innermost last
    int m_skippedLevels = 0;
};

} // namespace

bool readPlainJson(const std::string &json, Message &message)
{
    if (json.find('\0') != std::string::npos) // the reader would stop there
        return false;
    // The message must be empty, or StartObject takes a field set earlier for a duplicate.
    MessageFiller filler(message);
    // A missing required field counts as a failure as well.
    return parseJson(json, filler, BadValue::Fails) && message.IsInitialized();
}

} // namespace iot
