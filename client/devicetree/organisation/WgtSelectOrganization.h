#pragma once

#include "core/models/DevSortRole.h"
#include "restmgr/RequestGuard.h"
#include "widgets/frames/WgtPopup.h"

#include <QModelIndex>

#include <functional>

class PopupDeviceFeature;
class PopupDeviceLabelFeature;
class PopupDeviceListFeature;
class PopupDeviceSortFeature;
class PopupStoreFeature;
class QLineEdit;
class QStackedWidget;
class SearchOrganization;
class StoreDelegateBase;

// The page on which the operator finds a camera: a search bar above the organisation tree or the search results.
class WgtSelectOrganization : public QWidget
{
    Q_OBJECT

public:
    explicit WgtSelectOrganization(QWidget *parent = nullptr);

    // Gives the menus the entries of the organisation view.
    void SwitchOrgMenu();

signals:
    void signalDeviceNodeDoubleCllick(QString deviceId, QString deviceName);
    void signalStoreNodeDoubleClick(QString orgId, QString orgName);

public slots:
    void slotExpand(QModelIndex aIndex);
    void slot_BtnSearchClick();
    void slotSearchTextChanged(QString text);
    void slotGetBmsHistoryItems(void *pObj);

    // The menus, in WgtSelectOrganization_menus.cpp. A null `pos` means beside the menu that asks.
    void slotMore(QModelIndex aIndex, QPoint point, void *pObj);
    void slotShowDeviceSortFeature(bool bShow);
    void slotDeviceSort(DEV_SORT_ROLE_E enSortRole);
    void onDevShowDeviceLabelFeature(QString devId, QPoint pos);
    void onStoreShowDeviceLabelFeature(QString storeId, QPoint pos);

protected:
    bool eventFilter(QObject *menu, QEvent *event) override;

private:
    void _InitializeWidget();
    void _InitializeConnect();
    void onLoginFinish();
    void reopenBranches(const QModelIndex &index);

    void createMenus();
    QWidgetList menus() const;
    static void selectAgain(StoreDelegateBase *view, const QString &deviceId);
    void showLabelMenuAt(QPoint position);
    void showLabelMenu(QPoint pointInTree, const QWidget *openingMenu);

    // Lets one menu at a time wait for the service. True when it is to be shown.
    bool prepareMenu(const std::function<bool()> &askService);

    QLineEdit *const m_searchText;
    QStackedWidget *const m_stack;
    StoreDelegateBase *const m_tree;
    SearchOrganization *const m_results;
    WgtPopup<PopupDeviceFeature> *m_deviceMenu = nullptr;
    WgtPopup<PopupDeviceListFeature> *m_groupMenu = nullptr;
    WgtPopup<PopupStoreFeature> *m_storeMenu = nullptr;
    WgtPopup<PopupDeviceSortFeature> *m_sortMenu = nullptr;
    WgtPopup<PopupDeviceLabelFeature> *m_labelMenu = nullptr;
    RequestSeries m_searches;
    bool m_isPreparingMenu = false;
};
