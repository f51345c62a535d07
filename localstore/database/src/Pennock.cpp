#include <Pennock/Folders.h>
#include <Pennock/Pennock.h>

#include <Deployment/Deployment.h>
#include <Tervain/Logger.h>

#include <QDateTime>
#include <QFile>
#include <QScopedValueRollback>
#include <QSqlError>
#include <QSqlQuery>

#include <algorithm>

namespace {

QString setting(const char *path)
{
    return QString::fromStdString(deployment::text(path));
}

// Qt closes a connection as soon as another takes its name, as a second Pennock or a database of the program's own
// would. This one has no name.
class UnnamedConnection : public QSqlDatabase
{
public:
    UnnamedConnection() : QSqlDatabase("QSQLITE") {}
};

bool execute(QSqlQuery &preparedQuery, const QVariantList &values)
{
    for (const QVariant &value : values)
        preparedQuery.addBindValue(value.isNull() ? QString("") : value); // a QString never set would become NULL
    return preparedQuery.exec();
}

} // namespace

Pennock::Pennock()
{
    m_connection = std::make_unique<QSqlDatabase>(UnnamedConnection());
    m_connection->setDatabaseName(QString::fromStdString(qv::GetDbPath()) + "Dorvik.db");
    m_connection->setUserName(setting("database.user"));
    m_connection->setPassword(setting("database.password"));
    isOpenDB();
    createTables();
    DeleteAlarmInfoOver7Days();
}

void Pennock::createTables()
{
    CreateUserTable();
    CreateAlarmMsgTable();
    CreateHistoryTable();
    CreateShowLatitudeTable();
    CreateDeviceInfoStayStatusTable();
    CreatePlayDeviceInfoTable();
    CreateTaskRecordDownTable();
    CreateLayoutElementTable();
    CreateAlarmPopStatusTable();
    CreateFeedBackNavigationTable();
    CreateScreenshotEntranceTable();
    CreateOrganizationHistoryTable();
    CreateScreenshotPathTable();
    CreateShowDevTotal();
    CreateSystemUpdateRemindTable();
}

Pennock::~Pennock() = default;

bool Pennock::isOpenDB()
{
    const std::lock_guard lock(m_mutex);
    return open();
}

bool Pennock::open()
{
    return m_connection->isOpen() || m_connection->open();
}

// Runs an operation, and once more if it failed for a reason that could be repaired.
bool Pennock::runRepairing(const std::function<bool(QSqlQuery &)> &operation)
{
    QSqlError error;
    const auto run = [&] {
        if (!open()) {
            error = m_connection->lastError();
            return false;
        }
        QSqlQuery query(*m_connection);
        query.setForwardOnly(true);
        const bool isDone = operation(query);
        error = query.lastError();
        return isDone;
    };
    return run() || (repair(error) && run());
}

// Tables are missing after a first start on a full disk, and a damaged file would never accept data again.
bool Pennock::repair(const QSqlError &error)
{
    const QString sqliteCorrupt = "11", sqliteNotADatabase = "26";
    const bool isDamaged = error.nativeErrorCode() == sqliteCorrupt || error.nativeErrorCode() == sqliteNotADatabase;
    if (m_isRepairing || !(isDamaged ? setDamagedFileAside() : error.databaseText().startsWith("no such table")))
        return false;
    const QScopedValueRollback repairing(m_isRepairing, true);
    createTables();
    return true;
}

bool Pennock::setDamagedFileAside()
{
    m_connection->close();
    const QString file = m_connection->databaseName();
    const QString kept = file + ".damaged-" + QDateTime::currentDateTime().toString("yyyyMMdd-hhmmss-zzz");
    if (!QFile::rename(file, kept))
        return false;
    QFile::rename(file + "-journal", kept + "-journal"); // SQLite would replay it into the new file
    Log::error("Pennock::setDamagedFileAside", "the database is damaged; it is kept as {} and a new one is started",
               kept.toStdString());
    return true;
}

bool Pennock::change(const QString &statement, const QVariantList &values)
{
    const std::lock_guard lock(m_mutex);
    return runRepairing([&](QSqlQuery &query) { return query.prepare(statement) && execute(query, values); });
}

bool Pennock::changeAllOrNothing(const std::vector<Change> &changes)
{
    const std::lock_guard lock(m_mutex);
    return runRepairing([&](QSqlQuery &query) {
        const auto apply = [&](const Change &change) {
            const auto store = [&](const QVariantList &row) { return execute(query, row); };
            return query.prepare(change.statement) && std::all_of(change.rows.begin(), change.rows.end(), store);
        };
        if (!m_connection->transaction())
            return false;
        if (std::all_of(changes.begin(), changes.end(), apply) && m_connection->commit())
            return true;
        m_connection->rollback();
        return false;
    });
}

Pennock::Answer Pennock::read(const QString &statement, const QVariantList &values,
                              const std::function<void(const QSqlQuery &)> &useRow)
{
    const std::lock_guard lock(m_mutex);
    if (!open())
        return Answer::Unavailable;
    bool hasRows = false;
    const bool isRead = runRepairing([&](QSqlQuery &query) {
        if (hasRows) // the first attempt broke off after it had delivered rows
            return false;
        if (!query.prepare(statement) || !execute(query, values))
            return false;
        for (; query.next(); hasRows = true)
            useRow(query);
        return !query.lastError().isValid();
    });
    return !isRead ? Answer::Failed : hasRows ? Answer::Rows : Answer::NoRow;
}
