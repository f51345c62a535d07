/*
 * Creates the tables and brings an older PlayDeviceInfo table up to date. Each table has its
 * statement here, except that the switch tables share one pattern in createSwitchTable. Most
 * statements lack IF NOT EXISTS, so their methods return false when the table is already there,
 * and false alone doesn't mean that a table is missing. CreatePlayDeviceInfoTable makes use of
 * this: its failed attempt leads to a look at the existing table and, if needed, to a conversion.
 */
#include <Pennock/Pennock.h>

#include <QSqlQuery>
#include <QVariant>

// Files of every earlier version stay in use, so names, declared types and the order of columns are fixed: a declared
// type decides how SQLite stores and compares what is in the column. A new column comes last in its table, and into
// older files with ALTER TABLE, as with `userOfPlayDeviceInfo`.

namespace {

// With autoincrement an id isn't used again after its row is deleted, so the highest id belongs to
// the user inserted last. The queries for users rely on that. Nothing here keeps a user_name from
// occurring twice.
constexpr char userInfo[] = R"(
    CREATE TABLE UserInfo (
        id Integer PRIMARY KEY autoincrement,
        user_name varchar(108) NOT NULL,
        phone_num varchar(16) NOT NULL,
        email varchar(108) NOT NULL,
        user_id varchar(108) NOT NULL,
        pass_word varchar(108) NOT NULL,
        auto_login Integer NOT NULL))";

// SQLite gives TIMESTAMP columns numeric affinity: "2030-01-01 08:00:00" isn't a number and stays
// text, but "3" would be stored as the integer 3, which sorts before any text.
constexpr char alarmMessage[] = R"(
    CREATE TABLE AlarmMessage (
        id Integer PRIMARY KEY autoincrement,
        alarm_type Integer NOT NULL,
        hasService Integer NOT NULL,
        user_id varchar(108) NOT NULL,
        event_id varchar(48) NOT NULL,
        device_name varchar(108) NOT NULL,
        device_id varchar(108) NOT NULL,
        start_datetime TIMESTAMP NOT NULL,
        end_datetime TIMESTAMP NOT NULL,
        url varchar(256) NOT NULL))";

// SQLite doesn't enforce the declared widths; a longer text is neither cut nor refused.
constexpr char historyInfo[] = R"(
    CREATE TABLE HistoryInfo (
        id Integer PRIMARY KEY autoincrement,
        user_id varchar(256) NOT NULL,
        device_name varchar(512) NOT NULL,
        device_id varchar(256) NOT NULL,
        brandId varchar(256) NOT NULL,
        date_time varchar(24) NOT NULL,
        url varchar(256) NOT NULL))";

// userId may be NULL, for rows without an owner. SQLite treats NULLs in such a key as different
// from one another, so two of these rows may have the same windowIndex.
constexpr char playDeviceInfo[] = R"(
    CREATE TABLE [PlayDeviceInfo] (
        [windowIndex] INTEGER NOT NULL,
        [deviceId] TEXT NOT NULL,
        [userId] TEXT,
        [brandId] TEXT NOT NULL,
        [productType] INTEGER NOT NULL,
        [splitMode] INTEGER NOT NULL,
        [currentSplitMode] INTEGER NOT NULL,
        [IsAudioPlaying] INTEGER NOT NULL,
        CONSTRAINT [PK_PlayDeviceInfo] PRIMARY KEY ([userId], [windowIndex])))";

// The first version had one user. Rows of that time stay, without an owner.
constexpr char userOfPlayDeviceInfo[] = "ALTER TABLE [PlayDeviceInfo] ADD COLUMN [userId] TEXT NULL";

// In tables of the next versions a window has one row for all users. SQLite can't change a table's key.
constexpr char renameSharedWindows[] = "ALTER TABLE [PlayDeviceInfo] RENAME TO [SharedPlayDeviceInfo]";
// The columns are named because their order can differ: ALTER TABLE puts userId last, while the
// new table has it third, and the insert goes by position.
constexpr char copySharedWindows[] = R"(
    INSERT INTO [PlayDeviceInfo] SELECT [windowIndex], [deviceId], [userId], [brandId], [productType], [splitMode],
        [currentSplitMode], [IsAudioPlaying] FROM [SharedPlayDeviceInfo])";
constexpr char dropSharedWindows[] = "DROP TABLE [SharedPlayDeviceInfo]";

// A task name is unique for its user only; two users may have tasks of the same name.
constexpr char taskRecordDown[] = R"(
    CREATE TABLE TaskRecordDown (
        userId text NOT NULL,
        taskName text NOT NULL,
        brandId text NOT NULL,
        deviceId text NOT NULL,
        deviceName text NOT NULL,
        startTime text NOT NULL,
        endTime text NOT NULL,
        dirPath text NOT NULL,
        productType bigint NULL,
        status bigint DEFAULT (0) NOT NULL,
        updatetime text DEFAULT (datetime('now','localtime')) NOT NULL,
        PRIMARY KEY (userId, taskName)))";

