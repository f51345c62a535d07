#pragma once

#include <Gildry/TavMp4Muxer.h>
#include <Ketterby/Records.h>

#include <atomic>
#include <mutex>

// Records a live stream to MP4 files: tell it the stream's formats and a file, call Init, hand its record callback to
// the source parser that reads the stream, then StartRecord.
//
// Any thread may call it. What SetConfig gets is copied. Take the callback from the parser before destroying the
// recorder.
class GILDRY_API MatMP4Recorder : public vosk::IVoskMuxerCallback
{
public:
    enum Option : unsigned {
        WJ2_CFG_AUDIO_SPECIFIC_DATA = 16,               // WJ2SpecificData
        WJ2_CFG_VIDEO_SPECIFIC_DATA = 17,               // WJ2SpecificData
        WJ2_CFG_RECORD_FILE_PATH = 101,                 // text: see VoskMuxer
        WJ2_CFG_SPLITTER_RECORD_CALLBACK_2 = 0x5000094, // to read: WJ2SPLITTERRECORDCALLBACK *, null before Init
        WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL = 0x50000ED,   // int
        WJ2_CFG_VIDEO_INFO = 0x50000F8,                 // WJ2VideoInfo
        WJ2_CFG_AUDIO_INFO = 0x50000F9,                 // WJ2AudioInfo
        WJ2_CFG_RECORD_IS_INITIALIZED = 0x50000FE,      // to read: int
        WJ2_CFG_DISPLAY_FONT_PATH = 0x9000050,          // text: the font of the watermark
        WJ2_CFG_CODEC_ENABLE_WATER_MARKER = 0x11000049  // int: 1 draws the local time into the pictures
    };

    enum Event : int { RECORD_EVENT_PROGRESS = 1, RECORD_EVENT_ERROR = 3 };

    // `value` is the recorded time in milliseconds or a vosk::MuxerError. Called on the muxer's or the parser's thread;
    // it must not start or stop the recording.
    using RecordCallback = void (*)(int event, int value, void *user);

    MatMP4Recorder() = default;
    virtual ~MatMP4Recorder();
    MatMP4Recorder(const MatMP4Recorder &) = delete;
    MatMP4Recorder &operator=(const MatMP4Recorder &) = delete;

    // 2 for a null value, else 0. Options hold from the next start on. The data of a WJ2SpecificData that is read stays
    // the recorder's, until that option is set again.
    int SetConfig(unsigned option, void *value);
    int GetConfig(unsigned option, void *result);

    void SetMP4RecordCallBack(RecordCallback callback, unsigned long user);
    // Of the stream's time 0, in milliseconds since 1970.
    void SetWaterMarkerStartTime(int64_t time);

    // StartRecord calls it when that has not been done.
    void Init();

    // Begins a new file. With 0 the progress begins at 0 too, else it goes on. Does nothing while recording. 8 when no
    // file path is set.
    int StartRecord(int continueProgress);

    // `file`, which may be null, receives the finished file: "" when nothing was written or the disk was full. The text
    // stays the recorder's until the next StopRecord. With `uninitialize`, the record callback ignores frames until the
    // next Init.
    int StopRecord(char **file, int uninitialize);

private:
    class SpecificData
    {
    public:
        void set(const WJ2SpecificData &record);
        WJ2SpecificData get() const;

    private:
        WJ2SpecificData m_record{}; // without the bytes
        std::vector<uint8_t> m_bytes;
    };

    static int OnStreambufRecvCb(const WJ2SPLITTERRECORDCBDATA *frame, void *recorder);
    void OnStreambufRecv(const WJ2SPLITTERRECORDCBDATA &frame);
    void report(Event event, int value);

    void onError(int code, const char *text) override;
    void onCompleted(int code, const char *file) override;
    void onProgressUpdate(std::uint64_t milliseconds) override;
    void onMediaFormatChanged(const char *) override {}

    std::mutex m_controlMutex; // held by StartRecord and StopRecord
    std::string m_finishedFile;

    std::mutex m_mutex; // guards the members up to m_muxer, and is not held while the muxer works
    SpecificData m_audioData, m_videoData;
    uint32_t m_audioCodec = 0, m_videoCodec = 0;
    std::string m_path, m_fontPath;
    bool m_withWaterMark = false;
    int64_t m_startTime = 0;
    int m_logLevel = 0;
    RecordCallback m_callback = nullptr;
    unsigned long m_user = 0;
    bool m_isInitialized = false;
    std::shared_ptr<vosk::TavMp4Muxer> m_muxer; // while recording

    WJ2SPLITTERRECORDCALLBACK m_pSplitterRecorderCallback{this, OnStreambufRecvCb};
    std::atomic<uint32_t> m_progressBase{0}, m_uiTotalProgress{0}; // ms
};
