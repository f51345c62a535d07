#include <Onnery/Trace.h>

#include <gtest/gtest.h>

TEST(Trace, Writes64BitValuesInEitherSpellingAndNoSecrets)
{
    setenv("DORVIK_LEGACY_TRACE", "1", 1);
    testing::internal::CaptureStderr();
    WJ2Trace("[%s] at %I64d of %lld ms, %s %f\r\n", "Gildry", -5000000000LL, 6000000000LL, "rate", 1.5);
    WJ2Trace("open ipcamera://{\"host\" : \"relay\", \"secretKey\" : \"s3cret\", \"token\" : \"t0ken\"}");
    WJ2TraceSetLevel(0);
    WJ2Trace("silent\n");
    WJ2TraceI("failed");
    const std::string text = testing::internal::GetCapturedStderr();
    EXPECT_NE(text.find("[Gildry] at -5000000000 of 6000000000 ms, rate 1.500000\n"), std::string::npos) << text;
    EXPECT_EQ(text.find("silent"), std::string::npos);
    EXPECT_NE(text.find("failed\n"), std::string::npos);
    EXPECT_NE(text.find("relay"), std::string::npos);
    EXPECT_EQ(text.find("s3cret"), std::string::npos) << text;
    EXPECT_EQ(text.find("t0ken"), std::string::npos) << text;
}
