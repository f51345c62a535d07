/*
 * Runs the parser, through Reader, against two kinds of server. The tests of Cloud ask the
 * testbed's service for recordings by timeline and for a live playlist; those of Http read files
 * that ffmpeg or the test itself has written, from a FileServer or from the disk. Faults are set
 * on the server before the read that has to meet them, and then the codes, counts and times are
 * compared. A further Reader shares no options with the fixture's, so it needs its own.
 */
#include "FileServer.h"
#include "Reader.h"

#include <Deployment/Deployment.h>
#include <Footage/Footage.h>
#include <Testbed/Service.h>

#include <nlohmann/json.hpp>

#include <chrono>
#include <filesystem>
#include <fstream>

using namespace testing;

namespace {

struct Cloud : Test
{
    Cloud() { reader.set(WJ2_CFG_SPLITTER_HTTPS_CERT_FILE, deployment::extraCertificateFile()); }

    std::string address(const std::string &token)
    {
        return "ipcamera://" + nlohmann::json{{"clientId", deployment::text("organisation.accessKey")},
                                              {"cloudDid", 81000011101},
                                              {"deviceId", "WW24011101"},
                                              {"host", service.url()},
                                              {"secretKey", deployment::text("organisation.signingKey")},
                                              {"token", token}}
                                   .dump();
    }

    // Declared before the reader and so destroyed after it: the parser closes while the service
    // still exists.
    testbed::Service service;
    const int64_t start = time(nullptr) * 1000LL - 3600000;
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    Reader reader;
};

struct Http : Test
{
    Http()
    {
        // A plain cd goes to the home folder. 12 s at 25 pictures a second make 300 pictures, with
        // a key picture at least every 50, which is 2 s and fits the length of the segments. tee
        // writes the same encoded tracks to the file and to the playlist, so the tests can expect
        // equal counts from both.
        EXPECT_EQ(system("cd && ffmpeg -v error -f lavfi -i testsrc2=size=640x360:rate=25 -f lavfi -i "
                         "sine=frequency=500 -t 12 -c:v libx264 -g 50 -c:a aac -f tee -map 0 -map 1 "
                         "'clip.mp4|[f=hls:hls_time=2:hls_list_size=0]clip.m3u8'"),
                  0);
    }

    FileServer server;
    Reader reader;
};

} // namespace

TEST_F(Cloud, ATimelineGoesOnAtTheNextAddressWithoutAHole)
{
    const std::string first = address(service.openSession()), second = address(service.openSession());
    reader.setTimeline({{start, start + 25000}});
    int noticeCount = 0;
    reader.onEvent = [&](uint32_t event) {
        if (event != WJ2_SPLITTER_NEAR_END || ++noticeCount > 1)
            return;
        reader.set(WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL, second);
        // The spans of both addresses meet at start + 25000 and make 60 s together.
        reader.setTimeline({{start + 25000, start + 60000}});
    };
    service.addFault("timeline/raw/list", {testbed::Fault::NotJson}); // as when somebody has to sign in at a gateway
    service.addFault("timeline/file/download", {testbed::Fault::CutOff});
    ASSERT_EQ(reader.read(first), 0);

    // 60 s at 15 pictures a second make 900, and 31 allows for about two seconds more or less.
    ASSERT_NEAR(reader.video.size(), 900, 31);
    EXPECT_TRUE(reader.video[0].isKey);
    // Picture i has to have the time of picture i in the footage. One that is lost or repeated
    // where the addresses meet would shift the later ones by about 66 ms, far more than 3.
    for (size_t i = 0; i < reader.video.size(); ++i)
        ASSERT_NEAR(reader.video[i].time, video.timeOf(i), 3) << i;
    EXPECT_EQ(reader.descriptions.size(), 1u);
    EXPECT_THAT(reader.descriptions[0].startTime, AllOf(Gt(start - 2000), Le(start)));
    EXPECT_EQ(noticeCount, 2); // one for each address
}

