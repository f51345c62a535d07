/*
 * Converts between messages and JSON with protobuf's utilities. Writing goes through the binary
 * form and a type resolver; reading tries the faster readPlainJson first and uses protobuf's
 * parser only when that gives up.
 */
#include "cloudapi/transport/ProtobufJson.h"

#include "cloudapi/transport/PlainJson.h"

#include <google/protobuf/util/type_resolver_util.h>

namespace iot {

namespace {

using google::protobuf::util::TypeResolver;

// The resolver and the type URL in jsonOf must use the same prefix, or the type isn't found.
const char typePrefix[] = "type.googleapis.com";

// Never freed, as other threads may still convert while the process ends.
TypeResolver &types()
{
    static TypeResolver *const resolver = google::protobuf::util::NewTypeResolverForDescriptorPool(
        typePrefix, google::protobuf::DescriptorPool::generated_pool());
    return *resolver;
}

// protobuf's message includes the offending value, which may be a secret of several lines.
std::string withoutValues(const std::string &error)
{
    const std::string firstLine = error.substr(0, error.find('\n'));
    // The type is searched from the end of the whole error, since the value may hold line breaks
    // or the same words. For example, invalid value "ab" for type TYPE_INT32 becomes invalid value
    // for type TYPE_INT32.
    const std::size_t value = firstLine.find("invalid value "), end = error.rfind(" for type ");
    if (value == std::string::npos)
        return firstLine;
    return firstLine.substr(0, value) + "invalid value" + (end == std::string::npos ? "" : error.substr(end));
}

} // namespace

std::string jsonOf(const google::protobuf::Message &message, const google::protobuf::util::JsonPrintOptions &options)
{
    std::string json;
    google::protobuf::util::BinaryToJsonString(&types(), typePrefix + ("/" + message.GetDescriptor()->full_name()),
                                               message.SerializePartialAsString(), &json, options);
    return json;
}

bool readJson(const std::string &json, google::protobuf::Message &message, std::string &error)
{
    // readPlainJson needs an empty message.
    message.Clear();
    if (readPlainJson(json, message))
        return true;
    google::protobuf::util::JsonParseOptions options;
    options.ignore_unknown_fields = true;
    const auto status = google::protobuf::util::JsonStringToMessage(json, &message, options);
    if (!status.ok()) {
        error = withoutValues(status.ToString());
        message.Clear();
    }
    return status.ok();
}

} // namespace iot
