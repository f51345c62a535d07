#include "cloudapi/services/CdsApi.h"

#include "ClientTest.h"
#include "cloudapi/text/CurrentTime.h"

#include <nlohmann/json.hpp>

using namespace testing;
using namespace iot;
using testbed::Fault;

namespace {

class Recordings : public ClientTest
{
protected:
    // For the last hours of a camera.
    api::SectionEventListReq request(int hours) const
    {
        api::SectionEventListReq request;
        request.set_device_id("WW24011101");
        request.set_cloud_did("81000011101");
        request.set_token(token);
        request.set_end_time(qv::GetCurrentTimeMs());
        request.set_start_time(request.end_time() - hours * 3600000LL);
        return request;
    }

    nlohmann::json lastData(const std::string &path) const
    {
        return nlohmann::json::parse(service.requests(path).back().body)["data"];
    }

    const std::string token = signIn();
    const CdsApi client{key, secret, ""};
};

} // namespace

TEST_F(Recordings, ListsSections)
{
    api::SectionListResp response;
    EXPECT_EQ(client.SectionList(request(24), response, host), 0);
    EXPECT_TRUE(response.data().has_more());
    ASSERT_EQ(response.data().section_list_size(), 100);
    const auto &[newest, next] = std::tie(response.data().section_list(0), response.data().section_list(1));
    EXPECT_EQ(next.end_time(), newest.start_time());
    EXPECT_EQ(newest.section_id(), 50000000000000 + newest.start_time());

    api::SectionEventListReq nobody = request(1);
    for (const char *id : {"", "camera", "1 ", "99999999999999999999"}) {
        nobody.set_cloud_did(id);
        EXPECT_EQ(client.SectionList(nobody, response, host), NotSent) << id;
    }
    EXPECT_EQ(service.requests("timeline/section/list").size(), 1u);

    api::SectionListResp refused;
    service.addFault("timeline/section/list", {Fault::Code, 38001});
    EXPECT_EQ(client.SectionList(request(1), refused, host), ServiceCode + 38001);
    EXPECT_TRUE(refused.has_data());
    EXPECT_EQ(client.SectionList(request(1), refused, ""), NotSent);
}

TEST_F(Recordings, ListsEventsOfTheWantedTypes)
{
    const std::string path = "timeline/event/list", withoutSlash = service.url();
    const struct
    {
        int pageSize;
        std::vector<int> types;
        int sentSize;
        std::vector<int> sentTypes;
    } cases[] = {{20, {1, 3}, 20, {1, 3}}, {20, {0, 3}, 20, {}}, {0, {1}, 100, {}}, {500, {}, 100, {}}};
    for (const auto &c : cases) {
        api::SectionEventListReq wanted = request(24);
        wanted.set_page_size(c.pageSize);
        for (const int type : c.types)
            wanted.add_eventtypes(type);
        api::EventListResp response;
        EXPECT_EQ(client.EventList(wanted, response, withoutSlash), 0);
        const nlohmann::json sent = lastData(path);
        EXPECT_EQ(sent["pageSize"], c.sentSize);
        EXPECT_EQ(sent["packageType"], 65535);
        EXPECT_EQ(sent.value("eventTypes", std::vector<int>()), c.sentTypes);

        const api::EventListData &data = response.data();
        ASSERT_EQ(data.event_list_size(), c.sentSize);
        EXPECT_EQ(data.start_time(), data.event_list(0).start_time());
        EXPECT_EQ(data.end_time(), data.event_list(c.sentSize - 1).end_time());
        for (const api::EventListItem &event : data.event_list()) {
            EXPECT_EQ(event.region(), withoutSlash);
            EXPECT_EQ(event.event_id(), "5" + std::to_string(event.start_time()));
            if (!c.sentTypes.empty()) {
                EXPECT_THAT(c.sentTypes, Contains(event.event_type()));
            }
        }
    }
}

TEST_F(Recordings, WaitsForThumbnails)
{
    api::EventListResp events;
    ASSERT_EQ(client.EventList(request(1), events, host), 0);
    const std::string id = events.data().event_list(0).event_id();

    api::EventThumbnailReq one;
    one.set_cloud_did("81000011101");
    one.set_event_id(id);
    one.set_token(token);
    one.set_size("340x240");
    api::EventThumbnailResp picture;
    service.addFault("timeline/event/thumbnail", {Fault::Code, 38054});
    EXPECT_EQ(client.EventThumbnail(one, picture, host), 0);
    EXPECT_EQ(picture.data().substr(0, 3), "\xff\xd8\xff") << "is no JPEG";
    EXPECT_EQ(service.requests("timeline/event/thumbnail").size(), 2u);

    api::EventThumbnailV2Req many;
    many.mutable_data()->set_clouddid(81000011101);
    many.mutable_data()->set_token(token);
    api::EventInfoData &event = *many.mutable_data()->add_events();
    event.set_eventid(std::stoll(id));
    event.set_width(340);
    event.set_height(240);
    api::EventThumbnailV2Resp addresses;
    EXPECT_EQ(client.EventThumbnailV2(many, addresses, host), 0);
    EXPECT_THAT(addresses.data().successevents(0).fileurl(), StartsWith(host));

    one.set_event_id("the newest");
    EXPECT_EQ(client.EventThumbnail(one, picture, host), NotSent);
}

TEST_F(Recordings, StopsWaitingForThumbnailsWhenTheServiceIsGone)
{
    const std::string path = "timeline/event/thumbnail", batchPath = "timeline/batch/event/thumbnail";

    api::EventThumbnailReq one;
    one.set_cloud_did("81000011101");
    one.set_event_id("1");
    one.set_token(token);
    one.set_size("340x240");
    api::EventThumbnailResp picture;
    service.addFault(path, {Fault::Code, 38054});
    service.addFault(path, {Fault::CutOff});
    EXPECT_EQ(client.EventThumbnail(one, picture, host), NotSent);
    EXPECT_EQ(service.requests(path).size(), 2u);

    api::EventThumbnailV2Req many;
    many.mutable_data()->set_clouddid(81000011101);
    many.mutable_data()->set_token(token);
    api::EventInfoData &event = *many.mutable_data()->add_events();
    event.set_eventid(1); // has no thumbnail
    event.set_width(340);
    event.set_height(240);
    api::EventThumbnailV2Resp addresses;
    service.addFault(batchPath, {Fault::Slow, 0});
    service.addFault(batchPath, {Fault::CutOff});
    EXPECT_EQ(client.EventThumbnailV2(many, addresses, host), NotSent);
    EXPECT_EQ(service.requests(batchPath).size(), 2u);
}
