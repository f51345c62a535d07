/*
 * Checks how stream addresses are built, cut into sections and described, in which order link
 * modes are tried, and how server names resolve. Most of it works on plain values and tables of
 * cases; the address tests call the facade's resolver.
 */
#include "player/StreamUrls.h"
#include "player/PlayerModule.h"

#include <Testbed/SilentNames.h>

#include <gmock/gmock.h>

#include <chrono>

TEST(StreamUrls, CutsARangeIntoItsRegionsEarliestFirst)
{
    // A region is start, end and address, listed latest first; an end of 0 leaves it open. For 150
    // to 350, "a" gives 150-200, "b" 200-300 and "c" 300-350.
    const streamurls::Regions regions{{300, 0, "c"}, {200, 300, "b"}, {100, 200, "a"}};
    const std::tuple<int, int, const char *> cases[] = {{150, 350, "a150-200 b200-300 c300-350 "},
                                                        {210, 220, "b210-220 "},
                                                        {900, 950, "c900-950 "},
                                                        {10, 20, ""},
                                                        {200, 300, "b200-300 "},
                                                        {200, 200, "b200-200 "}};
    for (const auto &[start, end, expected] : cases) {
        std::string found;
        for (const ZdrPlaySection &section : streamurls::sectionsIn(regions, start, end))
            found += section.url + std::to_string(section.startTime) + '-' + std::to_string(section.endTime) + ' ';
        EXPECT_EQ(found, expected);
    }
}

TEST(StreamUrls, DescribesACloudUrlWithoutItsSecrets)
{
    Qv_DEVICE_INFO device;
    strcpy(device.deviceId, "cam");
    // Just the leading digits count: "42abc" becomes the number 42.
    strcpy(device.detail.cloudId, "42abc");
    strcpy(device.detail.token, "t0ken");
    const std::string url = streamurls::cloudUrl(device, "https://host/");
    EXPECT_EQ(url, "ipcamera://{\n\t\"clientId\" : \"\",\n\t\"cloudDid\" : 42,\n\t\"deviceId\" : \"cam\",\n"
                   "\t\"host\" : \"https://host/\",\n\t\"secretKey\" : \"\",\n\t\"token\" : \"t0ken\"\n}");
    EXPECT_EQ(streamurls::describe(url), "ipcamera://cam at https://host/");
}

TEST(StreamUrls, WriteLargeCloudIdsAsNegativeNumbers)
{
    Qv_DEVICE_INFO device;
    // This is 2 to the power of 64, less 2; read as a signed 64-bit number it is -2.
    strcpy(device.detail.cloudId, "18446744073709551614");
    EXPECT_THAT(streamurls::cloudUrl(device, ""), testing::HasSubstr("\"cloudDid\" : -2,"));
}

TEST(LinkPlan, AlternatesOnlyWhereDeviceAndSettingAllowIt)
{
    const struct
    {
        short apMode, national, newP2p, relayFirst;
        // In the first two rows relayFirst picks the starting mode and the plan alternates. In the
        // others one condition fixes it: streamMode 1, a national-standard device or no newP2p
        // gives 0 throughout, while apMode gives 1 even with streamMode 1.
        int streamMode, first, second;
    } cases[] = {{0, 0, 1, 1, 0, 0, 1}, {0, 0, 1, 0, 0, 1, 0}, {0, 0, 1, 1, 1, 0, 0},
                 {0, 1, 1, 1, 0, 0, 0}, {0, 0, 0, 1, 0, 0, 0}, {1, 0, 0, 1, 1, 1, 1}};
    for (const auto &row : cases) {
        Qv_DEVICE_INFO device;
        device.apMode = row.apMode;
        device.nationalStandard = row.national;
        device.abilities.newP2p = row.newP2p;
        device.abilities.cloudSource = row.relayFirst;
        ZdrLinkPlan plan(device, row.streamMode);
        // The third step expects the first mode again, so the plan wraps round.
        for (const int expected : {row.first, row.second, row.first}) {
            EXPECT_EQ(plan.current(), expected) << "row " << &row - cases;
            plan.advance();
        }
    }
}

TEST(ServerAddresses, ReachTheStreamBufferWithoutALineEnd)
{
    // The resolver ends an address with a line break; the server list below must come without it.
    EXPECT_EQ(qv::ResolveFirstAddress("localhost"), "127.0.0.1\r\n");
    EXPECT_EQ(qv::ResolveFirstAddress(""), "");
    EXPECT_EQ(qv::GetStunServerList(), "127.0.0.1");
}

TEST(ServerAddresses, AreNotAwaitedWhenNoNameServerResponds)
{
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(qv::ResolveFirstAddress("stun.silent"), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}
