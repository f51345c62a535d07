#include <Pennock/Folders.h>
#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include <QCoreApplication>

#include <cstdlib>
#include <cstring>
#include <filesystem>

// SQLite calls this after each step of a change. It costs both variants the same, but the time depends on other disk
// activity.
extern "C" __attribute__((visibility("default"))) int fdatasync(int)
{
    return 0;
}

namespace {

constexpr char user[] = "4f2c6f1e-user";
constexpr char device[] = "d-00112233";
constexpr int historySize = 64; // as many as the client keeps

// A fresh folder for the user's data, with the database and a history in it. "ours" and "plain" work on the same file,
// each through a connection of its own.
class Database
{
public:
    Database()
    {
        setenv("XDG_DATA_HOME", folder.c_str(), 1);
        ours = std::make_unique<Pennock>();
        ours->InsertHistorys(history());
        ours->UpdateShowLatitudeStatus(true, user);
        sqlite3_open((qv::GetDbPath() + "Dorvik.db").c_str(), &plain);
    }

    ~Database()
    {
        sqlite3_close(plain);
        ours.reset();
        std::filesystem::remove_all(folder);
    }

    static std::vector<_StruHistoryInfo> history()
    {
        _StruHistoryInfo entry;
        setText(entry.user_id, user);
        setText(entry.device_id, device);
        setText(entry.device_name, "Entrance, left door");
        return std::vector<_StruHistoryInfo>(historySize, entry);
    }

    const std::string folder = std::filesystem::temp_directory_path() / "dorvik-benchmark-database";
    std::unique_ptr<Pennock> ours;
    sqlite3 *plain = nullptr;

private:
    // Qt loads its drivers only when an application object exists.
    static inline int argumentCount = 0;
    const QCoreApplication m_application{argumentCount, nullptr};
};

// One statement of SQLite itself, whose values are bound in their order.
class Statement
{
public:
    Statement(sqlite3 *database, const char *text) { sqlite3_prepare_v2(database, text, -1, &m_statement, nullptr); }
    ~Statement() { sqlite3_finalize(m_statement); }

    Statement &operator<<(const char *text)
    {
        sqlite3_bind_text(m_statement, ++m_count, text, -1, SQLITE_TRANSIENT);
        return *this;
    }
    Statement &operator<<(int number)
    {
        sqlite3_bind_int(m_statement, ++m_count, number);
        return *this;
    }

    bool next() { return sqlite3_step(m_statement) == SQLITE_ROW; }
    int number(int column) { return sqlite3_column_int(m_statement, column); }

    template <std::size_t width>
    void copy(int column, char (&field)[width])
    {
        const auto text = reinterpret_cast<const char *>(sqlite3_column_text(m_statement, column));
        std::strncpy(field, text, width - 1);
    }

private:
    sqlite3_stmt *m_statement = nullptr;
    int m_count = 0;
};

void plainReadSwitch(benchmark::State &state)
{
    const Database database;
    for (auto _ : state) {
        Statement query(database.plain, "select show from ShowLatitudeTable where user_id = ?");
        query << user;
        benchmark::DoNotOptimize(query.next() && query.number(0) != 0);
    }
}
BENCHMARK(plainReadSwitch)->Name("ReadSwitch/plain");

void ourReadSwitch(benchmark::State &state)
{
    const Database database;
    for (auto _ : state)
        benchmark::DoNotOptimize(database.ours->QueryShowlatitude(user));
}
BENCHMARK(ourReadSwitch)->Name("ReadSwitch/ours");

void plainReadHistory(benchmark::State &state)
{
    const Database database;
    for (auto _ : state) {
        Statement query(database.plain, "select id, user_id, device_name, device_id, brandId, date_time, url "
                                        "from HistoryInfo where user_id = ? order by id");
        query << user;
        std::vector<_StruHistoryInfo> entries;
        while (query.next()) {
            _StruHistoryInfo entry;
            entry.id = query.number(0);
            query.copy(1, entry.user_id);
            query.copy(2, entry.device_name);
            query.copy(3, entry.device_id);
            query.copy(4, entry.brandId);
            query.copy(5, entry.date_time);
            query.copy(6, entry.url);
            entries.push_back(entry);
        }
        benchmark::DoNotOptimize(entries.data());
    }
}
BENCHMARK(plainReadHistory)->Name("ReadHistory/plain");

void ourReadHistory(benchmark::State &state)
{
    const Database database;
    for (auto _ : state) {
        std::vector<_StruHistoryInfo> entries;
        database.ours->QueryAllHistory(user, entries);
        benchmark::DoNotOptimize(entries.data());
    }
}
BENCHMARK(ourReadHistory)->Name("ReadHistory/ours");

// The client replaces a user's history as a whole.
void plainStoreHistory(benchmark::State &state)
{
    const Database database;
    const std::vector<_StruHistoryInfo> history = Database::history();
    for (auto _ : state) {
        Statement deletion(database.plain, "delete from HistoryInfo where user_id = ?");
        deletion << user;
        deletion.next();
        std::string text = "insert into HistoryInfo (user_id, device_name, device_id, brandId, date_time, url) values ";
        for (std::size_t row = 0; row < history.size(); ++row)
            text += row ? ", (?, ?, ?, ?, ?, ?)" : "(?, ?, ?, ?, ?, ?)";
        Statement statement(database.plain, text.c_str());
        for (const _StruHistoryInfo &entry : history)
            statement << entry.user_id << entry.device_name << entry.device_id << entry.brandId << entry.date_time
                      << entry.url;
        statement.next();
    }
}
BENCHMARK(plainStoreHistory)->Name("StoreHistory/plain");

void ourStoreHistory(benchmark::State &state)
{
    const Database database;
    const std::vector<_StruHistoryInfo> history = Database::history();
    for (auto _ : state) {
        database.ours->DeleteHistoryDataByUserId(user);
        database.ours->InsertHistorys(history);
    }
}
BENCHMARK(ourStoreHistory)->Name("StoreHistory/ours");

void plainStoreWindow(benchmark::State &state)
{
    const Database database;
    int window = 0;
    for (auto _ : state) {
        Statement statement(
            database.plain,
            "insert or replace into PlayDeviceInfo (windowIndex, deviceId, userId, brandId, "
            "productType, splitMode, currentSplitMode, IsAudioPlaying) values (?, ?, ?, ?, ?, ?, ?, ?)");
        statement << ++window % 64 << device << user << "" << 0 << -1 << -1 << -1;
        statement.next();
    }
}
BENCHMARK(plainStoreWindow)->Name("StoreWindow/plain");

void ourStoreWindow(benchmark::State &state)
{
    const Database database;
    StruPlayDeviceInfo row;
    setText(row.deviceId, device);
    setText(row.userId, user);
    int window = 0;
    for (auto _ : state) {
        row.windowIndex = ++window % 64;
        database.ours->InsertPlayDeviceInfo(row);
    }
}
BENCHMARK(ourStoreWindow)->Name("StoreWindow/ours");

} // namespace
