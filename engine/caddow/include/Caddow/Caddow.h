#pragma once

#include <Caddow/Export.h>

#include <Ardley/Atomic.h>
#include <Ardley/ConfigerBaseData.h>
#include <Ardley/VoskLog.h>

#include <memory>
#include <mutex>

namespace vosk {

class CGildry;

// The address family that a source prefers; the converter only passes it on.
enum IPMode : std::int32_t {};

// Called in order on the converter's message thread, and not after Destroy has returned.
class ICaddowCallback
{
public:
    // `completed` is 1 when the source has ended and everything is written.
    virtual void onProgress(int progress_ms, int completed) = 0;
    virtual void onFilePath(const char *mp4_file) = 0;
    virtual void ErrorCallback(int error_no) = 0;
    // 28680: the source nears the end of its timeline; UpdateRegion continues it.
    virtual void InfoCallback(int info_code, std::string info_json) = 0;

protected:
    ~ICaddowCallback() = default;
};

// Saves a recorded or live stream as one or more MP4 files. The URLs are those of <Quillan/QuillanSplitter.h>; a
// timeline is a count followed by pairs of start and end. Operations return 1 for success and 0 for failure.
class CADDOW_API CCaddow
{
public:
    CCaddow();
    virtual ~CCaddow();

    // Also sets up the engine's log.
    int Create(LogLevel level, LogFunction log);
    void Destroy();
    void SetGildryCallback(ICaddowCallback *callback);

    // These three return 0 for success and 1 for failure. The path is a folder, or a file that ends with ".mp4". With a
    // base name the files are "<folder>/<name>_0.mp4", "<name>_1.mp4" and so on.
    int SetMp4Path(const char *path);
    int SetMp4BaseFileName(const char *name);
    int SetHttpsCertFile(const char *path);

    // Begins a new file at the first key frame after so many whole seconds.
    int SetMp4FileLength(float seconds);
    int SetFontPath(const char *path);
    int SetStartTime4WaterMarker(std::int64_t time);
    int SetIPMode(IPMode mode);
    void SetExternalLogCallback(IExternalLogCallback *callback);

    // A source that cannot be opened is reported through ErrorCallback.
    int Start(const char *url, const char *extraParameter, std::int64_t *timeline, int with_water_marker);
    int Start(const char *url, const std::vector<_GopMetaFile> &gops, int with_water_marker);
    // Completes the current file.
    int Stop();

    int UpdateRegion(const char *url, std::int64_t *timeline);
    int UpdateEdge(const char *url, const std::vector<_GopMetaFile> &gops);
    // Stream-buffer records in pieces of any size. Waits while the converter is behind; Stop ends that wait.
    int PushMediaData(const std::uint8_t *data, unsigned length);
    // In milliseconds, once the source is open.
    int GetDuration(unsigned *duration);

private:
    bool setOption(unsigned id, const void *value);

    Guarded<std::shared_ptr<CGildry>> m_engine; // a callback may use it while Destroy runs
    ICaddowCallback *m_callback = nullptr;
    std::mutex m_stopMutex; // serialises Stop and Destroy
};

} // namespace vosk
