/*
 * Picks the first capability attribute out of a reply and turns its text into words. An empty list
 * is only logged here; the loop then finds nothing.
 */
#include "cloudapi/settings/CapabilitySet.h"

#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/services/AttributeText.h"
#include "cloudapi/settings/SettingNames.h"

#include <Tervain/Logger.h>

namespace qv {

std::optional<CapabilitySet> CapabilitySet::in(const iot::bms::JsonSettingRsp &reply, const char *caller)
{
    if (reply.data().attributelist().empty())
        Log::write(spdlog::level::err, "QvNetwork", caller, "size less 0");
    for (const iot::bms::AttributeListItem &attribute : reply.data().attributelist()) {
        if (attribute.id() != AttributeId_capabilitySet)
            continue;
        CapabilitySet set;
        // Text that can't be read becomes zero words, so has() answers false for any bit.
        set.m_words = iot::capabilityWords(attribute.value()).value_or(std::vector<std::int64_t>());
        return set;
    }
    return std::nullopt;
}

} // namespace qv
