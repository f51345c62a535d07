#pragma once

#include <Gildry/Export.h>

#include <memory>
#include <mutex>

class IWJ2Gildry;

// A converter of recordings to MP4 files: Create it, register callbacks and set the output, then Start. Results are 1
// for success and 0 for failure.
//
// Any thread may call it. Strings and lists are copied. The callbacks come on threads of the converter, the last ones
// also within Stop and Destroy. They may call Stop, which then does not wait, but neither Create nor Destroy.
class GILDRY_API CUlvering
{
public:
    using ProgressCallback = void (*)(int milliseconds, int completed, unsigned long user);
    using FilePathCallback = void (*)(char *path, unsigned long user);
    using CodeCallback = void (*)(int code, unsigned long user);

    // `index` tells the converters apart in the trace.
    explicit CUlvering(unsigned index);
    virtual ~CUlvering();

    // Replaces the previous converter with all that was set, except the callbacks.
    int Create(unsigned logLevel);
    int Destroy();

    // A folder that exists.
    int SetMp4Path(char *folder);
    // A file ends before the first key frame that comes after this time.
    int SetMp4FileLength(float seconds);
    int SetMp4BaseFileName(char *name);
    // The certificate authorities for HTTPS sources.
    int SetHttpsCertFile(char *file);
    int SetFontPath(char *file);
    // For the watermark when the source does not know its own start: milliseconds since 1970.
    int SetStartTime4WaterMarker(unsigned long long time);

    // Returns at once. `header` is sent with HTTP requests. `timeline` is a number of spans, followed by the start and
    // the end of each in milliseconds since 1970. Both may be null.
    int Start(char *address, char *header, long long *timeline, int withWaterMarker);
    int Stop();

    // Goes on with a further address and its timeline, after the info callback has reported 32793.
    int UpdateRegion(char *address, long long *timeline);

    // In milliseconds, once the source is open.
    int GetDuration(unsigned *duration);

    // The media time that is converted; `completed` is 1 in the last call for a source that was converted to its end.
    void RegisterGildryProgressCallback(ProgressCallback callback, unsigned long user);
    // The path of each finished file, empty when nothing was written.
    void RegisterGildryFilePathCallback(FilePathCallback callback, unsigned long user);
    void RegisterGildryErrorCallback(CodeCallback callback, unsigned long user);
    void RegisterGildryInfoCallback(CodeCallback callback, unsigned long user);

    // These are registered with the converter; `self` is the CUlvering.
    static void GildryProgressCallback(int milliseconds, int completed, unsigned long self);
    static void GildryFilePathCallback(char *path, unsigned long self);
    static void GildryErrorCallback(int code, unsigned long self);
    static void GildryInfoCallback(int code, unsigned long self);

private:
    template <typename Function>
    struct Callback
    {
        Function function = nullptr;
        unsigned long user = 0;
    };

    void trace(const char *method) const;
    std::shared_ptr<IWJ2Gildry> engine(const char *caller);
    int setOption(const char *caller, unsigned option, void *value);
    int open(IWJ2Gildry &converter, char *address, char *header, long long *timeline);
    template <typename Function>
    void store(const char *caller, Callback<Function> &callback, Function function, unsigned long user);
    template <typename Function, typename... Arguments>
    static void relay(unsigned long self, Callback<Function> CUlvering::*member, Arguments... arguments);

    const unsigned m_index;
    std::mutex m_mutex; // guards the members below
    std::shared_ptr<IWJ2Gildry> m_engine;
    Callback<ProgressCallback> m_onProgress;
    Callback<FilePathCallback> m_onFilePath;
    Callback<CodeCallback> m_onError, m_onInfo;
};
