#pragma once

#include "records/SharedText.h"
#include "restmgr/RequestGuard.h"

#include <Tervain/Singleton.h>

#include <QMap>
#include <QMutex>
#include <QObject>
#include <QPair>
#include <QVector>

#include <atomic>
#include <memory>

class JxDeviceAbilitySet;
class JxDeviceConfig;

enum LOGIN_MODE_TYPE {
    LOGIN_MODE_BMS = 0,    // with an account of the organisation service
    LOGIN_MODE_HALVESK = 1 // with the cloud broadcast alone
};

// What the requests of a session need: phone, tokens, keys. Any thread may read and write it.
class JxHttpData : public QObject, public Base::CSingleton<JxHttpData>
{
    Q_OBJECT

public:
    // The responses to all requests made so far are no longer wanted. Every sign-in calls it, after it has stored the
    // session's token.
    void cancelRequests();

    // Stores a token, unless the session in which it was requested is over.
    bool keepToken(SharedText &token, const QString &value, const RequestGuard &guard);

    // `url` with the present tokens in place of those that they have replaced in this session.
    QString withPresentTokens(QString url);

    // The user has signed out. The login mode stays.
    void clear();

    // Null when nobody has read the device's configuration yet.
    std::shared_ptr<JxDeviceConfig> getDeviceConfig(const QString &deviceId);

    QString getComputerId() const;

    SharedText m_phone;
    SharedText m_authorizationToken; // of the video platform
    SharedText m_orgToken;           // of the organisation service
    SharedText m_broadcastToken;
    std::atomic<LOGIN_MODE_TYPE> m_loginMode{LOGIN_MODE_BMS};
    SharedText m_dataKey; // the RSA key that encrypts the per-request keys for the organisation service

    // Guards the maps, which are by device id. The session cannot change while it is held, so its holder can check a
    // RequestGuard and store a response atomically.
    QMutex m_mutex;
    QMap<QString, std::shared_ptr<JxDeviceConfig>> m_deviceConfigs;
    QMap<QString, std::shared_ptr<JxDeviceAbilitySet>> m_deviceAbilities;

private:
    friend class RequestGuard;

    std::atomic<int> m_sessionNumber{0};
    QVector<QPair<QString, QString>> m_replacedTokens; // each with the present one; guarded by m_mutex
};
