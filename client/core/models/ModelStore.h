#pragma once

#include "core/models/DevSortRole.h"
#include "core/models/StoreTreeModel.h"

#include <QStringList>

// The model of every organisation tree: the main tree, the search results, and the source trees and selected-camera
// lists of the label and polling editors. It is filled branch by branch, from the signals of QvDataCore; names and
// states come from the store and device registries. An id that is not in the tree changes nothing. Search results may
// show a branch or camera twice; then both rows change.
//
// A branch without child branches holds its cameras directly. A branch that has both holds its cameras in a group at
// row 0, followed by the child branches.
class ModelStore : public StoreTreeModel
{
    Q_OBJECT

public:
    enum ModelType { PlainTree = -1, PollingSource = 1, SelectedList = 2, LabelSource = 3 };
    enum ListMode { GivenDevices = 0, CheckedDevices = 1 };

    using StoreTreeModel::StoreTreeModel;

    // Once, right after construction.
    void setModelType(int type);
    int modelType() const { return m_modelType; }

    // Replaces the whole tree by this root.
    void AppendBmsRootItems(const QString &storeId);

    // Places the child branches and cameras of a branch. With `bMore` the service has more cameras than are listed.
    // Child branches keep what is loaded below them as long as the number of rows stays the same.
    void AppendBmsItems(const QString &strStroeId, const QVector<QString> &vtStoreIds,
                        const QVector<QString> &vtDeviceIds, bool bMore);

    // Places the first cameras of a branch whose others are on their way. Rows that are there already stay.
    void appendPage(const QString &storeId, const QVector<QString> &storeIds, const QVector<QString> &deviceIds);

    // Places the cameras of a branch's group.
    void AppendBmsBranchCameraList(const QString &strStroeId, const QVector<QString> &vtDeviceIds, bool bMore);

    // After the online states of a branch's own cameras have changed: counts them and updates their check boxes.
    void UpdateStoreStatus(const QString &strStroeId);

    // Takes the service's online counts of a branch and its child branches from the reply's JSON.
    void UpdateDeviceOnlineCount(const QString &storeId, const QString &reply);

    // Takes the camera totals of a branch and its child branches from the store registry.
    void updateTotals(const QString &storeId);

    void updateDeviceName(const QString &deviceId, const QString &name);
    void removeDevice(const QString &deviceId);

    // The branches whose totals include the cameras of this one, root first. If the tree does not have it, all branches
    // whose child branches are loaded.
    QStringList branchesCounting(const QString &storeId) const;

    // Replaces the whole tree by the branches and cameras in the JSON of a search reply.
    void setSearchResultInfo(const QString &reply);

    void clearModel();

    // `node` is only written when the index is valid.
    QModelIndex GetModeIndexByStoreId(store_node *&node, const QString &storeId, int type) const;
    QModelIndex GetModeIndexByDeviceId(store_node *&node, const QString &deviceId) const;

    // For the cameras in the data core's checked-device list. To change that list: untick, store the new list, tick.
    // Only the second call notifies the views.
    void untickSelectedDevices();
    void tickSelectedDevices();

    // Appends the ids of a SelectedList's rows; does nothing unless `type` is SelectedList too.
    void getCheckedDeviceIds(QStringList &ticked, QStringList &unticked, int type) const;

    // Rebuilds a flat list of unticked cameras: these, or with the mode CheckedDevices those in the data core's
    // checked-device list.
    void resetDeviceList(const QStringList &deviceIds, int mode);

    // Moves a row of the flat list.
    void pollDevSort(const QModelIndex &index, DEV_SORT_ROLE_E move);

    // Order the cameras of one node, or of all, by the data core's sort role.
    void sortDeviceRows(store_node *node);
    void notifySortRoleChange();

signals:
    void signalExpandStoreNode(QModelIndex aIndex);

private:
    int initialCheckState() const;
    std::vector<store_node *> rowsOf(int type, const QString &id) const;
    std::vector<STORE_ITEM_INFO> cameraInfos(const store_node &parent, const QVector<QString> &deviceIds) const;
    STORE_ITEM_INFO groupInfo(const QString &storeId, bool hasMore) const;
    void placeItems(store_node *branch, const QVector<QString> &storeIds, const QVector<QString> &deviceIds,
                    bool hasMore, bool isPartial);
    void placeRows(store_node *branch, std::vector<STORE_ITEM_INFO> rows);
    void addCameras(store_node *parent, const QVector<QString> &deviceIds);
    void arrangeCameras(store_node *parent);
    void updateStatus(store_node *node);
    void fillGroup(store_node *group, const QVector<QString> &deviceIds, bool hasMore);
    void updateCheckStates(store_node *node);
    void sortAllBelow(store_node *node);

    int m_modelType = PlainTree;
};
