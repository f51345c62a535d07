#pragma once

#include <Testbed/Service.h>

#include <list>
#include <optional>
#include <string>

namespace testbed {

// The faults that somebody asked for, in that order.
class Faults
{
public:
    void add(const std::string &path, const Fault &fault);

    // What the next request to `path` meets.
    std::optional<Fault> take(const std::string &path);

private:
    std::list<std::pair<std::string, Fault>> m_waiting;
};

} // namespace testbed
