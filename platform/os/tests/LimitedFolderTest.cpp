#include <PlatformOs/Folders.h>
#include <PlatformOs/LimitedFolder.h>

#include <gmock/gmock.h>

#include <chrono>
#include <filesystem>

namespace fs = std::filesystem;

TEST(LimitedFolder, KeepsTheNewestFilesThatFitAndAlwaysOne)
{
    const fs::path folder = os::writableFolder() + "/many";
    fs::create_directories(folder / "sub.log");
    const auto now = fs::file_time_type::clock::now();
    const struct
    {
        const char *name;
        int age;
    } files[] = {{"b.log", 1}, {"a.log", 2}, {"c.log", 3}, {"d.log", 4}, {"old.txt", 9}};
    for (const auto &file : files) {
        os::replaceFile(folder / file.name, std::string(100, 'x'));
        fs::last_write_time(folder / file.name, now - std::chrono::hours(file.age));
    }
    const auto left = [&] {
        std::vector<std::string> names;
        for (const auto &entry : fs::directory_iterator(folder))
            names.push_back(entry.path().filename());
        return names;
    };
    os::removeOldFiles(folder, ".log", 250);
    EXPECT_THAT(left(), testing::UnorderedElementsAre("a.log", "b.log", "old.txt", "sub.log"));
    os::removeOldFiles(folder, ".log", 10);
    EXPECT_THAT(left(), testing::UnorderedElementsAre("b.log", "old.txt", "sub.log"));
    os::removeOldFiles(folder / "missing", ".log", 10);
}
