/*
 * Checks the log file and the reports about a stream. The log tests write through the macro into a
 * file of a chosen size and read it back; the others look at generated request ids and at the JSON
 * that reaches a registered callback. Log path, log switch and report instance are shared by the
 * whole process, so each test sets what it needs first.
 */
#include "common/Log.h"
#include "common/CInfoReport.h"
#include "common/Json.h"
#include "common/StreamStatistics.h"

#include <PlatformOs/Folders.h>

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

using namespace KESH;
using namespace testing;

namespace {

// 50 * 1024 * 1024 bytes.
const long long limit = 52428800;

// Makes an empty file and stretches it to the size without writing the data. The log is given the
// folder, so the file name here has to be the one that it uses itself.
std::string openLog(long long size)
{
    const std::string path = os::writableFolder() + "/corvane.log";
    std::ofstream{path};
    std::filesystem::resize_file(path, size);
    SetLogFilePath(os::writableFolder().c_str());
    return path;
}

} // namespace

TEST(Log, CutsLongLinesAfterMaskingAndCanBeSwitchedOff)
{
    const std::string path = openLog(0);
    // The prefix and 900 dots put the cut inside the Zs. If it came before the masking, the
    // password would have lost its closing quote and part of it could stay readable.
    CORVANE_LOG("%s {\"password\":\"%s\"}\n", std::string(900, '.').c_str(), std::string(500, 'Z').c_str());
    CORVANE_LOG("%s\n", std::string(5000, 'x').c_str());
    SetLogSwitch(0);
    CORVANE_LOG("unheard\n");

    std::ifstream file(path);
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);)
        lines.push_back(line);
    // Lines are cut to 1021 characters and their newline, which getline removes.
    ASSERT_THAT(lines, ElementsAre(Not(HasSubstr("Z")), SizeIs(1021)));
    EXPECT_THAT(lines[0],
                ContainsRegex(R"(^\[20..-..-.. ..:..:..\.[0-9]+\]\[tid:[0-9]+\]\[LogTest.cpp:TestBody:[0-9]+\]\.)"));
}

TEST(Log, IsEmptiedAtTheNextCheckAboveFiftyMegabytes)
{
    const std::string path = openLog(limit);
    // The file starts exactly at the limit, which is not yet too large, and the size is not looked
    // at for every line. So these lines are still appended.
    for (int i = 0; i < 1000; ++i)
        CORVANE_LOG("line\n");
    EXPECT_GT(std::filesystem::file_size(path), limit);
    CORVANE_LOG("line\n");
    EXPECT_LT(std::filesystem::file_size(path), 200u);
}

TEST(CInfoReport, MakesRequestIdsFromPrefixTimeAndCounter)
{
    CInfoReport reports;
    reports.SetReqIdPrefix("123456789012");
    // A prefix of 12 characters is too short and is dropped, which leaves 13 digits of time and
    // the counter.
    EXPECT_THAT(reports.MakeReqId(), MatchesRegex("[0-9]{13}0001"));
    reports.SetReqIdPrefix("abcdefghijklm");
    for (int i = 2; i < 9999; ++i)
        reports.MakeReqId();
    // Of 13 characters the last 12 are used. The new prefix does not reset the counter: the loop
    // takes 2 to 9998, this call gets 9999 and the next starts again at 1.
    EXPECT_THAT(reports.MakeReqId(), MatchesRegex("bcdefghijklm[0-9]{13}9999"));
    EXPECT_THAT(reports.MakeReqId(), EndsWith("0001"));
}

TEST(StreamStatistics, CountsOneLossForEachGapAndReportsOnce)
{
    std::vector<Json::Value> reports;
    // The vector's address is both the key of the registration and the user pointer that the
    // callback receives.
    CInfoReport::GetInstance().SetCbUserData(&reports, &reports);
    CInfoReport::GetInstance().SetTypeCallback(&reports, [](int, int, void *json, unsigned char *, void *user) {
        static_cast<std::vector<Json::Value> *>(user)->push_back(ParseJsonObject(static_cast<char *>(json)).value());
    });
    StreamStatistics statistics;
    statistics.Begin("rlive", 3, 0, "camera", "request");
    for (const std::uint32_t sequence : {5, 6, 9, 10})
        statistics.AddPacket({PACKAGE_VIDEO, sequence == 5, 0, 1024, 0, sequence});
    statistics.AddPacket({PACKAGE_AUDIO, 0, 0, 100, 0, 50});
    // Configuration packages are not counted; otherwise 99 would show up as another gap.
    statistics.AddPacket({PACKAGE_VIDEO_CONFIG, 0, 0, 100, 0, 99});
    statistics.Report();
    statistics.Report();

    ASSERT_EQ(reports.size(), 1u);
    // The gap from 6 to 9 is one loss although two numbers are missing. The size is in units of
    // 1024 bytes, so four packets give 4.
    const std::pair<const char *, int> expected[] = {{"vcnt", 4}, {"vlost", 1}, {"vsize", 4},    {"iframe", 1},
                                                     {"acnt", 1}, {"alost", 0}, {"channelno", 3}};
    for (const auto &[name, value] : expected)
        EXPECT_EQ(IntMember(reports[0]["data"], name), value) << name;
}
