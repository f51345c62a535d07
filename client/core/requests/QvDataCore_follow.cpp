#include "core/QvDataCore.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/managers/MgrNetSg.h"
#include "core/managers/MgrNetStore.h"
#include "core/upcalls/PlayerModule.h"
#include "core/upcalls/VideoWall.h"
#include "records/DeviceMgr.h"
#include "restmgr/RequestGuard.h"

#include <Pennock/Pennock.h>
#include <Tervain/Logger.h>

// The cameras that the user follows. The cloud facade keeps its token after a sign-out, so each request checks that
// somebody is signed in.

namespace {

bool checkInternet(QvDataCore &core)
{
    const bool isConnected = playermodule::isConnectedToInternet();
    if (!isConnected)
        emit core.signalShowNetworkNotConnect();
    return isConnected;
}

} // namespace

void QvDataCore::RequestSgDevList(bool notify, QString groupId, void *model)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestSgDevList"))
        return;
    iot::bms::GetStarCameraListResp response;
    if (const int status = m_mgrNetSg->GetSgDeviceList(response, groupId, notify); status != 0)
        Log::error("QvDataCore::RequestSgDevList", "{} sgDeviceList error, {}", __LINE__, status);
    else
        Deliver(guard, [=] { emit signalGetGroupDeviceList(groupId, response, model); });
}

bool QvDataCore::RequestSgFollowDevice(QString groupId, QString deviceId)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestSgFollowDevice") || !checkInternet(*this))
        return true;
    iot::api::GetDeviceStarReq request;
    iot::api::GetDeviceStarResp star;
    request.set_cameraid(deviceId.toStdString());
    const int found = CRestApiInterface::Instance()->GetCameraStar(request, star);
    if (!guard.isWanted())
        return true;
    if (found != 0 || (star.data() != "0" && star.data() != "1"))
        return false;
    const int status = star.data() == "0" ? m_mgrNetSg->slotSgAddDevice(deviceId, groupId, m_currentStoreId)
                                          : m_mgrNetSg->slotSgDelDevice(deviceId, groupId);
    if (status != 0)
        return false;
    Deliver(guard, [=] {
        emit signalResetSgDevList();
        m_mgrDevThumbnail->RequestThumbnail(deviceId);
    });
    return true;
}

bool QvDataCore::RequestSgUnFollowDevice(QString groupId, QString deviceId)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestSgUnFollowDevice") || !checkInternet(*this))
        return true;
    if (m_mgrNetSg->slotSgDelDevice(deviceId, groupId) != 0)
        return false;
    Deliver(guard, [this] { emit signalResetSgDevList(); });
    return true;
}

bool QvDataCore::RequestSgRemoveDevice(QString deviceId, void *pObj)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestSgRemoveDevice"))
        return true;
    if (m_mgrNetStore->RemoveStoreDevice(DeviceMgr::GetInstance()->GetDevice(deviceId)->branchId, deviceId) != 0)
        return false;
    Deliver(guard, [=] {
        const int windowIndex = videowall::stopPreviewOfDevice(deviceId);
        Pennock::GetInstance()->DeletePlayDeviceInfo(windowIndex, qv::GetCurUserId());
        emit signalSgRemoveDevice(deviceId, pObj);
    });
    return true;
}
