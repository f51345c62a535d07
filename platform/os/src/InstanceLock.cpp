#include <PlatformOs/InstanceLock.h>

#include <PlatformOs/Folders.h>

#include "Descriptor.h"

#include <fcntl.h>

namespace os {

namespace {

// Open-file-description locks: they also exclude two guards in one process, and can be queried without taking them.
struct flock wholeFile()
{
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    return lock;
}

Descriptor openLockFile(const std::string &file)
{
    return Descriptor(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600));
}

} // namespace

InstanceLock::InstanceLock(const std::string &name) : m_file(runtimeFolder() + "/" + name + ".lock") {}

InstanceLock::~InstanceLock()
{
    unlock();
}

bool InstanceLock::tryLock()
{
    if (isHeldHere())
        return true;
    Descriptor file = openLockFile(m_file);
    struct flock lock = wholeFile();
    if (!file || fcntl(file.number(), F_OFD_SETLK, &lock) != 0)
        return false;
    m_descriptor = file.release();
    return true;
}

void InstanceLock::unlock()
{
    Descriptor file(m_descriptor);
    m_descriptor = -1;
}

bool InstanceLock::isHeldHere() const
{
    return m_descriptor >= 0;
}

bool InstanceLock::isHeldElsewhere() const
{
    if (isHeldHere())
        return false;
    const Descriptor file = openLockFile(m_file);
    struct flock lock = wholeFile();
    return file && fcntl(file.number(), F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

} // namespace os
