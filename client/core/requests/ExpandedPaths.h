#pragma once

#include <QStringList>

#include <list>
#include <mutex>
#include <vector>

// The five paths of the organisation tree that were expanded last, oldest first. A path lists the branch ids from the
// root to the expanded branch. Any thread may call.
class ExpandedPaths
{
public:
    using Path = std::vector<QString>;
    using Paths = std::list<Path>;

    Paths get() const;
    void set(Paths paths);

    // The new path replaces the one that ends at the parent. `ancestorIds` must not be empty.
    void expand(const QString &nodeId, const QStringList &ancestorIds);

    // Replaces the paths through this branch by one that ends at it. False when there are none.
    bool collapse(const QString &nodeId);

    // The branches in the order in which they must be loaded: level by level, each once per level.
    QStringList idsByLevel() const;

private:
    void append(Path path);

    mutable std::mutex m_mutex; // guards m_paths
    Paths m_paths;
};
