/*
 * Sends audio to the camera in both ways a stream offers, pushed frame by frame or read from a
 * file, and checks what reaches the test relay. Audio enters through the player's C functions; it
 * comes back as package summaries from the relay and as status and typed events from the stream.
 * Short pieces are joined into packets of 300 ms, and a finished transmission ends with a package
 * whose size, start and duration are 0.
 */
#include "StreamTest.h"

#include <PlatformOs/Folders.h>

using namespace testing;

namespace {

class Talk : public StreamTest
{
protected:
    // Waits for the first frame, so that the stream is really playing before a test starts to talk
    // on it.
    std::unique_ptr<Stream> watch(const std::string &clientId)
    {
        auto stream = connect(camera, clientId);
        stream->play();
        stream->readFrames(1);
        return stream;
    }

    // Frames of 20 ms and 160 bytes.
    static void say(Stream &stream, int frames)
    {
        std::vector<unsigned char> frame(160, 0xD5);
        for (int i = 0; i < frames; ++i)
            EXPECT_EQ(KQ_player_set_audio(stream.handle, frame.data(), frame.size(), 1000 + 20 * i, 20), 0);
    }

    // Size, start, duration and sequence number of each audio package that arrived.
    using Summary = std::array<unsigned, 4>;
    std::vector<Summary> audio(std::size_t count)
    {
        std::vector<Summary> packages;
        for (const RelayFrame &frame : relay.waitForFrames(camera, RelayFrame::Package, PACKAGE_AUDIO, count)) {
            const MediaPackage package = parsed(frame).media_package();
            packages.push_back({package.data_size(), package.start_time(), package.duration(), package.seq()});
        }
        return packages;
    }

    // Each record is three native 32-bit words, size, start and duration, and then the payload.
    // The size counts the last two words as well, so 108 means 100 bytes of payload and 112 bytes
    // in the file. The maximum keeps a size of -1 from turning into a huge fill count.
    std::string writeFile(const std::vector<std::array<std::int32_t, 3>> &records)
    {
        std::string content;
        for (const auto &head : records)
            content.append(reinterpret_cast<const char *>(head.data()), 12).append(std::max(head[0] - 8, 0), 'a');
        EXPECT_TRUE(os::replaceFile(folder + "/message.raw", content));
        return folder + "/message.raw";
    }
};

} // namespace

TEST_F(Talk, PushedAudioGoesOutInPacketsBetweenItsConfigurationAndAnEndPackage)
{
    const auto stream = watch("client-1");
    ASSERT_EQ(KQ_player_start_send_audio(stream->handle, 8000, 2, 1), 0);
    EXPECT_EQ(KQ_player_start_send_audio(stream->handle, 8000, 2, 1), -1);
    say(*stream, 20);
    std::vector<unsigned char> large(10241);
    // One byte above the limit is refused without using up a sequence number or ending the talk.
    EXPECT_EQ(KQ_player_set_audio(stream->handle, large.data(), 10241, 1400, 20), -1);
    EXPECT_EQ(KQ_player_set_audio(stream->handle, large.data(), 10240, 1400, 20), 0);
    EXPECT_EQ(KQ_player_stop_send_audio(stream->handle), 0);

    // Fifteen of the twenty frames make 15 * 160 = 2400 bytes and 300 ms. The other five, 800
    // bytes from 1300 on, go out as a shorter packet ahead of the large frame.
    EXPECT_THAT(audio(4), ElementsAre(Summary{2400, 1000, 300, 0}, Summary{800, 1300, 100, 1},
                                      Summary{10240, 1400, 20, 2}, Summary{0, 0, 0, 3}));
    const RelayFrame first = relay.frames(camera, RelayFrame::Package).at(0);
    EXPECT_EQ(first.code, PACKAGE_AUDIO_CONFIG);
    // The length is given because the text starts with zero bytes, at which a plain literal would
    // end.
    EXPECT_EQ(first.content, std::string("\0\0\0\0a117\x05\x88", 10));
    EXPECT_EQ(first.deviceId, "client-1");
}

