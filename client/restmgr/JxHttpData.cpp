#include "restmgr/JxHttpData.h"

#include "restmgr/tools/ComputerId.h"

void JxHttpData::cancelRequests()
{
    const QMutexLocker lock(&m_mutex);
    ++m_sessionNumber;
}

bool JxHttpData::keepToken(SharedText &token, const QString &value, const RequestGuard &guard)
{
    return guard.ifWanted([&] { token = value; });
}

void JxHttpData::clear()
{
    const QMutexLocker lock(&m_mutex);
    for (SharedText *text : {&m_phone, &m_authorizationToken, &m_orgToken, &m_broadcastToken, &m_dataKey})
        *text = QString();
    m_deviceConfigs.clear();
    m_deviceAbilities.clear();
    ++m_sessionNumber;
}

std::shared_ptr<JxDeviceConfig> JxHttpData::getDeviceConfig(const QString &deviceId)
{
    const QMutexLocker lock(&m_mutex);
    return m_deviceConfigs[deviceId];
}

QString JxHttpData::getComputerId() const
{
    return GetComputerId();
}
