/*
 * Checks seeking on one clip in ten forms, from single files to playlists with byte ranges,
 * separate tracks and restarting clocks. After a seek, the first picture has to be a key frame,
 * and the first picture and the first sound must both lie near the last multiple of 3 s up to the
 * wanted time. One demuxer serves all the times of a file, so what an earlier seek leaves behind
 * is tested as well.
 */
#include <PlatformMedia/FileDemuxer.h>

#include <gtest/gtest.h>

#include <cstdlib>

// At 25 frames per second, -g 75 gives the 3 s, and -sc_threshold 0 prevents further key frames at
// scene changes. A bare cd leads to HOME, where the files are opened later. The first loop leaves
// $i without quotes so that the shell splits an entry into options and a file name.
TEST(FileDemuxer, GoesOnWithTheKeyFrameBeforeTheWantedTimeInEveryFormat)
{
    // Key frames are 3 s apart, and segments 6 s.
    ASSERT_EQ(std::system("cd && ffmpeg -v error -f lavfi -i testsrc2=size=160x90:rate=25 -f lavfi -i "
                          "sine=frequency=500 -t 40 -c:v libx264 -bf 2 -g 75 -sc_threshold 0 -c:a aac clip.mp4 && "
                          "for i in clip.ts clip.avi '-f hls -hls_time 6 -hls_list_size 0 clip.m3u8' "
                          "'-f hls -hls_time 6 -hls_list_size 0 -hls_segment_type fmp4 -master_pl_name variants.m3u8 "
                          "fragments.m3u8' '-f hls -hls_time 6 -hls_list_size 0 -hls_segment_type fmp4 -hls_flags "
                          "single_file -hls_segment_filename all.m4s all.m3u8'; do "
                          "ffmpeg -v error -i clip.mp4 -c copy $i; done && "
                          "ffmpeg -v error -i clip.mp4 -map 0 -c copy -f hls -hls_time 6 -hls_list_size 0 "
                          "-master_pl_name tracks.m3u8 -var_stream_map 'v:0,agroup:a a:0,agroup:a' track%v.m3u8 && "
                          "sed '0,/RANGE:/!s/\\(RANGE:[0-9]*\\)@.*/\\1/' all.m3u8 > ranges.m3u8 && " // without offsets
                          // The camera restarts after 12 s: its segments are 0, 1, 0, 1 and so on.
                          "for i in clip fragments; do awk '/ENDLIST/ {next} /EXTINF/ && n++ && n % 2 {print "
                          "\"#EXT-X-DISCONTINUITY\"} /^[a-z]/ {sub(/[0-9]+\\./, (n + 1) % 2 \".\")} {print} END {print "
                          "\"#EXT-X-ENDLIST\"}' $i.m3u8 > $i-restarts.m3u8; done"),
              0);
    for (const char *const name : {"clip.mp4", "clip.avi", "clip.ts", "clip.m3u8", "fragments.m3u8", "variants.m3u8",
                                   "ranges.m3u8", "tracks.m3u8", "clip-restarts.m3u8", "fragments-restarts.m3u8"}) {
        const auto file = media::FileDemuxer::open(std::string(getenv("HOME")) + '/' + name);
        ASSERT_TRUE(file) << name;
        // The order jumps back and forth. 39500 lies behind the last key frame at 39000, while
        // 5900 and 6200 lie on either side of a segment's start and must lead to 3000 and 6000.
        for (const int64_t time : {20000, 500, 39500, 0, 14500, 5900, 6200}) {
            SCOPED_TRACE(testing::Message() << name << " at " << time);
            ASSERT_TRUE(file->seek(time));
            std::optional<media::Sample> first[2];
            while (!first[media::Sample::Video] || !first[media::Sample::Audio]) {
                const std::optional<media::Sample> sample = file->next();
                // Also ends the loop when a file gives no sample of one kind.
                ASSERT_TRUE(sample);
                if (!first[sample->kind])
                    first[sample->kind] = sample;
            }
            EXPECT_TRUE(first[media::Sample::Video]->isKey);
            for (const auto &sample : first)
                EXPECT_NEAR(double(sample->time), double(time / 3000 * 3000), 150);
        }
    }
}
