#include "SearchOrganization.h"

#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "core/requests/OrganisationTree.h"
#include "records/JsonValues.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/SideBySide.h"

SearchOrganization::SearchOrganization(QWidget *parent) : StoreDelegateBase(parent)
{
    connect(QvDataCore::Instance(), &QvDataCore::signalSearchResultInfo, this,
            &SearchOrganization::slotSetSearchResultInfo);
}

void SearchOrganization::slotSetSearchResultInfo(QString strMsg)
{
    GetModel()->setSearchResultInfo(strMsg);

    const QJsonObject found = GetJsonObject(JsonObjectFromString(strMsg), "data");
    const RequestGuard guard(this, m_searches);
    runInBackground([branches = GetJsonArray(found, "branchList"), model = GetModel(), guard] {
        requestSideBySide(guard, branches.size(), [&](int index) {
            organisationtree::loadOnlineCount(branches[index]["id"].toString(), model, guard);
            return true;
        });
    });
}
