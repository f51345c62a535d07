#include "RequestHandler.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>

namespace testbed {

namespace {

constexpr size_t requestsKept = 10000;

} // namespace

RequestHandler::RequestHandler(State state) : m_state(std::move(state))
{
    if (const char *const file = std::getenv("TESTBED_SECRETS"))
        m_secrets.writeTo(file);
}

Reply RequestHandler::answer(const Request &request)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    m_requests.push_back(request);
    if (m_requests.size() > requestsKept)
        m_requests.pop_front();
    if (isSilenced(request.path)) {
        m_waitingIsOver.wait(lock, [&] { return m_isWaitingOver || !isSilenced(request.path); });
        Reply nothing;
        nothing.body = "late";
        nothing.isCutOff = true;
        return nothing;
    }
    const std::optional<Fault> fault = m_state.faults.take(request.path);
    const Reply &reply = m_lastReplies[request.path] =
        fault ? answerWithFault(request, *fault, lock) : answerNormally(request);
    if (m_secrets.isWanted()) {
        m_secrets.addFrom(request);
        m_secrets.addFrom(reply.body);
    }
    return reply;
}

Reply RequestHandler::answerWithFault(const Request &request, const Fault &fault, std::unique_lock<std::mutex> &lock)
{
    Reply reply;
    switch (fault.kind) {
    case Fault::Slow:
        m_waitingIsOver.wait_for(lock, std::chrono::milliseconds(fault.value), [this] { return m_isWaitingOver; });
        return answerNormally(request);
    case Fault::Held:
        m_waitingIsOver.wait(lock, [&, earlier = m_releases] { return m_isWaitingOver || m_releases != earlier; });
        return answerNormally(request);
    case Fault::CutOff:
    case Fault::Stall:
    case Fault::Resize:
    case Fault::Late:
        reply = answerNormally(request);
        reply.isCutOff = fault.kind == Fault::CutOff;
        reply.streamFault = fault;
        break;
    case Fault::Empty:
        if (fault.value == 1) { // only the lists: null in place of each empty one
            reply = answerNormally(request);
            for (std::size_t at; (at = reply.body.find(":[]")) != std::string::npos;)
                reply.body.replace(at, 3, ":null");
        }
        break;
    case Fault::NotJson:
        reply.type = "text/html";
        reply.body = "<html><body><h1>We are back soon</h1></body></html>";
        break;
    case Fault::Moved:
        reply.status = 302;
        reply.location = "/files/1000";
        reply.type = "text/html";
        reply.body = "<html><body><h1>Found</h1></body></html>";
        break;
    case Fault::Busy:
        reply.status = fault.value ? fault.value : 503;
        if (fault.value)
            reply.body = R"({"status":)" + std::to_string(fault.value) + R"(,"error":"somebody asked for this"})";
        break;
    case Fault::WrongToken:
        return answerNormally(request, true);
    case Fault::Repeated:
        reply = m_lastReplies[request.path];
        if (fault.value > 0) {
            reply.streamLength.reset();
            reply.stream = [previous = reply, count = fault.value](ResponseBody &body, const std::optional<Fault> &) {
                if (previous.stream)
                    previous.stream(body, {});
                else
                    body.write(previous.body);
                const std::string spaces(1 << 20, ' ');
                for (int i = 0; i < count && body.write(spaces); ++i) {
                }
            };
        }
        break;
    case Fault::Code:
        return refuse(fault.value, "somebody asked for this fault");
    case Fault::BareCode:
        reply.status = 400;
        reply.body = R"({"code":)" + std::to_string(fault.value) + "}";
        break;
    }
    return reply;
}

Reply RequestHandler::answerNormally(const Request &request, bool isTokenForgotten)
{
    Refusal refusal;
    try {
        Call call{request, m_state, {}, isTokenForgotten};
        return m_paths.answer(call);
    } catch (const Refusal &reason) {
        refusal = reason;
    } catch (const std::exception &error) {
        refusal = {BrokenService, std::string("organisation.json or the request is invalid: ") + error.what()};
    }
    std::fprintf(stderr, "%s %s refused with %d: %s\n", request.method.c_str(), request.path.c_str(), refusal.code,
                 refusal.reason.c_str());
    Reply reply = refuse(refusal.code, refusal.reason);
    reply.status = refusal.code == NoSuchPath ? 404 : 200;
    return reply;
}

std::vector<Request> RequestHandler::requests(const std::string &path) const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    std::vector<Request> found;
    std::copy_if(m_requests.begin(), m_requests.end(), std::back_inserter(found),
                 [&](const Request &request) { return path == "*" || request.path == path; });
    return found;
}

void RequestHandler::addFault(const std::string &path, const Fault &fault)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_state.faults.add(path, fault);
}

void RequestHandler::release()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_state.faults.remove(Fault::Held);
    ++m_releases;
    m_waitingIsOver.notify_all();
}

void RequestHandler::silence(std::vector<std::string> prefixes)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_silentPrefixes = std::move(prefixes);
    m_waitingIsOver.notify_all();
}

bool RequestHandler::isSilenced(const std::string &path) const
{
    return std::any_of(m_silentPrefixes.begin(), m_silentPrefixes.end(),
                       [&](const std::string &prefix) { return path.compare(0, prefix.size(), prefix) == 0; });
}

void RequestHandler::generate(int branches, int cameras)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_state.organisation.generate(branches, cameras);
}

std::string RequestHandler::accounts()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    std::string lines;
    for (const Json &account : m_state.organisation["accounts"]) {
        const auto text = [&](const char *member) { return account.at(member).get<std::string>(); };
        lines += "  " + text("phone") + "  code " + text("verificationCode") + ", password " + text("password") +
                 "  (" + text("name") + ", " + text("role") + (account.value("isDisabled", false) ? ", disabled" : "") +
                 ")\n";
    }
    return lines;
}

void RequestHandler::withState(const std::function<void(State &)> &use)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    try {
        use(m_state);
    } catch (const Refusal &refusal) { // there is no request that could be refused
        throw std::runtime_error(refusal.reason);
    }
}

void RequestHandler::stopWaiting()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_isWaitingOver = true;
    m_waitingIsOver.notify_all();
}

} // namespace testbed
