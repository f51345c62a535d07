#pragma once

#include "core/models/TreeNodes.h"
#include "devicetree/menus/PanelMenu.h"

// The context menu of the row that holds a branch's own cameras.
class PopupDeviceListFeature : public PanelMenu
{
    Q_OBJECT

public:
    enum Entry { Reload, Coordinates };

    explicit PopupDeviceListFeature(QWidget *parent = nullptr);

    void setStoreNode(const store_node &node, void *pObj);

private:
    void reload();

    STORE_ITEM_INFO m_group;
    void *m_treeContext = nullptr;
};

// Asks the main window to open the map editor for the branch of this row.
void configureBranchCoordinates(const STORE_ITEM_INFO &row);
