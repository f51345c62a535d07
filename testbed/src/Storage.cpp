/*
 * Answers requests to two buckets of object storage. Reports are kept in the state as clients put
 * them there, whereas the list of recordings and the clips are worked out from the time and
 * footage of a camera. isForStorage() tells which requests belong here; answerOfStorage() then
 * finds bucket and key, checks the signed address and stores, lists or returns an object. What
 * does not hold is thrown as a Refusal.
 */
#include "Storage.h"

#include "Cameras.h"
#include "Crypto.h"
#include "MediaStream.h"
#include "Texts.h"

#include <Deployment/Deployment.h>

#include <ctime>
#include <map>

namespace testbed {

const StorageAccount recordingsAccount = {"CAMERARECORDINGS0001", "h2VnZQ8sXw4bTq6yLr9dMf1kJp3cGa5eUo7iNv0x",
                                          "cn-east-1"};

namespace {

constexpr char reportsBucket[] = "qe-varto"; // where clients leave reports of crashes
constexpr std::size_t keysOnPage = 1000;
constexpr std::int64_t week = 7 * 24 * 60 * 60, tolerance = 15 * 60; // in seconds

struct Place
{
    std::string bucket;
    std::string key;
};

// The parameters of a query, as they stand there.
using Parameters = std::map<std::string, std::string>;

// Host "qe-varto.localhost:24443" with path "a/b" gives bucket "qe-varto" and key "a/b". Host
// "localhost:24443" with path "camera.recordings/a/b" takes the bucket from the path and gives key
// "a/b". A path without a slash is a bucket with an empty key; min() keeps substr() from throwing
// there.
Place placeOf(const Request &request)
{
    const std::string host = request.header("Host"), &path = request.path;
    const std::size_t name = host.find(".localhost");
    if (name != std::string::npos)
        return {host.substr(0, name), path};
    const std::size_t slash = std::min(path.find('/'), path.size());
    return {path.substr(0, slash), path.substr(std::min(slash + 1, path.size()))};
}

StorageAccount accountOf(const std::string &bucket)
{
    if (bucket == recordingsBucket)
        return recordingsAccount;
    return {deployment::text("storage.accessKeyId"), deployment::text("storage.secretKey"), "us-east-1"};
}

// "a=1&b&a=2" gives "2" for a and an empty value for b: a parameter without a sign counts as
// empty, and the last of two with one name stays.
Parameters parametersOf(const Request &request)
{
    Parameters found;
    for (const std::string &pair : split(request.query, '&')) {
        const std::size_t sign = std::min(pair.find('='), pair.size());
        found[pair.substr(0, sign)] = pair.substr(std::min(sign + 1, pair.size()));
    }
    return found;
}

// The time is in UTC, hence timegm() and not mktime(). A text of another form gives 0, which
// checkAddress() refuses as long expired.
std::int64_t secondsOf(const std::string &time)
{
    std::tm parts = {};
    return strptime(time.c_str(), "%Y%m%dT%H%M%SZ", &parts) ? timegm(&parts) : 0;
}

// Repeats the computation of AWS Signature Version 4 for a presigned URL. The parameters have to
// be sorted by name, which the map does, and stay encoded as they were sent. The signature itself
// is left out, as it cannot cover itself.
std::string signatureFor(const Request &request, const Parameters &parameters, const std::string &time,
                         const StorageAccount &account)
{
    std::string query;
    for (const auto &[name, value] : parameters) {
        if (name != "X-Amz-Signature")
            query += (query.empty() ? "" : "&") + name + "=" + value;
    }
    // Method, path, query, the one signed header with an empty line after it, the list of signed
    // headers and the payload. Every line break counts, since a hash of this text is signed. The
    // body is not covered, as the fixed word at the end says.
    const std::string canonical = request.method + "\n/" + encodePercent(request.path) + "\n" + query +
                                  "\nhost:" + request.header("Host") + "\n\nhost\nUNSIGNED-PAYLOAD";
    const std::string day = time.substr(0, 8);
    std::string key = "AWS4" + account.secretKey;
    // Each result is the key of the next step, in raw bytes. The order of day, region, service and
    // closing word is part of the standard; hex digits are made from the last result alone.
    for (const std::string &part : {day, account.region, std::string("s3"), std::string("aws4_request")})
        key = hmacSha256(key, part);
    return hex(hmacSha256(key, "AWS4-HMAC-SHA256\n" + time + "\n" + day + "/" + account.region + "/s3/aws4_request\n" +
                                   hex(sha256(canonical))));
}

// A presigned URL is valid for anybody until it expires.
void checkAddress(const Request &request, const StorageAccount &account)
{
    // Not const, as [] adds an empty entry for a missing parameter. That does not disturb the
    // signature: a missing date, duration or credential is refused before the map is signed, and
    // X-Amz-Signature is skipped there.
    Parameters parameters = parametersOf(request);
    const std::string time = parameters["X-Amz-Date"];
    const std::int64_t start = secondsOf(time), present = now() / 1000,
                       duration = std::strtoll(parameters["X-Amz-Expires"].c_str(), nullptr, 10);
    // An address signed at 12:00 for 600 seconds holds from 11:45 to 12:10, both included. The
    // tolerance is for a client whose clock is ahead. A missing or unreadable duration is 0 and is
    // refused.
    if (duration < 1 || duration > week || present < start - tolerance || present > start + duration)
        throw Refusal{NoSuchPath, "the address does not hold yet, no longer, or for more than a week"};
    // The slashes in the credential usually arrive as "%2F", so it is decoded first. The slash
    // after the id keeps a longer id with the same beginning from matching.
    if (decodePercent(parameters["X-Amz-Credential"]).rfind(account.accessKeyId + "/", 0) != 0)
        throw Refusal{NoSuchPath, "X-Amz-Credential does not name the account of the bucket"};
    if (parameters["X-Amz-Signature"] != signatureFor(request, parameters, time, account))
        throw Refusal{NoSuchPath, "X-Amz-Signature does not fit the request"};
}

// Below "<account>/<serial number>/2024/01/31". A clip begins ten seconds after each full minute, so that the last one
// ends on the next day.
std::vector<std::string> clipsBelow(State &state, const std::string &prefix)
{
    const std::vector<std::string> parts = split(prefix, '/');
    if (parts.size() != 5 || parts[0] != recordingsAccount.accessKeyId)
        return {};
    // The clock and time zone of this machine decide which minutes of the day have passed, applied
    // to the time of the camera.
    const std::time_t present = timeOf(cameraWith(state, parts[1])) / 1000;
    std::tm local = {};
    char end[16];
    std::strftime(end, sizeof end, "%Y%m%d%H%M", localtime_r(&present, &local));

    constexpr int minutes = 24 * 60;
    const auto hourAndMinute = [](int minute) { // "0709"
        // Minute 429 is 7 hours and 9 minutes: 10000 + 700 + 9 = 10709, and without its first
        // digit "0709". The 10000 keeps the leading zeros.
        return std::to_string(10000 + minute / 60 * 100 + minute % 60).substr(1);
    };
    const std::string day = parts[2] + parts[3] + parts[4];
    std::vector<std::string> keys;
    for (int minute = 0; minute < minutes; ++minute) {
        const std::string start = day + hourAndMinute(minute);
        // Both texts have twelve digits from year to minute, so their order as text is their order
        // in time. At 07:09 the last clip listed is the one of 07:08; a past day has all 1440, a
        // future one none.
        if (start < end)
            keys.push_back(prefix + "/rec" + start + "10_" + hourAndMinute((minute + 1) % minutes) + "10.mp4");
    }
    return keys;
}

// list() goes on after a marker, so it relies on keys that come in ascending order.
std::vector<std::string> keysBelow(State &state, const std::string &bucket, const std::string &prefix)
{
    if (bucket == recordingsBucket)
        return clipsBelow(state, prefix);
    std::vector<std::string> keys;
    for (const auto &report : state.reports) {
        if (report.first.rfind(prefix, 0) == 0)
            keys.push_back(report.first);
    }
    return keys;
}

std::string escaped(const std::string &text)
{
    std::string xml;
    for (const char character : text)
        xml += character == '&' ? "&amp;" : character == '<' ? "&lt;" : std::string(1, character);
    return xml;
}

// In pages, as long as their keys are.
Reply list(State &state, const std::string &bucket, Parameters parameters)
{
    // The marker is the last key a client has, so the page begins with the first key after it.
    const std::string marker = decodePercent(parameters["marker"]);
    const std::size_t most =
        std::min(keysOnPage, std::size_t(std::strtoul(parameters["max-keys"].c_str(), nullptr, 10)));
    std::size_t count = 0;
    bool isTruncated = false;
    std::string contents;
    for (const std::string &key : keysBelow(state, bucket, decodePercent(parameters["prefix"]))) {
        if (key <= marker)
            continue;
        // Set when one more key turns up after the page is full. With exactly 1000 keys left the
        // page is complete and not truncated; with 1001 it holds 1000 and is.
        isTruncated = count == most;
        if (isTruncated)
            break;
        contents += "<Contents><Key>" + escaped(key) + "</Key></Contents>";
        ++count;
    }
    Reply reply;
    reply.type = "application/xml";
    reply.body = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<ListBucketResult><Name>" + bucket +
                 "</Name><IsTruncated>" + (isTruncated ? "true" : "false") + "</IsTruncated>" + contents +
                 "</ListBucketResult>";
    return reply;
}

// A minute of video. Its key is "<account>/<serial>/<year>/<month>/<day>/rec<local start time>_<end time>.mp4".
Reply clip(State &state, const std::string &key)
{
    const std::vector<std::string> parts = split(key, '/');
    std::tm local = {};
    // Lets mktime() find out whether summer time applied on that day.
    local.tm_isdst = -1;
    // strptime() stops after the seconds and leaves "_071010.mp4" unread. The length is a minute
    // in any case, so the end time in the name is not needed.
    if (parts.size() != 6 || !strptime(parts.back().c_str(), "rec%Y%m%d%H%M%S", &local))
        throw Refusal{NoSuchPath, "the bucket has no such object"};
    const std::int64_t start = std::mktime(&local) * 1000;
    return mediaStream(state, cameraWith(state, parts[1]), Container::Mp4, {start, start + 60 * 1000});
}

Reply object(State &state, const Place &place)
{
    if (place.bucket == recordingsBucket)
        return clip(state, place.key);
    const auto report = state.reports.find(place.key);
    if (report == state.reports.end())
        throw Refusal{NoSuchPath, "the bucket has no such object"};
    Reply reply;
    reply.type = "application/octet-stream";
    reply.body = report->second;
    return reply;
}

} // namespace

bool isForStorage(const Request &request)
{
    const std::string bucket = placeOf(request).bucket;
    return bucket == reportsBucket || bucket == recordingsBucket;
}

Reply answerOfStorage(Call &call)
{
    const Request &request = call.request;
    const Place place = placeOf(request);
    // Comes before all else, so a refused request neither changes the reports nor learns of them.
    checkAddress(request, accountOf(place.bucket));
    // A second PUT to the same key replaces the report. For the recordings a PUT goes on to the
    // refusal below.
    if (request.method == "PUT" && !place.key.empty() && place.bucket == reportsBucket) {
        call.state.reports[place.key] = request.body;
        return {};
    }
    // Asks about the bucket itself; that the address passed the check is the whole answer.
    if (request.method == "HEAD" && place.key.empty())
        return {};
    if (request.method != "GET")
        throw Refusal{NoSuchPath, "the bucket does not do this"};
    return place.key.empty() ? list(call.state, place.bucket, parametersOf(request)) : object(call.state, place);
}

} // namespace testbed
