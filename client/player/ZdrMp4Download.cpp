#include "ZdrMp4Download.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "core/devices/DeviceToken.h"
#include "streams/PlayerLog.h"
#include "streams/PlayerModuleConfig.h"

#include <Ylsted/Ylsted.h>

#include <atomic>
#include <mutex>

namespace {

// Sets what a task file does not hold.
void setAccessAndPaths(vosk::RawDataDownloadParam &param, const ZdrMp4DownloadTask &task)
{
    const QvPlayerModuleConfig &config = qv::GetPlayerModuleConfig();
    param.accessKey = config.serviceAccessKey.get();
    param.secretKey = config.serviceSigningSecret.get();
    param.caFile = config.certificateFile.get();
    param.userToken = task.token;
    param.tmpPath = param.outPath = task.downloadPath;
    param.name = task.name;
}

vosk::RawDataDownloadParam newParam(const ZdrMp4DownloadTask &task)
{
    vosk::RawDataDownloadParam param;
    param.cloudDid = task.cloudDid;
    param.deviceId = task.deviceId;
    param.startTime = task.startTime;
    param.endTime = task.endTime;
    setAccessAndPaths(param, task);
    return param;
}

class ZdrMp4DownloadImpl final : public ZdrMp4Download
{
public:
    ZdrMp4DownloadImpl(const ZdrMp4DownloadTask &task, ZdrMp4DownloadCallback *callback)
        : m_callback(callback), m_task(task)
    {
    }

    ~ZdrMp4DownloadImpl()
    {
        if (m_downloader)
            m_downloader->Stop();
    }

    int Clean() override;
    int GetDownloadSpeed() override;
    int Start() override;
    int Stop() override;

private:
    int _AsyncStart();
    int initialise();
    int OnMessageCb(const vosk::VoskMessage &message);

    ZdrMp4DownloadCallback *const m_callback;
    ZdrMp4DownloadTask m_task; // its token is renewed by initialise()
    std::mutex m_mutex;        // serialises Start, Stop and Clean; the downloader's threads never take it
    // Until the raw files are listed, which takes a valid token.
    std::atomic<bool> m_needsInit{true};
    std::atomic<bool> m_hasFailed{false};
    std::shared_ptr<vosk::Ylsted> m_downloader;
};

int ZdrMp4DownloadImpl::Start()
{
    if (m_task.startTime >= m_task.endTime) {
        PlayerLog::info("ZdrMp4DownloadImpl::Start", "Start error {} ", m_task.ToString());
        return -1;
    }
    if (m_task.endTime - m_task.startTime > ZdrMp4DownloadTask::maxLength) {
        PlayerLog::info("ZdrMp4DownloadImpl::Start", "Start limit {} ", m_task.ToString());
        return -1;
    }
    const std::lock_guard lock(m_mutex);
    return _AsyncStart();
}

int ZdrMp4DownloadImpl::_AsyncStart()
{
    // A downloader that has failed still counts as started, and would ignore the next start.
    if (m_downloader && (m_needsInit || m_hasFailed))
        m_downloader->Stop();
    m_hasFailed = false;

    int status = m_needsInit ? initialise() : 0;
    if (status == 0)
        status = m_downloader->Start();
    if (status != 0 && status != NoResponse && m_callback)
        m_callback->OnDownloadError(status, "get region list failed");
    PlayerLog::info("ZdrMp4DownloadImpl::_AsyncStart", "Start {} ret {}", m_task.ToString(), status);
    return status;
}

int ZdrMp4DownloadImpl::initialise()
{
    std::atomic_store(&m_downloader, std::make_shared<vosk::Ylsted>());

    iot::bms::RegionListVrsResp reply;
    const auto requestRegions = [&] {
        return CRestApiInterface::Instance()->RegionListVrs(m_task.token, m_task.deviceId, reply);
    };
    if (const int status = sendWithValidToken(m_task.deviceId, m_task.token, requestRegions))
        return status == iot::NotSent ? NoResponse : status;

    vosk::RawDataDownloadParam fresh = newParam(m_task);
    vosk::RawDataDownloadParam &param = m_task.downloadParam ? *m_task.downloadParam : fresh;
    setAccessAndPaths(param, m_task);
    param.regions.clear();
    for (const iot::bms::RegionVrsItem &region : reply.data().deviceregion()) {
        param.regions.push_back(
            {region.vrsserver(), region.starttime(), region.endtime() != 0 ? region.endtime() : m_task.endTime});
    }
    return m_downloader->Init(
        param, [this](const vosk::VoskMessage &message) { return OnMessageCb(message); },
        vosk::LogLevel(qv::GetPlayerModuleConfig().playerLogLevel.load()), nullptr);
}

int ZdrMp4DownloadImpl::Stop()
{
    const std::lock_guard lock(m_mutex);
    if (!m_downloader)
        return -1;
    PlayerLog::info("ZdrMp4DownloadImpl::Stop", "Stop {} ", m_task.ToString());
    return m_downloader->Stop();
}

int ZdrMp4DownloadImpl::Clean()
{
    const std::lock_guard lock(m_mutex);
    if (!m_downloader)
        return -1;
    m_downloader->Stop();
    PlayerLog::info("ZdrMp4DownloadImpl::Clean", "Clean {} ", m_task.ToString());
    return m_downloader->Clean();
}

// Takes no lock: the callback calls it while Stop waits for the callback's thread.
int ZdrMp4DownloadImpl::GetDownloadSpeed()
{
    const auto downloader = std::atomic_load(&m_downloader);
    return downloader ? int(downloader->GetDownloadSpeed()) : -1;
}

int ZdrMp4DownloadImpl::OnMessageCb(const vosk::VoskMessage &message)
{
    const char function[] = "ZdrMp4DownloadImpl::OnMessageCb";
    if (message.type == vosk::DOWNLOAD_MESSAGE_ERROR)
        m_hasFailed = true;
    else if (message.type == vosk::DOWNLOAD_MESSAGE_RAW_PROGRESS)
        m_needsInit = false;
    if (!m_callback)
        return 0;

    const int value = int(message.value);
    switch (message.type) {
    case vosk::DOWNLOAD_MESSAGE_ERROR:
        m_callback->OnDownloadError(value, message.text);
        PlayerLog::error(function, "code {} msg {} ", message.value, message.text);
        break;
    case vosk::DOWNLOAD_MESSAGE_COMPLETED:
        m_needsInit = true;
        m_callback->OnDownloadCompleted(value, message.files);
        PlayerLog::info(function, "onCompleted {} code {} msg {} ", m_task.ToString(), message.value, message.text);
        break;
    case vosk::DOWNLOAD_MESSAGE_RAW_PROGRESS:
        m_callback->OnDownloadProgress(value);
        PlayerLog::error(function, "Info: mp4 download {}", message.value);
        break;
    case vosk::DOWNLOAD_MESSAGE_CONVERSION_PROGRESS:
        m_callback->OnDownloadState(value);
        break;
    }
    return 0;
}

} // namespace

