#pragma once

#include <QWidget>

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

private:
    void _InitializeWidget();
    void _InitializeConnect();
    void onLoginFinish();

    QLineEdit *const m_searchText;
    QStackedWidget *const m_stack;
    StoreDelegateBase *const m_tree;
    SearchOrganization *const m_results;
};
