#pragma once

#include <Testbed/Service.h>

#include <list>
#include <optional>
#include <string>

namespace testbed {

// The faults that HTTP requests will meet, in order. Those of camera streams are in relay/.
class RequestFaults
{
public:
    void add(const std::string &path, const Fault &fault);
    void remove(Fault::Kind kind);

    // The fault for the next request to `path`.
    std::optional<Fault> take(const std::string &path);

private:
    std::list<std::pair<std::string, Fault>> m_waiting;
};

} // namespace testbed
