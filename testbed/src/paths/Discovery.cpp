/*
 * Answers the service discovery: the request is checked against a signature made with the start-up
 * key, and the reply lists the services by name with their URLs. The signature chain starts from
 * the UTC day of the request's own timestamp, so the date helper and the signed content must use
 * the same value.
 */
#include "../Checks.h"
#include "../Crypto.h"
#include "../Hosts.h"
#include "../Paths.h"

#include <ctime>

namespace testbed {

namespace {

// Eight digits for the UTC day of a time in milliseconds: 86400000 gives "19700102". The buffer
// has a ninth place for the terminating null.
std::string utcDate(std::int64_t milliseconds)
{
    const std::time_t seconds = milliseconds / 1000;
    std::tm date = {};
    gmtime_r(&seconds, &date);
    char text[9];
    std::strftime(text, sizeof text, "%Y%m%d", &date);
    return text;
}

// Discovery precedes all other requests and has its own signature scheme, with the start-up key.
void checkSignature(const Json &fields, const Json &address)
{
    const ProductKey start = productKey("start");
    if (text(address, "product_key") != start.key)
        throw Refusal{WrongSignature, "\"product_key\" is not the key for the start"};
    const std::string time = text(fields, "timestamp");
    // The hash depends on the order and spelling of these parts, so they must stay exactly as the
    // client joins them.
    const std::string content = "id=" + text(fields, "request_id") + "&key=" + start.key +
                                "&mac=" + text(address, "device_unique") + "&ver=" + text(address, "version") +
                                "&time=" + time;
    // The results are chained as raw bytes: secret and day make the day key, that and "dns-server"
    // the next key, and that one signs the hash of the content. Only the final result is turned
    // into hex.
    const std::string dayKey = hmacSha256(start.secret, utcDate(std::atoll(time.c_str())));
    const std::string signature = hmacSha256(hmacSha256(dayKey, "dns-server"), sha256(content));
    if (text(fields, "sign") != hex(signature))
        throw Refusal{WrongSignature, "\"sign\" does not fit the content with the SHA-256 " + hex(sha256(content))};
}

// Service discovery.
Reply addresses(Call &call)
{
    const Json address = Json::parse(text(call.fields, "request_address"), nullptr, false);
    checkSignature(call.fields, address);
    Json services = Json::array();
    for (const auto &[name, host] : {std::pair("bms_server_ip", "organisation"),
                                     {"drune_server_ip", "gateway"},
                                     {"camera_setting_server_ip", "devices"},
                                     {"api_server_ip", "recordings"},
                                     {"auto_update_server_ip", "updates"}})
        services.push_back({{"name", name}, {"url", hostOf(call, host)}});
    return answer(200, {{"timestamp", std::to_string(now())},
                        {"request_id", call.fields["request_id"]},
                        {"addresses", {{"china", services}}}});
}

} // namespace

void addDiscovery(Paths &paths)
{
    paths.add("POST", "service/platform/global/address", openToAll, addresses);
}

} // namespace testbed
