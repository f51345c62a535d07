#pragma once

#include "widgets/frames/WgtPopup.h"

#include <QModelIndex>

class JxModelStore;
class PopupStoreFeature;
class QTreeView;
class WaitingRows;

// A tree of branches without cameras, in which a double click chooses the branch whose face libraries are shown.
class JxSelectOrganization : public QWidget
{
    Q_OBJECT

public:
    explicit JxSelectOrganization(QWidget *parent = nullptr);

    // Loads the tree, unless it shows the signed-in account's organisation already.
    void RefreshRoot();

signals:
    void signalStoreNodeDoubleClick(QString orgId, QString orgName);

public slots:
    void slotExpand(QModelIndex aIndex);
    void slotGetBmsStoreRootItems(QString strRootStoreId, void *pObj);
    void slotGetBmsStoreItems(QString strStroeId, QVector<QString> vtStoreIds, QVector<QString> vtDeviceIds, bool bMore,
                              void *pObj);
    void slotResetModel(void *pObj);

private:
    QString rootId() const;
    void loadChildren(const QModelIndex &index);
    void showMenu(const QModelIndex &index, QPoint point);

    QTreeView *const m_tree;
    JxModelStore *const m_model;
    WaitingRows *const m_waiting; // the branches that are being loaded
    WgtPopup<PopupStoreFeature> *const m_menu;
};
