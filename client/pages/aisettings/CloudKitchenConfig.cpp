/*
 * Converts the kitchen configuration between its members and JSON. A table pairs each JSON key
 * with the boolean member it belongs to, and both directions walk that table, so they can't
 * disagree on a key. The alarm zone, the only member that is no boolean, is passed on separately
 * and unchanged.
 */
#include "pages/aisettings/CloudKitchenConfig.h"

#include "records/JsonValues.h"

namespace {

using Config = CloudKitchenConfig;

// A further flag needs a member and one entry here; reading and writing then both include it. The
// key text is what the cloud sees, so changing it changes the document.
constexpr std::pair<const char *, bool Config::*> flags[] = {{"on", &Config::on},
                                                             {"clothes_on", &Config::clothes_on},
                                                             {"cap_on", &Config::cap_on},
                                                             {"mask_on", &Config::mask_on},
                                                             {"smoke", &Config::smoke},
                                                             {"phone", &Config::phone},
                                                             {"bin_open", &Config::bin_open},
                                                             {"black", &Config::black},
                                                             {"white", &Config::white},
                                                             {"gray", &Config::gray},
                                                             {"red", &Config::red},
                                                             {"orange", &Config::orange},
                                                             {"yellow", &Config::yellow},
                                                             {"green", &Config::green},
                                                             {"dark_blue", &Config::dark_blue},
                                                             {"light_blue", &Config::light_blue},
                                                             {"purple", &Config::purple},
                                                             {"pink", &Config::pink},
                                                             {"brown", &Config::brown}};

} // namespace

// Overwrites all members, so nothing of an earlier configuration remains in a reused object.
void CloudKitchenConfig::fromJson(const QJsonObject &object)
{
    for (const auto &[key, flag] : flags)
        this->*flag = GetJsonBool(object, key);
    alarm_zone = GetJsonArray(object, "alarm_zone");
}

QJsonObject CloudKitchenConfig::toJson() const
{
    QJsonObject object{{"alarm_zone", alarm_zone}};
    // Flags that are off are written too, as false, so the object holds all keys of the table.
    for (const auto &[key, flag] : flags)
        object[key] = this->*flag;
    return object;
}
