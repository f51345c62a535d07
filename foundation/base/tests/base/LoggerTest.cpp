#include <Tervain/Logger.h>

#include "../bridge/PageBridge.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

namespace fs = std::filesystem;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;
using testing::SizeIs;

namespace {

fs::path logFolder()
{
    return fs::path(getenv("DORVIK_WRITABLE_FOLDER")) / "log" / "TervainTests";
}

std::vector<std::string> linesOf(const fs::path &file)
{
    std::vector<std::string> lines;
    std::ifstream stream(file);
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

std::vector<fs::path> filesOf(const fs::path &folder)
{
    return {fs::directory_iterator(folder), fs::directory_iterator()};
}

} // namespace

TEST(Logger, WritesEachLineAtOnceInTheFormOfTheSystem)
{
    ASSERT_EQ(*GetLogInstance(), nullptr);
    SetLogLevel(0);
    Log::error("Early::call", "vanishes");

    BramwickInitialize("");
    Log::info("Some::function", "{} of {} cameras, {}", 3, "four", "{} stays");
    (*GetLogInstance())->debug("below the level");

    const std::string start = R"(^\[[0-9]{4}-[0-9]{2}-[0-9]{2} [0-9]{2}:[0-9]{2}:[0-9]{2}:[0-9]{3}\] \[TervainTests\])"
                              R"(\[thread [0-9]+\] )";
    EXPECT_THAT(linesOf(logFolder() / "TervainTests.log"),
                testing::ElementsAre(
                    ContainsRegex(start + R"(\[======== init_log=========\]$)"),
                    ContainsRegex(start + R"(\[ PlaceHolder Some::function 3 of four cameras, \{\} stays\]$)")));
}

TEST(Logger, TakesAnotherFileNameAndLevel)
{
    BramwickInitialize("trace");
    SetLogLevel(spdlog::level::err);
    Log::warn("Some::function", "too low");
    Log::error("Some::function", "high enough");
    EXPECT_THAT(linesOf(logFolder() / "trace.log"), testing::ElementsAre(HasSubstr("init_log"), HasSubstr("enough")));
}

TEST(Logger, SurvivesALineWhoseValuesAreMissing)
{
    BramwickInitialize("");
    Log::info("Some::function", "{} and {}", 1);
    Log::info("Some::function", "still here");
    EXPECT_THAT(linesOf(logFolder() / "TervainTests.log").back(), HasSubstr("still here"));
}

TEST(Logger, KeepsTheNewest49OfManyLogs)
{
    struct Case
    {
        int before;
        int after;
    };
    for (const Case &c : {Case{49, 49}, Case{50, 49}, Case{60, 49}}) {
        fs::remove_all(logFolder());
        fs::create_directories(logFolder() / "folder.log");
        std::ofstream(logFolder() / "notes.txt");
        const auto now = fs::file_time_type::clock::now();
        for (int age = 1; age <= c.before; ++age) {
            const fs::path file = logFolder() / (std::to_string(age) + ".log");
            std::ofstream(file) << age;
            fs::last_write_time(file, now - std::chrono::hours(age));
        }

        BramwickInitialize("new");

        EXPECT_THAT(filesOf(logFolder()), SizeIs(c.after + 3)) << c.before << " logs";
        EXPECT_TRUE(fs::exists(logFolder() / (std::to_string(c.after) + ".log")));
        EXPECT_FALSE(fs::exists(logFolder() / (std::to_string(c.after + 1) + ".log")));
        EXPECT_TRUE(fs::exists(logFolder() / "new.log"));
    }
}

TEST(Logger, LeavesTheProgramWithoutALogWhenItCannotBeOpened)
{
    BramwickInitialize("");
    ASSERT_NE(*GetLogInstance(), nullptr);

    fs::remove_all(logFolder());
    std::ofstream(logFolder()) << "a file in the folder's place";
    BramwickInitialize("");
    EXPECT_EQ(*GetLogInstance(), nullptr);
    SetLogLevel(0);
    Log::error("Some::function", "vanishes");
}

TEST(Logger, WritesTheLinesOfManyThreadsWhole)
{
    BramwickInitialize("");
    constexpr int threadCount = 8;
    constexpr int lineCount = 200;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < threadCount; ++thread)
        threads.emplace_back([thread] {
            for (int line = 0; line < lineCount; ++line) {
                Log::info("Some::function", "thread {} line {}.", thread, line);
                PageBridge::log("meanwhile");
            }
        });
    for (std::thread &thread : threads)
        thread.join();

    const std::vector<std::string> lines = linesOf(logFolder() / "TervainTests.log");
    EXPECT_THAT(lines, SizeIs(1 + threadCount * lineCount));
    EXPECT_THAT(std::vector(lines.begin() + 1, lines.end()),
                testing::Each(ContainsRegex(R"(\[ PlaceHolder Some::function thread [0-7] line [0-9]+\.\]$)")));
}

TEST(Logger, OfThePageBridgeWritesToAFileOfItsOwn)
{
    BramwickInitialize("");
    Log::info("Client::function", "from the client");
    PageBridge::log("from the bridge");

    const fs::path bridgeFolder = fs::path(getenv("XDG_DATA_HOME")) / "OrvaneNew" / "log";
    const std::vector<fs::path> files = filesOf(bridgeFolder);
    ASSERT_THAT(files, SizeIs(1));
    EXPECT_THAT(files[0].filename(), ContainsRegex("^TervainTests-[0-9]{8}_[0-9]{10}\\.log$"));
    EXPECT_THAT(linesOf(files[0]),
                testing::ElementsAre(ContainsRegex(R"(^\[.{23}\] \[thread [0-9]+\] \[======== init_log=========\]$)"),
                                     HasSubstr("[ PlaceHolder PageBridge::log from the bridge]")));
    EXPECT_THAT(linesOf(logFolder() / "TervainTests.log"),
                testing::ElementsAre(HasSubstr("init_log"), HasSubstr("from the client")));
}
