#include <Tervain/CaptureDump.h>

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

TEST(CaptureDump, IsWrittenInPlaceOfTheFirstOfThreeWhenTheProgramCrashes)
{
    const fs::path folder = fs::path(getenv("DORVIK_WRITABLE_FOLDER")) / "dump";
    fs::create_directory(folder);
    for (const char *name : {"A.dmp", "B.dmp", "C.dmp", "A note"})
        std::ofstream(folder / name);

    const auto crash = [] {
        Base::CCaptureDump::GetInstance()->StartGenerateMiniDump();
        raise(SIGSEGV);
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGSEGV), "");

    std::vector<std::string> names;
    for (const auto &entry : fs::directory_iterator(folder))
        names.push_back(entry.path().filename());
    EXPECT_THAT(names,
                testing::UnorderedElementsAre("A note", "B.dmp", "C.dmp",
                                              testing::ContainsRegex(R"(^TervainTests-[0-9]{8}-[0-9]{6}\.dmp$)")));
}
