#pragma once

#include "CWJ3AudioRecorder.h"

#include <Cathold/Cathold.h>

#include <mutex>

// A recorder: keeps the settings, and builds the chain of microphone, noise suppression and encoder from them.
class CWJ3Cathold final : public IWJ2Recorder
{
public:
    ~CWJ3Cathold() override { Close(); }

    int Create(const char *path) override;
    int Close() override;
    int SetClipInfo(const ClipInfo *info) override;
    int SetAudioInfo(AudioInfo *info) override;
    int SetVideoInfo(const VideoInfo *info) override;
    int SetCallback(FrameCallback callback, void *user) override;
    int Record() override;
    int Pause() override;
    int Stop() override;
    int Reserved(int) override { return 0; }
    int SetConfig(uint32_t option, void *value) override;
    int GetConfig(uint32_t option, void *value) override;

private:
    struct Settings
    {
        ClipInfo clip{};
        AudioInfo audio{};
        FrameCallback callback = nullptr;
        void *user = nullptr;
        uint32_t timespan = 120; // ms
        float boost = 1;
        void *audioOutput = nullptr;
    };

    void clear();
    Settings settings() const;
    std::shared_ptr<CWJ3AudioRecorder> audioRecorder() const;
    std::shared_ptr<CWJ3AudioRecorder> levelSource() const;

    std::mutex m_controlMutex; // held by what waits for the capture thread; not by what its callback may call

    mutable std::mutex m_mutex; // guards the members below
    Settings m_settings;
    std::shared_ptr<CWJ3AudioRecorder> m_audioRecorder;  // null before Create
    std::shared_ptr<CWJ3AudioRecorder> m_endingRecorder; // while it is stopped: its last frames still have a level
};
