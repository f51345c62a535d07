#include "Call.h"

#include "Texts.h"

namespace testbed {

std::string signedContent(const Request &request)
{
    return request.body.empty() ? decodePercent(request.query) : request.body;
}

Json fieldsOf(const Request &request)
{
    if (request.header("Content-Type").find("json") != std::string::npos && !request.body.empty()) {
        const Json fields = Json::parse(request.body, nullptr, false);
        if (!fields.is_object())
            throw Refusal{InvalidParameter, "the body is no JSON object"};
        return fields;
    }
    Json fields = Json::object();
    for (const std::string &pair : split(request.body.empty() ? request.query : request.body, '&')) {
        const auto sign = std::min(pair.find('='), pair.size());
        fields[pair.substr(0, sign)] = decodePercent(pair.substr(std::min(sign + 1, pair.size())));
    }
    return fields;
}

std::string text(const Json &fields, const std::string &name)
{
    const auto found = fields.find(name);
    if (found == fields.end() || !found->is_string())
        throw Refusal{InvalidParameter, "\"" + name + "\" is missing or not a text"};
    return *found;
}

std::string optionalText(const Json &fields, const std::string &name)
{
    return fields.contains(name) ? text(fields, name) : "";
}

} // namespace testbed
