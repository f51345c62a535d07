/*
 * These tests write recordings into the home folder, built from known clips or made by ffmpeg,
 * read them through the parser and compare frames, times and descriptions with the source. The
 * fixture holds the shared clips and a new reader for each test. Tests that go through several
 * inputs make a reader for each, so that no state carries over.
 */
#include "Reader.h"

#include <Footage/Footage.h>

#include <cstring>
#include <fstream>

using namespace testing;

namespace {

std::string write(const std::string &name, const std::string &bytes)
{
    const std::string path = std::string(getenv("HOME")) + '/' + name;
    // The temporary stream closes at the end of this statement, so the file is complete when its
    // path is returned.
    std::ofstream(path, std::ios::binary) << bytes;
    return path;
}

// The packets of a raw stream without those of sound within this period.
std::string silenced(const std::string &stream, uint32_t from, uint32_t to)
{
    std::string kept;
    for (size_t at = 0, size; at < stream.size(); at += size) {
        uint32_t payloadSize, time;
        // A packet has a head of 16 bytes, with its type at 0, the size of its payload at 4 and
        // its time at 8. Type 1 is sound.
        std::memcpy(&payloadSize, &stream[at + 4], 4);
        std::memcpy(&time, &stream[at + 8], 4);
        size = 16 + payloadSize;
        // The period includes its start but not its end. Packets are left out whole, so those that
        // remain still parse.
        if (stream[at] != 1 || time < from || time >= to)
            kept += stream.substr(at, size);
    }
    return kept;
}

struct Files : Test
{
    // Each frame of the clip once, in order, from this number of each on.
    void expectVideo(const footage::Clip &clip, size_t from, size_t to, uint32_t firstTime)
    {
        // Keeps the indexes below in range. A failed assertion leaves this helper, not the test
        // that called it.
        ASSERT_GE(reader.video.size(), to);
        for (size_t i = from; i < to; ++i) {
            const Reader::Frame &frame = reader.video[i];
            ASSERT_TRUE(frame.data == clip.frameAt(i).data && frame.isKey == clip.frameAt(i).isKey) << i;
            // Frame "from" is expected at firstTime and the rest keep their distance to it. From
            // 30 with 7000, a frame that the clip has at 2000 is due at 7000.
            ASSERT_EQ(frame.time, clip.timeOf(i) - clip.timeOf(from) + firstTime) << i;
        }
    }

    const footage::Clip &video = footage::video(footage::Scene::Yard);
    const footage::Clip &aac = footage::audio(footage::AudioCodec::Aac);
    const footage::Clip &alaw = footage::audio(footage::AudioCodec::G711A);
    Reader reader;
};

} // namespace

TEST_F(Files, ARawFileGivesEachFrameOnceWithSoundInStep)
{
    // The sound is missing from 10000 to 20000, while the video runs through.
    const std::string stream = silenced(footage::rawStream(video, &aac, 30000), 10000, 20000);
    ASSERT_EQ(reader.read(write("camera.raw", stream)), 0);

    ASSERT_EQ(reader.video.size(), 450u);
    expectVideo(video, 0, 450, 0);
    size_t index = 0;
    for (const Reader::Frame &frame : reader.audio) {
        // Skips the clip's frames within the hole. A sound frame that was lost, repeated or moved
        // would no longer match the index.
        while (aac.timeOf(index) >= 10000 && aac.timeOf(index) < 20000)
            ++index;
        ASSERT_TRUE(frame.data == aac.frameAt(index).data) << index;
        ASSERT_EQ(frame.time, aac.timeOf(index++));
    }
    // The loop would also pass with too few frames, so this checks that the sound went on nearly
    // to the end.
    EXPECT_GT(aac.timeOf(index + 1), 29900u);

    ASSERT_EQ(reader.descriptions.size(), 1u);
    const Reader::Description &known = reader.descriptions[0];
    EXPECT_EQ(known.video.codec, WJ2_CODEC_H264);
    EXPECT_EQ(std::pair(known.video.width, known.video.height), std::pair(640u, 360u));
    EXPECT_EQ(known.videoData, video.config);
    EXPECT_EQ(known.audio.codec, WJ2_CODEC_AAC);
    EXPECT_EQ(known.audio.samplingRate, 16000u);
    EXPECT_EQ(known.audioData, aac.config.substr(0, 2));
    EXPECT_EQ(known.clip.duration, 30000u);
}

