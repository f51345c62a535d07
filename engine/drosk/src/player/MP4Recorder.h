#pragma once

#include <Ardley/IOssory.h>
#include <Ardley/Results.h>
#include <Jorvale/VoskMuxer.h>
#include <Quillan/QuillanSplitter.h>

#include <functional>

namespace vosk {

// Records the compressed frames of the source that is playing. A recording of "a.mp4" that has to go on in another
// file continues in "a_1.mp4", "a_2.mp4" and so on.
//
// The player serialises its calls, and publishes the sink only between StartRecord and StopRecord.
class CVoskMP4Recorder : public IVoskMuxerCallback
{
public:
    virtual ~CVoskMP4Recorder();

    // Begins a new series of files.
    void SetFilePath(const std::string &path);
    // Called with the first frame of each file, on the thread that delivers it.
    void SetFormatSource(std::function<QuillanRecordingFormat()> source) { m_getFormat = std::move(source); }
    void SetFontPath(const std::string &path);
    void SetEnableWaterMarker(bool enable);
    void SetCallback(RecordCallback callback, std::int64_t user);

    bool IsInitialized() const { return m_isInitialized; }
    WJ2SPLITTERRECORDCALLBACK GetSink() { return {reinterpret_cast<std::int64_t>(this), &onStreamBufRecv}; }

    void Init();
    int StartRecord(bool progressContinue);
    int StopRecord(bool shouldUninit);
    void UnInit();

    void onError(int code, const std::string &text) override;
    void onCompleted(int code, const std::string &file) override;
    void onProgressUpdate(std::uint64_t milliseconds) override;
    void onMediaFormatChanged(const std::string &) override {}

private:
    static int onStreamBufRecv(const StreamPacket *packet, std::int64_t user);
    void ChooseNextFile();
    void OpenMuxer();
    void SetStreamFormat(const QuillanRecordingFormat &format);
    void SetWaterMarkerStartTime(std::int64_t time);
    void Report(RecordEvent event, void *data) const;

    std::function<QuillanRecordingFormat()> m_getFormat;
    QuillanRecordingFormat m_format;
    std::string m_filePath;
    std::string m_pRecordedPath; // the last completed file
    std::string m_baseName;
    std::uint32_t m_splitIndex = 0;
    std::string m_fontPath;
    std::int64_t m_llWaterMarkerStartTime = 0;
    bool m_bWithWaterMarker = false;

    std::unique_ptr<VoskMuxer> m_muxer; // from the first frame on
    bool m_isInitialized = false;
    bool m_isRecording = false;
    std::atomic<std::uint32_t> m_progressBase{0};
    std::atomic<std::uint32_t> m_uiTotalProgress{0};
    RecordCallback m_callback = nullptr;
    std::int64_t m_user = 0;
};

} // namespace vosk
