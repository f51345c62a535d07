#pragma once

#include "Paths.h"
#include "SecretRecord.h"

#include <condition_variable>
#include <deque>
#include <map>
#include <mutex>
#include <string>

namespace testbed {

// Records every request, injects the requested faults, and dispatches the rest, one at a time.
class RequestHandler
{
public:
    explicit RequestHandler(State state);

    Reply answer(const Request &request);

    std::vector<Request> requests(const std::string &path) const;
    void addFault(const std::string &path, const Fault &fault);
    void release();
    void silence(std::vector<std::string> prefixes);
    void generate(int branches, int cameras);

    // A line for each account of the organisation, to show how to sign in.
    std::string accounts();

    // For the servers beside this one, which share its state.
    void withState(const std::function<void(State &)> &use);

    // Delayed responses are sent at once from now on.
    void stopWaiting();

private:
    bool isSilenced(const std::string &path) const;
    Reply answerWithFault(const Request &request, const Fault &fault, std::unique_lock<std::mutex> &lock);
    Reply answerNormally(const Request &request, bool isTokenForgotten = false);

    const Paths m_paths;
    mutable std::mutex m_mutex; // guards all below
    State m_state;
    SecretRecord m_secrets;
    std::deque<Request> m_requests;
    std::map<std::string, Reply> m_lastReplies; // by path
    std::vector<std::string> m_silentPrefixes;
    bool m_isWaitingOver = false;
    int m_releases = 0;
    std::condition_variable m_waitingIsOver;
};

} // namespace testbed
