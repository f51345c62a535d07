#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

#include <atomic>

// The client's session with the voice engine for cloud broadcasts. Any thread may call it. Results are 0 for success.
class VoIPIntegrateMgr : public QObject, public Base::CSingleton<VoIPIntegrateMgr>
{
    Q_OBJECT

public:
    // Does nothing while signed in.
    int login(const QString &appKey, const QString &appSecret, const QString &account);
    void logout();
    bool isCalling() const;
    int uploadFile(const QString &path);

private:
    std::atomic<bool> m_isLoggedIn{false};
};
