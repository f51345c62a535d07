#pragma once

#include "records/SharedText.h"

#include <Tervain/Singleton.h>
#include <Wexholm/Context.h>

#include <QObject>

#include <atomic>

class MgrNetStore;

// The data of the session, and a queue of commands that it works off in the background.
class QvDataCore : public QObject, public Base::CSingleton<QvDataCore>, public Context<QVariantMap>
{
    Q_OBJECT

public:
    ~QvDataCore() override { StopNotify(); }

    // Null until the client has started.
    MgrNetStore *GetMgrNetStore() const { return m_mgrNetStore; }

    // The most cameras that are listed for one branch or one polling task.
    int GetPollDeviceLimit() const { return m_pollDeviceLimit; }
    void SetPollDeviceLimit(int limit) { m_pollDeviceLimit = limit; }

    // The time that the last sign-in at the organisation service told, in milliseconds since 1970.
    std::atomic<qint64> m_loginTimestamp{0};

    SharedText m_orgId;          // the organisation of the signed-in user: the id of its root branch
    SharedText m_currentStoreId; // the branch that is selected in the organisation's tree

    std::atomic<MgrNetStore *> m_mgrNetStore{nullptr};

signals:
    // Answers of the organisation service, as JSON text. Emitted on any thread.
    void signalSearchResultInfo(QString result);
    void setAppStoreData(QString strMsg);

private:
    std::atomic<int> m_pollDeviceLimit{500};
};
