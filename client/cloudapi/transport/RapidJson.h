#pragma once

#include <google/protobuf/stubs/common.h>
#include <rapidjson/reader.h>

#include <charconv>
#include <cstdint>
#include <string>

// The only way in which outside JSON reaches RapidJSON. Its own number conversion misreads or crashes on extreme
// exponents, and its UTF-8 check reads past the end of a truncated character, so both are done here.
namespace iot {

// What happens to a number beyond the range of a double, or a string that is not valid UTF-8.
enum class BadValue { Fails, BecomesNull };

// Passes the events of RapidJSON's reader on to a handler, with exact numbers and valid strings.
template <typename Handler>
class CheckedValues : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, CheckedValues<Handler>>
{
public:
    using Size = rapidjson::SizeType;

    CheckedValues(Handler &handler, BadValue badValue) : m_handler(handler), m_badValue(badValue) {}

    bool Null() { return m_handler.Null(); }
    bool Bool(bool value) { return m_handler.Bool(value); }
    bool StartObject() { return m_handler.StartObject(); }
    bool EndObject(Size count) { return m_handler.EndObject(count); }
    bool StartArray() { return m_handler.StartArray(); }
    bool EndArray(Size count) { return m_handler.EndArray(count); }

    bool Key(const char *name, Size length, bool copy)
    {
        return (m_badValue == BadValue::BecomesNull || isUtf8(name, length)) && m_handler.Key(name, length, copy);
    }

    bool String(const char *value, Size length, bool copy)
    {
        return isUtf8(value, length) ? m_handler.String(value, length, copy) : handleBadValue();
    }

    bool RawNumber(const char *digits, Size length, bool)
    {
        const auto readsAs = [&](auto &number) {
            const auto [end, error] = std::from_chars(digits, digits + length, number);
            return error == std::errc() && end == digits + length;
        };
        if (std::int64_t number = 0; readsAs(number))
            return m_handler.Int64(number);
        if (std::uint64_t number = 0; readsAs(number))
            return m_handler.Uint64(number);
        if (double number = 0; readsAs(number))
            return m_handler.Double(number);
        return handleBadValue();
    }

private:
    static bool isUtf8(const char *bytes, Size length)
    {
        return google::protobuf::internal::IsStructurallyValidUTF8(bytes, static_cast<int>(length));
    }

    bool handleBadValue() { return m_badValue == BadValue::BecomesNull && m_handler.Null(); }

    Handler &m_handler;
    const BadValue m_badValue;
};

// Reads `json` up to its first NUL, without recursion however deeply it nests. Returns false on an error.
template <unsigned extraFlags = 0, typename Handler>
bool parseJson(const std::string &json, Handler &handler, BadValue badValue)
{
    constexpr unsigned flags = extraFlags | rapidjson::kParseIterativeFlag | rapidjson::kParseNumbersAsStringsFlag;
    rapidjson::StringStream stream(json.c_str());
    CheckedValues<Handler> checked(handler, badValue);
    return !rapidjson::Reader().Parse<flags>(stream, checked).IsError();
}

} // namespace iot
