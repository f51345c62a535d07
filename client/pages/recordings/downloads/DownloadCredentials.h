#pragma once

#include <QMap>
#include <QString>

#include <mutex>

// Fetches what a cloud download needs besides the device id, and remembers it by device. It serves one sign-in. Any
// thread may call it; a request blocks that thread. Results are empty after a failure.
class DownloadCredentials
{
public:
    QString getToken(const QString &deviceId, const QString &shareId);
    QString getCloudDid(const QString &branchId, const QString &deviceId);

private:
    using Cache = QMap<QString, QString>;

    template <typename Fetch>
    QString cached(Cache &cache, const QString &deviceId, Fetch fetch);

    std::mutex m_mutex; // guards the caches
    Cache m_tokenCache;
    Cache m_cloudDidCache;
};
