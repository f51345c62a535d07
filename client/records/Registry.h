#pragma once

#include <QHash>
#include <QSharedPointer>
#include <QString>

#include <mutex>
#include <optional>

// One shared record for each id, created at the first look-up. Any thread may call.
template <typename Record>
class Registry
{
public:
    QSharedPointer<Record> findOrCreate(const QString &id)
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        QSharedPointer<Record> &record = m_records[id];
        // Not deleteLater: records are created on pool threads, which have no event loop.
        if (!record)
            record = QSharedPointer<Record>::create(id);
        return record;
    }

    // The lowest id whose record matches; empty when there is none.
    template <typename Predicate>
    QString firstIdWhere(Predicate matches) const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        std::optional<QString> first;
        for (auto entry = m_records.cbegin(); entry != m_records.cend(); ++entry) {
            if (matches(*entry.value()) && (!first || entry.key() < *first))
                first = entry.key();
        }
        return first.value_or(QString());
    }

    QList<QSharedPointer<Record>> all() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_records.values();
    }

    int count() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_records.size();
    }

    // A record lives on while somebody holds it, but is not found any more.
    void clear()
    {
        QHash<QString, QSharedPointer<Record>> removed; // destroyed after the lock is released
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_records.swap(removed);
    }

private:
    mutable std::mutex m_mutex; // guards m_records
    QHash<QString, QSharedPointer<Record>> m_records;
};
