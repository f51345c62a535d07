/*
 * Turns request messages into the texts that are sent, as JSON or as name=value forms, and
 * computes signatures. FlattenMessage puts the fields into Params as text, and JoinParams writes
 * them out. The two signed forms differ in whether unset fields take part and in what is hashed.
 * SignRequest instead signs a finished body and hands the result over as headers.
 */
#include "cloudapi/transport/RequestBody.h"

#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/CurrentTime.h"
#include "cloudapi/transport/MessageJson.h"
#include "cloudapi/transport/ProtobufJson.h"

#include <optional>

namespace iot {

namespace {

// Forms are signed and sent without percent-encoding. In JSON, escapes keep these characters from being decoded.
std::string withoutFormSyntax(const std::string &json)
{
    std::string escaped;
    for (const char c : json)
        escaped += c == '&' ? "\\u0026" : c == '+' ? "\\u002b" : c == '%' ? "\\u0025" : std::string(1, c);
    return escaped;
}

using google::protobuf::FieldDescriptor;
using google::protobuf::Reflection;

// Empty for a type without a case here, such as double or enum; FlattenMessage then leaves the
// field out.
std::optional<std::string> valueText(const Message &message, const FieldDescriptor &field)
{
    const Reflection &fields = *message.GetReflection();
    switch (field.type()) {
    case FieldDescriptor::TYPE_INT32:
        return std::to_string(fields.GetInt32(message, &field));
    case FieldDescriptor::TYPE_INT64:
        return std::to_string(fields.GetInt64(message, &field));
    case FieldDescriptor::TYPE_UINT32:
        return std::to_string(fields.GetUInt32(message, &field));
    case FieldDescriptor::TYPE_UINT64:
        return std::to_string(fields.GetUInt64(message, &field));
    case FieldDescriptor::TYPE_BOOL:
        return fields.GetBool(message, &field) ? "true" : "false";
    case FieldDescriptor::TYPE_STRING:
    case FieldDescriptor::TYPE_BYTES:
        return fields.GetString(message, &field);
    case FieldDescriptor::TYPE_MESSAGE:
        // Written with the field names of the schema and without unset members.
        return ProtoToJson(fields.GetMessage(message, &field), true);
    default:
        return std::nullopt;
    }
}

std::optional<std::string> elementText(const Message &message, const FieldDescriptor &field, int index)
{
    const Reflection &fields = *message.GetReflection();
    switch (field.type()) {
    case FieldDescriptor::TYPE_INT32:
        return std::to_string(fields.GetRepeatedInt32(message, &field, index));
    case FieldDescriptor::TYPE_INT64:
        return std::to_string(fields.GetRepeatedInt64(message, &field, index));
    case FieldDescriptor::TYPE_UINT32:
        return std::to_string(fields.GetRepeatedUInt32(message, &field, index));
    case FieldDescriptor::TYPE_UINT64:
        return std::to_string(fields.GetRepeatedUInt64(message, &field, index));
    case FieldDescriptor::TYPE_STRING:
    case FieldDescriptor::TYPE_BYTES:
        return "\"" + fields.GetRepeatedString(message, &field, index) + "\"";
    case FieldDescriptor::TYPE_MESSAGE:
        // Default options differ from those of ProtoToJson: a field device_id appears as deviceId
        // here, and enums appear by name.
        return withoutFormSyntax(jsonOf(fields.GetRepeatedMessage(message, &field, index), {}));
    default:
        return std::nullopt;
    }
}

std::string RepeatedFieldText(const Message &message, const FieldDescriptor &field)
{
    std::string list = "[";
    for (int i = 0; i < message.GetReflection()->FieldSize(message, &field); ++i) {
        // Elements without a text are passed over, so the comma depends on the length of the list
        // so far and not on the index: "[" grows to "[1", then "[1,2".
        if (const auto text = elementText(message, field, i))
            list += (list.size() > 1 ? "," : "") + *text;
    }
    return list + "]";
}

} // namespace

void FlattenMessage(const Message &message, Params &params, bool includeUnset)
{
    const google::protobuf::Descriptor &type = *message.GetDescriptor();
    const Reflection &fields = *message.GetReflection();
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor &field = *type.field(i);
        if (field.is_repeated()) {
            // An empty list is left out even when includeUnset is true.
            if (fields.FieldSize(message, &field) > 0)
                params[field.name()] = RepeatedFieldText(message, field);
        } else if (!fields.HasField(message, &field)) {
            if (includeUnset)
                params[field.name()];
        } else if (const auto text = valueText(message, field)) {
            params[field.name()] = *text;
        }
    }
}

