/*
 * Reduces a reply of the service to one status number. ParseResponse fills a message and takes the
 * status from its fields, while ParseResponseStatus looks into the bare JSON; both pass the code
 * they find through statusOf.
 */
#include "cloudapi/transport/ReplyStatus.h"

#include "cloudapi/transport/JsonDocument.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ProtobufJson.h"

#include <cstdlib>

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace iot {

namespace {

const char function[] = "iot::ParseResponse";

int statusOf(int code)
{
    // Both 0 and 200 mean success; 404 becomes 0x7F000194. The sum is unsigned, so that a large
    // code can't overflow a signed int.
    return code == 0 || code == 200 ? 0 : static_cast<int>(ServiceCode + static_cast<unsigned>(code));
}

int codeIn(const Message &response, const FieldDescriptor &field)
{
    const google::protobuf::Reflection &fields = *response.GetReflection();
    if (field.type() == FieldDescriptor::TYPE_STRING)
        return std::atoi(fields.GetString(response, &field).c_str());
    return field.type() == FieldDescriptor::TYPE_INT32 ? fields.GetInt32(response, &field) : 0;
}

// A refusal is an object, which protobuf would take for an array with one element.
bool isArray(const std::string &reply)
{
    const std::size_t start = reply.find_first_not_of(" \t\r\n");
    return start != std::string::npos && reply[start] == '[';
}

} // namespace

int ParseResponse(const std::string &reply, Message &response, bool isDatalist)
{
    std::string error = "no array";
    // The array [{"id":1}] is read as {"datalist":[{"id":1}]}. The initial error text is logged
    // when the array check fails.
    const bool isRead = isDatalist ? isArray(reply) && readJson("{\"datalist\":" + reply + "}", response, error)
                                   : readJson(reply, response, error);
    if (!isRead) {
        NetworkLog::error(function, "JsonStringToMessage {}", error);
        return UnreadableReply;
    }
    if (isDatalist)
        return 0;
    const google::protobuf::Descriptor &type = *response.GetDescriptor();
    // Some messages have both fields, and the service may send only one of them.
    for (const char *const name : {"code", "failflag"}) {
        // The first of the two that is present decides, even if it reports success.
        const FieldDescriptor *const field = type.FindFieldByName(name);
        if (field && !field->is_repeated() && response.GetReflection()->HasField(response, field))
            return statusOf(codeIn(response, *field));
    }
    return 0;
}

int ParseResponseStatus(const std::string &reply)
{
    const std::optional<Json::Value> document = readDocument(reply);
    if (!document) {
        NetworkLog::error(function, "json reader parse failed\n");
        return NotSent;
    }
    if (!document->isObject())
        return WithoutStatus;
    // Access through a const document yields a null value for a missing member instead of
    // inserting one. Here failflag goes before code, and it counts only as a string.
    const Json::Value &failflag = (*document)["failflag"], &code = (*document)["code"];
    if (failflag.isString())
        return statusOf(std::atoi(failflag.asCString()));
    return code.isInt() ? statusOf(code.asInt()) : WithoutStatus;
}

} // namespace iot
