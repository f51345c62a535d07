#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/devices/OsdText.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxNetManager.h"

#include <Tervain/Logger.h>

#include <QColor>

// Lays the custom on-screen text out and sends it to a camera. Positions are in 1/10000 of the video's size.

namespace {

constexpr int leftEdge = 300;
constexpr int rightEdge = 9800;
constexpr int bottomLine = 9500;
constexpr int unitWidth = 120; // of a byte for the own families, of a UTF-16 unit for Jx cameras
constexpr int ownLineHeight = 450;
constexpr int jxLineHeight = 700;
constexpr int mostJxLines = 5;
constexpr int firstPositionedId = 100;
constexpr int firstExtraLeftId = 200;

// The lines of the block end at the right edge, and the last one is at the bottom.
QPoint positionInBlock(int length, int linesBelow, int lineHeight)
{
    return {qMax(0, rightEdge - unitWidth * length), bottomLine - lineHeight * linesBelow};
}

int sendToOwnDevice(const std::string &deviceId, const std::string &deviceToken, OsdTextMap texts)
{
    iot::bms::UpdateCustomOsdReq request;
    request.mutable_data()->set_deviceid(deviceId);
    iot::bms::CustomOsdData &items = *request.mutable_data()->mutable_data();
    const auto addItem = [&items](int id, const QString &text, const QColor &color, QPoint position) {
        iot::bms::CustomOsdItem &item = *items.add_osd();
        item.set_id(id);
        item.set_name(osdBytes(text));
        item.set_status(1);
        for (const int component : {color.red(), color.green(), color.blue()})
            item.add_color(component);
        item.mutable_pos()->add_location(position.x());
        item.mutable_pos()->add_location(position.y());
    };

    // Several lower left texts keep their positions, or they would cover each other.
    const std::vector<OsdTextItem> &left = texts[OSD_LEFT_BOTTOM];
    for (int i = 0; i < int(left.size()); ++i)
        addItem(i == 0 ? 0 : firstExtraLeftId + i - 1, left[i].text, Qt::white,
                left.size() == 1 ? QPoint(leftEdge, bottomLine) : QPoint(left[i].x, left[i].y));
    const int blockSize = int(texts[OSD_RIGHT_BOTTOM].size());
    int id = 0;
    for (const OsdTextItem &line : texts[OSD_RIGHT_BOTTOM]) {
        ++id;
        addItem(id, line.text, Qt::white,
                positionInBlock(int(osdBytes(line.text).size()), blockSize - id, ownLineHeight));
    }
    id = firstPositionedId;
    for (const OsdTextItem &line : texts[OSD_POSITIONED])
        addItem(id++, line.text, Qt::green, {line.x, line.y});

    iot::bms::CommResp reply;
    return CRestApiInterface::Instance()->UpdateCustomOsd(deviceToken, request, reply);
}

int sendToJxDevice(const QString &deviceId, OsdTextMap texts)
{
    QJsonArray items;
    const auto addItem = [&items](const QString &text, QPoint position) {
        const QJsonObject pos = {{"x", position.x()}, {"y", position.y()}};
        items.append(QJsonObject{{"text", text}, {"pos", pos}, {"on", true}});
    };

    // The first item is always read back as the lower left text.
    const std::vector<OsdTextItem> &block = texts[OSD_RIGHT_BOTTOM];
    if (texts[OSD_LEFT_BOTTOM].size() == 1)
        addItem(texts[OSD_LEFT_BOTTOM].front().text, {leftEdge, bottomLine});
    else if (!block.empty())
        addItem({}, {leftEdge, bottomLine});
    const int blockSize = int(block.size());
    for (int i = 0; i < qMin(blockSize, mostJxLines); ++i)
        addItem(block[i].text, positionInBlock(block[i].text.size(), blockSize - 1 - i, jxLineHeight));

    const QJsonObject channels = {{"0", QJsonObject{{"osd_text", items}}}};
    return JxNetManager::GetInstance()->setAiDocumentConfig(deviceId, {{"channels", channels}});
}

} // namespace

bool QvCore::changeOSDTextInfo(std::string deviceId, std::string deviceToken)
{
    const OsdTextMap texts = QvDataCore::GetInstance()->getOsdTextMap();
    const QString id = QString::fromStdString(deviceId);
    const int family = DeviceMgr::GetInstance()->GetDevice(id)->type;
    if (!isOwnFamily(family) && family != DEVICE_FACTORY_JX)
        return false;
    const int status = isOwnFamily(family) ? sendToOwnDevice(deviceId, deviceToken, texts) : sendToJxDevice(id, texts);
    if (status != 0)
        Log::warn("QvCore::changeOSDTextInfo", "UpdateCustomOsd error, return is {}", status);
    return status == 0;
}
