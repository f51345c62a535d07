#pragma once

#include <QMap>
#include <QString>

#include <list>
#include <mutex>
#include <vector>

// Which branches of the organisation tree are expanded, those within a collapsed branch included. Any thread may call.
class ExpandedPaths
{
public:
    // A path lists branch ids from a parent to a child. All but the first are expanded.
    using Path = std::vector<QString>;
    using Paths = std::list<Path>;

    Paths get() const;
    void set(const Paths &paths);

    // These two return whether that is a change.
    bool expand(const QString &nodeId, const QString &parentId);
    bool collapse(const QString &nodeId);

    bool contains(const QString &nodeId) const;

private:
    mutable std::mutex m_mutex;       // guards m_parents
    QMap<QString, QString> m_parents; // of the expanded branches
};
