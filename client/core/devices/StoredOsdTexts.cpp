#include "core/devices/StoredOsdTexts.h"

#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/devices/OsdText.h"
#include "records/JsonValues.h"

namespace {

OSDLocationType locationOf(int id)
{
    if (id >= 1 && id < 100)
        return OSD_RIGHT_BOTTOM;
    return id >= 100 && id < 200 ? OSD_POSITIONED : OSD_LEFT_BOTTOM;
}

} // namespace

OsdTextMap readOsdTexts(const iot::bms::CustomOsdData &items)
{
    OsdTextMap texts;
    for (const iot::bms::CustomOsdItem &item : items.osd()) {
        const auto coordinate = [&](int i) { return i < item.pos().location_size() ? item.pos().location(i) : 0; };
        std::vector<OsdTextItem> &list = texts[locationOf(item.id())];
        // The first lower left text is the one that is edited, and it is written with id 0.
        list.insert(item.id() == 0 ? list.begin() : list.end(),
                    {osdText(item.name()), coordinate(0), coordinate(1),
                     JsonObjectFromString(QString::fromStdString(ProtoToJson(item, true)))});
    }
    return texts;
}

OsdTextMap readOsdTexts(const QJsonArray &elements)
{
    OsdTextMap texts;
    for (int i = 0; i < elements.size(); ++i) {
        const QJsonObject element = elements[i].toObject(), position = GetJsonObject(element, "pos");
        texts[i == 0 ? OSD_LEFT_BOTTOM : OSD_RIGHT_BOTTOM].push_back(
            {GetJsonString(element, "text"), GetJsonInt(position, "x"), GetJsonInt(position, "y"), element});
    }
    return texts;
}
