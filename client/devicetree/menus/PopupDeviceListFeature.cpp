/*
 * Offers to reload the cameras of a branch or to edit the branch's coordinates. setStoreNode must
 * come before the menu opens, since the actions read the row and the tree context that it stores.
 */
#include "PopupDeviceListFeature.h"

#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "devicetree/organisation/StoreNodes.h"
#include "globals/UsageEvents.h"
#include "records/StoreMgr.h"

PopupDeviceListFeature::PopupDeviceListFeature(QWidget *parent) : PanelMenu(parent)
{
    addEntry(Reload, "pBtn_ReloadDevices", tr("Reload Device List"), ":/Orvane/Assets/Image/HomeMenu/icon_cxjz.svg",
             [this] { reload(); });
    addEntry(Coordinates, "pBtn_Coordinates", tr("Configure coordinates"),
             ":/Orvane/Assets/Image/HomeMenu/icon_pzzb.svg", [this] {
                 closeFrame();
                 configureBranchCoordinates(m_group);
             });
}

void PopupDeviceListFeature::setStoreNode(const store_node &node, void *pObj)
{
    m_group = node.info;
    m_treeContext = pObj;
}

void PopupDeviceListFeature::reload()
{
    RecordEventAspect::Before(g_usageEvents.pc_monitor_organization_reload);
    closeFrame();
    reloadCameras(m_group.storeId, m_treeContext);
}

void configureBranchCoordinates(const STORE_ITEM_INFO &row)
{
    // Marks the id as a branch's; the camera menu sends 1 with a camera id.
    constexpr int branchKind = 0;
    // The row supplies id and name, but the coordinates come from the record in StoreMgr.
    const auto store = StoreMgr::Instance()->GetStore(row.storeId);
    emit QvCore::Instance()->signalConfigureCoordinates(row.storeId, row.name, branchKind, store->getLongitude(),
                                                        store->getLatitude());
}
