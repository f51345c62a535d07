#pragma once

#include "records/SharedText.h"

#include <QMap>

#include <list>
#include <mutex>
#include <vector>

// Which branches of the organisation tree are expanded, those within a collapsed branch included. The local database
// keeps them for each user. The root is not among them: every sign-in opens it. Any thread may call.
class ExpandedPaths
{
public:
    explicit ExpandedPaths(const SharedText &userId) : m_userId(userId) {}

    void expand(const QString &branchId, const QString &parentId);
    void collapse(const QString &branchId);
    bool contains(const QString &branchId) const;

    void restore(); // the user's, from the database
    void clear();   // only in memory

private:
    void store() const;

    const SharedText &m_userId;
    mutable std::mutex m_mutex;       // guards m_parents
    QMap<QString, QString> m_parents; // of the expanded branches
};
