#pragma once

#include "Organisation.h"
#include "RequestFaults.h"
#include "Sessions.h"

#include <Testbed/Service.h>

#include <atomic>
#include <map>
#include <memory>
#include <string>

namespace testbed {

class Distance;
class Publisher;

// A stream of a second-family camera, as the requests for the camera control it. Read without the service's lock.
struct StreamLease
{
    std::atomic<std::int64_t> end{0}; // as now(); the stream ends then unless a client keeps it alive
    std::atomic<bool> isPaused{false};
};

// The service's state between requests. Requests are handled one at a time, so nothing here is locked.
struct State
{
    std::string folder; // of organisation.json and of the keys beside it
    Organisation organisation;
    Sessions sessions;
    RequestFaults faults;
    std::map<std::string, std::string> reports; // uploaded to object storage, by key
    Relay *relay = nullptr;
    Distance *distance = nullptr;
    PushHandler pushHandler = {};
    const Publisher *publisher = nullptr;
    std::map<std::string, std::shared_ptr<StreamLease>> leases = {}; // by the path of the stream
    int leaseSeconds = 30;

    // Does nothing while no push service runs.
    void push(const std::string &user, const Json &message) const
    {
        if (pushHandler)
            pushHandler(user, message.dump());
    }

    // Starts or prolongs it.
    StreamLease &keepStream(const std::string &path)
    {
        std::shared_ptr<StreamLease> &lease = leases[path];
        if (!lease)
            lease = std::make_shared<StreamLease>();
        lease->end = now() + leaseSeconds * 1000;
        return *lease;
    }
};

// The codes with which the service refuses, as its clients know them.
enum Code {
    WrongSignature = 401,
    NoSuchPath = 404,
    BrokenService = 500,
    PlatformTokenExpired = 1009,
    PlatformLoginMissing = 1014,
    InvalidParameter = 34001,
    WrongVerificationCode = 34019,
    SessionEnded = 34102,
    UnknownUser = 34111,
    DisabledUser = 34113,
    UnknownOrganisation = 34401,
    LabelStays = 34521,
    WrongPassword = 45105,

    // The video platform.
    DeviceIsOffline = 3006,
    DeviceIsAsleep = 3007,
    WrongBroadcastCode = 8005,
    TooManyTypes = 9208,
    TypeExists = 9209,
    DeviceHasMoved = 5100006,
    DeviceTokenExpired = 5200003
};

// Thrown wherever a request turns out to be invalid. The reason is for developers.
struct Refusal
{
    int code;
    std::string reason;
};

// A request that is being handled.
struct Call
{
    const Request &request;
    State &state;
    Json fields; // of the JSON body, the form or the query; the parts of the path that stand in braces, too
    bool isTokenForgotten = false;
    Json *account = nullptr; // the caller; set by the check signedIn
};

// The members of the JSON object, or the pairs of the form or query. The object may be the body, or a form's parameter
// "jsonObject", encrypted or not. Of a file in a multipart form the member "filename" holds the name.
Json fieldsOf(const Request &request);

// The bytes that a request's signature covers beside its path.
std::string signedContent(const Request &request);

// The URL of one of the service's paths, under the host name that the caller used, but not that of a single service.
std::string addressOf(const Call &call, const std::string &path);

// The member "data", in which some services want all parameters.
const Json &wrappedFields(const Call &call);

// The record with gaps among the members that a response may lack. Of four records in a row, the first has them all;
// they are missing in the second, null in the third, and "", 0, false or an empty list in the last.
// `number` says which of the four this is.
Json withGaps(Json record, std::int64_t number, std::initializer_list<const char *> members);

// Rearranges the items so that no member is sorted, for lists without a promised order.
Json unordered(const Json &list);

// Whether the first of several pages still counts an item that is gone when the client asks for the next. So the last
// page may be empty.
bool isGoing(std::size_t page, std::size_t pageSize, std::size_t count);

// A required string member.
std::string text(const Json &fields, const std::string &name);

// Empty when it isn't there.
std::string optionalText(const Json &fields, const std::string &name);

// A required integer member.
int integer(const Json &fields, const std::string &name);

// A required integer that may be written as a string, as in a form.
std::int64_t wholeNumber(const Json &fields, const std::string &name);

} // namespace testbed
