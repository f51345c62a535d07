/*
 * Builds the entries of the branch menu once, in the constructor, and then adapts them to a row.
 * setData stores the branch and the model, and the callbacks read these members only when an entry
 * is clicked, so they act on what setData stored last. It must therefore run before the menu is
 * offered for another branch.
 */
#include "PopupStoreFeature.h"

#include "core/QvCore.h"
#include "devicetree/menus/PopupDeviceListFeature.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/provisioning/DlgDistributionNetwork.h"

PopupStoreFeature::PopupStoreFeature(QWidget *parent) : PanelMenu(parent)
{
    buildMenu();
}

void PopupStoreFeature::buildMenu()
{
    addEntry(Reload, "pBtn_ReloadStore", tr("Reload StoreInfo"), ":/Orvane/Assets/Image/icon_ren.png",
             [this] { reload(); });
    addEntry(Coordinates, "pBtn_Coordinates", tr("Configure coordinates"), ":/Orvane/Assets/Image/icon_pzzb.png",
             [this] {
                 closeFrame();
                 configureBranchCoordinates(m_branch);
             });
    addEntry(Sort, "pBtn_Sort", tr("Show OnlineDeviceFirst"), ":/Orvane/Assets/Image/icon_px.png",
             [this] { emit signalShowDeviceSortFeature(true); });
    addEntry(OneKeyPoll, "pBtn_OneKeyPoll", tr("One Key Poll"), ":/Orvane/Assets/Image/HomeMenu/icon_yjlx.svg",
             [this] { onOneKeyPoll(); });
    addEntry(Labels, "pBtn_LabelEditor", tr("Device Label"), ":/DevLabel/Assets/Image/DevLabel/dev_sbbq.png", [this] {
        closeFrame();
        emit QvCore::Instance()->signalDeviceCustomLabelWgt();
    });
    addEntry(WifiProvisioning, "pBtn_WifiProvisioning", tr("Connect a camera to Wi-Fi"),
             ":/Orvane/Assets/Image/HomeMenu/icon_smpw.svg", [this] {
                 closeFrame();
                 DlgDistributionNetwork::showOverMainWindow();
             });
}

void PopupStoreFeature::setData(const store_node &copy, void *model)
{
    m_branch = copy.info;
    m_model = model;

    // Comes before the two lines below because it shows Labels again. For a branch at level 1,
    // Labels is switched on here and off two lines later.
    SwitchOrgMenu();
    entry(Sort)->setEnableVisible(copy.level == 0);
    entry(Labels)->setEnableVisible(copy.level == 0);
}

void PopupStoreFeature::showTreeEntries(bool show)
{
    // Sort is not in this list, so it keeps the visibility that setData gave it when the map menu
    // is chosen.
    for (const Entry id : {Reload, Coordinates, Labels, OneKeyPoll, WifiProvisioning})
        entry(id)->setEnableVisible(show);
}

void PopupStoreFeature::reload()
{
    closeFrame();
    loadBranch(m_branch.storeId, m_model);
}
