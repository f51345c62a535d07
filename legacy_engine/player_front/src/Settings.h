#pragma once

#include <LegacyPlayer/IWJ2Player.h>

#include <map>
#include <vector>

// The settings of a player, which each new source gets as well.
class Settings
{
public:
    // Texts, lists and records are copied. Of several timelines, the first one counts. A null pointer forgets the one
    // that was kept, and changes no other setting.
    void keep(uint32_t id, const void *value);
    void forget(uint32_t id) { m_values.erase(id); }
    void forgetTexts();

    int number(uint32_t id) const;

    // In a fixed order, and with the initial value of what has not been set.
    void apply(IWJ2Player &player) const;

private:
    bool hasPictureBuffer() const;

    std::map<uint32_t, std::vector<uint8_t>> m_values; // what has been set; a text with its zero
};
