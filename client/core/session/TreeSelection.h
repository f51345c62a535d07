#pragma once

#include "core/models/TreeNodes.h"
#include "records/SharedText.h"

#include <QStringList>

// What the user has selected in the organisation tree: a branch, or a camera and its branch. Any thread may read it.
class TreeSelection
{
public:
    // After a sign-in. The root's coordinates count as selected ones, although no camera is.
    void selectRoot(const QString &branchId, const QString &name, const QString &longitude, const QString &latitude);

    void select(const store_node &node);
    void clear();

    // Takes over new coordinates of a branch or camera: {"id", "lat", "lon", "type"} from the coordinate page. Returns
    // false when one of them is missing.
    bool updateCoordinates(const QString &json);

    // Without `deviceOnly` the branch's coordinates stand in for a camera that has none.
    QString longitude(bool deviceOnly) const;
    QString latitude(bool deviceOnly) const;

    SharedText branchId;
    SharedText branchName;
    SharedText deviceId; // empty for a branch, and for a camera without coordinates

    SharedValue<QStringList> checkedDeviceIds;

private:
    void selectBranch(const QString &id);
    void selectCamera(const QString &id);
    void clearCamera();
    bool hasCoordinates() const;

    SharedText m_longitude;
    SharedText m_latitude;
    SharedText m_branchLongitude;
    SharedText m_branchLatitude;
};