TEST_F(Talk, ASecondClientIsToldThatTheCameraIsBusyAndSendsNothing)
{
    const auto first = watch("client-1"), second = watch("client-2");
    KQ_player_start_send_audio(first->handle, 8000, 2, 1);
    say(*first, 15);
    second->await(Event::Status, TALK_BUSY);
    EXPECT_THAT(first->events(Event::Status, TALK_BUSY), IsEmpty());

    KQ_player_start_send_audio(second->handle, 8000, 2, 1);
    say(*second, 30);
    KQ_player_stop_send_audio(second->handle);
    // The second client's 30 frames are missing, but its end package goes out. Its sequence number
    // is 0, not 1, since each stream numbers its own packages.
    EXPECT_THAT(audio(2), ElementsAre(Summary{2400, 1000, 300, 0}, Summary{0, 0, 0, 0}));

    // Counted before the first client stops, so that an earlier idle report cannot satisfy the
    // wait.
    const std::size_t idleReports = second->events(Event::Status, TALK_IDLE).size();
    KQ_player_stop_send_audio(first->handle);
    second->await(Event::Status, TALK_IDLE, idleReports + 1);
}

TEST_F(Talk, AFileIsJoinedIntoPackets)
{
    const auto stream = connect();
    KQ_player_add_audiofile(stream->handle, writeFile({{108, 0, 200}, {108, 200, 100}, {58, 300, 50}}).c_str());
    // The first two records join to 200 bytes and 200 + 100 = 300 ms; the third is sent alone
    // because the file ends.
    EXPECT_THAT(audio(3), ElementsAre(Summary{200, 0, 300, 0}, Summary{50, 300, 50, 1}, Summary{0, 0, 0, 2}));
    EXPECT_EQ(parsed(relay.frames(camera, RelayFrame::Package).at(0)).media_package().number_11(), 20u);
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_AUDIO_FILE_END).at(0).subtype, 0);
    // The second report follows the second packet and covers the whole file: 112 + 112 + 62 = 286
    // bytes.
    EXPECT_EQ(stream->events(Event::Typed, NOTIFY_AUDIO_FILE_PROGRESS).at(1).json["data"],
              R"({"offset":286,"size":286})");
}

TEST_F(Talk, AMalformedFileEndsAtOnce)
{
    const auto stream = connect();
    // No payload, a negative duration and a negative size.
    const std::array<std::int32_t, 3> records[] = {{8, 0, 20}, {108, 0, -1}, {-1, 0, 20}};
    std::size_t count = 0;
    for (const auto &record : records) {
        KQ_player_add_audiofile(stream->handle, writeFile({record}).c_str());
        ++count;
        EXPECT_EQ(stream->await(Event::Typed, NOTIFY_AUDIO_FILE_END, count).back().subtype, ERR_BAD_AUDIO_FILE);
        // Packages of earlier files are still counted, hence the growing count; numbering starts
        // again at 0 with each file.
        EXPECT_THAT(audio(count), AllOf(SizeIs(count), Each(Summary{0, 0, 0, 0})));
    }
}

TEST_F(Talk, AFileRunsFiveSecondsAheadAndEndsWithItsConnection)
{
    const auto stream = connect();
    // All records start at 0, so only durations can set the pace. After 4000 ms the second record
    // may still go out; its 900000 ms then hold back the third.
    KQ_player_add_audiofile(stream->handle, writeFile({{108, 0, 4000}, {108, 0, 900000}, {108, 0, 300}}).c_str());
    audio(2);
    SDCardInfo_t card;
    EXPECT_EQ(KQ_player_query_sdcard_info(stream->handle, &card, nullptr), 0) << "other requests still go out";
    relay.addFault(camera, {StreamFault::Cut});
    EXPECT_EQ(stream->await(Event::Typed, NOTIFY_AUDIO_FILE_END).at(0).subtype, -7);
    // Neither the third record nor an end package was sent after the cut.
    EXPECT_THAT(audio(2), SizeIs(2));
}
