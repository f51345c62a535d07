#include "restmgr/RequestGuard.h"
#include "restmgr/JxHttpData.h"

#include <gtest/gtest.h>

#include <functional>

TEST(RequestGuard, DropsAResponseThatNobodyWaitsFor)
{
    std::unique_ptr<QObject> page;
    RequestSeries searches, others;
    const struct
    {
        const char *event;
        std::function<void()> happen;
        bool isWanted;
    } cases[] = {
        {"a request of another series", [&] { RequestGuard(page.get(), others); }, true},
        {"a newer request", [&] { RequestGuard(page.get(), searches); }, false},
        {"cancelling", [&] { searches.cancel(); }, false},
        {"closing the page", [&] { page.reset(); }, false},
        {"a sign-out", [] { JxHttpData::Instance()->clear(); }, false},
        {"a sign-in", [] { JxHttpData::Instance()->cancelRequests(); }, false},
    };
    for (const auto &[event, happen, isWanted] : cases) {
        page = std::make_unique<QObject>();
        const RequestGuard guard(page.get(), searches);
        ASSERT_TRUE(guard.isWanted());
        happen();
        EXPECT_EQ(guard.isWanted(), isWanted) << "after " << event;
    }
}
