#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/transport/MessageJson.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/devices/OsdText.h"
#include "core/devices/StoredOsdTexts.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"

#include <Brannock/RequestTimeLimit.h>
#include <Tervain/Logger.h>

#include <QColor>
#include <QSet>
#include <QtConcurrentRun>

#include <optional>

// Sends the custom on-screen text to a camera. Texts that the operator has not touched go as the camera has stored
// them; the others are shown, and new ones are laid out. Positions are in 1/10000 of the video's size.

namespace {

constexpr int leftEdge = 300;
constexpr int rightEdge = 9800;
constexpr int bottomLine = 9500;
constexpr int unitWidth = 120; // of a byte for the own families, of a UTF-16 unit for Jx cameras
constexpr int ownLineHeight = 450;
constexpr int jxLineHeight = 700;
constexpr int maxJxLines = 5;
constexpr int firstPositionedId = 100;

// The lines of the block end at the right edge, and the last one is at the bottom.
QPoint positionInBlock(int length, int linesBelow, int lineHeight)
{
    return {qMax(0, rightEdge - unitWidth * length), bottomLine - lineHeight * linesBelow};
}

// One of the texts that an own camera keeps. `color` is for a new one, `position` for one without a place.
iot::bms::CustomOsdItem ownItem(const OsdTextItem &line, const QColor &color, QPoint position)
{
    iot::bms::CustomOsdItem item;
    const bool isNew = line.stored.isEmpty();
    if (isNew) {
        for (const int component : {color.red(), color.green(), color.blue()})
            item.add_color(component);
    } else {
        JsonToProto(JsonObjectToString(line.stored, QJsonDocument::Compact).toStdString(), item);
    }
    if (isNew || osdText(item.name()) != line.text) {
        item.set_name(osdBytes(line.text));
        item.set_status(1);
    }
    if (!item.has_pos()) {
        item.mutable_pos()->add_location(position.x());
        item.mutable_pos()->add_location(position.y());
    }
    return item;
}

int sendToOwnDevice(const std::string &deviceId, const std::string &deviceToken, OsdTextMap texts)
{
    iot::bms::UpdateCustomOsdReq request;
    request.mutable_data()->set_deviceid(deviceId);
    iot::bms::CustomOsdData &items = *request.mutable_data()->mutable_data();
    for (const OsdTextItem &line : texts[OSD_LEFT_BOTTOM])
        *items.add_osd() = ownItem(line, Qt::white, {leftEdge, bottomLine});

    const std::vector<OsdTextItem> &block = texts[OSD_RIGHT_BOTTOM];
    for (int i = 0; i < int(block.size()); ++i) {
        const QPoint position =
            positionInBlock(int(osdBytes(block[i].text).size()), int(block.size()) - 1 - i, ownLineHeight);
        iot::bms::CustomOsdItem &item = *items.add_osd();
        item = ownItem(block[i], Qt::white, position);
        if (!block[i].stored.contains("pos"))
            item.set_id(i + 1);
    }

    const std::vector<OsdTextItem> &labels = texts[OSD_POSITIONED];
    QSet<int> usedIds;
    for (const OsdTextItem &label : labels)
        usedIds << label.stored["id"].toInt();
    int newId = firstPositionedId;
    for (const OsdTextItem &label : labels) {
        iot::bms::CustomOsdItem &item = *items.add_osd();
        item = ownItem(label, Qt::green, {label.x, label.y});
        if (!label.stored.isEmpty())
            continue;
        while (usedIds.contains(newId))
            ++newId;
        item.set_id(newId++);
    }

    iot::bms::CommResp reply;
    return CRestApiInterface::Instance()->UpdateCustomOsd(deviceToken, request, reply);
}

// One of the texts in a Jx camera's configuration. `position` is for a text without a place.
QJsonObject jxItem(const OsdTextItem &line, QPoint position)
{
    QJsonObject item = line.stored;
    if (item.isEmpty() || GetJsonString(item, "text") != line.text) {
        item["text"] = line.text;
        item["on"] = true;
    }
    if (!item.contains("pos"))
        item["pos"] = QJsonObject{{"x", position.x()}, {"y", position.y()}};
    return item;
}

int sendToJxDevice(const QString &deviceId, OsdTextMap texts)
{
    QJsonArray items;
    // The first item is always read back as the lower left text.
    const std::vector<OsdTextItem> &left = texts[OSD_LEFT_BOTTOM], &block = texts[OSD_RIGHT_BOTTOM];
    if (left.size() == 1 || !block.empty())
        items.append(jxItem(left.size() == 1 ? left.front() : OsdTextItem(), {leftEdge, bottomLine}));
    const int blockSize = int(block.size());
    for (int i = 0; i < qMin(blockSize, maxJxLines); ++i)
        items.append(jxItem(block[i], positionInBlock(block[i].text.size(), blockSize - 1 - i, jxLineHeight)));

    const QJsonObject channels = {{"0", QJsonObject{{"osd_text", items}}}};
    return JxNetManager::Instance()->setAiDocumentConfig(deviceId, {{"channels", channels}});
}

// The camera's present texts, or the `known` ones if the response leaves them out. Nothing if they could not be read.
std::optional<OsdTextMap> fetchTexts(const QString &deviceId, const std::string &deviceToken, bool isOwn,
                                     const OsdTextMap &known)
{
    if (!isOwn) {
        QJsonObject reply;
        if (JxNetManager::Instance()->getAiDocumentConfig(deviceId, &reply) != 0 || reply.isEmpty())
            return {};
        const QJsonObject channel = GetJsonObject(GetJsonObject(GetJsonObject(reply, "data"), "channels"), "0");
        return channel["osd_text"].isArray() ? readOsdTexts(GetJsonArray(channel, "osd_text")) : known;
    }
    iot::api::DeviceListByUserIdReq query;
    query.set_deviceid(deviceId.toStdString());
    query.set_oemcode(qv::GetPkByDeviceId(query.deviceid().c_str()));
    query.set_token(deviceToken);
    iot::api::DeviceListByUserIdResp reply;
    // This also asks for the camera's online state, which may fail or take long. The texts have arrived by then.
    const RequestTimeLimit limit(std::chrono::seconds(5));
    CRestApiInterface::Instance()->DeviceListByUserId(query, reply);
    if (reply.devicelist().empty())
        return {};
    const iot::api::SettingValues &settings = reply.devicelist(0).settingvalues();
    return settings.has_customosd() ? readOsdTexts(settings.customosd()) : known;
}

} // namespace

