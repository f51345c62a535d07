#include "RequestFaults.h"

#include <algorithm>

namespace testbed {

void RequestFaults::add(const std::string &path, const Fault &fault)
{
    if (fault.times > 0)
        m_waiting.emplace_back(path, fault);
}

void RequestFaults::remove(Fault::Kind kind)
{
    m_waiting.remove_if([=](const auto &item) { return item.second.kind == kind; });
}

std::optional<Fault> RequestFaults::take(const std::string &path)
{
    const auto found = std::find_if(m_waiting.begin(), m_waiting.end(),
                                    [&](auto &item) { return item.first == path || item.first == "*"; });
    if (found == m_waiting.end())
        return std::nullopt;
    const Fault fault = found->second;
    if (--found->second.times == 0)
        m_waiting.erase(found);
    return fault;
}

} // namespace testbed
