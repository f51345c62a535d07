#include "restmgr/JxHttpData.h"

#include "restmgr/tools/ComputerId.h"

#include <QUrl>

namespace {

constexpr int maxReplacedTokens = 100; // no page stays open for so many renewals

} // namespace

void JxHttpData::cancelRequests()
{
    const QMutexLocker lock(&m_mutex);
    ++m_sessionNumber;
}

bool JxHttpData::keepToken(SharedText &token, const QString &value, const RequestGuard &guard)
{
    return guard.ifWanted([&] {
        const QString former = token;
        token = value;
        if (former.isEmpty() || former == value)
            return;
        for (auto &[replaced, present] : m_replacedTokens) {
            if (present == former)
                present = value;
        }
        m_replacedTokens.append({former, value});
        if (m_replacedTokens.size() > maxReplacedTokens)
            m_replacedTokens.removeFirst();
    });
}

QString JxHttpData::withPresentTokens(QString url)
{
    const QMutexLocker lock(&m_mutex);
    for (const auto &[replaced, present] : m_replacedTokens) {
        const QString value = QUrl::toPercentEncoding(present);
        url.replace(QUrl::toPercentEncoding(replaced), value).replace(replaced, value);
    }
    return url;
}

void JxHttpData::clear()
{
    const QMutexLocker lock(&m_mutex);
    for (SharedText *text : {&m_phone, &m_authorizationToken, &m_orgToken, &m_broadcastToken, &m_dataKey})
        *text = QString();
    m_deviceConfigs.clear();
    m_deviceAbilities.clear();
    m_replacedTokens.clear();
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
