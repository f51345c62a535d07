#pragma once

#include <PlatformObjectStore/Export.h>

#include <QDateTime>
#include <QMap>
#include <QString>
#include <QStringList>

#include <optional>

// The endpoint of a storage service and the credentials for it.
struct StorageAccount
{
    QString endpoint; // "https://storage.example.org"
    QString region;   // "us-east-1"
    QString accessKeyId;
    QString secretKey;
};

// A bucket of objects in a storage service that speaks S3. An object has a key, such as "logs/2024/a.zip", and a
// file's content.
//
// Thread-safe. A call blocks until the service has responded, or until 10 seconds pass without any transfer.
class PLATFORMOBJECTSTORE_API Bucket
{
public:
    Bucket(const StorageAccount &account, const QString &name) : m_account(account), m_name(name) {}

    // False also when the account may not use it, or the service can't be reached.
    bool exists() const;

    bool upload(const QString &key, const QString &file) const;

    // The keys that begin with `prefix`, sorted, at most `most` of them. Empty (nullopt) when the listing is
    // incomplete.
    std::optional<QStringList> list(const QString &prefix, int most) const;

    // A presigned URL that allows downloading the object for this many seconds from `start`. Never log it. Empty when
    // the account has no endpoint.
    QString downloadAddress(const QString &key, int seconds,
                            const QDateTime &start = QDateTime::currentDateTimeUtc()) const;

private:
    // For one request.
    QString address(const QByteArray &method, const QString &key = {}, const QMap<QString, QString> &params = {}) const;

    QString signedAddress(const QByteArray &method, const QString &key, QMap<QString, QString> params, int seconds,
                          const QDateTime &start) const;

    StorageAccount m_account;
    QString m_name;
};
