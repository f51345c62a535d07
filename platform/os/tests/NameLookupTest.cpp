/*
 * Checks that a host lookup returns addresses of the requested family, gives up when its callback
 * returns true, and comes back empty while no thread can be started. Where the callback returns
 * false throughout, the lookup runs to its own end.
 */
#include <PlatformOs/NameLookup.h>

#include "ThreadShortage.h"

#include <Testbed/OpenResources.h>
#include <Testbed/SilentNames.h>

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <thread>

using namespace testing;

TEST(NameLookup, FindsNamesAndLiteralsOfAFamily)
{
    const auto wait = [] { return false; };
    EXPECT_THAT(os::lookUpHost("localhost", AF_INET, wait), Contains("127.0.0.1"));
    EXPECT_THAT(os::lookUpHost("::1", AF_UNSPEC, wait), ElementsAre("::1"));
    EXPECT_THAT(os::lookUpHost("192.0.2.7", AF_INET, wait), ElementsAre("192.0.2.7"));
    // An IPv6 literal requested as AF_INET gives nothing, just like an empty or unknown name.
    for (const char *unknown : {"", "no such host", "::1"})
        EXPECT_THAT(os::lookUpHost(unknown, AF_INET, wait), IsEmpty()) << unknown;
}

TEST(NameLookup, CanBeCancelledAndDoesNotPileUpWhenNoServerResponds)
{
    const auto start = std::chrono::steady_clock::now();
    const long before = testbed::threadCount();
    // If each of the twenty cancelled lookups left a thread behind, the limit of fewer than 5
    // additional threads below would be exceeded.
    for (int i = 0; i < 20; ++i) {
        int questions = 0;
        // The callback cancels on its third call, when `questions` reaches 3.
        EXPECT_THAT(os::lookUpHost("camera.silent", AF_INET, [&] { return ++questions > 2; }), IsEmpty());
    }
    EXPECT_LT(testbed::threadCount(), before + 5); // ThreadSanitizer has one of its own
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

TEST(NameLookup, FindsNothingWhileNoThreadCanBeStarted)
{
    const auto wait = [] { return false; };
    ThreadShortage shortage;
    EXPECT_THAT(os::lookUpHost("localhost", AF_INET, wait), IsEmpty());

    shortage.end();
    EXPECT_THAT(os::lookUpHost("localhost", AF_INET, wait), Contains("127.0.0.1"));
}
