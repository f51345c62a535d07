#pragma once

#include <Ardley/Atomic.h>
#include <Ardley/ConfigerBaseData.h>
#include <Ardley/GlobalConfigObserver.h>
#include <Ardley/LogCollection.h>
#include <Ardley/Options.h>

#include <list>
#include <map>
#include <shared_mutex>

namespace vosk {

class CLogCallbackWrapper;

struct WJ2LOGCONFIG
{
    std::uint32_t dwFlags = 0;
    char sPath[260] = {};
};

// A stored string or timeline: null until it is set. A holder keeps its value when the option is set again.
using SharedString = std::shared_ptr<const std::string>;
using SharedTimeline = std::shared_ptr<const std::vector<std::int64_t>>; // a count, then pairs of start and end

// The configuration of one player or converter, shared by all of its components. Any thread may use it.
class ARDLEY_API GlobalConfiger
{
public:
    GlobalConfiger();
    virtual ~GlobalConfiger();

    // Stores a copy of the value and does not notify observers. Unknown ids are ignored, and so is a null value, except
    // that it withdraws one of the two callback records. That waits for a running callback.
    void SetConfig(unsigned id, void *value);

    WJConfigerBaseData &GetConfigBaseData() { return baseData; }
    CLogCollection &GetLogCollection() { return logCollection; }
    std::recursive_mutex &getMutex() { return configMutex; }
    WJ2LOGCONFIG *GetLogConfig() { return &logCfg; }

    SharedString GetRequestID() const { return pRequestId.load(); }
    SharedString GetHttpHeader() const { return pHttpHeader.load(); }
    SharedTimeline GetTimelineList() const { return pTimelineList.load(); }
    SharedString GetHttpsCertFile() const { return pHttpsCertFile.load(); }
    SharedString GetFontPath() const { return pFontPath.load(); }
    // The description of a client error code; empty when it has none.
    const char *GetErrorText(int code) const;

    // A source calls the two records through these functions, without holding a lock that its other operations need.
    void SendSourceMessage(const SourceMessage &message);
    // Returns false when nobody is recording.
    bool SendRecordPacket(const StreamPacket &packet);
    _tag_WJ2SPLITERCallback *GetSpliterCallBack() { return &spliterCallBack; }
    WJ2SPLITTERRECORDCALLBACK *GetSpliterRecordCallBack() { return &spliterRecordCallBack; }
    std::mutex *GetRecordCallbackMutex() { return &recordCallbackMutex; }
    // The source sets this once it has begun to deliver to a recorder; withdrawing the recorder clears it.
    void SetLastRecord(int value) { baseData.dwLastRecord = value; }

    // The wall-clock time of position 0 of the stream, in milliseconds since 1970.
    void SetStartTime4WaterMarker(std::int64_t time);
    std::int64_t GetStartTime4WaterMarker() const { return llStartTime4WaterMarker; }
    // What the player adds to the position that it reports.
    void SetStartTimeDiff(int difference) { dwStartTimeDiff = difference; }
    int GetStartTimeDiff() const { return dwStartTimeDiff; }

    // Keeps the audio output whose handle the client has asked for until it asks again: the player may release its
    // output at any time.
    void KeepAudioOutput(std::shared_ptr<void> output) { audioOutput = std::move(output); }

    // Keeps what redraws the last picture of a source until the next source shows one: the operator may resize or
    // uncover the window while the player connects again.
    void KeepPicture(std::shared_ptr<void> window) { lastPicture = std::move(window); }

    void setPlayer(IOssory *player);
    // Records a fatal error and stops the player, once.
    int onErrorCallback(int code, std::string where, std::string what, int detail);
    void SetExternalLogCallback(void *callback);

    void AttachObserver(GlobalConfigObserver *observer);
    void RemoveObserver(GlobalConfigObserver *observer);
    // Observers run under getMutex(): they must not wait for another thread that needs it.
    void NotifyObserver(unsigned id, void *value);

private:
    bool SetIntegerOption(unsigned id, void *value);
    void ClearData();
    void InitGlobalErrorMap();

    std::map<int, std::string> errorMap;
    WJConfigerBaseData baseData;
    CLogCollection logCollection;
    Guarded<SharedString> pRequestId;
    Guarded<SharedString> pHttpHeader;
    Guarded<SharedTimeline> pTimelineList;
    Guarded<SharedString> pHttpsCertFile;
    Guarded<SharedString> pFontPath;
    Guarded<std::shared_ptr<void>> audioOutput;
    Guarded<std::shared_ptr<void>> lastPicture; // uses baseData
    std::atomic<std::int64_t> llStartTime4WaterMarker{0};
    std::atomic<std::int32_t> dwStartTimeDiff{0};

    std::shared_mutex eventCallbackMutex; // guards the record below, and is shared while its callback runs
    _tag_WJ2SPLITERCallback spliterCallBack;

    std::mutex recordCallbackMutex; // guards the record below, and is held while its callback runs
    WJ2SPLITTERRECORDCALLBACK spliterRecordCallBack;

    std::recursive_mutex configMutex; // guards what follows, and the fields of baseData that say so
    std::list<GlobalConfigObserver *> observerList;
    std::shared_ptr<CLogCallbackWrapper> logCallback;
    WJ2LOGCONFIG logCfg;
};

// Copies a timeline list: a count, then that many pairs of start and end. A negative count is taken as 0.
ARDLEY_API std::vector<std::int64_t> copyTimeline(const std::int64_t *list);

} // namespace vosk
