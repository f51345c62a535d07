/*
 * Writes through the log class into a temporary folder and inspects the files with shell commands.
 * It covers the lines kept before the start, the limit on size, the change of date and the masking
 * of tokens.
 */
#include "JxPlayerLog.h"
#include "PlayerTest.h"

namespace {

TEST(PlayerLog, KeepsTheNewestLinesUntilItStarts)
{
    const std::string base = os::writableFolder() + "/waiting";
    JxPlayerLog log;
    for (int i = 1; i <= 1100; ++i)
        log.WriteLine(std::to_string(i) + '\n');
    log.StartLog(base);
    log.StopLog();
    EXPECT_EQ(outputOf("sed -n '1p;588p' " + base + "-*.log"), "513\n1100\n");
}

TEST(PlayerLog, KeepsOneFullFileBesideTheCurrentOne)
{
    const std::string base = os::writableFolder() + "/long";
    JxPlayerLog log;
    log.StartLog(base);
    // Sixty such lines make 6000060 bytes, well above the 4000000 that may remain.
    const std::string line = std::string(100000, 'x') + '\n';
    for (int i = 0; i < 60; ++i) {
        log.WriteLine(line);
        ASSERT_TRUE(eventually([&] { return log.WriteLine("") == 1; })); // each is written on its own
    }
    log.StopLog();
    EXPECT_EQ(outputOf("ls " + base + "-*.log | wc -l"), "2\n");
    EXPECT_LT(std::stoi(outputOf("cat " + base + "-*.log | wc -c")), 4000000);
}

TEST(PlayerLog, MovesToANewFileWhenTheDateChanges)
{
    const std::string base = os::writableFolder() + "/days";
    JxPlayerLog log;
    // In this notation the zone lies 12 hours behind UTC, and the later one 12 hours ahead. They
    // are 24 hours apart, so the date differs at any time of day.
    setenv("TZ", "WEST+12", 1);
    tzset();
    log.StartLog(base);
    // The first file must have got its date before the zone changes.
    ASSERT_TRUE(eventually([&] { return !outputOf("cat " + base + "-*.log").empty(); }));

    setenv("TZ", "EAST-12", 1);
    tzset();
    log.WriteLog("midnight");
    ASSERT_TRUE(eventually([&] { return outputOf("ls " + base + "-*.log | wc -l") == "2\n"; }));
    log.WriteLog(R"(ext_param_str_:[{"userId":"1","token":"secret"}])");
    log.StopLog();
    EXPECT_EQ(outputOf("grep -ho 'Glimmet.*ext_param.*' $(ls " + base + "-*.log | tail -1)"),
              "Glimmet-V5.20  ext_param_str_:[{\"userId\":\"1\",\"token\":\"***\"}]\n");
}

} // namespace