TEST_F(Files, ANewFormatIsAnnouncedOnceAheadOfItsFirstFrame)
{
    const footage::Clip &large = footage::video(footage::Scene::Yard, footage::Quality::High);
    // Three stretches in one file: 4 seconds with AAC, 4 seconds of larger video with G.711, then
    // 2 seconds without sound. At 15 frames a second they have 60, 60 and 30 frames.
    const std::string path =
        write("change.raw", footage::rawStream(video, &aac, 4000) + footage::rawStream(large, &alaw, 4000, 4000, 4000) +
                                footage::rawStream(large, nullptr, 2000, 8000, 8000));
    ASSERT_EQ(reader.read(path), 0);
    ASSERT_EQ(reader.video.size(), 150u);
    expectVideo(video, 0, 60, 0);
    expectVideo(large, 60, 150, 4000);

    ASSERT_EQ(reader.descriptions.size(), 3u);
    const Reader::Description &second = reader.descriptions[1], &third = reader.descriptions[2];
    EXPECT_EQ(std::pair(second.firstFrame, second.video.width), std::pair(size_t(60), 1280u));
    EXPECT_EQ(second.videoData, large.config);
    EXPECT_EQ(second.audio.codec, WJ2_CODEC_G711A);
    EXPECT_EQ(second.audioData, "\x05\x88");
    // The video stays the same at frame 120. The loss of sound alone calls for a new description.
    EXPECT_EQ(std::pair(third.firstFrame, third.clip.hasAudio), std::pair(size_t(120), 0u));
}

TEST_F(Files, TimesKeepTheGapsOfARecording)
{
    // The first stretch lasts from 70000 to 72000 and the second starts at 77000. Counted from the
    // first frame, the second is due at 7000 and the end at 9000.
    const std::string path = write("gap.raw", footage::rawStream(video, &aac, 2000, 0, 70000) +
                                                  footage::rawStream(video, &aac, 2000, 2000, 77000));
    ASSERT_EQ(reader.read(path), 0);
    ASSERT_EQ(reader.video.size(), 60u);
    expectVideo(video, 0, 30, 0);
    expectVideo(video, 30, 60, 7000);
    // An AAC frame of 1024 samples at 16000 Hz lasts 64 ms, so the last one may start that long
    // before the end.
    EXPECT_NEAR(reader.audio.back().time, 9000, 70);
    EXPECT_EQ(reader.descriptions[0].clip.duration, 9000u);

    // Seek goes back to a key frame and writes its time into the argument, here the start of the
    // second stretch.
    uint32_t time = 8900;
    EXPECT_EQ(reader.parser->Seek(&time), 0);
    EXPECT_EQ(time, 7000u);
}

TEST_F(Files, AnMp4WithReorderedFramesGivesRisingTimesInStepWithItsSound)
{
    const std::string home = getenv("HOME");
    // A bare cd goes to the home folder. The B-frames make the stored order differ from the
    // display order, and a key frame comes every 50 frames, which is every 2 seconds.
    ASSERT_EQ(system("cd && ffmpeg -v error -f lavfi -i testsrc2=size=640x360:rate=25 -f lavfi -i sine=frequency=500 "
                     "-t 10 -c:v libx264 -bf 3 -g 50 -c:a aac clip.mp4"),
              0);
    ASSERT_EQ(reader.read("file://" + home + "/clip.mp4"), 0);
    ASSERT_EQ(reader.video.size(), 250u);
    for (size_t i = 0; i < 250; ++i) {
        const Reader::Frame &frame = reader.video[i];
        // Frames at 25 a second are 40 ms apart.
        ASSERT_EQ(std::tuple(frame.time, frame.isKey), std::tuple(i * 40, i % 50 == 0));
        // Start codes must have replaced the length fields of the MP4. The explicit size is needed
        // because the literal begins with nulls.
        ASSERT_THAT(frame.data, StartsWith(std::string("\0\0\0\1", 4)));
    }
    EXPECT_NEAR(reader.audio.back().time, 10000, 50);
    // 10 seconds at 44100 Hz in frames of 1024 samples make about 430. The encoder may add a few.
    EXPECT_NEAR(reader.audio.size(), 430, 3);
    EXPECT_THAT(reader.descriptions[0].videoData, StartsWith(std::string("\0\0\0\1\x67", 5)));
    EXPECT_EQ(reader.descriptions[0].audioData.size(), 2u);

    uint32_t time = 5000;
    EXPECT_EQ(reader.parser->IsSeekable(), 1);
    EXPECT_EQ(reader.parser->Seek(&time), 0);
    // Key frames stand at 0, 2000, 4000 and so on, so 5000 goes back to 4000.
    EXPECT_EQ(time, 4000u);
    time = 10000;
    EXPECT_EQ(reader.parser->Seek(&time), WJ2_ERR_END_OF_DATA);
}

