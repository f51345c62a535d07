/*
 * Stores the expanded branches as a map from each branch to its parent, and converts it from and
 * to paths. Set with the path A, B, C, it holds B under A and C under B, and get() returns the two
 * paths A, B and B, C. Each method locks the map for its whole run.
 */
#include "core/requests/ExpandedPaths.h"

namespace {

constexpr int maxBranches = 1000; // branches that the organisation has deleted stay in the list

} // namespace

ExpandedPaths::Paths ExpandedPaths::get() const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    Paths paths;
    for (auto branch = m_parents.begin(); branch != m_parents.end(); ++branch)
        paths.push_back({branch.value(), branch.key()});
    return paths;
}

void ExpandedPaths::set(const Paths &paths)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_parents.clear();
    for (const Path &path : paths) {
        // Starts at 1, as the first id is only a parent; a path of one id adds nothing.
        for (std::size_t level = 1; level < path.size(); ++level)
            m_parents[path[level]] = path[level - 1];
    }
}

bool ExpandedPaths::expand(const QString &nodeId, const QString &parentId)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    // A full map also refuses a new parent for a branch that it already has. set() has no such
    // limit.
    if (m_parents.value(nodeId) == parentId || m_parents.size() >= maxBranches)
        return false;
    m_parents[nodeId] = parentId;
    return true;
}

bool ExpandedPaths::collapse(const QString &nodeId)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_parents.remove(nodeId) > 0;
}

bool ExpandedPaths::contains(const QString &nodeId) const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_parents.contains(nodeId);
}
