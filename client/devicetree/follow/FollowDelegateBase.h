#pragma once

#include "restmgr/RequestGuard.h"

#include <QTreeView>

class DelegateFollow;
class ModelFollow;
class WaitingRows;

namespace iot::bms {
class GetStarCameraListResp;
}

// The view of the cameras that the user follows, with its model and delegate. It reloads after every sign-in and
// whenever a camera is followed or unfollowed.
class FollowDelegateBase : public QTreeView
{
    Q_OBJECT

public:
    explicit FollowDelegateBase(QWidget *parent = nullptr);

    DelegateFollow *GetDelegate() const { return m_pDelegate; }

public slots:
    void slotExpand(QModelIndex aIndex);
    void slotGetChildren(QModelIndex aIndex);
    void slotResetModel(void *pObj);
    void slotGetGroupDeviceList(QString aGroupId, const iot::bms::GetStarCameraListResp &aResp, void *pObj);
    void slotUpdateThumbnail(QString strDeviceId);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void _initConnects();
    void load(bool refreshDevices);

    DelegateFollow *const m_pDelegate;
    ModelFollow *const m_pModel;
    WaitingRows *const m_waiting;
    RequestSeries m_loads;
    bool m_refreshesDevices = false; // with the next list that arrives
};
