#pragma once

#include <QStringList>
#include <QVector>

class RequestGuard;

// Loads the organisation tree into the registries. The results are announced through the signals of QvDataCore, each
// with the `model` that asked. Any thread may call; a call blocks until its requests have ended.
namespace organisationtree {

// These return false when the service does not respond, or nobody is signed in. loadBranch announces the cameras of a
// large branch page by page; after a failure, those before it stay. reloadCameras is for a branch whose other contents
// are known.
bool loadRoot(void *model);
bool loadBranch(const QString &branchId, void *model, bool withCameras);
bool reloadCameras(const QString &branchId, void *model);

// Also queues refreshes of the cameras' online states. `more` tells that the branch has more than may be loaded.
bool loadCameras(const QString &branchId, void *model, QVector<QString> &deviceIds, bool &more);

// How many cameras of a branch and its child branches are online, and for several branches also how many they have.
void loadOnlineCount(const QString &branchId, void *model, const RequestGuard &guard);
void loadTotals(const QStringList &branchIds, void *model);

// Removes a camera from the organisation, and from its window. Returns false when the service refuses.
bool removeCamera(const QString &deviceId, void *model);

} // namespace organisationtree