TEST_F(Cloud, SpansKeepTheirDistance)
{
    reader.setTimeline({{start, start + 5000}, {start + 60000, start + 65000}});
    ASSERT_EQ(reader.read(address(service.openSession())), 0);
    // The duration adds up the spans, 5 s + 5 s, while the times of the pictures keep the gap
    // between them.
    EXPECT_EQ(reader.descriptions[0].clip.duration, 10000u);
    const auto jump = std::adjacent_find(reader.video.begin(), reader.video.end(),
                                         [](auto &one, auto &next) { return next.time > one.time + 1000; });
    ASSERT_NE(jump, reader.video.end());
    EXPECT_NEAR(jump->time, 5000, 2000);
    EXPECT_NEAR(jump[1].time, 59000, 2000);
    EXPECT_TRUE(jump[1].isKey);

    // Lies in the second span, 60000 to 65000: Seek takes a time as the pictures have it, not a
    // position within the duration of 10000.
    uint32_t time = 62000;
    EXPECT_THAT(reader.parser->Seek(&time), AnyOf(0, WJ2_ERR_WAITING));
}

TEST_F(Cloud, AFailureEndsInOneCode)
{
    reader.setTimeline({{start, start + 5000}});
    // Without reconnecting, one cut is enough to fail.
    reader.set(WJ2_CFG_SPLITTER_RECONNECT_COUNT, 0);
    service.addFault("timeline/raw/list", {testbed::Fault::CutOff});
    EXPECT_EQ(reader.read(address(service.openSession())), WJ2_ERR_OPEN_FAILED);

    Reader flooded;
    flooded.setTimeline({{start, start + 5000}});
    flooded.set(WJ2_CFG_SPLITTER_HTTPS_CERT_FILE, deployment::extraCertificateFile());
    service.addFault("timeline/raw/list", {testbed::Fault::Repeated, 8});
    EXPECT_EQ(flooded.read(address(service.openSession())), WJ2_ERR_UNKNOWN);

    Reader misled; // by a web page in place of the second file
    misled.setTimeline({{start, start + 60000}});
    misled.set(WJ2_CFG_SPLITTER_HTTPS_CERT_FILE, deployment::extraCertificateFile());
    misled.set(WJ2_CFG_SPLITTER_RECONNECT_COUNT, 0);
    service.addFault("timeline/file/download", {testbed::Fault::Slow});
    service.addFault("timeline/file/download", {testbed::Fault::NotJson, 0, 1000});
    EXPECT_EQ(misled.read(address(service.openSession())), WJ2_ERR_UNKNOWN);
    EXPECT_GT(misled.video.size(), 0u);

    Reader refused;
    refused.setTimeline({{start, start + 5000}});
    refused.set(WJ2_CFG_SPLITTER_HTTPS_CERT_FILE, deployment::extraCertificateFile());
    EXPECT_EQ(refused.read(address("expired")), WJ2_ERR_UNKNOWN);
    EXPECT_EQ(Reader().read(address("without a timeline")), WJ2_ERR_OPEN_FAILED);
}

TEST_F(Cloud, ALiveHlsPlaylistIsFollowed)
{
    const std::string url = service.url() + "/live/WW24011304.m3u8?token=" + service.openSession("live/WW24011304");
    // 150 pictures are about 10 s. The test has to stop by itself, since it cannot wait for a live
    // playlist to end.
    ASSERT_EQ(reader.read(url, [this] { return reader.video.size() > 150; }), 0);
    for (size_t i = 1; i < reader.video.size(); ++i)
        ASSERT_NEAR(reader.video[i].time - reader.video[i - 1].time, 66, 2) << i;
    EXPECT_NEAR(reader.audio.back().time, reader.video.back().time, 150);
    // An ADTS header begins with the byte 0xFF, so the frames have to come without one.
    EXPECT_NE(reader.audio[0].data[0], '\xFF');
}

