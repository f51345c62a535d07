/*
 * Turns the many forms in which clients send parameters into one JSON object, and reads typed
 * members from it. fieldsOf picks the parser by content type and by how the body starts; text,
 * integer and wholeNumber then fetch single values. Whatever is missing or malformed ends in a
 * Refusal with InvalidParameter. The other functions shape responses: withGaps, unordered and
 * isGoing vary records, order and paging in a repeatable way.
 */
#include "Call.h"

#include "Crypto.h"
#include "Hosts.h"
#include "Texts.h"

#include <Deployment/Deployment.h>

#include <cstdlib>

namespace testbed {

namespace {

Json objectIn(const std::string &json)
{
    // Parsing without exceptions gives a discarded value for bad JSON. It is no object either, so
    // both mistakes are refused alike.
    Json object = Json::parse(json, nullptr, false);
    if (!object.is_object())
        throw Refusal{InvalidParameter, "the body holds no JSON object"};
    return object;
}

// What stands in quotes behind `prefix`; empty when the prefix is missing.
std::string quotedAfter(const std::string &headers, const std::string &prefix)
{
    const std::size_t found = headers.find(prefix + '"'), start = found + prefix.size() + 1;
    return found == std::string::npos ? "" : headers.substr(start, headers.find('"', start) - start);
}

// The first line of a multipart body is its boundary.
Json partsOf(const std::string &body)
{
    Json fields = Json::object();
    // With the line break in front, the search skips the boundary that opens the body and finds
    // the one that ends the first part. The break isn't part of the content.
    const std::string boundary = "\r\n" + body.substr(0, body.find("\r\n"));
    // Each part starts at its own boundary line, two bytes behind the line break. Nothing follows
    // the closing boundary, so the loop ends there.
    for (std::size_t start = 0, end; (end = body.find(boundary, start)) != std::string::npos; start = end + 2) {
        const std::size_t headersEnd = body.find("\r\n\r\n", start), content = headersEnd + 4;
        // The second case is a blank line found only in a later part.
        if (headersEnd == std::string::npos || content > end)
            throw Refusal{InvalidParameter, "a part of the form has no content"};
        const std::string headers = body.substr(start, headersEnd - start);
        fields[quotedAfter(headers, "name=")] = body.substr(content, end - content);
        if (const std::string name = quotedAfter(headers, "filename="); !name.empty())
            fields["filename"] = name;
    }
    return fields;
}

} // namespace

std::string signedContent(const Request &request)
{
    // The query is decoded before it is signed, but a body counts exactly as it was sent.
    return request.body.empty() ? decodePercent(request.query) : request.body;
}

Json fieldsOf(const Request &request)
{
    if (request.header("Content-Type").rfind("multipart/form-data", 0) == 0)
        return partsOf(request.body);
    const std::string wrapping = "jsonObject=";
    if (request.body.rfind(wrapping, 0) == 0) {
        const std::string json = request.body.substr(wrapping.size());
        // Encrypted JSON comes as hexadecimal digits, which can't start with a brace.
        return objectIn(json[0] == '{' ? json : decryptDes(fromHex(json), deployment::text("ciphers.desKey")));
    }
    if (request.header("Content-Type").find("json") != std::string::npos && !request.body.empty())
        return objectIn(request.body);
    Json fields = Json::object();
    for (const std::string &pair : split(request.body.empty() ? request.query : request.body, '&')) {
        // Both limits serve a pair without "=": for "a" the name is "a" and the value empty. Of
        // pairs with the same name the last one wins.
        const auto sign = std::min(pair.find('='), pair.size());
        fields[pair.substr(0, sign)] = decodePercent(pair.substr(std::min(sign + 1, pair.size())));
    }
    return fields;
}

std::string addressOf(const Call &call, const std::string &path)
{
    const std::string host = call.request.header("Host"), root = "localhost";
    // Cuts a service's own name off: "x.localhost:8443" becomes "localhost:8443". The port stays.
    const std::size_t name = isForService(call.request) ? host.find(root) : 0;
    return "https://" + host.substr(name) + "/" + path;
}

const Json &wrappedFields(const Call &call)
{
    const auto data = call.fields.find("data");
    if (data == call.fields.end() || !data->is_object())
        throw Refusal{InvalidParameter, "\"data\" is missing or no object"};
    // The reference points into the call's fields and lasts as long as they are unchanged.
    return *data;
}

Json withGaps(Json record, std::int64_t number, std::initializer_list<const char *> members)
{
    for (const char *const name : members) {
        const auto member = record.find(name);
        if (member == record.end())
            continue;
        // Numbers 1 to 4 give 0 to 3, and 5 starts again with the full record. The last case makes
        // an empty value of the member's own type, so a number becomes 0 and a text "".
        switch ((number + 3) % 4) {
        case 0:
            break;
        case 1:
            record.erase(member);
            break;
        case 2:
            *member = nullptr;
            break;
        default:
            *member = Json(member->type());
        }
    }
    return record;
}

Json unordered(const Json &list)
{
    // 1, 3, 5, ..., 4, 2, 0
    Json mixed = Json::array();
    for (std::size_t i = 1; i < list.size(); i += 2)
        mixed.push_back(list[i]);
    // Even places, backwards. Five items come out as 1, 3, 4, 2, 0. The test before the decrement
    // keeps the unsigned index from wrapping.
    for (std::size_t i = (list.size() + 1) / 2; i-- > 0;)
        mixed.push_back(list[2 * i]);
    return mixed;
}

bool isGoing(std::size_t page, std::size_t pageSize, std::size_t count)
{
    // With 10 items and pages of 10, the client sees a full first page and asks for a second,
    // which is empty. With 9 it has no reason to ask.
    return page == 1 && count >= pageSize;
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
    // A member that is present but no text is still refused.
    return fields.contains(name) ? text(fields, name) : "";
}

int integer(const Json &fields, const std::string &name)
{
    const auto found = fields.find(name);
    if (found == fields.end() || !found->is_number_integer())
        throw Refusal{InvalidParameter, "\"" + name + "\" is missing or not a whole number"};
    return *found;
}

std::int64_t wholeNumber(const Json &fields, const std::string &name)
{
    const auto found = fields.find(name);
    // A number is written out first, so 5 and "5" take the same way. 5.5 and true leave characters
    // unread and are refused.
    const std::string digits = found == fields.end() ? ""
                               : found->is_string()  ? found->get<std::string>()
                                                     : found->dump();
    char *end = nullptr;
    const std::int64_t value = std::strtoll(digits.c_str(), &end, 10);
    if (digits.empty() || *end != '\0')
        throw Refusal{InvalidParameter, "\"" + name + "\" is missing or not a whole number"};
    return value;
}

} // namespace testbed