constexpr char layoutElementConfig[] = R"(
    CREATE TABLE IF NOT EXISTS LayoutElementConfig (
        user_id varchar(108) NOT NULL PRIMARY KEY,
        customSplitJson text NOT NULL,
        updatetime text DEFAULT (datetime('now','localtime')) NOT NULL,
        createtime text DEFAULT (datetime('now','localtime')) NOT NULL))";

constexpr char organizationHistory[] = R"(
    CREATE TABLE IF NOT EXISTS OrganizationHistory (
        user_id varchar(108) NOT NULL PRIMARY KEY,
        org_history text NOT NULL,
        updatetime text DEFAULT (datetime('now','localtime')) NOT NULL,
        createtime text DEFAULT (datetime('now','localtime')) NOT NULL))";

constexpr char screenshotPath[] = R"(
    CREATE TABLE ScreenshotPathTable (
        user_id varchar(108) NOT NULL PRIMARY KEY,
        capture_path text NOT NULL,
        record_path text NOT NULL))";

constexpr char showDevTotal[] = R"(
    CREATE TABLE ShowDevTotalTable (
        user_id varchar(108) NOT NULL PRIMARY KEY,
        total INTEGER NOT NULL))";

// Neither a user nor a key: the rows are a plain sequence of times.
constexpr char systemUpdateRemind[] = R"(
    CREATE TABLE SystemUpdateRemindTable (
        lastReminderTime varchar(108) NOT NULL))";

} // namespace

bool Pennock::createSwitchTable(const UserSwitch &which)
{
    // The primary key lets "insert or replace" in UpdateSwitch overwrite a user's row instead of
    // adding another.
    const QString statement = "CREATE TABLE %1 (user_id varchar(108) NOT NULL PRIMARY KEY, %2 Integer NOT NULL)";
    return change(statement.arg(which.table, which.column));
}

bool Pennock::CreateUserTable()
{
    return change(userInfo);
}

bool Pennock::CreateAlarmMsgTable()
{
    return change(alarmMessage);
}

bool Pennock::CreateHistoryTable()
{
    return change(historyInfo);
}

bool Pennock::CreateShowLatitudeTable()
{
    return createSwitchTable(userswitches::showsCoordinates);
}

bool Pennock::CreateDeviceInfoStayStatusTable()
{
    return createSwitchTable(userswitches::deviceInfoStays);
}

bool Pennock::CreatePlayDeviceInfoTable()
{
    if (change(playDeviceInfo))
        return true;
    // The row of userId tells three forms apart. No row: the table has no such column. A pk of 0:
    // the column exists but isn't in the key. A pk of 1: it is the first column of the key, as in
    // the current statement.
    bool hasUser = false, hasWindowsOfEachUser = false;
    read("select pk from pragma_table_info('PlayDeviceInfo') where name = 'userId'", {}, [&](const QSqlQuery &query) {
        hasUser = true;
        hasWindowsOfEachUser = query.value(0).toInt() > 0;
    });
    // The table is current, so there is nothing to convert. The result is false as for other
    // tables that exist.
    if (hasWindowsOfEachUser)
        return false;
    // A change runs once for each of its rows of values; one empty row runs a statement without
    // parameters once.
    const QVariantList once;
    // The rename comes first, as it frees the name for the new table, and the copy must precede
    // the drop. Together they either all take effect or leave the old table as it was.
    std::vector<Change> changes = {{renameSharedWindows, {once}},
                                   {playDeviceInfo, {once}},
                                   {copySharedWindows, {once}},
                                   {dropSharedWindows, {once}}};
    // This has to run before the rename, since it refers to the table by its old name, and the
    // copy reads the column. If there is no table at all, it fails and the whole conversion with
    // it.
    if (!hasUser)
        changes.insert(changes.begin(), {userOfPlayDeviceInfo, {once}});
    return changeAllOrNothing(changes);
}

// These three are tried twice: the first attempt can fail while another program holds the file.

bool Pennock::CreateTaskRecordDownTable()
{
    // Without IF NOT EXISTS both attempts fail when the table exists. The next two methods return
    // true in that case.
    return change(taskRecordDown) || change(taskRecordDown);
}

bool Pennock::CreateLayoutElementTable()
{
    return change(layoutElementConfig) || change(layoutElementConfig);
}

bool Pennock::CreateOrganizationHistoryTable()
{
    return change(organizationHistory) || change(organizationHistory);
}

bool Pennock::CreateAlarmPopStatusTable()
{
    return createSwitchTable(userswitches::alarmsPopUp);
}

bool Pennock::CreateFeedBackNavigationTable()
{
    return createSwitchTable(userswitches::feedbackTipIsClosed);
}

bool Pennock::CreateScreenshotEntranceTable()
{
    return createSwitchTable(userswitches::screenshotTipIsDeclined);
}

bool Pennock::CreateScreenshotPathTable()
{
    return change(screenshotPath);
}

bool Pennock::CreateShowDevTotal()
{
    return change(showDevTotal);
}

bool Pennock::CreateSystemUpdateRemindTable()
{
    return change(systemUpdateRemind);
}
