#pragma once

#include <PushService/Export.h>

#include <Testbed/Service.h>

namespace testbed {

// The gRPC push service on 127.0.0.1, a library of its own so that only its users load gRPC. It delivers what `service`
// pushes, and accepts only users who are signed in there. Thread-safe.
class PUSHSERVICE_API PushService
{
public:
    // Port 0 stands for any free one. `service` must outlive this object.
    PushService(Service &service, int port);
    ~PushService();

    // 0 when the port was in use.
    int port() const;

    // For tests: names this service in the settings of processes that start from now on.
    void addToSettings() const;

    // To everybody who is logged in under this name, or to all for an empty one. Nothing is kept for later logins.
    void push(const std::string &user, const std::string &message);

    int loginCount() const;

    // For tests: the next login gets no response.
    void ignoreNextLogin();

private:
    struct Impl;
    const std::unique_ptr<Impl> m_impl;
};

} // namespace testbed
