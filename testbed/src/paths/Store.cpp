#include "../Checks.h"
#include "../Paths.h"

namespace testbed {

namespace {

// How long a player may stay idle or play on, in minutes, and where the guide for people is.
Reply clientConfiguration(Call &call)
{
    const Json settings = {{"playerIdleTime", 30},
                           {"operationGuideUrl", "https://" + call.request.header("Host") + "/guide"},
                           {"exceededPlayTimeLimt", 120}};
    const Json keys = Json::parse(text(call.fields, "keys"), nullptr, false);
    Json wanted = Json::object();
    for (const auto &[key, value] : settings.items()) {
        if (std::find(keys.begin(), keys.end(), key) != keys.end())
            wanted[key] = value;
    }
    return answer(0, wanted);
}

} // namespace

void addStore(Paths &paths)
{
    paths.add("POST", "ms/v1/client/config", signedForm, clientConfiguration);
}

} // namespace testbed
