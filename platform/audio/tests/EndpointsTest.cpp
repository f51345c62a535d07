#include <PlatformAudio/Endpoints.h>

#include <gtest/gtest.h>

#include <cstdlib>

TEST(Endpoints, AreUnknownWithoutASoundServer)
{
    setenv("PULSE_SERVER", "/nowhere", 1);
    std::unique_ptr<IMMDeviceEnumerator> enumerator;
    EXPECT_LT(IMMDeviceEnumerator::create(enumerator), 0);
    EXPECT_EQ(enumerator, nullptr);
}
