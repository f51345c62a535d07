#include "restmgr/tools/SideBySide.h"
#include "restmgr/JxHttpData.h"

#include <Brannock/AbortableRequests.h>

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <thread>

using namespace std::chrono_literals;

namespace {

// A silent service: the request ends when nobody waits for it any more.
bool waitInVain()
{
    const auto sent = AbortableRequests::Clock::now();
    while (!AbortableRequests::areUnwanted(sent))
        std::this_thread::sleep_for(1ms);
    return false;
}

bool fetch(const RequestGuard &guard, int count, const std::function<bool(int)> &request, std::vector<int> &pages)
{
    return fetchPages<int>(
        guard, [&](int page) { return request(page) ? std::optional(page) : std::nullopt; }, [=](int) { return count; },
        [&](int page) { pages.push_back(page); });
}

std::vector<int> firstPages(int count)
{
    std::vector<int> pages;
    while (int(pages.size()) < count)
        pages.push_back(int(pages.size()));
    return pages;
}

} // namespace

TEST(SideBySide, DeliversPagesInTheirOrderWhicheverComesFirst)
{
    for (const int count : {0, 1, 2, 30}) {
        std::promise<void> third; // the second page comes after it
        std::atomic<int> running{0}, most{0};
        const auto request = [&](int page) {
            const int now = ++running;
            for (int seen = most; now > seen && !most.compare_exchange_weak(seen, now);) {
            }
            if (page == 2)
                third.set_value();
            else if (page == 1 && count > 2)
                third.get_future().wait();
            --running;
            return true;
        };
        std::vector<int> pages;
        EXPECT_TRUE(fetch(RequestGuard(), count, request, pages));
        EXPECT_EQ(pages, firstPages(std::max(count, 1)));
        EXPECT_LE(most, 6);
    }
}

TEST(SideBySide, ShowsPagesBeforeTheLastOneHasCome)
{
    std::promise<void> shown;
    const auto request = [&](int page) { return page < 9 || (shown.get_future().wait(), true); };
    std::vector<int> pages;
    EXPECT_TRUE(fetchPages<int>(
        RequestGuard(), [&](int page) { return request(page) ? std::optional(page) : std::nullopt; },
        [](int) { return 10; },
        [&](int page) {
            pages.push_back(page);
            if (page == 8)
                shown.set_value();
        }));
    EXPECT_EQ(pages, firstPages(10));
}

TEST(SideBySide, EndsAtOnceWhenTheRestIsOfNoUse)
{
    std::atomic<bool> isUnwanted{false};
    const struct
    {
        const char *event;
        std::function<bool()> happen; // what the request during which it happens returns
    } cases[] = {
        {"a failure", [] { return false; }},
        {"a sign-out", [] { return JxHttpData::Instance()->clear(), true; }},
        {"the end of the caller's interest", [&] { return isUnwanted = true; }},
    };
    for (const auto &[event, happen] : cases) {
        SCOPED_TRACE(event);
        isUnwanted = false;
        const AbortableRequests requests([&] { return isUnwanted.load(); });
        std::vector<int> pages;
        const auto request = [&](int page) { return page == 0 || (page == 4 ? happen() : waitInVain()); };
        EXPECT_FALSE(fetch(RequestGuard(), 100, request, pages));
        EXPECT_EQ(pages, firstPages(1));
    }
}
