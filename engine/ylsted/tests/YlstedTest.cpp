/*
 * Runs the downloader against a test service in the same program and checks the messages that it
 * sends and the files that it leaves. A test adapts the fixture's task, queues faults for a path
 * of the service, calls start() and waits in outcome(). The callback and the test share the
 * message list under a mutex. Tests of the conversion alone write the raw data themselves through
 * pretendDownloaded(), so nothing is left to fetch. Stop() comes before a test reads or alters
 * what the downloader may still be writing.
 */
#include <Ylsted/Ylsted.h>

#include <Deployment/Deployment.h>
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <PlatformOs/Folders.h>
#include <Testbed/DigestProxy.h>
#include <Testbed/Eventually.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <sys/wait.h>
#include <unistd.h>

#include <condition_variable>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <set>
#include <sstream>

using namespace vosk;
using testbed::Fault;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const char listPath[] = "timeline/raw/list", filePath[] = "timeline/file/download";
// The expected number of pictures is the number of raw files times this.
constexpr int framesPerRawFile = 2 * footage::framesPerLoop;

class Download : public testing::Test
{
protected:
    Download()
    {
        task.cloudDid = "81000011101";
        task.deviceId = "WW24011101";
        // The slash must not reach the file system: the first test expects a file name that begins
        // with ".._Gate-".
        task.name = "../Gate";
        task.accessKey = deployment::text("organisation.accessKey");
        task.secretKey = deployment::text("organisation.signingKey");
        task.userToken = service.openSession();
        task.caFile = deployment::extraCertificateFile();
        // Times are in milliseconds: the task begins an hour ago and covers one minute.
        task.startTime = std::time(nullptr) * 1000LL - 3600000;
        task.endTime = task.startTime + 60000;
        // The region has to cover the start of the task, so it begins at 1. A test that moves the
        // end of the task moves the region's end as well.
        task.regions = {{service.url(), 1, task.endTime}};
        // Both paths are the same folder, so fileCount() sees task files and raw data as well as
        // MP4 files.
        task.tmpPath = task.outPath = os::writableFolder() + "/a+b";
        os::makeFolder(task.outPath);
    }
    ~Download() override { downloader.Stop(); }

    void start()
    {
        // After this no message of an earlier run can arrive, so the list is cleared without the
        // lock.
        downloader.Stop();
        messages.clear();
        const auto record = [this](const VoskMessage &message) {
            const std::lock_guard lock(mutex);
            messages.push_back(message);
            arrived.notify_all();
            return 0;
        };
        // A failed ASSERT leaves only start(). The test goes on, and its outcome() then waits in
        // vain for the full minute.
        ASSERT_EQ(downloader.Init(task, record, LogLevel::silent, nullptr), 0);
        downloader.Start();
    }

    // The error or the completion.
    VoskMessage outcome()
    {
        std::unique_lock lock(mutex);
        // Relies on the numbering of the types: those up to COMPLETED end a run, greater ones are
        // passed over.
        const auto isLast = [](const VoskMessage &message) { return message.type <= DOWNLOAD_MESSAGE_COMPLETED; };
        const auto last = [&] { return std::find_if(messages.begin(), messages.end(), isLast); };
        // After a minute the result is a default message, so that the test fails instead of
        // hanging. The list is not emptied, so a second call returns the same message at once.
        return arrived.wait_for(lock, std::chrono::seconds(60), [&] { return last() != messages.end(); })
                   ? *last()
                   : VoskMessage();
    }

    // Leaves a task with one raw file, whose second is refused.
    RawDataDownloadParam downloadPartly()
    {
        // Faults are used up in the order of the requests. This one delays nothing, but makes the
        // first raw file come alone, so that the next fault is sure to hit the second.
        service.addFault(filePath, {Fault::Slow, 0});
        service.addFault(filePath, {Fault::Code, 38001});
        start();
        EXPECT_THAT(outcome().text, HasSubstr("http code 510: "));
        downloader.Stop();
        // Throws, and so fails the test, if no task was left.
        return Ylsted::GetUnfinishedTasks(task.tmpPath).at(0);
    }

