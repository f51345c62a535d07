/*
 * Stores the settings of each user, and one reminder time that belongs to no user. On/off settings
 * have a table each, which a UserSwitch describes by table, column and default; their methods all
 * end in UpdateSwitch, or in readSwitch, directly or through QuerySwitch. Some queries return the
 * setting itself, others report success and write the value to a reference, which keeps the
 * caller's value when there is no row.
 */
#include <Pennock/Pennock.h>

#include "Row.h"

// A switch that is newer than the database gets its table when it is first used.

bool Pennock::UpdateSwitch(const UserSwitch &which, bool isOn, const QString &userId)
{
    // SQL parameters can't stand for names of tables or columns, so these are put into the text.
    // The values are still bound.
    const QString statement = "insert or replace into %1 (%2, user_id) values (?, ?)";
    const auto store = [&] { return change(statement.arg(which.table, which.column), {int(isOn), userId}); };
    // A missing table makes the first attempt fail. If the table exists and the failure has
    // another cause, creating it fails too, and the result is false without a second attempt.
    return store() || (createSwitchTable(which) && store());
}

bool Pennock::QuerySwitch(const UserSwitch &which, const QString &userId)
{
    // The default survives both a missing row and a failed read, so the caller can't tell these
    // from a stored value.
    bool isOn = which.isOnByDefault;
    readSwitch(which, userId, isOn);
    return isOn;
}

Pennock::Answer Pennock::readSwitch(const UserSwitch &which, const QString &userId, bool &isOn)
{
    const QString statement = "select %1 from %2 where user_id = ?";
    const Answer answer =
        read(statement.arg(which.column, which.table), {userId}, [&](const QSqlQuery &query) { Row(query) >> isOn; });
    // The answer stays Failed although the table may exist now: the next read then finds a table
    // without rows, which is no failure.
    if (answer == Answer::Failed)
        createSwitchTable(which);
    return answer;
}

bool Pennock::UpdateShowLatitudeStatus(bool isShown, QString userId)
{
    return UpdateSwitch(userswitches::showsCoordinates, isShown, userId);
}

bool Pennock::QueryShowlatitude(QString userId)
{
    return QuerySwitch(userswitches::showsCoordinates, userId);
}

bool Pennock::UpdateDeviceInfoStayStatus(bool stays, QString userId)
{
    return UpdateSwitch(userswitches::deviceInfoStays, stays, userId);
}

bool Pennock::QueryDeviceInfoStayStatus(QString userId)
{
    return QuerySwitch(userswitches::deviceInfoStays, userId);
}

bool Pennock::UpdateAlarmPopStatus(bool popsUp, QString userId)
{
    return UpdateSwitch(userswitches::alarmsPopUp, popsUp, userId);
}

bool Pennock::QueryAlarmPopStatus(QString userId)
{
    return QuerySwitch(userswitches::alarmsPopUp, userId);
}

bool Pennock::UpdateFeedBackNavigationStatus(bool status, const QString &userId)
{
    return UpdateSwitch(userswitches::feedbackTipIsClosed, status, userId);
}

bool Pennock::QueryFeedBackNavigationStatus(bool &status, const QString &userId)
{
    // A user without a row gives true and leaves status as it was, so the caller sets its default
    // beforehand. An empty user id gives false without a read.
    return !userId.isEmpty() && readSwitch(userswitches::feedbackTipIsClosed, userId, status) != Answer::Failed;
}

bool Pennock::UpdateScreenshotEntranceStatus(bool status, const QString &userId)
{
    return UpdateSwitch(userswitches::screenshotTipIsDeclined, status, userId);
}

bool Pennock::QueryScreenshotEntranceStatus(bool &status, const QString &userId)
{
    return !userId.isEmpty() && readSwitch(userswitches::screenshotTipIsDeclined, userId, status) != Answer::Failed;
}

bool Pennock::UpdateScreenshotPathStatus(QString capturePath, QString recordPath, const QString &userId)
{
    return change("insert or replace into ScreenshotPathTable (user_id, capture_path, record_path) values (?, ?, ?)",
                  {userId, capturePath, recordPath});
}

bool Pennock::QueryScreenshotPathStatus(QString &capturePath, QString &recordPath, const QString &userId)
{
    return read("select capture_path, record_path from ScreenshotPathTable where user_id = ?", {userId},
                [&](const QSqlQuery &query) { Row(query) >> capturePath >> recordPath; }) == Answer::Rows;
}

bool Pennock::UpdateShowDevTotal(const std::int32_t &total, const QString &userId)
{
    return change("insert or replace into ShowDevTotalTable (user_id, total) values (?, ?)", {userId, total});
}

bool Pennock::QueryShowDevTotal(std::int32_t &total, const QString &userId)
{
    return read("select total from ShowDevTotalTable where user_id = ?", {userId},
                [&](const QSqlQuery &query) { Row(query) >> total; }) == Answer::Rows;
}

bool Pennock::UpdateSystemUpdateRemindStatus(const QString &time)
{
    // Each call adds a row, as the table has no key that could replace one. The query below takes
    // the newest by rowid.
    return change("insert into SystemUpdateRemindTable (lastReminderTime) values (?)", {time});
}

bool Pennock::QuerySystemUpdateRemindStatus(QString &time)
{
    return read("select lastReminderTime from SystemUpdateRemindTable order by rowid desc limit 1", {},
                [&](const QSqlQuery &query) { Row(query) >> time; }) != Answer::Failed;
}
