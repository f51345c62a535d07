#pragma once

#include <Gorrin/Export.h>

#include <PlatformOs/InstanceLock.h>

#include <QString>

namespace Gorrin {

// Lets a program refuse to run twice in one session: of all guards with the same key, only one runs at a time.
// A process that ends, however that happens, makes room for the next.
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
