#include <Pennock/Pennock.h>

#include "Row.h"

bool Pennock::UpdateShowLatitudeStatus(bool isShown, QString userId)
{
    return change("insert or replace into ShowLatitudeTable (show, user_id) values (?, ?)", {int(isShown), userId});
}

bool Pennock::QueryShowlatitude(QString userId)
{
    bool isShown = true;
    read("select show from ShowLatitudeTable where user_id = ?", {userId},
         [&](const QSqlQuery &query) { Row(query) >> isShown; });
    return isShown;
}

bool Pennock::UpdateDeviceInfoStayStatus(bool stays, QString userId)
{
    return change("insert or replace into DeviceInfoStayStatusTable (stay, user_id) values (?, ?)",
                  {int(stays), userId});
}

bool Pennock::QueryDeviceInfoStayStatus(QString userId)
{
    bool stays = false;
    read("select stay from DeviceInfoStayStatusTable where user_id = ?", {userId},
         [&](const QSqlQuery &query) { Row(query) >> stays; });
    return stays;
}

bool Pennock::UpdateAlarmPopStatus(bool popsUp, QString userId)
{
    return change("insert or replace into AlarmPopStatusTable (status, user_id) values (?, ?)", {int(popsUp), userId});
}

bool Pennock::QueryAlarmPopStatus(QString userId)
{
    bool popsUp = true;
    read("select status from AlarmPopStatusTable where user_id = ?", {userId},
         [&](const QSqlQuery &query) { Row(query) >> popsUp; });
    return popsUp;
}

bool Pennock::UpdateFeedBackNavigationStatus(bool status, const QString &userId)
{
    return change("insert or replace into FeedBackNavigationTable (status, user_id) values (?, ?)",
                  {int(status), userId});
}

bool Pennock::QueryFeedBackNavigationStatus(bool &status, const QString &userId)
{
    return !userId.isEmpty() && read("select status from FeedBackNavigationTable where user_id = ?", {userId},
                                     [&](const QSqlQuery &query) { Row(query) >> status; }) != Answer::Failed;
}

bool Pennock::UpdateScreenshotEntranceStatus(bool status, const QString &userId)
{
    return change("insert or replace into ScreenshotEntranceTable (status, user_id) values (?, ?)",
                  {int(status), userId});
}

bool Pennock::QueryScreenshotEntranceStatus(bool &status, const QString &userId)
{
    return !userId.isEmpty() && read("select status from ScreenshotEntranceTable where user_id = ?", {userId},
                                     [&](const QSqlQuery &query) { Row(query) >> status; }) != Answer::Failed;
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
    return change("insert into SystemUpdateRemindTable (lastReminderTime) values (?)", {time});
}

bool Pennock::QuerySystemUpdateRemindStatus(QString &time)
{
    return read("select lastReminderTime from SystemUpdateRemindTable order by rowid desc limit 1", {},
                [&](const QSqlQuery &query) { Row(query) >> time; }) != Answer::Failed;
}
