#include "cloudapi/settings/CapabilitySet.h"

#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/settings/SettingNames.h"
#include "cloudapi/transport/MessageJson.h"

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
        iot::api::CapabilitySetSupported words;
        if (JsonToProto(attribute.value(), words) == 0)
            set.m_words.assign(words.desc().begin(), words.desc().end());
        return set;
    }
    return std::nullopt;
}

} // namespace qv
