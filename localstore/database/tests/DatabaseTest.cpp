// The database as a whole: its file and tables, under threads, restarts and kills.

#include "ChildProcess.h"
#include "PlainSql.h"
#include "Writes.h"

#include <PlatformOs/Folders.h>

#include <QRegularExpression>
#include <QSqlDatabase>

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

namespace fs = std::filesystem;

// SQLite calls this after each step of a change. The kernel keeps what a killed process wrote, so these tests need not
// wait for the disk.
extern "C" __attribute__((visibility("default"))) int fdatasync(int)
{
    return 0;
}

namespace {

// To be called before a Pennock opens the file. A failed ASSERT leaves just this function, not the
// test that called it.
void writeOldVersion()
{
    std::string statements;
    ASSERT_TRUE(os::readFile(TEST_DATA "/old-version.sql", statements));
    runPlainSql(statements);
}

// Returns the status as waitpid gives it; failed expectations count as an end with 1.
int runInNewProcess(const std::function<void(Pennock &)> &use)
{
    return ChildProcess([&] {
               use(*Pennock::GetInstance());
               // _exit skips the cleanup of the test program, of which the child is a copy.
               _exit(testing::Test::HasFailure());
           })
        .waitForEnd();
}

// All rows of all tables. Times and encrypted passwords differ from run to run.
QString allRows()
{
    // Takes an encrypted password up to the next column separator, or a time from 2000 to 2099.
    // Both become "*", so that two states can be compared as text.
    static const QRegularExpression varying("aes-256-gcm:[^|]*|20\\d\\d-\\d\\d-\\d\\d \\d\\d:\\d\\d:\\d\\d");
    std::string statements, rows;
    // Each row starts with the name of its table, so equal rows of different tables can't be
    // confused. Empty tables leave no trace in the text.
    for (const std::string &table : runPlainSql("select name from sqlite_master where type = 'table' order by name"))
        statements += "select '" + table + "', * from " + table + ";";
    for (const std::string &row : runPlainSql(statements))
        rows += row + "\n";
    return QString::fromStdString(rows).replace(varying, "*");
}

// SQLite lets tests replace its system calls. Here a process kills itself before its n-th call that can change the
// disk; that covers every state in which a kill can leave it.
int callsLeft = 0;

void countCall()
{
    // With callsLeft at 3, two calls go through and the process dies before the third takes
    // effect.
    if (--callsLeft == 0)
        raise(SIGKILL);
}

template <typename Function>
sqlite3_syscall_ptr systemCall(Function function)
{
    // The plus turns a lambda into a plain function pointer, which works only for lambdas without
    // captures.
    return reinterpret_cast<sqlite3_syscall_ptr>(+function);
}

void dieAtCall(int number)
{
    callsLeft = number;
    // In each replacement the comma makes countCall run before the real call. Both pwrite and
    // pwrite64 are covered, as it depends on the build which of them SQLite uses.
    const std::pair<const char *, sqlite3_syscall_ptr> calls[] = {
        {"write", systemCall([](int f, const void *data, size_t size) { return countCall(), write(f, data, size); })},
        {"pwrite", systemCall([](int f, const void *data, size_t size, off_t at) {
             return countCall(), pwrite(f, data, size, at);
         })},
        {"pwrite64", systemCall([](int f, const void *data, size_t size, off64_t at) {
             return countCall(), pwrite64(f, data, size, at);
         })},
        {"ftruncate", systemCall([](int f, off_t size) { return countCall(), ftruncate(f, size); })},
        {"unlink", systemCall([](const char *f) { return countCall(), unlink(f); })},
    };
    // The replacements hold for the whole process, so this belongs in a child process, before it
    // opens the database.
    sqlite3_vfs *system = sqlite3_vfs_find(nullptr);
    for (const auto &[name, call] : calls)
        system->xSetSystemCall(system, name, call);
}

} // namespace

