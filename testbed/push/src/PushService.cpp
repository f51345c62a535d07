#include <PushService/PushService.h>

#include <PlatformOs/Folders.h>

#include <Push.grpc.pb.h>
#include <grpcpp/security/server_credentials.h>
#include <grpcpp/server.h>
#include <grpcpp/server_builder.h>
#include <nlohmann/json.hpp>

#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <list>
#include <utility>

namespace testbed {

struct PushService::Impl : push::Push::Service
{
    struct Subscriber
    {
        std::string user;
        std::deque<std::string> messages;
    };

    explicit Impl(testbed::Service &source) : source(source) {}

    grpc::Status Subscribe(grpc::ServerContext *call, const push::Login *login,
                           grpc::ServerWriter<push::Event> *events) override
    {
        push::Event event;
        event.set_login_result(source.isSignedIn(login->user_name(), login->token()) ? 0 : 1);
        std::unique_lock lock(mutex);
        if (std::exchange(ignoresNextLogin, false)) {
            while (!call->IsCancelled())
                pushed.wait_for(lock, std::chrono::milliseconds(200));
            return grpc::Status::CANCELLED;
        }
        const auto self = subscribers.insert(subscribers.end(), {login->user_name(), {}});
        for (bool isOpen = !source.isPaused(); isOpen;) {
            lock.unlock();
            isOpen = events->Write(event) && event.login_result() == 0;
            lock.lock();
            // Neither a cancelled call nor a paused service wakes anybody, so they are looked for now and then.
            while (isOpen && self->messages.empty()) {
                pushed.wait_for(lock, std::chrono::milliseconds(200));
                isOpen = !call->IsCancelled() && !source.isPaused();
            }
            if (isOpen) {
                event.set_message(self->messages.front());
                self->messages.pop_front();
            }
        }
        subscribers.erase(self);
        return grpc::Status::OK;
    }

    testbed::Service &source;
    int port = 0;
    std::unique_ptr<grpc::Server> server;

    std::mutex mutex; // guards the subscribers and the flag
    std::condition_variable pushed;
    std::list<Subscriber> subscribers;
    bool ignoresNextLogin = false;
};

PushService::PushService(Service &service, int port) : m_impl(std::make_unique<Impl>(service))
{
    const ServerIdentity identity = service.serverIdentity();
    grpc::SslServerCredentialsOptions tls;
    tls.pem_key_cert_pairs = {{identity.privateKey, identity.certificate}};
    grpc::ServerBuilder builder;
    builder.AddChannelArgument(GRPC_ARG_ALLOW_REUSEPORT, 0);
    builder.AddListeningPort("127.0.0.1:" + std::to_string(port), grpc::SslServerCredentials(tls), &m_impl->port);
    m_impl->server = builder.RegisterService(m_impl.get()).BuildAndStart();
    service.setPushHandler([this](const std::string &user, const std::string &message) { push(user, message); });
}

PushService::~PushService()
{
    m_impl->source.setPushHandler({});
    if (m_impl->server)
        m_impl->server->Shutdown(std::chrono::system_clock::now());
    m_impl->server.reset();
}

int PushService::port() const
{
    return m_impl->port;
}

void PushService::addToSettings() const
{
    const char *const file = std::getenv("DORVIK_DEPLOYMENT");
    std::string content;
    os::readFile(file, content);
    auto settings = nlohmann::json::parse(content);
    settings["push"]["production"] = "localhost:" + std::to_string(port());
    os::replaceFile(file, settings.dump());
}

void PushService::push(const std::string &user, const std::string &message)
{
    const std::lock_guard lock(m_impl->mutex);
    for (Impl::Subscriber &subscriber : m_impl->subscribers) {
        if (user.empty() || subscriber.user == user)
            subscriber.messages.push_back(message);
    }
    m_impl->pushed.notify_all();
}

int PushService::loginCount() const
{
    const std::lock_guard lock(m_impl->mutex);
    return int(m_impl->subscribers.size());
}

void PushService::ignoreNextLogin()
{
    const std::lock_guard lock(m_impl->mutex);
    m_impl->ignoresNextLogin = true;
}

} // namespace testbed
