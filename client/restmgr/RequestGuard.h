#pragma once

#include <QObject>
#include <QPointer>

#include <atomic>
#include <functional>
#include <memory>

// Requests of which only the newest matters, such as the searches of one search box. Any thread may use it.
class RequestSeries
{
public:
    // The responses to all requests made so far are no longer wanted.
    void cancel() { ++*m_newest; }

private:
    friend class RequestGuard;

    std::shared_ptr<std::atomic<quint64>> m_newest = std::make_shared<std::atomic<quint64>>(0);
};

// Says whether the response to a request is still wanted. Requests and dialogs wait in a nested event loop or on
// another thread; meanwhile the user may sign out, close the page or ask for something else. Create a guard before the
// wait and check it afterwards, before touching any member. A guard may be copied to another thread and outlive its
// owner.
//
//     const RequestGuard guard(this, m_searches);
//     const QJsonObject found = search(text);
//     if (!guard.isWanted())
//         return;
class RequestGuard
{
public:
    // Wanted until the user signs out or somebody signs in.
    RequestGuard();

    // ... and only while `owner` exists.
    explicit RequestGuard(const QObject *owner);

    // ... and only until the next guard of `series` is created.
    RequestGuard(const QObject *owner, RequestSeries &series);

    bool isWanted() const;

    // Runs `store` if the response is wanted, and holds off a sign-out until it has returned: for workers that write
    // into the registries. It must not wait, emit, or call this function or one of JxHttpData. Returns whether it ran.
    bool ifWanted(const std::function<void()> &store) const;

private:
    int m_sessionNumber;
    bool m_hasOwner = false;
    QPointer<const QObject> m_owner;
    std::shared_ptr<const std::atomic<quint64>> m_newest;
    quint64 m_number = 0;
};
