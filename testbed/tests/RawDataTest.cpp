/*
 * Asks for the list of a camera's recordings and downloads one of them. The fixture opens a
 * session and notes the time once, so all ranges of a test refer to the same moment. An entry of
 * the list supplies both the id and the mark that a download needs.
 */
#include "Client.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstring>

namespace {

class RawData : public testing::Test
{
protected:
    Json list(std::int64_t from, std::int64_t to, int pageSize)
    {
        const Json data = {{"cloudDid", 81000011101}, {"startTime", from}, {"endTime", to}, {"pageSize", pageSize}};
        return client.sendSigned("POST", "timeline/raw/list", Json{{"data", data}}.dump(), {"userToken: " + token})
            .json()["data"];
    }

    std::string download(const Json &file)
    {
        const Json data = {{"fileKey", file["rawId"]}, {"fileMark", file["fileMark"]}, {"encryptType", "B1"}};
        return client.sendSigned("POST", "timeline/file/download", Json{{"data", data}}.dump()).body;
    }

    // The order matters: the client and the token are made from the service, and it is destroyed
    // after them.
    testbed::Service service{plainKeys};
    Client client{service};
    const std::string token = service.openSession();
    const std::int64_t now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
};

} // namespace

TEST_F(RawData, PagesCoverTheRangeWithoutAGapAndEndAtThePresent)
{
    const std::int64_t from = now - 3600 * 1000;
    // The range reaches an hour into the future, where nothing can have been recorded, so the last
    // page must stop at the present.
    const Json first = list(from, now + 3600 * 1000, 200);
    ASSERT_EQ(first["rawList"].size(), 200u);
    EXPECT_TRUE(first["next"]);
    EXPECT_LE(first["rawList"][0]["startTime"], from);
    EXPECT_GT(first["rawList"][0]["endTime"], from);

    // The next page is asked for by time: it begins where the last file of the page before ended.
    const Json second = list(first["rawList"].back()["endTime"], now + 3600 * 1000, 200);
    EXPECT_FALSE(second["next"]);
    EXPECT_EQ(second["rawList"][0]["startTime"], first["rawList"].back()["endTime"]);
    // Allows five minutes either way.
    EXPECT_NEAR(second["rawList"].back()["endTime"].get<double>(), now, 5 * 60000); // by the camera's clock
}

TEST_F(RawData, AFileHoldsTheFramesOfItsTimeFromAKeyFrameOn)
{
    Json file = list(now - 3600 * 1000, now, 1)["rawList"][0];
    const std::string bytes = download(file);

    std::vector<bool> areKeyFrames;
    std::size_t offset = 0;
    // Each frame has a header of 16 bytes, with the size of what follows at byte 4. A size of 100
    // at offset 0 puts the next frame at 116.
    for (std::uint32_t size; offset + 16 <= bytes.size(); offset += 16 + size) {
        std::memcpy(&size, &bytes[offset + 4], sizeof size);
        if (bytes[offset] == 2)
            areKeyFrames.push_back(bytes[offset + 1] == 1);
    }
    // Equal only if the last frame ends exactly with the file.
    EXPECT_EQ(offset, bytes.size());
    // Fifteen frames a second: a file of 8000 ms must hold 120.
    ASSERT_EQ(areKeyFrames.size(),
              15 * (file["endTime"].get<std::size_t>() - file["startTime"].get<std::size_t>()) / 1000);
    EXPECT_TRUE(areKeyFrames[0]);

    // The mark still belongs to the listed file, so the pair no longer fits. The refusal comes as
    // JSON instead of frames.
    file["rawId"] = file["rawId"].get<std::int64_t>() + 1;
    EXPECT_NE(Json::parse(download(file))["code"], 200);
}
