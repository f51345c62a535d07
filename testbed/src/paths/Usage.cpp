#include "../Checks.h"
#include "../Crypto.h"
#include "../Paths.h"

#include <Deployment/Deployment.h>

// Usage reports. They are checked and dropped.
namespace testbed {

namespace {

// Reports come with the signature of the organisation service, or with that of the platform and one of their own.
void signedReport(Call &call)
{
    const Request &request = call.request;
    if (!request.header("Accept-Sign").empty())
        return signedIn(call);
    signedInAtPlatform(call);
    const std::string key = hex(md5("tamberlisk:" + deployment::text("videoPlatform.eventSigningKey")));
    if (request.header("AppKey") != "tamberlisk" || request.header("OsVersion").empty() ||
        request.header("EventSign") != hex(md5(key + ":" + request.header("Timestamp"))))
        throw Refusal{WrongSignature, "AppKey, OsVersion or EventSign is wrong"};
}

Reply noteEvent(Call &call)
{
    text(call.fields, "eventId");
    return answer(0);
}

} // namespace

void addUsage(Paths &paths)
{
    paths.add("POST", "event/statistic/addEventWithToken", signedReport, noteEvent);
}

} // namespace testbed