    // Makes the task one whose download is complete and holds `content`.
    void pretendDownloaded(const std::string &content)
    {
        task.rawList.resize(1);
        // The index counts the raw files already on disk. Being equal to the size of the list, it
        // leaves nothing to download, and the run goes straight to the conversion.
        task.currentIndex = 1;
        task.saveFileName = task.tmpPath + "/raw";
        os::replaceFile(task.saveFileName, content);
    }

    // The content of the only MP4 file of a task that completes.
    std::string result()
    {
        const VoskMessage done = outcome();
        std::string content;
        // The file is read only if there is exactly one. Otherwise the test is marked as failed
        // and the content stays empty.
        EXPECT_TRUE(done.files.size() == 1 && os::readFile(done.files[0], content)) << done.text;
        return content;
    }

    // Takes up the task that an earlier run has left, as the client does after a restart.
    void resume()
    {
        downloader.Stop();
        // Without an unfinished task configFileName keeps its value; if that is empty, start()
        // begins a new task.
        for (const RawDataDownloadParam &unfinished : Ylsted::GetUnfinishedTasks(task.tmpPath))
            task.configFileName = unfinished.configFileName;
        start();
    }

    // Counts each entry of the folder. After a completed run 1 means that only the MP4 file is
    // left, the task file and the raw data being gone.
    std::size_t fileCount() const
    {
        return std::distance(std::filesystem::directory_iterator(task.outPath), std::filesystem::directory_iterator());
    }

    testbed::Service service;
    RawDataDownloadParam task;
    std::mutex mutex;
    std::condition_variable arrived;
    // Filled by the callback while the test waits, hence guarded by the mutex until the downloader
    // has stopped.
    std::vector<VoskMessage> messages;
    // The last member is destroyed first, so the callback cannot outlive the mutex and the list
    // that it uses.
    Ylsted downloader;
};

} // namespace

TEST_F(Download, ResumesAfterARestartWithTheRawFilesThatItHas)
{
    const RawDataDownloadParam unfinished = downloadPartly();
    EXPECT_EQ(unfinished.currentIndex, 1);
    EXPECT_EQ(std::tie(unfinished.deviceId, unfinished.startTime), std::tie(task.deviceId, task.startTime));
    // Adds 1000 zero bytes behind filePos, the end of the last complete raw file. The resumed run
    // has to drop them before it appends.
    std::filesystem::resize_file(unfinished.saveFileName, unfinished.filePos + 1000); // killed within a raw file

    task.configFileName = unfinished.configFileName;
    // Unlike the code 38001 in downloadPartly(), neither of these two faults may end the run.
    service.addFault(filePath, {Fault::CutOff});
    service.addFault(filePath, {Fault::Code, 38040});
    start();
    const VoskMessage done = outcome();
    ASSERT_EQ(done.type, DOWNLOAD_MESSAGE_COMPLETED) << done.text;
    ASSERT_THAT(done.files, ElementsAre(testing::StartsWith(task.outPath + "/.._Gate-")));
    EXPECT_EQ(footage::countVideoFrames(done.files[0]), int(unfinished.rawList.size()) * framesPerRawFile);
    EXPECT_NEAR(footage::durationOf(done.files[0]), unfinished.rawList.size() * 2 * footage::loopDuration, 100);
    // One request over both runs: the resumed one takes the list from the task file.
    EXPECT_EQ(service.requests(listPath).size(), 1u);
    const std::vector<testbed::Request> requests = service.requests(filePath);
    // The first raw file was complete before the restart, so its id may occur in one request only,
    // that of the first run.
    EXPECT_EQ(std::count_if(requests.begin(), requests.end(),
                            [&](const testbed::Request &request) {
                                return request.body.find(std::to_string(unfinished.rawList[0].rawId)) !=
                                       std::string::npos;
                            }),
              1);
    EXPECT_EQ(fileCount(), 1u);
}

