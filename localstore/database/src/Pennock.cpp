#include <Pennock/Folders.h>
#include <Pennock/Pennock.h>

#include <Deployment/Deployment.h>

#include <QDebug>
#include <QMutexLocker>
#include <QSqlError>
#include <QSqlQuery>

#include <algorithm>

namespace {

QString setting(const char *path)
{
    return QString::fromStdString(deployment::text(path));
}

bool execute(QSqlQuery &preparedQuery, const QVariantList &values)
{
    for (const QVariant &value : values)
        preparedQuery.addBindValue(value.isNull() ? QString("") : value); // a QString never set would become NULL
    return preparedQuery.exec();
}

} // namespace

Pennock::Pennock()
{
    const QString folder = QString::fromStdString(qv::GetDbPath());
    qDebug() << "Pennock::Pennock" << QSqlDatabase::drivers() << folder;

    m_connection = std::make_unique<QSqlDatabase>(QSqlDatabase::addDatabase("QSQLITE"));
    m_connection->setDatabaseName(folder + "Dorvik.db");
    m_connection->setUserName(setting("database.user"));
    m_connection->setPassword(setting("database.password"));
    isOpenDB();

    CreateUserTable();
    CreateAlarmMsgTable();
    CreateHistoryTable();
    CreateShowLatitudeTable();
    CreateDeviceInfoStayStatusTable();
    DeleteAlarmInfoOver7Days();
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
    const QMutexLocker lock(&m_mutex);
    return open();
}

bool Pennock::open()
{
    return m_connection->isOpen() || m_connection->open();
}

bool Pennock::change(const QString &statement, const QVariantList &values)
{
    const QMutexLocker lock(&m_mutex);
    if (!open())
        return false;
    QSqlQuery query(*m_connection);
    return query.prepare(statement) && execute(query, values);
}

bool Pennock::changeForEach(const QString &statement, const std::vector<QVariantList> &rows)
{
    const QMutexLocker lock(&m_mutex);
    if (!open() || !m_connection->transaction())
        return false;
    QSqlQuery query(*m_connection);
    const bool isDone = query.prepare(statement) && std::all_of(rows.begin(), rows.end(), [&](const QVariantList &row) {
                            return execute(query, row);
                        });
    if (isDone && m_connection->commit())
        return true;
    m_connection->rollback();
    return false;
}

Pennock::Answer Pennock::read(const QString &statement, const QVariantList &values,
                              const std::function<void(const QSqlQuery &)> &useRow)
{
    const QMutexLocker lock(&m_mutex);
    if (!open())
        return Answer::Unavailable;
    QSqlQuery query(*m_connection);
    query.setForwardOnly(true);
    if (!query.prepare(statement) || !execute(query, values))
        return Answer::Failed;
    Answer answer = Answer::NoRow;
    while (query.next()) {
        useRow(query);
        answer = Answer::Rows;
    }
    return query.lastError().isValid() ? Answer::Failed : answer;
}
