#pragma once

#include <Pennock/Folders.h>

#include <gtest/gtest.h>
#include <sqlite3.h>

#include <string>
#include <vector>

inline std::string databaseFile()
{
    return qv::GetDbPath() + "Dorvik.db";
}

// Runs statements on the database file as another program would. Gives a string for each row, its columns separated by
// "|".
inline std::vector<std::string> runPlainSql(const std::string &statements)
{
    std::vector<std::string> rows;
    const auto addRow = [](void *all, int count, char **columns, char **) {
        std::string row;
        for (int i = 0; i < count; ++i)
            row += (i ? "|" : "") + std::string(columns[i] ? columns[i] : "NULL");
        static_cast<std::vector<std::string> *>(all)->push_back(row);
        return 0;
    };
    sqlite3 *database = nullptr;
    sqlite3_open(databaseFile().c_str(), &database);
    EXPECT_EQ(sqlite3_exec(database, statements.c_str(), addRow, &rows, nullptr), SQLITE_OK)
        << sqlite3_errmsg(database) << " in " << statements;
    sqlite3_close(database);
    return rows;
}
