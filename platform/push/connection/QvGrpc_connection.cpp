#include "KeepAlive.h"

#include <PlatformPush/QvGrpc.h>

#include <PlatformOs/Folders.h>
#include <PlatformOs/Threads.h>

#include <Push.grpc.pb.h>
#include <grpcpp/alarm.h>
#include <grpcpp/create_channel.h>

#include <condition_variable>
#include <utility>

using namespace std::chrono_literals;

// Keeps a user logged in, on its own thread.
class QvGrpc::Connection
{
public:
    Connection(QvGrpc &owner, std::string address, std::string caFile)
        : m_owner(owner), m_address(std::move(address)), m_caFile(std::move(caFile))
    {
    }

    ~Connection()
    {
        {
            const std::lock_guard lock(m_mutex);
            m_isEnding = true;
        }
        setLogin({});
        m_thread.join();
    }

    // An empty name logs out. A user who is logged in stays so, and misses no message: the token is for the next login.
    void setLogin(push::Login login)
    {
        const std::lock_guard lock(m_mutex);
        const bool isLoggedIn = m_isLoggedIn && login.user_name() == m_login.user_name();
        m_login = std::move(login);
        if (isLoggedIn)
            return;
        m_hasChanged = true;
        if (m_call)
            m_call->TryCancel();
        m_changed.notify_one();
    }

private:
    static constexpr std::chrono::seconds firstDelay = 1s, longestDelay = 15s, longestLogin = 20s;

    void run()
    {
        std::chrono::seconds delay = firstDelay;
        bool isFailureReported = false;
        std::string explainedFailure;
        std::unique_lock lock(m_mutex);
        for (;;) {
            m_changed.wait(lock, [this] { return m_isEnding || !m_login.user_name().empty(); });
            if (m_isEnding)
                return;
            const push::Login login = m_login;
            const bool isNewLogin = std::exchange(m_hasChanged, false);
            const auto call = std::make_shared<grpc::ClientContext>();
            m_call = call.get();
            lock.unlock();
            std::string failure;
            const bool wasLoggedIn = receive(call, login, failure);
            lock.lock();
            m_call = nullptr;
            m_isLoggedIn = false;

            if (isNewLogin || wasLoggedIn) {
                delay = firstDelay;
                isFailureReported = false;
                explainedFailure.clear();
            }
            if (!m_hasChanged) {
                lock.unlock();
                if (std::exchange(explainedFailure, failure) != failure)
                    emit m_owner.failureExplained(QString::fromStdString(failure));
                if (!std::exchange(isFailureReported, true))
                    emit m_owner.signalloginFailure(0);
                lock.lock();
            }
            m_changed.wait_for(lock, delay, [this] { return m_hasChanged; });
            delay = std::min(2 * delay, longestDelay);
        }
    }

    // Returns when the call has ended, and whether its login had succeeded. `failure` becomes the reason of the end.
    bool receive(const std::shared_ptr<grpc::ClientContext> &call, const push::Login &login, std::string &failure)
    {
        // The keep-alive does not notice a service that is connected but never responds.
        grpc::Alarm loginLimit;
        loginLimit.Set(std::chrono::system_clock::now() + longestLogin, [call](bool hasExpired) {
            if (hasExpired)
                call->TryCancel();
        });
        const auto service = push::Push::NewStub(openChannel());
        const auto events = service->Subscribe(call.get(), login);
        push::Event event;
        const bool isLoggedIn = events->Read(&event) && event.has_login_result() && event.login_result() == 0;
        loginLimit.Cancel();
        if (isLoggedIn) {
            {
                const std::lock_guard lock(m_mutex);
                m_isLoggedIn = !m_hasChanged;
            }
            enableKeepAlive(call->peer());
            emit m_owner.signalloginSucess();
        } else {
            call->TryCancel();
        }
        while (events->Read(&event)) {
            if (isLoggedIn && event.has_message())
                emit m_owner.signalNewMessage(QByteArray::fromStdString(event.message()));
        }
        const grpc::Status status = events->Finish();
        if (!isLoggedIn && event.has_login_result())
            failure = "the login is refused with " + std::to_string(event.login_result());
        else if (!isLoggedIn && status.error_code() == grpc::StatusCode::CANCELLED)
            failure = "the service does not respond to the login";
        else
            failure = "gRPC status " + std::to_string(status.error_code()) + ", " + status.error_message();
        return isLoggedIn;
    }

    // A new channel for each attempt, so that gRPC's own back-off does not add to ours.
    std::shared_ptr<grpc::Channel> openChannel() const
    {
        grpc::SslCredentialsOptions tls;
        for (const std::string &file : {os::systemCertificateFile(), m_caFile}) {
            if (std::string certificates; os::readFile(file, certificates))
                tls.pem_root_certs += certificates + '\n';
        }
        grpc::ChannelArguments arguments;
        arguments.SetInt(GRPC_ARG_USE_LOCAL_SUBCHANNEL_POOL, 1);
        arguments.SetMaxReceiveMessageSize(64 << 20); // a larger message ends the call, and with it the login
        // Also the time for one address. With the default of 20 s, an IPv6 address whose packets vanish would take all
        // of `longestLogin`, and the IPv4 address would never get its turn.
        arguments.SetInt(GRPC_ARG_MIN_RECONNECT_BACKOFF_MS, 5000);
        arguments.SetInt(GRPC_ARG_KEEPALIVE_TIME_MS, 5 * 60 * 1000); // the shortest that servers accept by default
        arguments.SetInt(GRPC_ARG_HTTP2_MAX_PINGS_WITHOUT_DATA, 0);
        if (m_address.rfind("localhost:", 0) == 0)
            arguments.SetInt(GRPC_ARG_ENABLE_HTTP_PROXY, 0);
        return grpc::CreateCustomChannel(m_address, grpc::SslCredentials(tls), arguments);
    }

    QvGrpc &m_owner;
    const std::string m_address;
    const std::string m_caFile;

    std::mutex m_mutex; // guards the members below
    std::condition_variable m_changed;
    push::Login m_login;
    bool m_hasChanged = false;
    bool m_isEnding = false;
    bool m_isLoggedIn = false;
    grpc::ClientContext *m_call = nullptr;

    std::thread m_thread = os::startThread("push", [this] { run(); }); // last: it uses the other members
};

void QvGrpc::GrpcInit(const QString &address, const QString &caFile)
{
    m_connection = std::make_shared<Connection>(*this, address.toStdString(), caFile.toStdString());
}

void QvGrpc::Login(const QString &userName, const QString &token)
{
    push::Login login;
    login.set_user_name(userName.toStdString());
    login.set_token(token.toStdString());
    if (m_connection)
        m_connection->setLogin(std::move(login));
}

void QvGrpc::Logout()
{
    Login({}, {});
}
