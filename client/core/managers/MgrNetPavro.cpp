#include "core/managers/MgrNetPavro.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "core/devices/DeviceToken.h"
#include "records/Qv_DEVICE_INFO.h"

#include <Tervain/Logger.h>

namespace {

bool hasId(const Qv_DEVICE_INFO *device)
{
    return device && device->deviceId[0] != '\0';
}

iot::api::SectionEventListReq listRequest(const Qv_DEVICE_INFO &device, qint64 startTime, qint64 endTime)
{
    iot::api::SectionEventListReq request;
    request.set_device_id(device.deviceId);
    request.set_token(device.detail.token);
    request.set_cloud_did(device.detail.cloudId);
    request.set_start_time(startTime);
    request.set_end_time(endTime);
    if (device.nationalStandard)
        request.set_gb_flag(device.abilities.cloudSource ? "true" : "false");
    return request;
}

} // namespace

int MgrNetPavro::SectionList(const Qv_DEVICE_INFO *device, qint64 startTime, qint64 endTime)
{
    const QMutexLocker lock(&m_listLock);
    m_sections.clear_section_list();
    if (!hasId(device)) {
        Log::error("MgrNetPavro::SectionList", "{} get SectionList deviceId is null", __LINE__);
        return 0;
    }
    iot::api::SectionEventListReq request = listRequest(*device, startTime, endTime);
    return sendWithValidToken(request.device_id(), *request.mutable_token(), [&] {
        m_sections.clear_section_list(); // a refused attempt may have listed those of another region
        return CRestApiInterface::Instance()->SectionList(request, m_sections);
    });
}

int MgrNetPavro::EventList(const Qv_DEVICE_INFO *device, qint64 startTime, qint64 endTime)
{
    const QMutexLocker lock(&m_listLock);
    m_events.clear_event_list();
    if (!hasId(device)) {
        Log::error("MgrNetPavro::EventList", "{} get EventList, deviceId is null", __LINE__);
        return 0;
    }
    iot::api::SectionEventListReq request = listRequest(*device, startTime, endTime);
    return sendWithValidToken(request.device_id(), *request.mutable_token(),
                              [&] { return CRestApiInterface::Instance()->EventList(request, m_events); });
}