bool QvCore::changeOSDTextInfo(std::string deviceId, std::string deviceToken, std::optional<OSDLocationType> edited)
{
    const QString id = QString::fromStdString(deviceId);
    const int family = DeviceMgr::Instance()->GetDevice(id)->type;
    const bool isOwn = isOwnFamily(family);
    if (!isOwn && family != DEVICE_FACTORY_JX)
        return false;

    static QHash<QString, QFuture<int>> saves; // the last one of each camera
    QFuture<int> save = QtConcurrent::run([=, former = saves.value(id), texts = QvDataCore::Instance()->getOsdTextMap(),
                                           guard = RequestGuard()]() mutable {
        former.waitForFinished(); // or this would write back what that one replaces
        if (edited && guard.isWanted()) {
            std::optional<OsdTextMap> current = fetchTexts(id, deviceToken, isOwn, texts);
            if (!current)
                return -1;
            (*current)[*edited] = texts[*edited];
            texts = std::move(*current);
        }
        if (!guard.isWanted())
            return -1;
        return isOwn ? sendToOwnDevice(deviceId, deviceToken, texts) : sendToJxDevice(id, texts);
    });
    saves[id] = save;
    waitForBackground([=]() mutable { save.waitForFinished(); });
    const int status = save.result();
    if (status != 0)
        Log::warn("QvCore::changeOSDTextInfo", "UpdateCustomOsd error, return is {}", status);
    return status == 0;
}