TEST_F(Http, FilesAndPlaylistsSurviveACutConnection)
{
    const std::string folder = std::string(getenv("HOME")) + '/';
    // A playlist has to be recognised without the extension in its name, too.
    std::filesystem::copy_file(folder + "clip.m3u8", folder + "playlist");
    for (const char *name : {"clip.mp4", "clip.m3u8", "playlist"}) {
        SCOPED_TRACE(name);
        server.cutCount = 2;
        Reader remote;
        ASSERT_EQ(remote.read(server.url(name)), 0);
        // The count is down to 0, so both cuts took place and the pictures below are complete in
        // spite of them.
        EXPECT_EQ(server.cutCount, 0);
        ASSERT_EQ(remote.video.size(), 300u);
        for (size_t i = 0; i < 300; ++i)
            ASSERT_NEAR(remote.video[i].time, i * 40, 1) << i;
        EXPECT_NEAR(remote.audio.back().time, 12000, 50);
    }
}

TEST_F(Http, NoSoundIsLostWhenBothTracksAreReadInTurn)
{
    // There are twice as many frames of sound as pictures, so that it falls behind by more and more.
    ASSERT_EQ(reader.read(std::string(getenv("HOME")) + "/clip.mp4", [this] { return !reader.descriptions.empty(); }),
              0);
    // From here on the parser is called directly, with one sound and one picture in each round,
    // because readTurn would let the sound catch up.
    std::vector<uint8_t> buffer(1 << 20);
    int results[2] = {};
    uint32_t size = 0, time = 0, lastTime = 0, span = 0;
    int isKey = 0, soundCount = 0;
    // Ends after a round in which both tracks report their end, so the one that ends first has to
    // repeat that answer until the other is done.
    while (results[0] != WJ2_ERR_END_OF_DATA || results[1] != WJ2_ERR_END_OF_DATA) {
        results[0] = reader.parser->ReadAudioFrame(buffer.data(), buffer.size(), &size, &time, &span);
        if (results[0] == 0 && size > 0) {
            // A frame of sound lasts 1024 / 44100 s, about 23 ms. One lost frame would make a step
            // of 46 ms, more than the 30 allowed.
            EXPECT_LE(time, lastTime + 30);
            lastTime = time;
            ++soundCount;
        }
        results[1] = reader.parser->ReadVideoFrame(buffer.data(), buffer.size(), &size, &time, &span, &isKey);
    }
    // In whole numbers 529200 / 1024, which is 516.
    EXPECT_NEAR(soundCount, 12 * 44100 / 1024, 2);
}

TEST_F(Http, AFileIsReadFromAnyServerAndSoughtWhereThatIsPossible)
{
    ASSERT_EQ(system("cd && ffmpeg -v error -i clip.mp4 -c copy -movflags faststart start.mp4"), 0);
    for (const auto kind :
         {FileServer::Usual, FileServer::Simple, FileServer::Thrifty, FileServer::InParts, FileServer::Proxied}) {
        for (const char *name : {"start.mp4", "clip.mp4"}) { // with the index at the start, and at the end
            SCOPED_TRACE(testing::Message() << name << kind);
            server.kind = kind;
            // One cut for Simple, none for the others.
            server.cutCount = kind == FileServer::Simple;
            Reader remote;
            ASSERT_EQ(remote.read(server.url(name)), 0);
            EXPECT_EQ(remote.video.size(), 300u);
            const bool isSeekable = kind != FileServer::Simple;
            EXPECT_EQ(remote.parser->IsSeekable(), isSeekable);
            uint32_t time = 6000;
            // Seek has to agree with IsSeekable: WJ2_ERR_UNSUPPORTED from Simple, some other
            // result from the rest.
            EXPECT_EQ(remote.parser->Seek(&time) != WJ2_ERR_UNSUPPORTED, isSeekable);
        }
    }
}

TEST_F(Http, AFailureEndsInOneCode)
{
    // The status of the HTTP response is itself the code.
    EXPECT_EQ(Reader().read(server.url("other.mp4")), 404);
    EXPECT_EQ(Reader().read(server.url("other.m3u8")), 404);

    reader.set(WJ2_CFG_SPLITTER_RECONNECT_COUNT, 0);
    server.cutCount = 1;
    EXPECT_EQ(reader.read(server.url("clip.m3u8")), WJ2_ERR_UNKNOWN); // it was open already

    Reader redirected;
    redirected.set(WJ2_CFG_SPLITTER_RECONNECT_COUNT, 0);
    EXPECT_EQ(redirected.read(server.url(FileServer::redirectingName)), WJ2_ERR_OPEN_FAILED);
    EXPECT_LE(server.redirectCount, 20);

    Reader waiting;
    waiting.set(WJ2_CFG_SPLITTER_RECONNECT_COUNT, 0);
    waiting.set(WJ2_CFG_SPLITER_RECV_TIMEOUT, 1000);
    server.isSilent = true;
    EXPECT_EQ(waiting.read(server.url("clip.mp4")), WJ2_ERR_RECEIVE_TIMEOUT);
}

