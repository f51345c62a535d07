/*
 * Sizes the thread pools for commands and camera look-ups, and shuts them down together with the
 * report queues.
 */
#include "core/queue/CommandThreads.h"

#include "core/queue/CGetDeviceInfo.h"

namespace {

constexpr int threadCount = 6;
constexpr int lookUpThreadCount = 4;

} // namespace

CommandThreads::CommandThreads()
{
    m_pool.setMaxThreadCount(threadCount);
    m_pool.setExpiryTimeout(-1); // commands come all the time
    cameraLookUps.setMaxThreadCount(lookUpThreadCount);
}

void CommandThreads::start()
{
    m_pool.start(new CGetDeviceInfo);
}

void CommandThreads::waitForDone()
{
    m_pool.waitForDone();
}

void CommandThreads::stop()
{
    // Commands end first, since one that still runs may add reports or look-ups to what is emptied
    // below.
    m_pool.clear();
    m_pool.waitForDone();
    cameraLookUps.clear();
    cameraLookUps.waitForDone();
    platformReports.stop();
    organisationReports.stop();
}
