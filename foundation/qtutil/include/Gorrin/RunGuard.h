#pragma once

#include <Gorrin/Export.h>

#include <PlatformOs/InstanceLock.h>

#include <QString>

namespace Gorrin {

// Prevents a program from running twice in one session: of all guards with the same key, only one runs at a time. The
// guard is released when its process ends, however that happens.
class GORRIN_API RunGuard
{
public:
    explicit RunGuard(const QString &key);

    bool isAnotherRunning() const;

    // True when this guard runs now.
    bool tryToRun();
    void release();

private:
    os::InstanceLock m_lock;
};

} // namespace Gorrin
