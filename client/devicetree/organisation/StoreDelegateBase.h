#pragma once

#include <QTreeView>

#include <functional>

class DelegateStore;
class ModelStore;
class WaitingRows;

// The view of an organisation's branches and cameras, with its model and delegate. It loads a branch when the operator
// opens it; the owner starts it off with loadRootBranch(GetModel()).
//
// All trees receive the same signals of the data core. `pObj` is the model that asked, so each takes only its own.
class StoreDelegateBase : public QTreeView
{
    Q_OBJECT

public:
    explicit StoreDelegateBase(QWidget *parent = nullptr);

    ModelStore *GetModel() const { return m_model; }
    DelegateStore *GetDelegate() const { return m_delegate; }

    // As a left click does.
    void selectForMenu(const QModelIndex &index);

signals:
    void signalStoreNodeDoubleClick(QString orgId, QString orgName);
    void signalDeviceNodeDoubleCllick(QString deviceId, QString deviceName);
    void signalMore(QModelIndex aIndex, QPoint point, void *pObj);
    void signalDevLabel(QString devId, QPoint pos);
    void signalStoreLabel(QString storeId, QPoint pos);
    void signalToastNotice(QString strMsg);

public slots:
    void slotExpandTree(QModelIndex aIndex);
    void slotExpand(QModelIndex aIndex);
    void slotGetDeviceList(QString strStroeId);
    void slotGetChildren(QModelIndex aIndex);
    void slotGetBmsStoreRootItems(QString strRootStoreId, void *pObj);
    void slotGetBmsStoreItems(QString strStroeId, QVector<QString> vtStoreIds, QVector<QString> vtDeviceIds, bool bMore,
                              void *pObj);
    void slotGetBranchPage(QString strStroeId, QVector<QString> vtStoreIds, QVector<QString> vtDeviceIds, void *pObj);
    void slotBranchLoading(QString strStroeId, bool isLoading, void *pObj);
    void slotGetDeviceOnlineCount(QString strStoreId, QString strMsg, void *pObj);
    void slotGetBranchCameraList(QString strStroeId, QVector<QString> vtDeviceIds, void *pObj, bool bMore);
    void slotUpdateStoreStatus(QString strStroeId, void *pObj);
    void slotUpdateStoreTotals(QString strStoreId, void *pObj);
    void slotSgRemoveDevice(QString strDeviceId, void *pObj);
    void slotResetModel(void *pObj);
    void slotUpdateDeviceName(QString strDeviceId, QString strDeviceName);
    void slotNotifySortRoleChange();
    void slotNotifyStoreTreeLayoutChange();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void addRows(const std::function<void()> &add);

    DelegateStore *const m_delegate;
    ModelStore *const m_model;
    WaitingRows *const m_waiting; // the branches that are being loaded
};
