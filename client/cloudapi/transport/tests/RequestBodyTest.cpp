#include "cloudapi/transport/RequestBody.h"

#include "cloudapi/schema/BmsBranchApi.pb.h"
#include "cloudapi/schema/CdsApi.pb.h"
#include "cloudapi/schema/EsdApi.pb.h"

#include <gtest/gtest.h>

using namespace iot;

TEST(RequestBody, HasEachKindOfFieldAsServicesReadIt)
{
    api::SectionListData sections;
    sections.set_start_time(-5);
    sections.set_next(true);
    sections.set_page_size(0);
    sections.add_section_list()->set_section_id(7);
    sections.add_section_list();
    EXPECT_EQ(RequestQueryText(sections), R"(next=true&page_size=0&section_list=[{"sectionId":"7"},{}]&start_time=-5)");

    api::ServiceAddrReq address;
    address.mutable_request_address()->add_services("a b");
    address.mutable_request_address()->add_services("c&\"d");
    EXPECT_EQ(RequestQueryText(address), R"(request_address={"services":["a b","c&\"d"]})");
    EXPECT_EQ(RequestQueryText(address.request_address()), R"(services=["a b","c&"d"])");

    bms::BranchInfo branch; // floating-point fields are left out
    branch.set_latitude(31.2);
    branch.set_name("华东区");
    EXPECT_EQ(RequestQueryText(branch), "name=华东区");

    Params params;
    FlattenMessage(sections, params, true);
    EXPECT_EQ(JoinParams(params, ","),
              R"(end_time=,has_more=,next=true,page_size=0,section_list=[{"sectionId":"7"},{}],start_time=-5)");
    EXPECT_EQ(JoinNonEmptyParams({{"a", ""}, {"b", "1"}, {"c", ""}}, "&"), "b=1");
}

// The signatures were made with md5sum, the encrypted text with `openssl enc -des-ecb`.
TEST(RequestBody, HasTheFormThatEachServiceTakes)
{
    api::DeviceListByIdReq request;
    request.set_productkey("key");
    EXPECT_EQ(BuildSignedForm(request, "secret", "signature"),
              "productKey=key&token=&signature=f45e23c8b71a45fca87e2e38553a6043");
    EXPECT_EQ(BuildSignedFormV2(request, "secret", "sig"), "productKey=key&sig=4ba24e6b2f029f8d87f4aface3cb0867");
    EXPECT_EQ(JsonObjectForm(request), R"(jsonObject={"token":"","productKey":"key","deviceIds":[]})");
    EXPECT_EQ(DesJsonObjectForm(request), "jsonObject=fca0788c44b635f448e69c2004cbbf401f962007f4f9981e75527f6744677277"
                                          "cc1f2eb303467dec37b1d231fcc1ea12");
}
