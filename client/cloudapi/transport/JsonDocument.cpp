/*
 * Parses a string with JsonCpp; both ways in which the library reports failure, a false result and
 * an exception, become an empty optional.
 */
#include "cloudapi/transport/JsonDocument.h"

#include <memory>

namespace iot {

std::optional<Json::Value> readDocument(const std::string &text)
{
    const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
    Json::Value document;
    try {
        if (reader->parse(text.data(), text.data() + text.size(), &document, nullptr))
            return document;
    } catch (const Json::Exception &) {
    }
    return std::nullopt;
}

} // namespace iot
