#include <Gorrin/RunGuard.h>

#include <QCryptographicHash>

namespace Gorrin {

namespace {

// A key may contain characters that a file name may not.
std::string lockName(const QString &key)
{
    const QByteArray text = key.toUtf8() + "_sharedmemKey";
    return QCryptographicHash::hash(text, QCryptographicHash::Sha1).toHex().toStdString();
}

} // namespace

RunGuard::RunGuard(const QString &key) : m_lock(lockName(key)) {}

bool RunGuard::isAnotherRunning() const
{
    return m_lock.isHeldElsewhere();
}

bool RunGuard::tryToRun()
{
    return m_lock.tryLock();
}

void RunGuard::release()
{
    m_lock.unlock();
}

} // namespace Gorrin
