/*
 * Keeps two kinds of per-user history: device entries, one row each in HistoryInfo, and a list of
 * id groups, one text per user in OrganizationHistory. Entries pass through rowsOf on their way in
 * and through Row on their way out, so the order of columns in the SQL must agree with the order
 * of fields there. The queries append to the caller's container without clearing it.
 */
#include <Pennock/Pennock.h>

#include "Row.h"

#include <QStringList>

namespace {

// Ids must contain neither this marker nor a semicolon, or they come back in pieces.
const char groupStart[] = "org:";

// [a, b] and [c] give "org:a;b;org:c;".
QString textOfGroups(const std::list<std::vector<QString>> &groups)
{
    QString text;
    for (const std::vector<QString> &group : groups) {
        // An empty group leaves a bare marker and is lost on reading: [] and [a] give
        // "org:org:a;", which appendGroups reads as [a] alone.
        text += groupStart;
        for (const QString &id : group)
            text += id + ";";
    }
    return text;
}

void appendGroups(const QString &text, std::list<std::vector<QString>> &groups)
{
    for (const QString &group : text.split(groupStart, Qt::SkipEmptyParts)) {
        const QStringList ids = group.split(";", Qt::SkipEmptyParts);
        groups.emplace_back(ids.begin(), ids.end());
    }
}

const char insertEntry[] = "insert into HistoryInfo (user_id, device_name, device_id, brandId, date_time, url) "
                           "values (?, ?, ?, ?, ?, ?)";
const char deleteEntries[] = "delete from HistoryInfo where user_id = ?";

// The id isn't among the values, since the table numbers its rows itself.
std::vector<QVariantList> rowsOf(const std::vector<_StruHistoryInfo> &entries)
{
    std::vector<QVariantList> rows;
    for (const _StruHistoryInfo &entry : entries)
        rows.push_back({textOf(entry.user_id), textOf(entry.device_name), textOf(entry.device_id),
                        textOf(entry.brandId), textOf(entry.date_time), textOf(entry.url)});
    return rows;
}

} // namespace

bool Pennock::InsertHistorys(const std::vector<_StruHistoryInfo> &entries)
{
    return !entries.empty() && changeAllOrNothing({{insertEntry, rowsOf(entries)}});
}

bool Pennock::ReplaceHistorys(const QString &userId, const std::vector<_StruHistoryInfo> &entries)
{
    // Deletion and insertion go together, so a failed insert leaves the old entries in place. The
    // new rows carry their own user_id, not userId.
    return changeAllOrNothing({{deleteEntries, {{userId}}}, {insertEntry, rowsOf(entries)}});
}

bool Pennock::QueryAllHistory(QString userId, std::vector<_StruHistoryInfo> &entries)
{
    const auto append = [&](const QSqlQuery &query) {
        _StruHistoryInfo &entry = entries.emplace_back();
        Row(query) >> entry.id >> entry.user_id >> entry.device_name >> entry.device_id >> entry.brandId >>
            entry.date_time >> entry.url;
    };
    // Qt would convert the strings to UTF-16, and the record back to UTF-8. For a whole history that is half the time.
    return read("select id, cast(user_id as blob), cast(device_name as blob), cast(device_id as blob), "
                "cast(brandId as blob), cast(date_time as blob), cast(url as blob) "
                "from HistoryInfo where user_id = ? order by id",
                {userId}, append) == Answer::Rows;
}

bool Pennock::DeleteHistoryDataByUserId(QString userId)
{
    return change(deleteEntries, {userId});
}

// Entries without a time are kept, since their age is unknown.
bool Pennock::DeleteHistoryDataOver7Days()
{
    // Times compare as text. With a limit of "2030-01-01 10:00:00", an entry of 09:59:59 that day
    // goes and one of 10:00:00 stays. The deleted ids come back as rows, so the result is false
    // when nothing was old enough.
    return read("delete from HistoryInfo where date_time <> '' and date_time < datetime('now', 'localtime', '-7 days') "
                "returning id",
                {}, [](const QSqlQuery &) {}) == Answer::Rows;
}

bool Pennock::UpdateOrganizationHistoryInfo(const QString &userId, std::list<std::vector<QString>> groups)
{
    return change("insert or replace into OrganizationHistory (user_id, org_history, updatetime) "
                  "values (?, ?, datetime('now', 'localtime'))",
                  {userId, textOfGroups(groups)});
}

bool Pennock::QueryOrganizationHistoryInfo(const QString &userId, std::list<std::vector<QString>> &groups)
{
    return read("select org_history from OrganizationHistory where user_id = ?", {userId},
                [&](const QSqlQuery &query) { appendGroups(query.value(0).toString(), groups); }) == Answer::Rows;
}
