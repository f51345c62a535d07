#include "player/ZdrPlayerController.h"

#include "player/DeviceFacade.h"
#include "player/ZdrPlayerUse.h"
#include "streams/PlayerLog.h"
#include "streams/ZdrWebSocketSession.h"

#include <PlatformOs/Threads.h>

ZdrPlayerController::ZdrPlayerController(int playerIndex)
    : index(playerIndex), m_player(new ZdrPlayerUse(playerIndex, this))
{
    callbackThread = os::startThread("player control", [this] { CallbackThread(); });
}

ZdrPlayerController::~ZdrPlayerController()
{
    constexpr char logName[] = "ZdrPlayerController::~ZdrPlayerController";
    PlayerLog::info(logName, "ZdrPlayerController {}  start", fmt::ptr(this));
    endCallbackThread();
    freeConverter();
    joinDownloadEnder();
    PlayerLog::info(logName, "ZdrPlayerController {}  end", fmt::ptr(this));
}

int ZdrPlayerController::createPlayer(vosk::WindowHandle window, const Qv_DEVICE_INFO *device)
{
    const int result = m_player->CreatePlayer(window, vosk::LogLevel(m_player->GetEngineLogLevel()), nullptr);
    setDeviceInfo(device);
    return result;
}

void ZdrPlayerController::setDeviceInfo(const Qv_DEVICE_INFO *device)
{
    if (device)
        m_player->SetDeviceInfo(*device);
}

void ZdrPlayerController::setSeekParam(const QvSeekParam &param)
{
    m_player->SetSeekParam(param);
}

void ZdrPlayerController::setPlayerStatusCallback(ZdrPlayerStatusCallback callback, void *user)
{
    userData = user;
    statusCallback = callback;
}

void ZdrPlayerController::setRecordCallback(ZdrRecordCallback callback, void *user)
{
    userData = user;
    recordCallback = callback;
}

void ZdrPlayerController::setDownloadCallback(ZdrDownloadCallback callback, void *user)
{
    userData = user;
    downloadCallback = callback;
}

void ZdrPlayerController::setDownloadResultCallback(ZdrDownloadResultCallback callback)
{
    downloadResultCallback = callback;
}

void ZdrPlayerController::setFirstFrameCallback(ZdrFirstFrameCallback callback, void *user)
{
    userData = user;
    firstFrameCallback = callback;
}

bool ZdrPlayerController::play()
{
    const bool isStarted = m_player->Start();
    PlayerLog::info("ZdrPlayerController::play", "$$##Player Index:{},Play : {}", index, isStarted);
    return isStarted;
}

bool ZdrPlayerController::pause()
{
    if (m_player->IsGbDevice())
        m_player->SendGbPlaybackControl(false);
    const bool isPaused = m_player->Pause();
    PlayerLog::info("ZdrPlayerController::pause", "$$##Player Index:{},pause : {}", index, int(isPaused));
    return isPaused;
}

bool ZdrPlayerController::resumePlay()
{
    if (m_player->IsGbDevice())
        m_player->SendGbPlaybackControl(true);
    const bool isResumed = m_player->Start();
    PlayerLog::info("ZdrPlayerController::resumePlay", "$$##Player Index:{},resumePlay : {}", index, isResumed);
    return isResumed;
}

void ZdrPlayerController::setVolume(float volume)
{
    const bool isSet = m_player->SetVolume(static_cast<int>(volume));
    PlayerLog::info("ZdrPlayerController::setVolume", "$$##Player Index:{},setVolume:{}", index, isSet);
}

void ZdrPlayerController::setPlaybackSpeed(float speed)
{
    const Qv_DEVICE_INFO device = m_player->device();
    if (device.nationalStandard) {
        qv::GetSessionManager()->GetWebSocketSession()->sendScaleMessageWithGbDevice(device.deviceId, speed);
        return;
    }
    m_speed = speed;
    const bool isSet = m_player->SetSpeed(speed);
    PlayerLog::info("ZdrPlayerController::setPlaybackSpeed", "$$##Player Index:{},SetPlaybackSpeed:{}", index, isSet);
}