TEST_F(Download, RequestsTheNextRawFilesWhileOneArrives)
{
    task.endTime = task.regions[0].endTime = task.startTime + 10 * 60'000;
    service.addFault(filePath, {Fault::Slow, 0});
    // Holds the second raw file back for a minute, so that what is requested meanwhile was
    // requested ahead.
    service.addFault(filePath, {Fault::Stall, 60'000});
    start();
    // The first raw file came alone; the other six requests are the stalled one and five sent
    // without waiting for it.
    EXPECT_TRUE(testbed::eventually([&] { return service.requests(filePath).size() == 7; }));
    resume();
    const VoskMessage done = outcome();
    ASSERT_EQ(done.type, DOWNLOAD_MESSAGE_COMPLETED) << done.text;
    EXPECT_NEAR(footage::durationOf(done.files[0]), 10 * 60'000, 3 * footage::loopDuration);
}

TEST_F(Download, GoesOnWhenTheServiceRefusesSeveralRequestsAtOnce)
{
    // With no retry allowed, the run completes only if a refusal of requests sent side by side is
    // not taken for a final failure.
    task.maxRetry = 0;
    task.endTime = task.regions[0].endTime = task.startTime + 3 * 60'000;
    // In the second case one request is held back for 1.5 seconds while those after it are refused
    // or cut off.
    const std::vector<Fault> cases[] = {{{Fault::Busy}}, {{Fault::Stall, 1500}, {Fault::Busy}, {Fault::CutOff, 0, 2}}};
    for (const std::vector<Fault> &faults : cases) {
        service.addFault(filePath, {Fault::Slow, 0}); // the first raw file comes alone
        for (const Fault &fault : faults)
            service.addFault(filePath, fault);
        start();
        const VoskMessage done = outcome();
        ASSERT_EQ(done.type, DOWNLOAD_MESSAGE_COMPLETED) << done.text;
        // A set, because a repeated request has the same body, and the second case asks for the
        // same raw files again. What remains is one body for each raw file.
        std::set<std::string> rawFiles;
        for (const testbed::Request &request : service.requests(filePath))
            rawFiles.insert(request.body);
        EXPECT_EQ(footage::countVideoFrames(done.files[0]), int(rawFiles.size()) * framesPerRawFile);
    }
}

// As a gateway sends it that wants somebody to sign in.
TEST_F(Download, AWebPageIsFetchedAgainAsTheRawFileThatItStandsFor)
{
    // One retry gets over the first page. The two pages that come later in succession are one too
    // many and end the run.
    task.maxRetry = 1;
    service.addFault(filePath, {Fault::NotJson});
    service.addFault(filePath, {Fault::Slow, 0, 2});
    service.addFault(filePath, {Fault::NotJson, 0, 2});
    start();
    EXPECT_EQ(outcome().text, "recv data error");
    downloader.Stop();
    const RawDataDownloadParam unfinished = Ylsted::GetUnfinishedTasks(task.tmpPath).at(0);
    // At least 1 shows that the first page was replaced by its raw file; less than the size shows
    // that the run ended before the last one.
    EXPECT_THAT(unfinished.currentIndex, testing::AllOf(testing::Ge(1), testing::Lt(int(unfinished.rawList.size()))));
    resume();
    const VoskMessage done = outcome();
    ASSERT_EQ(done.type, DOWNLOAD_MESSAGE_COMPLETED) << done.text;
    EXPECT_EQ(footage::countVideoFrames(done.files.at(0)), int(unfinished.rawList.size()) * framesPerRawFile);
}

TEST_F(Download, ATooLongResponseEndsItAndItCanBeResumed)
{
    task.maxRetry = 0;
    service.addFault(filePath, {Fault::Slow, 0});
    service.addFault(filePath, {Fault::Repeated, 300});
    start();
    EXPECT_EQ(outcome().text, "response too long");
    downloader.Stop();
    const RawDataDownloadParam unfinished = Ylsted::GetUnfinishedTasks(task.tmpPath).at(0);
    EXPECT_EQ(unfinished.currentIndex, 1);
    // Nothing of the response that was too long may stay behind the complete raw files.
    EXPECT_EQ(std::int64_t(std::filesystem::file_size(unfinished.saveFileName)), unfinished.filePos);
    resume();
    const VoskMessage done = outcome();
    ASSERT_EQ(done.type, DOWNLOAD_MESSAGE_COMPLETED) << done.text;
    EXPECT_EQ(footage::countVideoFrames(done.files.at(0)), int(unfinished.rawList.size()) * framesPerRawFile);

    downloader.Stop();
    const std::size_t countBefore = fileCount();
    // Otherwise start() would take up the old task instead of asking for a list.
    task.configFileName.clear();
    service.addFault(listPath, {Fault::Repeated, 8});
    start();
    EXPECT_EQ(outcome().text, "response too long");
    // The finished MP4 file is still there, but a task that fails at its list adds no file.
    EXPECT_EQ(fileCount(), countBefore);
}

TEST_F(Download, IsNotDisturbedWhenTheUnfinishedTasksAreListed)
{
    // Keeps the first raw file incomplete for two seconds, time enough to list the tasks in the
    // middle of it.
    service.addFault(filePath, {Fault::Stall, 2000});
    start();
    std::vector<RawDataDownloadParam> unfinished;
    ASSERT_TRUE(testbed::eventually([&] {
        for (const auto &entry : std::filesystem::directory_iterator(task.tmpPath)) {
            // Waits until a file other than the task file holds data, so that the listing meets
            // raw data that is being written.
            if (entry.path().extension() != RawDataDownloadParam::taskFileSuffix && entry.file_size() > 0)
                unfinished = Ylsted::GetUnfinishedTasks(task.tmpPath);
        }
        return !unfinished.empty();
    }));
    EXPECT_EQ(unfinished[0].currentIndex, 0);
    const VoskMessage done = outcome();
    ASSERT_EQ(done.type, DOWNLOAD_MESSAGE_COMPLETED) << done.text;
    // The full number of pictures shows that the listing did not cut or change the raw data in
    // use.
    EXPECT_EQ(footage::countVideoFrames(done.files.at(0)), int(unfinished[0].rawList.size()) * framesPerRawFile);
}

TEST_F(Download, StartsAgainWhenTheTaskFileIsDamaged)
{
    const RawDataDownloadParam unfinished = downloadPartly();
    std::string intact;
    ASSERT_TRUE(os::readFile(unfinished.configFileName, intact));
    const auto flipped = [&](std::size_t position) {
        std::string content = intact;
        // Changes a single bit, so the file keeps its length and only its content can give the
        // damage away.
        content[position] ^= 0x40;
        return content;
    };
    // Cuts the file near its beginning and further on, and damages it both within the first eight
    // bytes and far behind them.
    for (const std::string &content :
         {intact.substr(0, 8), intact.substr(0, 900), flipped(3), flipped(7), flipped(500)}) {
        os::replaceFile(unfinished.configFileName, content);
        const RawDataDownloadParam read(unfinished.configFileName);
        // A damaged file is no error: it reads as a task that has nothing yet, which can start
        // from the beginning.
        EXPECT_EQ(std::tuple(read.errorCode, read.currentIndex, read.rawList.size()), std::tuple(0, 0, 0u));
    }
    // A name of the wrong form, in contrast, is reported.
    EXPECT_EQ(RawDataDownloadParam("/tmp/+1+2+a+3.voskrawdataconfig").errorMsg, "download file name format error");
}

TEST_F(Download, ReportsWhyItCannotListAndLeavesNoFiles)
{
    // Each case spoils the task in its own way, so the loop restores it from this copy first.
    const RawDataDownloadParam valid = task;
    const std::pair<std::function<void()>, const char *> cases[] = {
        {[&] { task.endTime = task.startTime; }, "param startTime or endTime error"},
        {[&] { task.deviceId = "../x"; }, "param deviceId or cloudDid error"},
        {[&] { task.regions.clear(); }, "regions null"},
        {[&] { task.regions[0].startTime = task.startTime + 1; }, "regions no current video"},
        {[&] { task.caFile.clear(); }, "get raw list connect fail"},
        {[&] { service.addFault(listPath, {Fault::NotJson}); }, "get raw list parse json fail"},
        {[&] { task.userToken = "expired"; }, "json get param error key: data"},
    };
    for (const auto &[prepare, text] : cases) {
        task = valid;
        prepare();
        start();
        EXPECT_EQ(outcome().text, text);
        // Checked without Stop(): the files have to be gone by the time the error is reported.
        EXPECT_EQ(fileCount(), 0u) << text;
    }
}

TEST_F(Download, DoesNotTakeAProxysRequestToLogInForTheResponse)
{
    const testbed::DigestProxy proxy; // has no connection to the service
    setenv("https_proxy", proxy.url().c_str(), 1);
    // Replaces a value from the environment that might exempt the service, in which case the proxy
    // would not be asked.
    setenv("no_proxy", "service.example", 1);
    start();
    EXPECT_EQ(outcome().text, "get raw list connect fail");
    // The environment belongs to the whole process, so the tests that follow would go through the
    // proxy too.
    unsetenv("https_proxy");
    unsetenv("no_proxy");
}

TEST_F(Download, StopsAtOnceWhileTheServiceIsSilent)
{
    service.addFault(listPath, {Fault::Slow, 100000, 20});
    // The pause grows from 0 to 57 milliseconds, so that Stop() meets the request at different
    // stages.
    for (int round = 0; round < 20; ++round) {
        start();
        std::this_thread::sleep_for(std::chrono::milliseconds(round * 3));
        EXPECT_EQ(downloader.Stop(), 0);
        // Read without the lock, as nothing runs after Stop(). Being stopped is reported neither
        // as an error nor as a completion.
        EXPECT_TRUE(messages.empty());
    }
}

TEST_F(Download, RepeatsStaticFramesAndSplitsAtAChangeOfFormat)
{
    const footage::Clip &audio = footage::audio(footage::AudioCodec::Aac);
    const std::string staticFrame = footage::packet(2, 3, 3500, 2000, 0, "");
    pretendDownloaded(
        staticFrame + footage::rawStream(footage::video(footage::Scene::Yard), &audio, 2000) + staticFrame +
        footage::rawStream(footage::video(footage::Scene::Yard, footage::Quality::High), &audio, 2000, 0, 6000));
    task.outFileName = "clip";
    start();
    const VoskMessage done = outcome();
    ASSERT_THAT(done.files, ElementsAre(task.outPath + "/clip.mp4", task.outPath + "/clip_1.mp4"));
    // Two seconds of this footage are 30 pictures, 15 a second. The other 4 are repeats, since a
    // static frame brings no picture of its own.
    EXPECT_EQ(footage::countVideoFrames(done.files[0]), 30 + 4);
    EXPECT_EQ(footage::countVideoFrames(done.files[1]), 30);
}

TEST_F(Download, LosesNothingWhenTheCamerasClockIsSetBackWithinARawFile)
{
    const footage::Clip &video = footage::video(footage::Scene::Yard),
                        &audio = footage::audio(footage::AudioCodec::Aac);
    // Marks where a raw file begins, so the data below consists of two raw files, like the list.
    const std::string segmentStart = footage::packet(5, 0, 0, 0, 0, "");
    for (const std::int64_t firstStart : {0ll, 1700000000000ll}) {
        for (const std::uint32_t setBackBy : {700u, 3000u, 6000u}) {
            SCOPED_TRACE(std::to_string(firstStart) + ", " + std::to_string(setBackBy));
            // The clock goes back within the first raw file. Set back by 3000, its second half
            // runs from 3000 to 9000 although 6000 had been reached.
            pretendDownloaded(segmentStart + footage::rawStream(video, &audio, 6000) +
                              footage::rawStream(video, &audio, 6000, 6000, 6000 - setBackBy) + segmentStart +
                              footage::rawStream(video, &audio, 4000, 12000));
            // Has to follow pretendDownloaded(), which sets up a list of one.
            task.rawList.assign(2, {});
            task.rawList[0].startTime = firstStart;
            // By the camera's clock: set back by 3000, the second raw file starts 9000 after the
            // first, though 12000 milliseconds were recorded.
            task.rawList[1].startTime = firstStart + 12000 - setBackBy;
            task.currentIndex = 2;
            start();
            const std::string file = outcome().files.at(0);
            // 6000 + 6000 + 4000 milliseconds at 15 pictures a second.
            EXPECT_EQ(footage::countVideoFrames(file), 240);
            EXPECT_NEAR(footage::durationOf(file), 16000, 100);
            // One beep from each of the three streams, at its place in the recording: sound has to
            // move along with the pictures.
            const std::vector<testing::Matcher<double>> beeps = {
                testing::DoubleNear(4000, 100), testing::DoubleNear(10000, 100), testing::DoubleNear(14000, 100)};
            EXPECT_THAT(footage::beepTimesOf(file), testing::IsSupersetOf(beeps));
        }
    }
}

TEST_F(Download, LosesNothingWhenTheCamerasClockIsWrongForAWhile)
{
    // The stream's clock starts at 50000, so it goes wrong after 6 of the 20 seconds.
    constexpr std::uint32_t soundAhead = 200, change = 56000;
    const std::string raw = footage::rawStream(footage::video(footage::Scene::Yard),
                                               &footage::audio(footage::AudioCodec::Aac), 20000, 0, 50000);
    for (const std::uint32_t duration : {50u, 5000u, 1000000u}) { // a single picture, a while, for good
        for (const std::int32_t error : {3600000, -3000, -50000}) {
            SCOPED_TRACE(testing::Message() << duration << ", " << error);
            std::string wrong = raw;
            std::uint32_t record[4]; // type, size, time
            // A record is a header of 16 bytes and as many bytes of data as its second word says.
            for (std::size_t at = 0; at < wrong.size(); at += sizeof record + record[1]) {
                std::memcpy(record, &wrong[at], sizeof record);
                // Type 1 is sound. Being 200 ahead, it reaches the change earlier than the
                // pictures do, so the two do not jump together.
                record[2] += (record[0] & 0xFF) == 1 ? soundAhead : 0;
                // With 5000 and -3000, the times from 56000 to 60999 become 53000 to 57999. A
                // negative error works through the wrap-around of unsigned addition.
                record[2] += record[2] >= change && record[2] < change + duration ? std::uint32_t(error) : 0;
                std::memcpy(&wrong[at], record, sizeof record);
            }
            pretendDownloaded(wrong);
            start();
            const std::string file = outcome().files.at(0);
            EXPECT_EQ(footage::countVideoFrames(file), 300);
            EXPECT_NEAR(footage::durationOf(file), 20000, 300);
            // This beep comes long after the change, so it is in place only if the error has not
            // added up in the sound.
            EXPECT_THAT(footage::beepTimesOf(file),
                        testing::Contains(testing::AllOf(testing::Ge(18000), testing::Le(18400))));
        }
    }
}

// Their packets come in the order of decoding.
TEST_F(Download, KeepsTheSpeedOfReorderedFrames)
{
    const footage::Clip &video = footage::video(footage::Scene::Yard);
    std::string raw = footage::rawStream(video, nullptr, 0);
    for (int i = 0; i < 60; ++i) {
        constexpr int shown[] = {0, 2, -1, -1}; // later than decoded, in frames
        // Frames 0 to 6 get the times 0, 600, 200, 400, 1200, 800 and 1000: each group of three
        // begins with the picture that is shown last.
        const int time = (i + shown[i ? (i - 1) % 3 + 1 : 0]) * 200;
        raw += footage::packet(2, video.frames[i].isKey, 0, std::uint32_t(time), 0, video.frames[i].data);
    }
    pretendDownloaded(raw);
    start();
    // 60 pictures of 200 milliseconds each, give or take three.
    EXPECT_NEAR(footage::durationOf(outcome().files.at(0)), 12000, 600);
}

TEST_F(Download, HasTheSoundThatWasSwitchedOnInBetween)
{
    const footage::Clip &video = footage::video(footage::Scene::Yard),
                        &audio = footage::audio(footage::AudioCodec::Aac);
    pretendDownloaded(footage::rawStream(video, nullptr, 2000) + footage::rawStream(video, &audio, 4000, 0, 2000) +
                      footage::rawStream(video, nullptr, 2000, 0, 6000));
    start();
    const VoskMessage done = outcome();
    ASSERT_EQ(done.files.size(), 2u);
    EXPECT_EQ(footage::countVideoFrames(done.files[0]), 30);
    // The 4 seconds with sound and the 2 without it after them: sound that begins starts a new
    // file, sound that ends does not.
    EXPECT_EQ(footage::countVideoFrames(done.files[1]), 90);
    EXPECT_EQ(footage::beepTimesOf(done.files[1]).size(), 2u);
}

TEST_F(Download, TakesTheSoundOfACameraWithHeAac)
{
    footage::Clip audio = footage::audio(footage::AudioCodec::Aac);
    // The length is given because the last byte is zero, where the constructor would otherwise
    // stop.
    audio.config = std::string("\x2C\x0A\x88\0", 4); // 16 kHz, and twice that with the extension
    pretendDownloaded(footage::rawStream(footage::video(footage::Scene::Yard), &audio, 8000));
    start();
    const VoskMessage done = outcome();
    ASSERT_EQ(done.files.size(), 1u);
    EXPECT_EQ(footage::countVideoFrames(done.files[0]), 120);
    EXPECT_GE(footage::beepTimesOf(done.files[0]).size(), 3u);
}

TEST_F(Download, KeepsTheRawDataWhenTheConversionFails)
{
    const std::string stream = footage::rawStream(footage::video(footage::Scene::Yard), nullptr, 2000);
    const std::string folder = task.outPath;
    // Data without packets, a last packet that lacks one byte, and good data whose output folder
    // cannot be created.
    const std::pair<std::string, std::string> cases[] = {
        {"no packets", folder}, {stream.substr(0, stream.size() - 1), folder}, {stream, "/proc/no-such-folder"}};
    for (const auto &[content, outPath] : cases) {
        pretendDownloaded(content);
        task.outPath = outPath;
        start();
        EXPECT_EQ(outcome().type, DOWNLOAD_MESSAGE_ERROR);
        downloader.Stop();
        task.outPath = folder;
        EXPECT_TRUE(std::filesystem::exists(task.saveFileName));
        // The one file is the raw data, so no part of an MP4 file is left.
        EXPECT_EQ(fileCount(), 1u);
    }
}

// The process that the next test starts. It kills itself after the given time.
TEST_F(Download, DISABLED_UntilKilled)
{
    const char *arguments = std::getenv("DOWNLOAD_ARGUMENTS");
    ASSERT_TRUE(arguments);
    long microseconds = 0;
    // The order is that in which the next test writes them. Blanks separate the values, so none
    // may contain one.
    std::istringstream(arguments) >> microseconds >> task.startTime >> task.endTime >> task.userToken >>
        task.regions[0].urlBase >> task.caFile >> task.tmpPath;
    task.regions[0].endTime = task.endTime;
    task.outPath = task.tmpPath;
    std::thread([microseconds] {
        usleep(microseconds);
        // SIGKILL cannot be caught: no destructor runs and no buffer is written out, as in a real
        // crash.
        kill(getpid(), SIGKILL);
    }).detach();
    // If the process before was killed too early to leave a task file, this begins a new task.
    resume();
    const bool isCompleted = outcome().type == DOWNLOAD_MESSAGE_COMPLETED;
    downloader.Stop();
    // Leaves at once, without the fixture's clean-up. The 0 ends the loop of the next test, the 1
    // fails it.
    _exit(isCompleted ? 0 : 1);
}

TEST_F(Download, KilledAtAnyMomentItResumesToTheSameFile)
{
    start();
    const std::string wanted = result(), file = outcome().files.at(0);
    std::filesystem::remove(file);

    // With exec the test takes the place of the shell, so std::system() reports the signal itself
    // and not an exit code of the shell.
    const std::string command = "TMPDIR=$HOME exec /proc/" + std::to_string(getpid()) +
                                "/exe --gtest_also_run_disabled_tests --gtest_filter='*UntilKilled' >/dev/null";
    int status = -1, kills = -1;
    // The time grows by half, 100, 150, 225, 337 and so on, until a process lives long enough to
    // complete. That last round is counted too, hence the start at -1.
    for (long microseconds = 100; status == -1 || WIFSIGNALED(status); microseconds = microseconds * 3 / 2, ++kills) {
        std::ostringstream arguments;
        arguments << microseconds << ' ' << task.startTime << ' ' << task.endTime << ' ' << task.userToken << ' '
                  << service.url() << ' ' << task.caFile << ' ' << task.tmpPath;
        setenv("DOWNLOAD_ARGUMENTS", arguments.str().c_str(), 1);
        status = std::system(command.c_str());
        ASSERT_TRUE(status == 0 || WTERMSIG(status) == SIGKILL) << status;
    }
    EXPECT_GT(kills, 0);
    std::string content;
    // Equal byte by byte to the file of the undisturbed run, and under the same name.
    EXPECT_TRUE(os::readFile(file, content) && content == wanted);
    EXPECT_EQ(fileCount(), 1u);
}

TEST_F(Download, ATaskWhoseDownloadFileIsGoneStartsAgainAndLeavesNothingBehind)
{
    // The task file remains and still speaks of a raw file that is no longer on disk.
    std::filesystem::remove(downloadPartly().saveFileName);
    resume();
    EXPECT_EQ(outcome().type, DOWNLOAD_MESSAGE_COMPLETED);
    EXPECT_EQ(fileCount(), 1u);
}

TEST_F(Download, AFullDiskIsReportedInEitherPhaseAndLosesNothing)
{
    start();
    const std::string wanted = result(), file = outcome().files.at(0);
    std::filesystem::remove(file);
    {
        // Holds until the end of the block, so the run is stopped before the limit is lifted.
        const footage::FileSizeLimit limit(wanted.size() / 2);
        start();
        EXPECT_EQ(outcome().text, "download file save fwrite error");
        downloader.Stop();
    }

    // Each write to /dev/full fails as on a full disk. Standing in the place of the MP4 file, it
    // lets the download succeed and the conversion fail.
    std::filesystem::create_symlink("/dev/full", file);
    resume();
    EXPECT_EQ(std::pair(outcome().type, outcome().value), std::pair(+DOWNLOAD_MESSAGE_ERROR, std::int64_t(60606)));
    downloader.Stop();
    EXPECT_TRUE(std::filesystem::is_symlink(file)); // it was there before
    std::filesystem::remove(file);
    // The task file and the raw data, both needed to go on.
    EXPECT_EQ(fileCount(), 2u);

    const std::size_t requestCount = service.requests(filePath).size();
    resume();
    EXPECT_TRUE(result() == wanted);
    // The raw data was complete, so only the conversion is repeated.
    EXPECT_EQ(service.requests(filePath).size(), requestCount);
}

TEST_F(Download, TheWaterMarkStartsAtTheFirstRawFile)
{
    pretendDownloaded(footage::rawStream(footage::video(footage::Scene::Yard), nullptr, 2000));
    task.rawList[0].startTime = 1700000000000;
    task.waterMark = 1;
    task.fontPath = footage::waterMarkFont;
    start();
    const std::string file = outcome().files.at(0);
    EXPECT_EQ(footage::countVideoFrames(file), 30);
    // In seconds, while the list has milliseconds. The stream's own clock starts at 0, so the time
    // shown can only come from the list.
    EXPECT_TRUE(footage::showsWaterMark(file, 1700000000));
}
