#include "FacadeTest.h"

#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/text/CurrentTime.h"

using namespace iot;
using namespace testing;
using testbed::Fault;

namespace {

constexpr std::int64_t minute = 60 * 1000, hour = 60 * minute, day = 24 * hour;
const std::string eventPages = "timeline/event/list";

// The camera's recordings lie in one region until the day before yesterday, and in another one since then.
class Recordings : public FacadeTest
{
protected:
    Recordings()
    {
        start();
        signIn();
        request.set_device_id("WW24011101");
        request.set_cloud_did("81000011101");
        request.set_token(cloud->GetUserToken());
        request.set_start_time(move - 14 * hour);
        request.set_end_time(move + 14 * hour - 1);
    }

    const std::int64_t move = (qv::GetCurrentTimeMs() / day - 2) * day + 5 * minute;
    api::SectionEventListReq request;
    api::EventListData events;
    api::SectionListData sections;
};

template <typename Items>
std::vector<std::int64_t> startsOf(const Items &items)
{
    std::vector<std::int64_t> starts;
    for (const auto &item : items)
        starts.push_back(item.start_time());
    return starts;
}

// The starts of all recordings in a time, latest first. `first` is the earliest of all.
std::vector<std::int64_t> startsIn(std::int64_t from, std::int64_t to, std::int64_t distance, std::int64_t first = 0)
{
    std::vector<std::int64_t> starts;
    for (std::int64_t start = (to - first) / distance * distance + first; start >= from; start -= distance)
        starts.push_back(start);
    return starts;
}

} // namespace

TEST_F(Recordings, ComeFromAllRegionsAndPages)
{
    ASSERT_EQ(cloud->EventList(request, events), 0);
    EXPECT_EQ(startsOf(events.event_list()), startsIn(request.start_time(), request.end_time(), 7 * minute));
    EXPECT_FALSE(events.has_more());
    EXPECT_EQ(service.requests(eventPages).size(), 4u) << "two pages of each region";

    ASSERT_EQ(cloud->SectionList(request, sections), 0);
    EXPECT_EQ(startsOf(sections.section_list()),
              startsIn(request.start_time() - 9 * minute, request.end_time(), 10 * minute, 5 * minute));
}

TEST_F(Recordings, FillThePageThatIsAskedFor)
{
    const struct
    {
        int pageSize, size;
        bool hasMore;
    } cases[] = {
        {30, 30, true},   // a part of the first region's page
        {500, 100, true}, // never more than a page of the service
        {0, 240, false},
    };
    for (const auto &c : cases) {
        request.set_page_size(c.pageSize);
        events.clear_event_list();
        ASSERT_EQ(cloud->EventList(request, events), 0);
        EXPECT_EQ(events.event_list_size(), c.size);
        EXPECT_EQ(events.has_more(), c.hasMore) << c.pageSize;
    }

    // The first region has no more, but there is the other one.
    request.set_start_time(move - hour);
    request.set_end_time(move + 7 * minute);
    request.set_page_size(1);
    events.clear_event_list();
    ASSERT_EQ(cloud->EventList(request, events), 0);
    EXPECT_EQ(events.event_list_size(), 1);
    EXPECT_TRUE(events.has_more());
}

TEST_F(Recordings, EndWhenTheServiceRepeatsItself)
{
    request.set_start_time(move + 1);
    service.addFault(eventPages, {Fault::Slow, 0});
    service.addFault(eventPages, {Fault::Repeated, 0, 1000});
    EXPECT_EQ(cloud->EventList(request, events), 0);
    EXPECT_EQ(events.event_list_size(), 100);
    EXPECT_EQ(service.requests(eventPages).size(), 2u);
}

TEST_F(Recordings, HaveNoMoreAfterAnEmptyPage)
{
    constexpr int success = 200; // but no events
    request.set_start_time(move + 1);
    service.addFault(eventPages, {Fault::Slow, 0});
    service.addFault(eventPages, {Fault::Code, success});
    EXPECT_EQ(cloud->EventList(request, events), 0);
    EXPECT_EQ(events.event_list_size(), 100);
    EXPECT_FALSE(events.has_more());
}

TEST_F(Recordings, ReportWhatCouldNotBeRead)
{
    service.addFault(eventPages, {Fault::Code, 500, 2}); // both regions
    EXPECT_EQ(cloud->EventList(request, events), ServiceCode + 500);
    service.addFault(eventPages, {Fault::Code, 500, 1}); // the events of the other region are there
    EXPECT_EQ(cloud->EventList(request, events), 0);

    // A day without its latest recordings would look complete.
    service.addFault("timeline/section/list", {Fault::Code, 500, 1});
    EXPECT_EQ(cloud->SectionList(request, sections), ServiceCode + 500);

    request.set_device_id("WW24011102"); // its regions are not known yet
    service.addFault("device/region/v2/list", {Fault::Code, 500});
    EXPECT_EQ(cloud->SectionList(request, sections), ServiceCode + 500);
    request.set_token("unknown");
    EXPECT_EQ(cloud->SectionList(request, sections), ServiceCode + 34102);
}

TEST_F(Recordings, OfNationalStandardCamerasAreCountedInSeconds)
{
    const std::int64_t first = move / hour * hour;
    request.set_device_id("WW24012105");
    request.set_gb_flag("true");
    request.set_start_time(first + 999);
    request.set_end_time(first + 3 * hour);
    ASSERT_EQ(cloud->EventList(request, events), 0);
    EXPECT_EQ(startsOf(events.event_list()), startsIn(first, first + 2 * hour, hour));
    EXPECT_EQ(events.event_list(0).event_type(), 1);
    EXPECT_THAT(service.requests("gb/device/media/record/query").at(0).body,
                HasSubstr("\"" + std::to_string(first / 1000) + "\""));
    EXPECT_EQ(cloud->SectionList(request, sections), 0);
    EXPECT_EQ(sections.section_list(0).end_time(), first + 3 * hour);
}