bool ZdrPlayerController::StartRecord(const char *path)
{
    m_hasRecordingFailed = false;
    const bool isStarted = m_player->StartRecord(path, 0);
    PlayerLog::info("ZdrPlayerController::StartRecord", "$$##Player Index:{},StartRecord:{}", index, isStarted);
    return isStarted;
}

bool ZdrPlayerController::StopRecord()
{
    const bool isStopped = m_player->StopRecord();
    PlayerLog::info("ZdrPlayerController::StopRecord", "$$##Player Index:{},StopRecord:{}", index, isStopped);
    return isStopped;
}

void ZdrPlayerController::onMp4Record(vosk::Mp4RecordCallbackData *data)
{
    constexpr int writeError = 60606;
    if (data->dwErrorCode == writeError)
        m_hasRecordingFailed = true;
    if (const ZdrRecordCallback callback = recordCallback)
        callback({}, data->dwProgress, userData);
}

bool ZdrPlayerController::getPlayerOpenGLSnapshot(const char *path, int &result)
{
    constexpr int withPosition = 0, originalSize = 1;
    const bool isWritten = m_player->Snapshot(path, result, withPosition, originalSize);
    PlayerLog::info("ZdrPlayerController::getPlayerOpenGLSnapshot", "$$##Player Index:{},getPlayerOpenGLSnapshot:{}",
                    index, isWritten);
    return isWritten;
}

bool ZdrPlayerController::getPlayerAudioOutputHandle(void **handle)
{
    const bool hasHandle = m_player->GetAudioOutputHandle(handle);
    PlayerLog::info("ZdrPlayerController::getPlayerAudioOutputHandle", "$$##Player Index:{},GetAudioOutputHandle:{}",
                    index, hasHandle);
    return hasHandle;
}

int ZdrPlayerController::startAudioTalk()
{
    const Qv_DEVICE_INFO device = m_player->device();
    return qv::StartAudioTalk(&device, m_player);
}

bool ZdrPlayerController::setFishEyeMode(int mode)
{
    const bool isSet = m_player->SetFishEyeMode(mode);
    PlayerLog::info("ZdrPlayerController::setFishEyeMode", "setFishEyeMode : {}", isSet);
    return isSet;
}

bool ZdrPlayerController::setFishEyeAutoCuriseMode(bool on, float velocity)
{
    const bool isSet = m_player->ViewCuriseModeVelocity(on, velocity);
    PlayerLog::info("ZdrPlayerController::setFishEyeAutoCuriseMode", "setFishEyeAutoCuriseMode : {}", isSet);
    return isSet;
}

bool ZdrPlayerController::UpdateFishEyeTouchPinch(float zoomRate, float midX, float midY)
{
    PlayerLog::info("ZdrPlayerController::UpdateFishEyeTouchPinch",
                    "UpdateFishEyeTouchPinch : fZoomRate {} fMidPointX {} fMidPointY {} ", zoomRate, midX, midY);
    return m_player->ViewTouchPinch(zoomRate, midX, midY);
}

bool ZdrPlayerController::UpdateFishEyeTouchEvent(unsigned type, float startX, float startY, float endX, float endY)
{
    PlayerLog::info("ZdrPlayerController::UpdateFishEyeTouchEvent",
                    "UpdateFishEyeTouchEvent : fTouchPointStartX {} fTouchPointStartY {} fTouchPointEndX {} "
                    "fTouchPointEndY {}",
                    startX, startY, endX, endY);
    return m_player->ViewTouchEvent(type, startX, startY, endX, endY);
}

int ZdrPlayerController::EnableDisplayOptimize(int value)
{
    m_player->SetOption(vosk::Vosk_OPT_VIDEO_SMALL_OPTIMIZE, &value);
    PlayerLog::info("ZdrPlayerController::EnableDisplayOptimize", "EnableHardwareDecoder : {}", value);
    return 1;
}

unsigned ZdrPlayerController::getPlayFPS()
{
    return m_player->GetPlayFPS();
}

unsigned ZdrPlayerController::getBitrate()
{
    return m_player->GetBitrate();
}

int ZdrPlayerController::getPosition()
{
    return m_player->GetPosition();
}

std::int64_t ZdrPlayerController::getCurrentPlaybackTime()
{
    return isPlayback() ? currentSection().startTime + getPosition() : m_player->GetDeviceTime();
}
