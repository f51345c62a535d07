#pragma once

#include "restmgr/RequestGuard.h"

#include <QHash>
#include <QStringList>

#include <functional>

// Collects devices by family, asks each family's service which of them are online, and writes the results into the
// device registry. A service that fails leaves its devices as they were; only national-standard devices, which are
// asked one by one, then count as offline. A sign-out ends the query.
class OnlineStateQuery
{
public:
    explicit OnlineStateQuery(const char *logName) : m_logName(logName) {}

    // Runs `addDevices`, which may use the registry, unless the user has signed out.
    void prepare(const std::function<void()> &addDevices) const { m_guard.ifWanted(addDevices); }

    // Devices of family 0 are asked for by `shareId`, those of family 3 by `jxId`, others by `deviceId`.
    void add(int family, const QString &deviceId, const QString &shareId, const QString &jxId);

    // Blocks.
    void run() const;

private:
    void askNationalStandard(const QString &deviceId) const;
    void askCresk() const;
    void askJx() const;
    void askOwnService() const;

    const char *m_logName;
    RequestGuard m_guard;
    QStringList m_shareIds;
    QStringList m_nationalStandardIds;
    QStringList m_creskIds;
    QStringList m_jxIds;
    QHash<QString, QString> m_deviceIdByJxId;
};
