#pragma once

#include "cloudapi/schema/Messages.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace qv {

// The capabilities of a device: a list of bit words, held in one of its attributes.
class CapabilitySet
{
public:
    // Empty when the device reports none. An unreadable set has no bits.
    static std::optional<CapabilitySet> in(const iot::bms::JsonSettingRsp &reply, const char *caller);

    // Whether any bit of the mask is set.
    bool has(std::size_t word, std::int64_t mask) const { return word < m_words.size() && (m_words[word] & mask) != 0; }

private:
    std::vector<std::int64_t> m_words;
};

} // namespace qv
