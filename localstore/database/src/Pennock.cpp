#include <Pennock/Folders.h>
#include <Pennock/Pennock.h>

#include <Deployment/Deployment.h>

#include <QDebug>
#include <QMutexLocker>
#include <QSqlError>
#include <QSqlQuery>

namespace {

QString setting(const char *path)
{
    return QString::fromStdString(deployment::text(path));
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
    return execute(query, statement, values);
}

Pennock::Answer Pennock::read(const QString &statement, const QVariantList &values,
                              const std::function<void(const QSqlQuery &)> &useRow)
{
    const QMutexLocker lock(&m_mutex);
    if (!open())
        return Answer::Unavailable;
    QSqlQuery query(*m_connection);
    query.setForwardOnly(true);
    if (!execute(query, statement, values))
        return Answer::Failed;
    Answer answer = Answer::NoRow;
    while (query.next()) {
        useRow(query);
        answer = Answer::Rows;
    }
    return query.lastError().isValid() ? Answer::Failed : answer;
}

bool Pennock::execute(QSqlQuery &query, const QString &statement, const QVariantList &values)
{
    if (!query.prepare(statement))
        return false;
    for (const QVariant &value : values)
        query.addBindValue(value.isNull() ? QString("") : value); // a QString that was never set would become NULL
    return query.exec();
}
