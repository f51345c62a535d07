#pragma once

#include "restmgr/RequestGuard.h"

#include <Tervain/Singleton.h>

#include <QObject>

#include <functional>
#include <optional>
#include <vector>

// Keeps a user signed in for as long as the client runs. Well before the session ends, the organisation service
// gives it a new token, which replaces the former one everywhere without interrupting anything. Any thread may call.
class SessionRenewal : public QObject, public Base::CSingleton<SessionRenewal>
{
    Q_OBJECT

public:
    // After a sign-in. Ends with the session.
    void start();

    // The service has refused this token. That ends the session, unless the token has just been replaced.
    void handleRefusal(const QString &token);

    // Runs `task` on the GUI thread. During a renewal nobody knows whether the present token is still the session's, so
    // the task waits for its end. It is dropped when the user signs out.
    void whenTokenIsKnown(std::function<void()> task);

    // Whether the time of the session is over, as after the computer has slept for long. On the GUI thread.
    bool isSessionOver() const;

signals:
    void tokenReplaced();

private:
    struct Session;
    using Request = Session (*)(const std::string &token);

    static Session describeSession(const std::string &token);
    static Session renewSession(const std::string &token);

    // On the GUI thread, like the members.
    void send(Request request, const RequestGuard &guard);
    void finish(Request request, const Session &session, const RequestGuard &guard);
    void renewAt(qint64 time, const RequestGuard &guard);
    void replaceToken(const std::string &token, const RequestGuard &guard);

    qint64 m_sessionEnd = 0;                // 0 when it is not known
    std::optional<RequestGuard> m_underWay; // the guard of the last request, until its response
    std::vector<std::function<void()>> m_waiting;
};
