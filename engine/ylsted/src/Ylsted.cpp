#include <Ylsted/Ylsted.h>

#include "VoskGildry.h"
#include "VoskRawDataDownload.h"

#include <PlatformOs/LocalTime.h>
#include <PlatformOs/Threads.h>

#include <algorithm>
#include <filesystem>

namespace vosk {
namespace {

std::string localTime(std::int64_t milliseconds)
{
    return os::localTimeText("%Y%m%d%H%M%S", milliseconds / 1000);
}

// The device's name comes from the service, and must not lead out of the folder.
std::string outputFileOf(const RawDataDownloadParam &task)
{
    std::string name = !task.outFileName.empty()
                           ? task.outFileName
                           : task.name + '-' + localTime(task.startTime) + '-' + localTime(task.endTime);
    const auto isUnsafe = [](unsigned char letter) { return letter == '/' || letter == '\\' || std::iscntrl(letter); };
    std::replace_if(name.begin(), name.end(), isUnsafe, '_');
    return task.outPath + '/' + name + ".mp4";
}

struct ScopeTrace
{
    explicit ScopeTrace(const char *operation) : operation(operation) { LOG_INFO("[]::%s enter <<<<<<\n", operation); }
    ~ScopeTrace() { LOG_INFO("[]::%s leave >>>>>>\n", operation); }

    const char *const operation;
};

} // namespace

Ylsted::Ylsted() = default;

Ylsted::~Ylsted()
{
    const ScopeTrace trace("~Ylsted");
    Stop();
}

int Ylsted::Init(const RawDataDownloadParam &task, const MessageCallback &callback, LogLevel level, LogFunction log)
{
    VoskLog::instance().init(level, log);
    LOG_ERROR("Ylsted::Init level:%d\r\n", int(level));
    m_callback = callback;
    param = task;
    if (task.outPath.empty()) {
        LOG_ERROR("Error: outfile path is invalid!\n");
        send({DOWNLOAD_MESSAGE_ERROR, -1});
        return -1;
    }
    m_outputFile = outputFileOf(task);
    return 0;
}

void Ylsted::SetCallback(const MessageCallback &callback)
{
    m_callback = callback;
}

int Ylsted::Start()
{
    if (m_isStarted) {
        LOG_WARNING("Warn: already started!\n");
        return 0;
    }
    m_isStarted = true;
    m_download = std::make_unique<VoskRawDataDownload>();
    if (!param.configFileName.empty())
        param.read(param.configFileName);
    m_worker = os::startThread("raw download", [this] {
        m_download->start(param, [this](const auto &progress) { return rawdata_dowload_callback(progress); });
    });
    return 0;
}

int Ylsted::Pause()
{
    if (m_worker.joinable())
        LOG_INFO("%s thread join()...\n", __func__);
    stopThreads();
    LOG_INFO("Info: Ylsted paused!\n");
    return 0;
}

int Ylsted::Stop()
{
    const ScopeTrace trace("Stop");
    if (!m_isStarted) {
        LOG_WARNING("Warn: not running!\n");
        return -1;
    }
    stopThreads();
    LOG_INFO("Info: Ylsted stopped!\n");
    return 0;
}

// The download comes first, since its thread starts the conversion.
void Ylsted::stopThreads()
{
    if (m_worker.joinable()) {
        m_download->stop();
        m_worker.join();
    }
    m_conversion.reset();
    m_isStarted = false;
}

int Ylsted::Clean()
{
    if (m_isStarted)
        Stop();
    return Clean(param);
}

int Ylsted::Clean(const RawDataDownloadParam &task)
{
    removeFile(task.saveFileName);
    removeFile(task.configFileName);
    return 0;
}

unsigned Ylsted::GetDownloadSpeed()
{
    return m_download ? m_download->getSpeed() : 0;
}

std::vector<RawDataDownloadParam> Ylsted::GetUnfinishedTasks(std::string directory)
{
    std::vector<RawDataDownloadParam> tasks;
    if (directory.empty()) {
        LOG_ERROR("Error: invalid tmp path\n");
        return tasks;
    }
    try {
        for (const auto &entry : std::filesystem::directory_iterator(directory)) {
            if (entry.path().string().find(RawDataDownloadParam::taskFileSuffix) != std::string::npos)
                tasks.emplace_back(entry.path());
        }
    } catch (const std::filesystem::filesystem_error &error) {
        LOG_ERROR("Ylsted::GetUnfinishedTasks error %s ", error.what());
    }
    return tasks;
}

int Ylsted::rawdata_dowload_callback(const RawDataDownloadParam &progress)
{
    if (progress.errorCode != 0) {
        LOG_ERROR("Error: %s\n", progress.errorMsg.c_str());
        if (progress.errorCode == RawDataDownloadParam::Failed) {
            LOG_ERROR("Error: rawdata download error %d, %s\n", progress.errorCode, progress.errorMsg.c_str());
            send({DOWNLOAD_MESSAGE_ERROR, -1, 0, progress.errorMsg});
        }
        return 0;
    }
    LOG_INFO("Info: saveFileName: %s, configFileName: %s\n", progress.saveFileName.c_str(),
             progress.configFileName.c_str());
    if (!progress.configFileName.empty())
        param.configFileName = progress.configFileName;
    if (!progress.saveFileName.empty())
        param.saveFileName = progress.saveFileName;
    send({DOWNLOAD_MESSAGE_RAW_PROGRESS, progress.getProgress()});
    if (progress.getProgress() == 100)
        startConversion(progress);
    return 0;
}

void Ylsted::startConversion(const RawDataDownloadParam &downloaded)
{
    const std::int64_t firstStart = downloaded.rawList.front().startTime;
    m_conversion = std::make_unique<VoskGildry>(VoskGildry::Parameters{
        downloaded.saveFileName, m_outputFile, [this](const VoskMessage &message) { return gildry_callback(message); },
        std::uint64_t(param.endTime - param.startTime), downloaded.waterMark != 0, firstStart, downloaded.fontPath,
        firstStart != 0 ? downloaded.rawList : std::vector<RawDataItem>()});
    if (m_conversion->Init() == 0)
        m_conversion->Start();
}

int Ylsted::gildry_callback(const VoskMessage &message)
{
    const long long value = message.value;
    switch (VoskGildry::MessageType(message.type)) {
    case VoskGildry::Failed:
        LOG_ERROR("Error: gildry failed, return %lld\n", value);
        send({DOWNLOAD_MESSAGE_ERROR, value});
        break;
    case VoskGildry::Progress:
        LOG_INFO("Debug: gildry progress update %lld\n", value);
        send({DOWNLOAD_MESSAGE_CONVERSION_PROGRESS, value});
        break;
    case VoskGildry::Completed:
        Clean(param);
        LOG_INFO("Info: gildry complete\n");
        for (const std::string &file : message.files)
            LOG_INFO("Info: gildry complete, return %lld, outfile %s\n", value, file.c_str());
        if (!m_callback.load())
            LOG_INFO("Info: callback_ is nullptr\n");
        send({DOWNLOAD_MESSAGE_COMPLETED, value, 0, {}, message.files});
        break;
    }
    return 0;
}

void Ylsted::send(const VoskMessage &message)
{
    if (const MessageCallback callback = m_callback.load())
        callback(message);
}

} // namespace vosk
