#pragma once

#include <PlatformOs/Export.h>

#include <string>

namespace os {

// A named lock that one process of the user's session holds at a time. The system frees it with the process,
// however that ends.
class PLATFORMOS_API InstanceLock
{
public:
    explicit InstanceLock(const std::string &name);
    ~InstanceLock();
    InstanceLock(const InstanceLock &) = delete;
    InstanceLock &operator=(const InstanceLock &) = delete;

    bool tryLock();
    void unlock();
    bool isHeldHere() const;
    bool isHeldElsewhere() const;

private:
    std::string m_file;
    int m_descriptor = -1;
};

} // namespace os
