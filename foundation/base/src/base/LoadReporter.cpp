#include "LoadReporter.h"

#include "ProcessorLoad.h"

#include <PlatformOs/Threads.h>

#include <nlohmann/json.hpp>

LoadReporter::LoadReporter(Receiver report, void *user)
    : m_report(report), m_user(user), m_thread(os::startThread("load reporter", [this] { run(); }))
{
}

LoadReporter::~LoadReporter()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_isEnding = true;
    }
    m_ending.notify_one();
    m_thread.join();
}

void LoadReporter::run()
{
    ProcessorLoad load;
    std::unique_lock<std::mutex> lock(m_mutex);
    while (!m_isEnding) {
        lock.unlock();
        const nlohmann::json message = {{"type", "CPURate"}, {"object", {{"rate", load.rate(os::processorTimes())}}}};
        m_report(m_user, message.dump().c_str());
        lock.lock();
        m_ending.wait_for(lock, std::chrono::seconds(1), [this] { return m_isEnding; });
    }
}