std::string ZdrMp4DownloadTask::ToString() const
{
    return fmt::format("{{ deviceId:{} cloudDid:{} downloadPath:{} name:{} startTime:{} endTime:{} progress:{}}}",
                       deviceId, cloudDid, downloadPath, name, startTime, endTime, progress);
}

std::shared_ptr<ZdrMp4Download> ZdrMp4Download::Create(const ZdrMp4DownloadTask &task, ZdrMp4DownloadCallback *callback)
{
    return std::make_shared<ZdrMp4DownloadImpl>(task, callback);
}

std::vector<ZdrMp4DownloadTask> ZdrMp4Download::GetUnfinishedTasks(const std::string &folder)
{
    std::vector<ZdrMp4DownloadTask> tasks;
    for (const vosk::RawDataDownloadParam &param : vosk::Ylsted::GetUnfinishedTasks(folder)) {
        tasks.push_back({param.deviceId, param.cloudDid, param.userToken, param.outPath, param.name, param.startTime,
                         param.endTime, int(param.getProgress()), std::make_shared<vosk::RawDataDownloadParam>(param)});
        PlayerLog::info("ZdrMp4Download::GetUnfinishedTasks", "unfinished {}", tasks.back().ToString());
    }
    return tasks;
}

int ZdrMp4Download::CleanUnfinishedTasks(const std::string &folder)
{
    for (const vosk::RawDataDownloadParam &param : vosk::Ylsted::GetUnfinishedTasks(folder))
        vosk::Ylsted::Clean(param);
    return 0;
}

int ZdrMp4Download::CleanTask(const ZdrMp4DownloadTask &task)
{
    return vosk::Ylsted::Clean(task.downloadParam ? *task.downloadParam : newParam(task));
}

void qv::SetDownloadServiceTexts(const std::string &accessKey, const std::string &signingSecret,
                                 const std::string &certificateFile)
{
    QvPlayerModuleConfig &config = GetPlayerModuleConfig();
    config.serviceAccessKey = accessKey;
    config.serviceSigningSecret = signingSecret;
    config.certificateFile = certificateFile;
}
