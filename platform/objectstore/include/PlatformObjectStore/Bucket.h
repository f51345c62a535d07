#pragma once

#include <PlatformObjectStore/Export.h>

#include <QDateTime>
#include <QMap>
#include <QString>
#include <QStringList>

#include <optional>

// With whose rights a storage service is asked, and where it is.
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
// Any thread may call it. A call returns when the service has answered; 10 seconds in which nothing arrives or leaves
// end it.
class PLATFORMOBJECTSTORE_API Bucket
{
public:
    Bucket(const StorageAccount &account, const QString &name) : m_account(account), m_name(name) {}

    // False also when the account may not use it, or the service can't be reached.
    bool exists() const;

    bool upload(const QString &key, const QString &file) const;

    // The keys that begin with `prefix`, in their order; `most` at most. Nothing when they could not all be had.
    std::optional<QStringList> list(const QString &prefix, int most) const;

    // Whoever knows this address can download the object, for so many seconds from `start` on. Keep it out of logs.
    // Empty when the account names no service.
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
