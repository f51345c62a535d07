#include <PlatformOs/Processes.h>

#include <gtest/gtest.h>

TEST(Processes, TakesProgramNamesAsCallersWriteThem)
{
    EXPECT_EQ(os::programFileName("Kilbury.exe"), "Kilbury");
    EXPECT_EQ(os::programFileName("Kilbury"), "Kilbury");
    EXPECT_EQ(os::programFileName(".exe"), ".exe");
}