TEST(Database, KeepsEveryRowOfAnOlderVersion)
{
    writeOldVersion();
    const QString old = allRows();

    // The first start converts the file; the second must cope with the converted one and change
    // nothing more.
    for (int start = 0; start < 2; ++start) {
        EXPECT_EQ(runInNewProcess([](Pennock &database) {
                      std::vector<StruPlayDeviceInfo> windows;
                      EXPECT_FALSE(database.QueryAllPlayDeviceInfos("", windows)) << "the old rows have no owner";
                      EXPECT_FALSE(database.QueryShowlatitude("u-1"));
                  }),
                  0);
        // Only the live view has changed: its rows have a column more.
        EXPECT_EQ(allRows().replace(QRegularExpression("(PlayDeviceInfo.*)\\|NULL\\|"), "\\1|"), old);
    }
    // The two windows of the old file are still there, without an owner.
    EXPECT_EQ(runPlainSql("select userId from PlayDeviceInfo"), std::vector<std::string>(2, "NULL"));
    // The converted file must also take new data of every kind and give it back.
    EXPECT_EQ(runInNewProcess([](Pennock &database) {
                  for (const Write &write : storesOf("ben", 3))
                      EXPECT_TRUE(write.run(database)) << write.name;
                  expectStored(database, "ben", 3);
              }),
              0);
}

TEST(Database, HasTheTablesThatEveryVersionKnows)
{
    // Opening the database is enough to create the tables.
    runInNewProcess([](Pennock &) {});
    std::string expected, found = "";
    ASSERT_TRUE(os::readFile(TEST_DATA "/tables.txt", expected));
    // Sorted by rowid, the tables come in the order of their creation, so the expected file fixes
    // that order as well as the columns. The case of the declared types doesn't count.
    for (const std::string &column :
         runPlainSql("select t.name, c.name, lower(c.type), c.'notnull', c.dflt_value, c.pk from sqlite_master t, "
                     "pragma_table_info(t.name) c where t.name not like 'sqlite%' order by t.rowid, c.cid"))
        found += column + "\n";
    EXPECT_EQ(found, expected);
}

TEST(Database, WorksOnceADiskThatWasFullAtTheFirstStartHasSpace)
{
    EXPECT_EQ(ChildProcess([] {
                  // Without this, the first write beyond the limit would end the process by a
                  // signal instead of failing with an error.
                  signal(SIGXFSZ, SIG_IGN);
                  // Only the soft limit is 0. The hard limit stays open, so the process can raise
                  // the soft one again.
                  rlimit fileSize = {0, RLIM_INFINITY};
                  setrlimit(RLIMIT_FSIZE, &fileSize);
                  Pennock &database = *Pennock::GetInstance();
                  const bool isStoredWhileFull = storesOf("ann", 1).front().run(database);
                  // The limit is lifted before the first expectation, because it would also stop
                  // the test's own output if that goes to a file.
                  fileSize.rlim_cur = RLIM_INFINITY;
                  setrlimit(RLIMIT_FSIZE, &fileSize);
                  EXPECT_FALSE(isStoredWhileFull);
                  // The same object is used on purpose: storing must work without a restart.
                  for (const Write &write : storesOf("ann", 1))
                      EXPECT_TRUE(write.run(database)) << write.name;
                  expectStored(database, "ann", 1);
                  _exit(testing::Test::HasFailure());
              }).waitForEnd(),
              0);
}

TEST(Database, KeepsADamagedFileAndStartsANewOne)
{
    runInNewProcess([](Pennock &) {});
    std::string intact;
    ASSERT_TRUE(os::readFile(databaseFile(), intact));
    const std::size_t pageSize = 4096;
    // With 0 the whole file is overwritten, its header too. With two pages, 8192 bytes, the header
    // is valid and the damage lies further in. The size of the file stays the same.
    for (const std::size_t intactBytes : {std::size_t(0), 2 * pageSize}) {
        const std::string damaged = intact.substr(0, intactBytes) + std::string(intact.size() - intactBytes, 'x');
        // Removes the file that the round before has set aside, so that the search below can't
        // find it.
        fs::remove_all(qv::GetDbPath());
        ASSERT_TRUE(os::replaceFile(databaseFile(), damaged));
        EXPECT_EQ(runInNewProcess([](Pennock &database) {
                      for (const Write &write : storesOf("ann", 1))
                          EXPECT_TRUE(write.run(database)) << write.name;
                      expectStored(database, "ann", 1);
                  }),
                  0);
        std::string kept;
        for (const auto &file : fs::directory_iterator(qv::GetDbPath())) {
            if (file.path().string().find(".damaged-") != std::string::npos)
                os::readFile(file.path(), kept);
        }
        // EXPECT_EQ would print both files in full when they differ.
        EXPECT_TRUE(kept == damaged) << intactBytes;
    }
}

