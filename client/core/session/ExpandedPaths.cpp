#include "core/session/ExpandedPaths.h"

#include <Pennock/Pennock.h>

namespace {

constexpr int maxBranches = 1000; // branches that the organisation has deleted stay in the list

// A path lists branch ids from a parent to a child. All but the first are expanded.
using Paths = std::list<std::vector<QString>>;

} // namespace

void ExpandedPaths::expand(const QString &branchId, const QString &parentId)
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (m_parents.value(branchId) == parentId || m_parents.size() >= maxBranches)
            return;
        m_parents[branchId] = parentId;
    }
    store();
}

void ExpandedPaths::collapse(const QString &branchId)
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (m_parents.remove(branchId) == 0)
            return;
    }
    store();
}

bool ExpandedPaths::contains(const QString &branchId) const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_parents.contains(branchId);
}

void ExpandedPaths::store() const
{
    Paths paths;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        for (auto branch = m_parents.begin(); branch != m_parents.end(); ++branch)
            paths.push_back({branch.value(), branch.key()});
    }
    Pennock::Instance()->UpdateOrganizationHistoryInfo(m_userId, paths);
}

void ExpandedPaths::restore()
{
    Paths paths;
    Pennock::Instance()->QueryOrganizationHistoryInfo(m_userId, paths);
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_parents.clear();
    for (const std::vector<QString> &path : paths) { // former versions stored the whole path to a branch
        for (std::size_t level = 1; level < path.size(); ++level)
            m_parents[path[level]] = path[level - 1];
    }
}

void ExpandedPaths::clear()
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_parents.clear();
}
