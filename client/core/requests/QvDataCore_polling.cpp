#include "core/QvDataCore.h"

#include "core/managers/MgrNetPoll.h"

#include <Tervain/Logger.h>

QvStatus QvDataCore::RequestPollDelPollSetting(QString id)
{
    Log::info("QvDataCore", "RequestPollDelPollSetting");
    return m_mgrNetPoll->DelPollTask(id);
}

QvStatus QvDataCore::RequestPollGetPollSetting(void *model)
{
    Log::info("QvDataCore", "RequestPollGetPollSetting");
    return m_mgrNetPoll->GetPollTaskList(model);
}

QvStatus QvDataCore::RequestPollGetPollSettingInfo(QString id)
{
    Log::info("QvDataCore", "RequestPollGetPollSettingInfo");
    return m_mgrNetPoll->GetPollSettingInfoAsync(id);
}

QvStatus QvDataCore::UpdatePoolDeviceTree()
{
    Log::info("QvDataCore", "UpdatePoolDeviceTree");
    return RequestPollGetPollSetting(nullptr);
}