TEST(Database, KeepsWhatTwoThreadsStoreAtOnce)
{
    // Thread 0 has the users 0, 1 and 2, thread 1 has 32, 33 and 34, so neither overwrites what
    // the other expects to read.
    const auto forEachUserOf = [](int thread, const auto &use) {
        for (int number = 32 * thread; number < 32 * thread + 3; ++number)
            use("user " + QString::number(number), number);
    };
    {
        // The object ends with this block, so the checks after it read through a new one.
        Pennock database;
        std::vector<std::thread> threads;
        for (const int thread : {0, 1}) {
            // The thread number is copied because the loop variable changes; the rest outlives the
            // threads, which are joined inside the block.
            threads.emplace_back([&, thread] {
                forEachUserOf(thread, [&](const QString &user, int number) {
                    for (const Write &write : storesOf(user, number))
                        EXPECT_TRUE(write.run(database)) << write.name;
                    expectStored(database, user, number);
                });
            });
        }
        for (std::thread &thread : threads)
            thread.join();
    }
    Pennock database;
    for (const int thread : {0, 1})
        forEachUserOf(thread, [&](const QString &user, int number) { expectStored(database, user, number); });
}

TEST(Database, LeavesTheOtherDatabasesOfItsProcessOpen)
{
    QSqlDatabase own = QSqlDatabase::addDatabase("QSQLITE"); // under Qt's default name
    own.setDatabaseName(":memory:");
    ASSERT_TRUE(own.open());
    Pennock first; // a plug-in and its program have one each
    Pennock second;
    for (const Write &write : storesOf("ann", 1))
        EXPECT_TRUE(write.run(first)) << write.name;
    // What one object has stored must be visible through the other.
    expectStored(second, "ann", 1);
    EXPECT_TRUE(own.isOpen());
    // The handle has to be given up first, since Qt regards a connection as in use while a copy of
    // it exists.
    own = {};
    QSqlDatabase::removeDatabase(QSqlDatabase::defaultConnection);
}

TEST(Database, IsWholeAfterAKillAtAnyMomentOfAnyWrite)
{
    writeOldVersion();
    QSqlDatabase::addDatabase("QSQLITE", "loads the driver once for all processes");
    // This entry does nothing itself, so it tests the kills during the opening and conversion of
    // the old file.
    std::vector<Write> writes = {{"start", [](Pennock &) { return true; }}};
    // The order matters, since each write starts from the state the one before has left: the
    // deletions need the stored rows.
    for (const auto &more : {storesOf("ann", 1), deletionsOf("ann", 1)})
        writes.insert(writes.end(), more.begin(), more.end());

    // The copy lies outside the database folder, which is removed and restored for each attempt.
    const fs::path folder = qv::GetDbPath(), copy = folder.parent_path().parent_path() / "copy";
    for (const Write &write : writes) {
        const QString before = allRows();
        fs::copy(folder, copy);
        std::vector<QString> seen;
        // Kills at call 1, then 2, then 3 and so on, each time from the same initial files, until
        // a run has fewer calls than the number and ends by itself.
        for (bool isKilled = true; isKilled;) {
            fs::remove_all(folder);
            fs::copy(copy, folder);
            const int status = ChildProcess([&] {
                                   // Set before GetInstance, so the calls made while opening count
                                   // too.
                                   dieAtCall(int(seen.size()) + 1);
                                   _exit(write.run(*Pennock::GetInstance()) ? 0 : 1);
                               }).waitForEnd();
            isKilled = WIFSIGNALED(status);
            EXPECT_TRUE(isKilled || WEXITSTATUS(status) == 0) << write.name;

            // Opens the database once more, as a user would after the kill, so that what is
            // compared is the state after recovery.
            EXPECT_EQ(runInNewProcess([](Pennock &) {}), 0);
            EXPECT_EQ(runPlainSql("pragma integrity_check"), std::vector<std::string>{"ok"});
            seen.push_back(allRows());
        }
        // The last attempt wasn't killed, so this is the state after the complete write.
        const QString after = allRows();
        EXPECT_GT(seen.size(), 5u) << write.name << ": a change takes at least so many calls";
        // A kill may lose the write or keep it whole, but nothing in between is accepted. Index 0
        // belongs to a kill at call 1.
        for (std::size_t call = 0; call < seen.size(); ++call)
            EXPECT_TRUE(seen[call] == before || seen[call] == after) << write.name << " killed at call " << call + 1;
        fs::remove_all(copy);
    }
}
