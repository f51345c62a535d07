/*
 * Polls connectivity on one background thread and keeps two atomic flags current, logging only
 * when a flag changes. Each round asks the system first and sends a cloud request only if the
 * system denies internet access. m_threadMutex covers starting and joining, while run() uses only
 * m_stopMutex, so the join cannot deadlock with the thread it waits for.
 */
#include "streams/QvNetworkManager.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/EsdApi.pb.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "streams/PlayerLog.h"

#include <PlatformConnectivity/Connectivity.h>
#include <PlatformOs/Threads.h>

#include <QCoreApplication>

namespace {

constexpr char logName[] = "QvNetworkManager::InitializeObject";
constexpr std::chrono::milliseconds pollInterval{2000};

// Nothing while the first service discovery runs, which takes seconds when the service is far away.
std::optional<bool> isCloudReachable()
{
    CRestApiInterface *const cloud = CRestApiInterface::Instance();
    iot::api::GetUtcTimeResp response;
    const int status = cloud->GetUtcTime(response);
    // A failed start falls through and counts as unreachable; otherwise the answer is unknown and
    // the flag keeps its value.
    if (status == iot::NotStarted && !cloud->HasStartFailed())
        return std::nullopt;
    return status == 0;
}

} // namespace

QvNetworkManager *QvNetworkManager::Instance()
{
    static auto *const instance = new QvNetworkManager;
    return instance;
}

int QvNetworkManager::InitializeObject()
{
    return InitializeObject(os::systemConnectivity(), pollInterval);
}

int QvNetworkManager::InitializeObject(std::unique_ptr<os::Connectivity> system, std::chrono::milliseconds interval)
{
    QvNetworkManager *const self = Instance();
    const std::lock_guard lock(self->m_threadMutex);
    if (self->m_thread.joinable())
        return 0;
    // Lets polling start again after an earlier UninitializeObject().
    self->m_isStopping = false;
    self->m_thread =
        os::startThread("connectivity", [self, system = std::move(system), interval] { self->run(*system, interval); });
    // The thread must end before the static objects of the cloud client do.
    qAddPostRoutine([] { UninitializeObject(); });
    return 0;
}

int QvNetworkManager::UninitializeObject()
{
    QvNetworkManager *const self = Instance();
    const std::lock_guard threadLock(self->m_threadMutex);
    {
        // Without this lock the change could fall between the thread's check and its sleep, and
        // the join would last up to one more interval.
        const std::lock_guard lock(self->m_stopMutex);
        self->m_isStopping = true;
    }
    self->m_stopRequested.notify_one();
    if (self->m_thread.joinable())
        self->m_thread.join();
    return 0;
}

void QvNetworkManager::run(os::Connectivity &system, std::chrono::milliseconds interval)
{
    std::unique_lock lock(m_stopMutex);
    while (!m_isStopping) {
        // Unlocked while polling, so that a stop request can be recorded during a slow request.
        lock.unlock();
        poll(system);
        lock.lock();
        m_stopRequested.wait_for(lock, interval, [this] { return m_isStopping; });
    }
}

void QvNetworkManager::poll(os::Connectivity &system)
{
    std::optional<bool> isReachable = system.isInternetReachable();
    // True only for a definite no; an empty optional skips the cloud.
    if (isReachable == false)
        isReachable = isCloudReachable();
    if (isReachable && m_isInternetReachable.exchange(*isReachable) != *isReachable)
        PlayerLog::info(logName, "ConnectToInternet Change:{}", int(*isReachable));
    if (const std::optional<bool> isConnected = system.isConnected()) {
        if (m_isConnected.exchange(*isConnected) != *isConnected)
            PlayerLog::info(logName, "Connect Change:{}", int(*isConnected));
    }
}
