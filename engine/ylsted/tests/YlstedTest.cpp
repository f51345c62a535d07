#include <Ylsted/Ylsted.h>

#include <Deployment/Deployment.h>
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <PlatformOs/Folders.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <condition_variable>
#include <filesystem>

using namespace vosk;
using testbed::Fault;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

const char listPath[] = "timeline/raw/list", filePath[] = "timeline/file/download";
constexpr int framesPerRawFile = 2 * footage::framesPerLoop;

class Download : public testing::Test
{
protected:
    Download()
    {
        task.cloudDid = "11101";
        task.deviceId = "WW24011101";
        task.name = "../Gate";
        task.accessKey = deployment::text("organisation.accessKey");
        task.secretKey = deployment::text("organisation.signingKey");
        task.userToken = service.openSession();
        task.caFile = deployment::extraCertificateFile();
        task.startTime = std::time(nullptr) * 1000LL - 3600000;
        task.endTime = task.startTime + 60000;
        task.regions = {{service.url(), 1, task.endTime}};
        task.tmpPath = task.outPath = os::writableFolder() + "/a+b";
        os::makeFolder(task.outPath);
    }
    ~Download() override { downloader.Stop(); }

    void start()
    {
        downloader.Stop();
        messages.clear();
        const auto record = [this](const VoskMessage &message) {
            const std::lock_guard lock(mutex);
            messages.push_back(message);
            arrived.notify_all();
            return 0;
        };
        ASSERT_EQ(downloader.Init(task, record, LogLevel::silent, nullptr), 0);
        downloader.Start();
    }

    // The error or the completion.
    VoskMessage outcome()
    {
        std::unique_lock lock(mutex);
        const auto isLast = [](const VoskMessage &message) { return message.type <= DOWNLOAD_MESSAGE_COMPLETED; };
        const auto last = [&] { return std::find_if(messages.begin(), messages.end(), isLast); };
        return arrived.wait_for(lock, std::chrono::seconds(60), [&] { return last() != messages.end(); })
                   ? *last()
                   : VoskMessage();
    }

    // Leaves a task with one raw file, whose second is refused.
    RawDataDownloadParam downloadPartly()
    {
        service.addFault(filePath, {Fault::Slow, 0});
        service.addFault(filePath, {Fault::Code, 38001});
        start();
        EXPECT_THAT(outcome().text, HasSubstr("http code 510: "));
        downloader.Stop();
        return Ylsted::GetUnfinishedTasks(task.tmpPath).at(0);
    }

    // Makes the task one whose download is complete and holds `content`.
    void pretendDownloaded(const std::string &content)
    {
        task.rawList.resize(1);
        task.currentIndex = 1;
        task.saveFileName = task.tmpPath + "/raw";
        os::replaceFile(task.saveFileName, content);
    }

    std::size_t fileCount() const
    {
        return std::distance(std::filesystem::directory_iterator(task.outPath), std::filesystem::directory_iterator());
    }

    testbed::Service service;
    RawDataDownloadParam task;
    std::mutex mutex;
    std::condition_variable arrived;
    std::vector<VoskMessage> messages;
    Ylsted downloader;
};

} // namespace

TEST_F(Download, ResumesAfterARestartAndFetchesEachRawFileOnce)
{
    const RawDataDownloadParam unfinished = downloadPartly();
    EXPECT_EQ(unfinished.currentIndex, 1);
    EXPECT_EQ(std::tie(unfinished.deviceId, unfinished.startTime), std::tie(task.deviceId, task.startTime));
    std::filesystem::resize_file(unfinished.saveFileName, unfinished.filePos + 1000); // killed within a raw file

    task.configFileName = unfinished.configFileName;
    service.addFault(filePath, {Fault::CutOff});
    service.addFault(filePath, {Fault::Code, 38040});
    start();
    const VoskMessage done = outcome();
    ASSERT_EQ(done.type, DOWNLOAD_MESSAGE_COMPLETED) << done.text;
    ASSERT_THAT(done.files, ElementsAre(testing::StartsWith(task.outPath + "/.._Gate-")));
    EXPECT_EQ(footage::countVideoFrames(done.files[0]), int(unfinished.rawList.size()) * framesPerRawFile);
    EXPECT_EQ(service.requests(listPath).size(), 1u);
    EXPECT_EQ(service.requests(filePath).size(), unfinished.rawList.size() + 3);
    EXPECT_EQ(fileCount(), 1u);
}

TEST_F(Download, StartsAgainWhenTheTaskFileIsDamaged)
{
    const RawDataDownloadParam unfinished = downloadPartly();
    std::string intact;
    ASSERT_TRUE(os::readFile(unfinished.configFileName, intact));
    const auto flipped = [&](std::size_t position) {
        std::string content = intact;
        content[position] ^= 0x40;
        return content;
    };
    for (const std::string &content :
         {intact.substr(0, 8), intact.substr(0, 900), flipped(3), flipped(7), flipped(500)}) {
        os::replaceFile(unfinished.configFileName, content);
        const RawDataDownloadParam read(unfinished.configFileName);
        EXPECT_EQ(std::tuple(read.errorCode, read.currentIndex, read.rawList.size()), std::tuple(0, 0, 0u));
    }
    EXPECT_EQ(RawDataDownloadParam("/tmp/+1+2+a+3.voskrawdataconfig").errorMsg, "download file name format error");
}

TEST_F(Download, ReportsWhyItCannotListAndLeavesNoFiles)
{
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
        EXPECT_EQ(fileCount(), 0u) << text;
    }
}

TEST_F(Download, StopsAtOnceWhileTheServiceIsSilent)
{
    service.addFault(listPath, {Fault::Slow, 100000, 20});
    for (int round = 0; round < 20; ++round) {
        start();
        std::this_thread::sleep_for(std::chrono::milliseconds(round * 3));
        EXPECT_EQ(downloader.Stop(), 0);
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
    EXPECT_EQ(footage::countVideoFrames(done.files[0]), 30 + 4);
    EXPECT_EQ(footage::countVideoFrames(done.files[1]), 30);
}

TEST_F(Download, KeepsTheRawDataWhenTheConversionFails)
{
    const std::string stream = footage::rawStream(footage::video(footage::Scene::Yard), nullptr, 2000);
    const std::string folder = task.outPath;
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
        EXPECT_EQ(fileCount(), 1u);
    }
}
