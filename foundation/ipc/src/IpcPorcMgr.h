#pragma once

#include "Callbacks.h"
#include "Intervals.h"
#include "IpcSubPorc.h"

#include <Wexholm/Context.h>

#include <QLocalServer>
#include <QMap>
#include <QSharedPointer>

namespace IPC {

// The host's side: starts child programs, identifies them by index, and forwards their messages. Other threads only
// push commands.
class IpcPorcMgr : public QObject, public Context<QVariantMap>
{
    Q_OBJECT
public:
    IpcPorcMgr(const QString &name, const Callbacks &callbacks, const Intervals &intervals);
    ~IpcPorcMgr() override;

    using Context::StopNotify;

signals:
    void signalNotifyContextInfo();

public slots:
    void OnSendMsg(const QByteArray &message, int index);

private slots:
    void onNotifyContextInfo();
    void OnStartSubProc(const QString &program, const QStringList &arguments, int index);
    void OnStopSubProc(int index);
    void OnNewConnection();
    void OnReadyRead(const Connection *connection, const QByteArray &message);
    void OnRemoveClient(Connection *connection);

private:
    void pairStartedChild(Connection *connection);
    void giveUpStart();
    void remove(int index);

    using Child = QSharedPointer<IpcSubPorc>;

    const Callbacks &m_callbacks;
    const Intervals m_intervals;
    QLocalServer m_server;
    QMap<int, Child> m_children; // those that have connected
    Child m_starting;            // has yet to connect; the next command waits for that
    QTimer m_startLimit;
};

} // namespace IPC