TEST_F(Files, DamageIsNoObstacle)
{
    // A camera that names a codec which does not exist, and sends sound all the same
    std::string unknownCodec = footage::rawStream(video, &alaw, 2000);
    unknownCodec[16] = 1;
    // Exactly one byte is exchanged, so the packets keep their sizes.
    unknownCodec.replace(unknownCodec.find(video.config) + video.config.size() + 16, 1, 1, '\1');

    // A display matrix that cannot be inverted
    ASSERT_EQ(system("cd && ffmpeg -v error -f lavfi -i testsrc2=size=320x180:rate=25 -t 1 -c:v libx264 "
                     "-bsf:v dump_extra clip.mp4"),
              0);
    std::ifstream file(std::string(getenv("HOME")) + "/clip.mp4", std::ios::binary);
    const std::string clip{std::istreambuf_iterator<char>(file), {}};
    std::string flat = clip;
    // The matrix of nine 4-byte values starts 44 bytes after the start of the box name. All zeros
    // cannot be inverted.
    flat.replace(flat.find("tkhd") + 44, 36, 36, '\0');

    // Parameter sets that stand only in front of the key frames
    std::string bare = clip;
    // The low five bits of this byte count the sequence parameter sets, so 0xE0 announces none.
    // The dump_extra filter has put them into the stream itself.
    bare[bare.find("avcC") + 9] = '\xE0';

    // The unknown codec loses its video but keeps its sound. The two MP4 files have one second at
    // 25 frames and never had sound.
    const std::tuple<std::string, size_t, bool> cases[] = {{write("codec.raw", unknownCodec), 0, true},
                                                           {write("flat.mp4", flat), 25, false},
                                                           {write("bare.mp4", bare), 25, false}};
    for (const auto &[path, frameCount, hasSound] : cases) {
        Reader damaged;
        EXPECT_EQ(damaged.read(path), 0) << path;
        EXPECT_EQ(damaged.video.size(), frameCount) << path;
        EXPECT_EQ(!damaged.audio.empty(), hasSound) << path;
        EXPECT_EQ(damaged.descriptions.at(0).videoData.empty(), frameCount == 0) << path;
    }
}

TEST_F(Files, WhatCannotBeReadEndsWithOneCode)
{
    const std::string text = write("notes.txt", "no recording"),
                      cut = write("cut.raw", footage::rawStream(video, &aac, 4000).substr(0, 100));
    // The cases fail at different points: some addresses are refused by Open itself, others when
    // the thread opens the file, reads the access data or connects. The reader must see one code
    // either way.
    const std::pair<std::string, int> cases[] = {{"/no/such/file.mp4", WJ2_ERR_OPEN_FAILED},
                                                 {text, WJ2_ERR_UNKNOWN_FORMAT},
                                                 {cut, WJ2_ERR_UNKNOWN_FORMAT},
                                                 {"rtsp://127.0.0.1/1", WJ2_ERR_OPEN_FAILED},
                                                 {"tcpliveview://tcphandle=7x", WJ2_ERR_OPEN_FAILED},
                                                 {"ipcamera://[1]", WJ2_ERR_OPEN_FAILED},
                                                 {"http://127.0.0.1:1/clip.mp4", WJ2_ERR_OPEN_FAILED}};
    for (const auto &[address, code] : cases) {
        Reader failing;
        // Without reconnecting, the refused connection fails at once.
        failing.set(WJ2_CFG_SPLITTER_RECONNECT_COUNT, 0);
        EXPECT_EQ(failing.read(address), code) << address;
    }
}
