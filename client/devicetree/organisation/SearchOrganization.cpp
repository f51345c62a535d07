#include "SearchOrganization.h"

#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "devicetree/Background.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"

#include <Tervain/Logger.h>

namespace {

void requestOnlineCount(const QString &branchId, void *model, const RequestGuard &guard)
{
    QJsonObject reply;
    if (JxNetManager::GetInstance()->onlineDevice(JxHttpData::GetInstance()->m_phone, branchId, reply) != 0) {
        Log::error("SearchOrganization::slotSetSearchResultInfo", "{} onlineDevice is error , strStroeId is {}",
                   __LINE__, branchId.toStdString());
    }
    QvDataCore *const core = QvDataCore::GetInstance();
    core->Deliver(guard, [=] {
        emit core->signalGetDeviceOnlineCount(branchId, JsonObjectToString(reply, QJsonDocument::Compact), model);
    });
}

} // namespace

SearchOrganization::SearchOrganization(QWidget *parent) : StoreDelegateBase(parent)
{
    connect(QvDataCore::GetInstance(), &QvDataCore::signalSearchResultInfo, this,
            &SearchOrganization::slotSetSearchResultInfo);
}

void SearchOrganization::slotSetSearchResultInfo(QString strMsg)
{
    GetModel()->setSearchResultInfo(strMsg);

    const QJsonArray branches = JsonObjectFromString(strMsg).value("data").toObject().value("branchList").toArray();
    runInBackground([branches, model = GetModel(), guard = RequestGuard(this, m_searches)] {
        for (const QJsonValue &branch : branches) {
            if (guard.isWanted())
                requestOnlineCount(GetJsonString(branch.toObject(), "id"), model, guard);
        }
    });
}
