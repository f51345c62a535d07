#pragma once

#include <Corvane/Types.h>

#include <condition_variable>
#include <list>
#include <mutex>
#include <string>

namespace Json {
class Value;
}

namespace KESH {

// Delivers the statistics reports of all streams to the type callback of the stream that set one last. Thread-safe.
class CInfoReport
{
public:
    static CInfoReport &GetInstance();

    // `stream` keeps a callback together with its own user pointer. A null callback changes nothing.
    void SetTypeCallback(const void *stream, PlayerTypeCallback callback);
    void SetCbUserData(const void *stream, void *user);
    // Returns when the stream's callback no longer runs. Reports then go to the stream that set one before it.
    void RemoveStream(const void *stream);

    // Request ids start with the last 12 characters of a longer string.
    void SetReqIdPrefix(const std::string &text);
    std::string MakeReqId();

    // An empty `requestId` gets a new one. -1 when nobody receives reports.
    int ReportStatisitcs(const Json::Value &data, const std::string &requestId = {}, int level = 2);

private:
    struct Receiver
    {
        const void *stream;
        PlayerTypeCallback callback = nullptr;
        void *user = nullptr;
        int runningCalls = 0;
    };

    std::list<Receiver>::iterator find(const void *stream);
    Receiver &moveToFront(const void *stream);

    std::mutex m_mutex; // guards all below
    std::condition_variable m_callEnded;
    std::list<Receiver> m_receivers; // the latest first
    std::string m_prefix;
    int m_counter = 0;
};

} // namespace KESH
