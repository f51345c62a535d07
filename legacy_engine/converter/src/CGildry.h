#pragma once

#include <Gildry/IWJ2Gildry.h>
#include <Gildry/TavMp4Muxer.h>
#include <Ketterby/IWJ2Spliter.h>
#include <LegacyCommon/CWJ2Event.h>
#include <LegacyCommon/CWJ2Thread.h>

#include <atomic>
#include <map>
#include <mutex>
#include <vector>

// The converter's engine. Its thread reads the source's frames in the order of their times and sends them to a muxer, a
// new one for each file.
class CGildry final : public IWJ2Gildry, private CWJ2Thread, private vosk::IVoskMuxerCallback
{
public:
    CGildry() : CWJ2Thread("r2m4") {}
    ~CGildry() override;

    // CGildry.cpp
    int Open(char *address) override;
    int SetConfig(unsigned option, void *value) override;
    int GetConfig(unsigned option, void *result) override;
    int SetMp4FileLength(float seconds) override;
    int SetMp4Path(char *folder) override;
    int Close() override;
    int RegisterProgressCallback(ProgressCallback callback, unsigned long user) override;
    int RegisterFilePathCallback(FilePathCallback callback, unsigned long user) override;
    int RegisterErrorCallback(CodeCallback callback, unsigned long user) override;
    int RegisterInfoCallback(CodeCallback callback, unsigned long user) override;

private:
    template <typename Function>
    struct Callback
    {
        Function function = nullptr;
        unsigned long user = 0;
    };

    struct Options
    {
        // By their ids. The source has defaults for those that nobody sets.
        std::map<unsigned, std::string> texts;
        std::map<unsigned, int> numbers;
        std::vector<int64_t> timeline;
        void *context = nullptr;
        int64_t startTime = 0;

        std::string folder;
        bool hasLengthLimit = false;
        uint32_t fileLength = 300000; // ms
    };

    struct Track
    {
        bool isPresent = false;
        bool hasEnded = false;
        uint32_t time = 0, end = 0; // of the last frame, ms
        std::vector<uint8_t> buffer;

        bool isOpen() const { return isPresent && !hasEnded; }
    };

    template <typename Function>
    int store(Callback<Function> &callback, Function function, unsigned long user);
    template <typename Function, typename... Arguments>
    void callBack(const Callback<Function> &registered, Arguments... arguments);
    void reportError(int code);
    void finish();

    // CGildry_worker.cpp
    int Run() override;
    void convert(IWJ2Spliter &source);
    int LoadSplitter(const std::shared_ptr<IWJ2Spliter> &source);
    int DoQuery(IWJ2Spliter &source, uint32_t &state);
    int DoInit(IWJ2Spliter &source);
    int InitMp4Mux(IWJ2Spliter &source);
    void UninitMp4Mux();
    int DoRecord(IWJ2Spliter &source);
    int copyVideo(IWJ2Spliter &source);
    bool isFileLongEnough();
    void endFile();
    std::shared_ptr<vosk::TavMp4Muxer> muxer();
    void send(vosk::TavPacketType type, uint32_t time, int isKeyFrame, const uint8_t *data, uint32_t size);
    static int SpliterCallback(const WJ2SplitterEvent *event, void *engine);

    void onError(int code, const char *) override;
    void onCompleted(int code, const char *file) override;
    void onProgressUpdate(uint64_t milliseconds) override;
    void onMediaFormatChanged(const char *) override {}

    std::mutex m_controlMutex; // held by Open and Close, so that a second Close waits for the first

    // Guards the members up to m_muxer. Also held while the source is given an option, which calls nobody back, so that
    // it ends up with the newest value.
    std::mutex m_mutex;
    Options m_options;
    Callback<ProgressCallback> m_onProgress;
    Callback<FilePathCallback> m_onFilePath;
    Callback<CodeCallback> m_onError, m_onInfo;
    std::string m_address;
    std::shared_ptr<IWJ2Spliter> m_pSpliter;
    std::shared_ptr<vosk::TavMp4Muxer> m_muxer;

    std::atomic<bool> m_bUserStop{false};
    std::atomic<bool> m_isClosing{false}; // Close completes the file, not the worker
    CWJ2Event m_stopped;
    std::atomic<bool> m_bSendDataEnd{false};
    std::atomic<bool> m_hasWrittenFile{false};
    std::atomic<bool> m_hasFailed{false};
    std::atomic<int> m_lastError{0};
    std::atomic<int64_t> m_dwDuration{-1}; // ms, -1 until the source is open

    std::atomic<uint32_t> m_lLastMuxMp4Duration{0}; // when the current file began, ms
    std::atomic<uint32_t> m_lCurMuxMp4Duration{0};
    std::atomic<uint32_t> m_lastProgress{0};

    // Used by the worker.
    bool m_isOver = false;
    Track m_audio, m_video;
    long m_fileCount = 0;
};
