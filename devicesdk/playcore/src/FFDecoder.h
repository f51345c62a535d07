#pragma once

#include "BaseDecoder.h"
#include "Recorder.h"
#include "RenderQueue.h"

#include <PlatformMedia/Sample.h>

#include <optional>

namespace playcore {

// Decodes with FFmpeg. Any thread may call it. Requests never wait for a picture that is being decoded: the next
// Decode() carries them out.
class FFDecoder : public BaseDecoder
{
public:
    // Once, before everything else.
    bool Init(uintptr_t window) override;
    void Decode(const uint8_t *record, size_t size) override;

    // False when there is a recording already, or none.
    bool StartRecord(const std::string &path);
    bool StopRecord();
    void CatchJpg(const std::string &path);

    // Finishes the recording and the display. Records that come later are dropped.
    void Close();

private:
    void chooseCodec(const uint8_t *data, size_t size, bool isProbablyH264);
    void openDecoder(uint32_t codec);
    void updateRecorder();
    void processPicture(media::Owned<AVFrame> picture);

    enum class RecorderState { Idle, Recording, StopRequested };
    std::mutex m_requestLock; // guards the next three; never held during work
    RecorderState m_recorderState = RecorderState::Idle;
    std::string m_recordingPath;
    std::string m_snapshotPath; // empty when none is wanted

    std::mutex m_decodingLock; // guards the rest
    uintptr_t m_window = 0;
    bool m_isClosed = false;
    uint32_t m_codec = media::NoCodec;
    media::Owned<AVCodecContext> m_decoder;
    std::optional<Recorder> m_recorder;
    RenderQueue m_display;
};

} // namespace playcore
