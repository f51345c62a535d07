#include "pages/web/ClientInfo.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/QvDataCore.h"
#include "globals/ClientVersion.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "records/StoreMgr.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/ComputerId.h"

QJsonObject clientInfo(const QJsonObject &request)
{
    const JxHttpData *session = JxHttpData::Instance();
    const QvDataCore *data = QvDataCore::Instance();
    const JxPermissionsManager *rights = JxPermissionsManager::Instance();
    const auto organisation = StoreMgr::Instance()->GetStore(data->GetManagerOrgId());
    const QJsonObject all{{"phone", QString(session->m_phone)},
                          {"token", QString(session->m_orgToken)},
                          {"orgId", data->GetManagerOrgId()},
                          {"branchId", data->GetManagerOrgId()},
                          {"orgName", data->GetManagerOrgName()},
                          {"branchName", data->GetManagerOrgName()},
                          {"areaId", organisation->GetAreaId()},
                          {"isSmsVisible", organisation->cloudMass.load()},
                          {"name", data->GetAccountName()},
                          {"roleId", rights->roleId.load()},
                          {"roleName", QString(rights->roleName)},
                          {"version", g_clientVersion},
                          {"systemType", "windows"}, // pages know no other type of desktop client
                          {"anfangToken", QString(session->m_authorizationToken)},
                          {"videoToken", qv::GetCurVirtualToken()},
                          {"deviceId", GetComputerId()}};

    QJsonObject wanted;
    for (const QJsonValue name : GetJsonArray(request, "params")) {
        if (all.contains(name.toString()))
            wanted[name.toString()] = all[name.toString()];
    }
    return wanted;
}
