/*
 * Converts a 4-second raw stream through the whole library and counts the pictures of the
 * resulting file. The path callback fulfils a promise, so the test waits for the conversion
 * without polling.
 */
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <Ulvering/CUlvering.h>

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <future>

TEST(CUlvering, ConvertsThroughTheConverterLibrary)
{
    std::string folder = getenv("HOME"), source = folder + "/source.raw";
    // The temporary stream closes at the end of this statement, so the file is complete before it
    // is read.
    std::ofstream(source) << footage::rawStream(footage::video(footage::Scene::Yard),
                                                &footage::audio(footage::AudioCodec::Aac), 4000);
    std::promise<std::string> file;
    CUlvering converter(1);
    converter.RegisterGildryFilePathCallback(
        [](char *path, unsigned long promise) {
            reinterpret_cast<std::promise<std::string> *>(promise)->set_value(path);
        },
        reinterpret_cast<unsigned long>(&file));
    long long timeline[3] = {1, 0, 4000};
    EXPECT_EQ(converter.Start(source.data(), nullptr, timeline), 0);
    ASSERT_EQ(converter.Create(0), 1);
    EXPECT_EQ(converter.SetMp4Path(folder.data()), 1);
    EXPECT_EQ(converter.Start(nullptr, nullptr, timeline), 1); // only keeps the timeline
    EXPECT_EQ(converter.UpdateRegion(source.data(), nullptr), 0);
    EXPECT_EQ(converter.UpdateRegion(nullptr, timeline), 1);
    // Uses the timeline kept above. 4000 ms at 15 pictures a second make 60.
    ASSERT_EQ(converter.Start(source.data(), nullptr, nullptr), 1);
    EXPECT_EQ(footage::countVideoFrames(file.get_future().get()), 60);
    EXPECT_EQ(converter.Destroy(), 1);
    EXPECT_EQ(converter.Stop(), 0);
}
