#pragma once

#include "records/DeviceFactoryType.h"
#include "restmgr/RequestGuard.h"

#include <QHash>
#include <QStringList>
#include <QThreadPool>

#include <array>
#include <atomic>
#include <chrono>
#include <functional>
#include <vector>

// Threads for the service of each device family with video, so that a silent one holds up only its own devices.
using ServiceThreads = std::array<QThreadPool, DEVICE_FACTORY_JX + 1>;

// Collects devices by family, asks each family's service which of them are online, and writes the results into the
// device registry. A service that fails leaves its devices as they were. A sign-out ends the query.
class OnlineStateQuery
{
public:
    explicit OnlineStateQuery(const char *logName) : m_logName(logName) {}

    // Runs `addDevices`, which may use the registry, unless the user has signed out.
    void prepare(const std::function<void()> &addDevices) const { m_guard.ifWanted(addDevices); }

    // Devices of family 0 are asked for by `shareId`, those of family 3 by `jxId`, others by `deviceId`.
    void add(int family, const QString &deviceId, const QString &shareId, const QString &jxId);

    // Asks the services side by side, and returns when the last one has answered.
    void run() const;

    // Returns at once. `onStates` is called on the threads, after each answer. A service that fails is asked again
    // after 10 s, 20 s and so on, for about an hour. The newest query goes first, as the operator looks at its devices.
    void start(ServiceThreads &threads, const std::function<void()> &onStates) const;

private:
    using Request = std::function<bool(const OnlineStateQuery &)>; // false when the service has failed
    std::vector<std::pair<int, Request>> requests() const;         // with the families whose services they are for

    void endWait() const;
    void startRequest(QThreadPool &threads, const Request &ask, const std::function<void()> &onStates,
                      std::chrono::seconds pause) const;

    bool askNationalStandard(int first, int step) const;
    bool askCresk() const;
    bool askJx() const;
    bool askOwnService(int first) const;

    static inline std::atomic<int> s_count{0};

    const char *m_logName;
    int m_number = ++s_count; // the priority of its requests
    RequestGuard m_guard;
    QStringList m_deviceIds;
    QStringList m_shareIds;
    QStringList m_nationalStandardIds;
    QStringList m_creskIds;
    QStringList m_jxIds;
    QHash<QString, QString> m_deviceIdByJxId;
};
