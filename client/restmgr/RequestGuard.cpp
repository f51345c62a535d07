#include "restmgr/RequestGuard.h"

#include "restmgr/JxHttpData.h"

RequestGuard::RequestGuard() : m_sessionNumber(JxHttpData::Instance()->m_sessionNumber) {}

RequestGuard::RequestGuard(const QObject *owner) : RequestGuard()
{
    m_hasOwner = owner != nullptr;
    m_owner = owner;
}

RequestGuard::RequestGuard(const QObject *owner, RequestSeries &series) : RequestGuard(owner)
{
    m_newest = series.m_newest;
    m_number = ++*series.m_newest;
}

bool RequestGuard::isWanted() const
{
    return m_sessionNumber == JxHttpData::Instance()->m_sessionNumber && (!m_hasOwner || m_owner) &&
           (!m_newest || *m_newest == m_number);
}

bool RequestGuard::ifWanted(const std::function<void()> &store) const
{
    const QMutexLocker lock(&JxHttpData::Instance()->m_mutex);
    if (!isWanted())
        return false;
    store();
    return true;
}