// With a=1 and b=2, the separator "&" gives a=1&b=2 and an empty one gives a=1b=2, the form that
// BuildSignedForm hashes.
std::string JoinParams(const Params &params, const std::string &separator)
{
    std::string text;
    for (const auto &[name, value] : params)
        text += (text.empty() ? "" : separator) + name + "=" + value;
    return text;
}

// Takes a copy, so the caller's parameters keep their empty values. erase returns the next
// element, which keeps the iterator valid.
std::string JoinNonEmptyParams(Params params, const std::string &separator)
{
    for (auto param = params.begin(); param != params.end();)
        param = param->second.empty() ? params.erase(param) : std::next(param);
    return JoinParams(params, separator);
}

// The body must be exactly the bytes that are sent, and the path comes without its leading slash,
// which is added here. The headers are appended to those already in the list.
void SignRequest(const std::string &accessKey, const std::string &secret, const std::string &path,
                 const std::string &body, std::vector<std::string> &headers)
{
    const std::string time = std::to_string(qv::GetCurrentTimeMs());
    // For the access key ak, the time 1000 and the path v1/list, the first step covers
    // ak|1000|/v1/list. Its result goes into the second step together with the hash of the body.
    // The time must be the one in the Accept-Time header.
    const std::string key = qv::HmacSha256(accessKey + "|" + time + "|/" + qv::UrlDecode(path), secret);
    headers.push_back("Accept-AccessKey:" + accessKey);
    headers.push_back("Accept-Time:" + time);
    headers.push_back("Accept-Sign:" + HexLower(qv::HmacSha256(key, qv::Sha256(body))));
}

std::string RequestJsonBody(const Message &request)
{
    return ProtoToJson(request, true);
}

std::string RequestQueryText(const Message &request)
{
    Params params;
    FlattenMessage(request, params, false);
    return JoinParams(params, "&");
}

// Unset fields take part with empty values. With a=1 and b unset, the hash covers the secret
// followed by a=1b=, and the form is a=1&b=& followed by the signature.
std::string BuildSignedForm(const Message &request, const std::string &secret, const std::string &signName)
{
    Params params;
    FlattenMessage(request, params, true);
    const std::string sign = qv::Md5Hex(secret + JoinParams(params, ""));
    return JoinParams(params, "&") + "&" + signName + "=" + sign;
}

// Unset fields are left out, and the hash covers the secret, an ampersand and the query just as it
// is sent: with a=1 and b unset, the secret followed by &a=1.
std::string BuildSignedFormV2(const Message &request, const std::string &secret, const std::string &signName)
{
    const std::string query = RequestQueryText(request);
    return query + "&" + signName + "=" + qv::Md5Hex(secret + "&" + query);
}

// Unlike RequestJsonBody, this writes unset numbers, texts and flags with their defaults.
std::string JsonObjectForm(const Message &request)
{
    return "jsonObject=" + ProtoToJson(request, false);
}

std::string DesJsonObjectForm(const Message &request)
{
    // Only the JSON is encrypted; the name before it stays plain.
    return "jsonObject=" + qv::DesEcbHex(ProtoToJson(request, false));
}

} // namespace iot
