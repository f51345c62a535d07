#pragma once

#include <Pennock/Export.h>
#include <Pennock/Records.h>
#include <Pennock/UserSwitches.h>

#include <Tervain/Singleton.h>

#include <QSqlDatabase>
#include <QSqlError>
#include <QString>
#include <QVariantList>

#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <vector>

// The client's local database: the signed-in user, each user's preferences and history, the live view's windows,
// recording downloads and alarms. It is the file db/Dorvik.db in the user's data folder.
//
// Thread-safe. Each operation is complete on disk when it returns, or has changed nothing. Unless its comment says
// otherwise it returns false when the database is unavailable or the statement fails; a query also when there is no
// row. Queries append to the lists passed in. Missing tables are recreated, and a damaged file is set aside and
// replaced.
class PENNOCK_API Pennock : public Base::CSingleton<Pennock>
{
public:
    Pennock();
    ~Pennock();

    // Tries again when the database could not be opened so far.
    bool isOpenDB();

    // Who signed in on this machine. Of several rows a query gives the newest.
    bool InsertUserInfo(_StruUserInfo &user);
    // In place of the user's former rows. The other users keep theirs, except for the password.
    bool ReplaceUserInfo(_StruUserInfo &user);
    bool DeleteUserTable();
    bool QueryUserInfo(_StruUserInfo &user);
    bool QueryUserInfobyUserName(QString userName, _StruUserInfo &user);

    // Alarms. Those that started more than seven days ago are removed at each start.
    bool InsertAlarmInfo(_StruAlarmMsgInfo &alarm);
    bool UpdateAlarmInfo(_StruAlarmMsgInfo &alarm);
    bool QueryAlarmInfo(_StruQueryAlarmInfo &filter, std::vector<_StruAlarmMsgInfo> &alarms);
    bool DeleteAlarmInfoOver7Days();
    bool DeleteInvalideAlarmData();

    // The devices that a user viewed. All are inserted or none.
    bool InsertHistorys(const std::vector<_StruHistoryInfo> &entries);
    // In place of all that the user had.
    bool ReplaceHistorys(const QString &userId, const std::vector<_StruHistoryInfo> &entries);
    bool QueryAllHistory(QString userId, std::vector<_StruHistoryInfo> &entries);
    bool DeleteHistoryDataByUserId(QString userId);
    bool DeleteHistoryDataOver7Days(); // false when there were none

    // Groups of organisation identifiers, such as the tree paths that a user expanded.
    bool UpdateOrganizationHistoryInfo(const QString &userId, std::list<std::vector<QString>> groups);
    bool QueryOrganizationHistoryInfo(const QString &userId, std::list<std::vector<QString>> &groups);

    // What plays in the windows of a user's live view.
    bool InsertPlayDeviceInfo(const StruPlayDeviceInfo &window);
    bool UpdatePlayDeviceInfo(const StruPlayDeviceInfo &window);
    bool UpdateSplitScreenMode(std::int32_t mode, QString userId);
    bool QueryAllPlayDeviceInfos(QString userId, std::vector<StruPlayDeviceInfo> &windows);
    bool DeletePlayDeviceInfo(std::int32_t windowIndex, QString userId);
    bool DeletePlayDeviceInfos(QString userId);

    // A user's own split-screen layouts, as the client's JSON.
    bool UpdateLayoutElementInfo(QString userId, QString layouts);
    bool QueryLayoutElementInfo(QString userId, QString &layouts);

    // Recording downloads, the one that changed last at the end.
    bool InsertTaskRecordDown(const StruRecordDown &task);
    bool UpdateTaskRecordDown(const StruRecordDown &task); // its status
    bool QueryTaskRecordDown(QString userId, std::vector<StruRecordDown> &tasks);
    bool DeleteTaskRecordDown(QString userId, QString taskName);

    // Switches of a user. The queries return the switch itself, or its default. The first two work for every switch.
    bool UpdateSwitch(const UserSwitch &which, bool isOn, const QString &userId);
    bool QuerySwitch(const UserSwitch &which, const QString &userId);
    bool UpdateShowLatitudeStatus(bool isShown, QString userId);
    bool QueryShowlatitude(QString userId);
    bool UpdateDeviceInfoStayStatus(bool stays, QString userId);
    bool QueryDeviceInfoStayStatus(QString userId);
    bool UpdateAlarmPopStatus(bool popsUp, QString userId);
    bool QueryAlarmPopStatus(QString userId);

    // These leave the switch as it is when none is stored, and return false only for an empty user or a failed query.
    bool UpdateFeedBackNavigationStatus(bool status, const QString &userId);
    bool QueryFeedBackNavigationStatus(bool &status, const QString &userId);
    bool UpdateScreenshotEntranceStatus(bool status, const QString &userId);
    bool QueryScreenshotEntranceStatus(bool &status, const QString &userId);

    // The folders for a user's snapshots and recordings.
    bool UpdateScreenshotPathStatus(QString capturePath, QString recordPath, const QString &userId);
    bool QueryScreenshotPathStatus(QString &capturePath, QString &recordPath, const QString &userId);

    bool UpdateShowDevTotal(const std::int32_t &total, const QString &userId);
    bool QueryShowDevTotal(std::int32_t &total, const QString &userId);

    // When an update was last postponed. Without such a time the string is unchanged, which is not a failure.
    bool UpdateSystemUpdateRemindStatus(const QString &time);
    bool QuerySystemUpdateRemindStatus(QString &time);

    // The constructor calls these. A table that exists stays as it is, and most of them return false then.
    bool CreateUserTable();
    bool CreateAlarmMsgTable();
    bool CreateHistoryTable();
    bool CreateShowLatitudeTable();
    bool CreateDeviceInfoStayStatusTable();
    bool CreatePlayDeviceInfoTable(); // also gives each user windows of their own in an older version's table
    bool CreateTaskRecordDownTable();
    bool CreateLayoutElementTable();
    bool CreateAlarmPopStatusTable();
    bool CreateFeedBackNavigationTable();
    bool CreateScreenshotEntranceTable();
    bool CreateOrganizationHistoryTable();
    bool CreateScreenshotPathTable();
    bool CreateShowDevTotal();
    bool CreateSystemUpdateRemindTable();

private:
    enum class Answer { Unavailable, Failed, NoRow, Rows };

    // A statement that is carried out for each row of values.
    struct Change
    {
        QString statement;
        std::vector<QVariantList> rows;
    };

    // These hold the mutex throughout. `values` are bound to the statement's question marks.
    bool change(const QString &statement, const QVariantList &values = {});
    bool changeAllOrNothing(const std::vector<Change> &changes);
    Answer read(const QString &statement, const QVariantList &values,
                const std::function<void(const QSqlQuery &)> &useRow);
    bool createSwitchTable(const UserSwitch &which);
    Answer readSwitch(const UserSwitch &which, const QString &userId, bool &isOn);

    // These require the mutex.
    bool open();
    void createTables();
    bool runRepairing(const std::function<bool(QSqlQuery &)> &operation);
    bool repair(const QSqlError &error);
    bool setDamagedFileAside();

    std::recursive_mutex m_mutex; // guards the members below; a repair runs operations within an operation
    bool m_isRepairing = false;
    std::unique_ptr<QSqlDatabase> m_connection;
};
