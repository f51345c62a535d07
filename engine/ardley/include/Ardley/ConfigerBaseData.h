#pragma once

#include <Ardley/MediaTypes.h>

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace vosk {

class IExternalCorvaneIo;
class IExternalLogCallback;
class IOssory;
struct MdcFilterResult;

// Zoom and pan of the plain view. The client changes them; the renderer applies them and stores the sizes.
struct ViewState
{
    std::mutex viewMutex; // guards every field
    double dViewScaleBase = 1.0;
    double dZoomScale = 1.0;
    double dZoomCentreX = 0;
    double dZoomCentreY = 0;
    double dMaxZoomScale = 8.0;
    double dPanOffsetX = 0;
    double dPanOffsetY = 0;
    std::int32_t dwFrameWidth = 0;
    std::int32_t dwFrameHeight = 0;
    std::int32_t dwTrackWidth = 0;
    std::int32_t dwTrackHeight = 0;
};

// The option values that all components of one player share. Times are milliseconds.
struct WJConfigerBaseData
{
    using Int = std::atomic<std::int32_t>;

    Int bOpenGLESSupport{1};
    Int bUseHWCodec{0};
    Int bLogCollect{0};
    Int dwAudioOutputParam{0};
    Int bLimitedEvaluation{0};
    Int bUseSoundTouch{1};
    Int dwFishEyeMode{0};
    Int dwRotationAngle{0};
    Int dwScaleRatio{100};
    Int dwLogCollectLevel{0};
    Int dwConnTimeout{15000};
    Int dwRecvTimeout{30000};
    Int dwReconnectCount{3};
    Int bLiveDynamicBuffer{0};
    Int dwLiveMaxDynamicBufLen{3000};
    Int bLiveNeedBuffer{0};
    Int dwLastRecord{0};
    Int bReopenedForSound{0}; // by the source of a live view, until a start has sound
    Int bRealtimeFpsEnable{0};
    std::atomic<IExternalCorvaneIo *> pCorvaneIo{nullptr};
    std::atomic<void *> hPlayerHandle{nullptr};
    Int dwPlayerIndex{0};
    Int bWithWaterMarker{0};
    std::atomic<IExternalLogCallback *> pExternalLogCallback{nullptr};
    std::atomic<void (*)(MdcFilterResult &)> pfnMdcTraceInfo{nullptr};
    Int bEnablePlaybackCache{0};
    Int bEnablePreciseRequest{0};
    Int dwAudioInitParam{0};
    std::atomic<std::uint32_t> dwBitrate{0};
    std::atomic<std::uint32_t> dwRealtimeFps{0};
    Int dwIpMode{0};
    Int bFeatureTracking{0};
    Int dwFeatureTrackingSmoothParam{300};
    Int bAudioOutputInit{0};
    std::atomic<float> fVolumeBoostMultiple{1.0f};
    Int bDisplayPending{0};
    std::atomic<std::int64_t> llLastDisplayTime{0};
    Int bSnapshotWithPosition{0};
    Int dwSnapshotPosition{0};
    Int bVideoSmallOptimize{0};
    Int dwCacheParamLen{0};
    Int dwFaceParamLen{0};
    Int bOpenCancelled{0}; // a source that is being opened gives up

    ViewState viewState;

    // Guarded by GlobalConfiger::getMutex().
    std::string strCloudParam;
    std::string strCacheParam;
    std::string strFaceParam;
    std::vector<_GopMetaFile> vecGopMetaList;
    std::weak_ptr<IOssory> pPlayer;
};

} // namespace vosk
