#pragma once

#include "core/models/TreeNodes.h"
#include "devicetree/menus/MenuRequests.h"
#include "devicetree/menus/PanelMenu.h"
#include "restmgr/RequestGuard.h"

#include <optional>

// The context menu of a camera in the organisation tree.
class PopupDeviceFeature : public PanelMenu
{
    Q_OBJECT

public:
    enum Entry { Playback, Follow, Remove, Coordinates, OfflineAlarm, Settings, Subscribe, Labels };

    explicit PopupDeviceFeature(QWidget *parent = nullptr);

    // Chooses the entries for this camera, and handles events for a moment while it asks the service about it. False
    // when the menu must not be shown, as the user has signed out meanwhile.
    bool setDeviceNode(const store_node &node, void *pObj);

signals:
    void signalShowDeviceLabelFeature(QString devId, QPoint pos);

public slots:
    // These apply from the next setDeviceNode on.
    void SwitchOrgMenu() { m_isMapMode = false; }
    void SwitchMapMenu() { m_isMapMode = true; }

    void onDeviceSetting();

private:
    void initMenu();
    void chooseEntries();
    std::vector<MenuRequest> requests();
    void showFollowed(std::optional<bool> isFollowed); // nothing while that is unknown
    void showOfflineAlarm(bool exists);
    void showSubscribed(bool isSubscribed);

    void startPlayback();
    void toggleFollow();
    void removeDevice();
    void configureCoordinates();
    void subscribeToAlarms();
    void showLabels();

    RequestSeries m_requests;
    QString m_deviceId;
    void *m_treeContext = nullptr;
    bool m_isMapMode = false;
    bool m_isFollowed = false;
};
