#include "core/requests/ExpandedPaths.h"

#include <algorithm>

namespace {

constexpr std::size_t maxPaths = 5;

} // namespace

ExpandedPaths::Paths ExpandedPaths::get() const
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    return m_paths;
}

void ExpandedPaths::set(Paths paths)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    m_paths = std::move(paths);
}

void ExpandedPaths::expand(const QString &nodeId, const QStringList &ancestorIds)
{
    Path path(ancestorIds.begin(), ancestorIds.end());
    path.push_back(nodeId);

    const std::lock_guard<std::mutex> lock(m_mutex);
    const auto toParent = std::find_if(m_paths.begin(), m_paths.end(), [&](const Path &known) {
        return !known.empty() && known.back() == ancestorIds.last();
    });
    if (toParent != m_paths.end())
        m_paths.erase(toParent);
    append(std::move(path));
}

bool ExpandedPaths::collapse(const QString &nodeId)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    Path toNode;
    m_paths.remove_if([&](const Path &path) {
        const auto node = std::find(path.begin(), path.end(), nodeId);
        if (node != path.end())
            toNode.assign(path.begin(), node + 1);
        return node != path.end();
    });
    if (toNode.empty())
        return false;
    append(std::move(toNode));
    return true;
}

QStringList ExpandedPaths::idsByLevel() const
{
    std::vector<QStringList> levels;
    for (const Path &path : get()) {
        levels.resize(std::max(levels.size(), path.size()));
        for (std::size_t level = 0; level < path.size(); ++level) {
            if (!levels[level].contains(path[level]))
                levels[level].append(path[level]);
        }
    }
    QStringList ids;
    for (const QStringList &level : levels)
        ids += level;
    return ids;
}

void ExpandedPaths::append(Path path)
{
    if (m_paths.size() >= maxPaths)
        m_paths.pop_front();
    m_paths.push_back(std::move(path));
}