TEST_F(Http, AnEndlessPlaylistIsAFailure)
{
    // A master playlist whose only variant is the endless one, so the parser also has to give up
    // on a playlist that it reaches through another.
    std::ofstream(std::string(getenv("HOME")) + "/variants.m3u8") << "#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1000\n"
                                                                  << FileServer::endlessName << "?quality=1\n";
    for (const char *name : {"endless.m3u8", "endless", "variants.m3u8"}) {
        SCOPED_TRACE(name);
        server.isEndlessRead = false;
        Reader misled;
        EXPECT_EQ(misled.read(server.url(name)), WJ2_ERR_UNKNOWN_FORMAT);
        EXPECT_FALSE(server.isEndlessRead);
    }
}

TEST_F(Http, TimesStayInOrderWhenTheCloudsClockIsSetBack)
{
    const std::string folder = std::string(getenv("HOME")) + "/timeline/";
    std::filesystem::create_directories(folder + "raw");
    std::filesystem::create_directories(folder + "file");
    std::ofstream(folder + "file/download") << footage::rawStream(footage::video(footage::Scene::Yard), nullptr, 4000);
    // Each call replaces the list, and the file is closed at the end of the statement, before the
    // next request.
    const auto list = [&](int64_t start) {
        const nlohmann::json entry{{"rawId", 1}, {"fileMark", "a"}, {"startTime", start}, {"endTime", start + 4000}};
        std::ofstream(folder + "raw/list") << '\n' << nlohmann::json{{"data", {{"next", false}, {"rawList", {entry}}}}};
    };
    constexpr int64_t start = 1700000000000;
    list(start);
    reader.setTimeline({{start, start + 4000}});
    ASSERT_EQ(reader.read("ipcamera://" + nlohmann::json{{"host", server.url("")}}.dump()), 0);
    EXPECT_EQ(reader.video.size(), 60u);

    // The entry now covers start - 3000 to start + 1000. It still holds the position 500, but
    // begins before the time 0 of the open source. Seek has to answer 0, as -3000 would become
    // 4294964296 in an unsigned time.
    list(start - 3000);
    uint32_t time = 500;
    EXPECT_EQ(reader.parser->Seek(&time), 0);
    EXPECT_EQ(time, 0u);
}

TEST_F(Http, ClosingDoesNotWaitForTheRestOfAPlaylist)
{
    // Without its ENDLIST tag the playlist looks as if it still grew, so a reader would wait for
    // more segments after the 12 s that exist. 100 pictures are 4 s, well before that point.
    ASSERT_EQ(system("cd && sed /ENDLIST/d clip.m3u8 > growing.m3u8"), 0);
    for (const std::string &address : {std::string(getenv("HOME")) + "/growing.m3u8", server.url("growing.m3u8")}) {
        Reader growing;
        EXPECT_EQ(growing.read(address, [&] { return growing.video.size() >= 100; }), 0);
        const auto begin = std::chrono::steady_clock::now();
        // The destructor closes once more and expects 0, so a second Close has to succeed as well.
        growing.parser->Close();
        EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(1));
    }
}

TEST_F(Http, ClosingDoesNotWaitForTheServer)
{
    server.isSilent = true;
    EXPECT_EQ(reader.parser->Open(server.url("clip.mp4").c_str()), WJ2_ERR_WAITING);
    // Gives the request time to get on its way, so that Close meets one that waits for an answer.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    const auto begin = std::chrono::steady_clock::now();
    reader.parser->Close();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(500));
}
