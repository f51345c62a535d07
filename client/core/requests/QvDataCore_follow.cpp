#include "core/QvDataCore.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "core/bridges/PlayerModule.h"
#include "core/bridges/VideoWall.h"
#include "core/managers/MgrDevThumbnail.h"
#include "core/managers/MgrNetSg.h"
#include "core/managers/MgrNetStore.h"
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

void QvDataCore::RequestSgFollowDevice(QString groupId, QString deviceId)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestSgFollowDevice") || !checkInternet(*this))
        return;
    iot::api::GetDeviceStarReq request;
    iot::api::GetDeviceStarResp star;
    request.set_cameraid(deviceId.toStdString());
    if (CRestApiInterface::Instance()->GetCameraStar(request, star) != 0 || !guard.isWanted())
        return;
    if (star.data() != "0" && star.data() != "1")
        return;
    const int status = star.data() == "0" ? m_mgrNetSg->slotSgAddDevice(deviceId, groupId, m_currentStoreId)
                                          : m_mgrNetSg->slotSgDelDevice(deviceId, groupId);
    if (status != 0)
        return;
    Deliver(guard, [=] {
        emit signalResetSgDevList();
        m_mgrDevThumbnail->RequestThumbnail(deviceId);
    });
}

void QvDataCore::RequestSgUnFollowDevice(QString groupId, QString deviceId)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestSgUnFollowDevice") || !checkInternet(*this))
        return;
    if (m_mgrNetSg->slotSgDelDevice(deviceId, groupId) == 0)
        Deliver(guard, [this] { emit signalResetSgDevList(); });
}

void QvDataCore::RequestSgRemoveDevice(QString deviceId, void *pObj)
{
    const RequestGuard guard;
    if (!isLoggedInFor("RequestSgRemoveDevice"))
        return;
    if (m_mgrNetStore->RemoveStoreDevice(DeviceMgr::GetInstance()->GetDevice(deviceId)->branchId, deviceId) != 0)
        return;
    Deliver(guard, [=] {
        const int windowIndex = videowall::stopPreviewOfDevice(deviceId);
        Pennock::GetInstance()->DeletePlayDeviceInfo(windowIndex, qv::GetCurUserId());
        emit signalSgRemoveDevice(deviceId, pObj);
    });
}
