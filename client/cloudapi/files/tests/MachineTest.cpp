#include "cloudapi/files/Machine.h"

#include "cloudapi/files/Files.h"
#include "cloudapi/text/Conversion.h"

#include <gmock/gmock.h>

#include <set>
#include <thread>
#include <vector>

using namespace qv;
using namespace testing;

TEST(Machine, GivesEachThreadIdsOfItsOwn)
{
    std::vector<std::vector<std::string>> made(8);
    std::vector<std::thread> threads;
    for (auto &own : made) {
        threads.emplace_back([&own] {
            for (int i = 0; i < 100; ++i)
                own.push_back(NewUuid());
        });
    }
    for (std::thread &thread : threads)
        thread.join();
    std::set<std::string> all;
    for (const auto &own : made)
        all.insert(own.begin(), own.end());
    EXPECT_EQ(all.size(), 800u);
    EXPECT_THAT(all, Each(MatchesRegex("[0-9a-f]{12}4[0-9a-f]{3}[89ab][0-9a-f]{15}")));
}

TEST(Machine, KnowsTheRunningProgram)
{
    const std::string program = GetModulePath() + "/" + GetExeFileName();
    EXPECT_EQ(GetFileVersion(program), "2.2.4.0");
    EXPECT_EQ(GetFileVersion("/bin/sh"), "0.0.0.0");
    EXPECT_EQ(GetFileVersion(""), "0.0.0.0");

    EXPECT_EQ(WideToUtf8(GetExeFileNameW()), GetExeFileName());
    EXPECT_TRUE(IsProcessRunning(GetExeFileNameW()));
    EXPECT_FALSE(IsProcessRunning(L"no-such-program"));
    EXPECT_THAT(GetMacAddress(), MatchesRegex("pc_[0-9a-f]{12}"));
}
