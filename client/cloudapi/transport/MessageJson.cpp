/*
 * Converts messages to JSON and back through jsonOf and readJson. It adds the print options that
 * both writers share and, for reading, a cleanup of the text, a log line and a number as the
 * result.
 */
#include "cloudapi/transport/MessageJson.h"

#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ProtobufJson.h"

#include <algorithm>

using google::protobuf::Message;

namespace {

constexpr int failed = 260;

google::protobuf::util::JsonPrintOptions printOptions()
{
    google::protobuf::util::JsonPrintOptions options;
    options.always_print_primitive_fields = true;
    options.always_print_enums_as_ints = true;
    options.preserve_proto_field_names = true;
    return options;
}

} // namespace

std::string ProtoToJson(const Message &message, bool omitDefaults)
{
    auto options = printOptions();
    options.always_print_primitive_fields = !omitDefaults;
    return iot::jsonOf(message, options);
}

std::string ProtoToJsonIndented(const Message &message)
{
    auto options = printOptions();
    options.add_whitespace = true;
    return iot::jsonOf(message, options);
}

int JsonToProto(const std::string &json, Message &message)
{
    std::string text = json.c_str(); // ends at a zero byte
    // Only raw characters go. A backslash followed by n inside a string is two other characters,
    // so it stays and is decoded by the parser.
    text.erase(std::remove_if(text.begin(), text.end(), [](char c) { return c == '\n' || c == '\t'; }), text.end());
    std::string error;
    if (iot::readJson(text, message, error))
        return 0;
    NetworkLog::error("JsonToProto", "JsonToProto {}", error);
    return failed;
}

std::string MessageFieldNamesJson(const Message &message)
{
    const google::protobuf::Descriptor *const type = message.GetDescriptor();
    std::string names;
    // The comma comes before every name but the first; a message without fields gives [].
    for (int i = 0; i < type->field_count(); ++i)
        names += (i ? ",\"" : "\"") + type->field(i)->name() + "\"";
    return "[" + names + "]";
}
