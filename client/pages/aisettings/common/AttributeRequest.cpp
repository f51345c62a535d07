/*
 * Collects attributes as id and JSON text pairs in one request, then sends them together. The add
 * functions all end in add(), which does the conversion; nothing leaves the client before send().
 */
#include "pages/aisettings/common/AttributeRequest.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/transport/MessageJson.h"
#include "restmgr/tools/Background.h"

AttributeRequest::AttributeRequest(const std::string &deviceId, const std::string &deviceToken)
{
    m_request.set_device_id(deviceId);
    m_request.set_token(deviceToken);
}

void AttributeRequest::add(int id, const google::protobuf::Message &value)
{
    iot::api::AttributeModel *attribute = m_request.add_attribute_list();
    attribute->set_id(id);
    attribute->set_value(ProtoToJson(value, true));
}

void AttributeRequest::addNumber(int id, int value)
{
    iot::api::AttributeVal number;
    number.set_value(value);
    add(id, number);
}

// Coordinates and ids travel as decimal strings, and the ids follow the corner order from 0: a
// third corner at (12, 40) becomes x "12", y "40", id "2".
void AttributeRequest::addRegion(const QPolygon &corners)
{
    iot::api::RegionIntrusionArea area;
    for (int i = 0; i < corners.size(); ++i) {
        iot::api::RegionIntrusionPoint *point = area.add_regionlist();
        point->set_x(std::to_string(corners[i].x()));
        point->set_y(std::to_string(corners[i].y()));
        point->set_id(std::to_string(i));
    }
    add(CANARY_REGION_INTRUSION_REGION_SETTING, area);
}

int AttributeRequest::send()
{
    // Stays -1, and so counts as a failure, unless the call delivers a status.
    int status = -1;
    waitForBackground([&] { status = CRestApiInterface::Instance()->UpdateJsonSettings(m_request, m_response); });
    return status;
}
