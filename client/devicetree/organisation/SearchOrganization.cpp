/*
 * Fills a tree with the results of a search: the message is read for the cameras' labels first,
 * then handed whole to the model, and the online counts of the branches found are requested in the
 * background afterwards.
 */
#include "SearchOrganization.h"

#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "core/requests/OrganisationTree.h"
#include "devicetree/labels/Label.h"
#include "records/DeviceMgr.h"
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
    const QJsonObject found = GetJsonObject(JsonObjectFromString(strMsg), "data");
    for (const QJsonValue &camera : GetJsonArray(found, "cameraList")) {
        // Those of a branch that the tree has not loaded have none yet.
        if (const QJsonValue labels = camera["labelList"]; labels.isArray())
            keepLabels(*DeviceMgr::Instance()->GetDevice(camera["mac"].toString()), labelsFromJson(labels.toArray()));
    }
    GetModel()->setSearchResultInfo(strMsg);

    // Taken before the worker starts, so that it belongs to this result; the same guard goes to
    // the side-by-side requests and to each count loaded for the model.
    const RequestGuard guard(this, m_searches);
    runInBackground([branches = GetJsonArray(found, "branchList"), model = GetModel(), guard] {
        requestSideBySide(guard, branches.size(), [&](int index) {
            organisationtree::loadOnlineCount(branches[index]["id"].toString(), model, guard);
            return true;
        });
    });
}
