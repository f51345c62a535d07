#pragma once

#include "relay/SessionContext.h"
#include "talk/TalkFile.h"
#include "talk/TalkPackageBuffer.h"

namespace KESH {

// Talk audio on its way to the camera over the relay. It comes from one source at a time: a capture buffer of the
// talk-audio library, frames that the client pushes, or a file. Captured and pushed audio waits until the camera
// reports that nobody else talks. Thread-safe.
class TalkSender
{
public:
    explicit TalkSender(const SessionContext &session);

    // Returns the TalkStatus, whether or not the buffer was attached.
    int AddAudioBuffer(void *captureBuffer, bool isGrantedNow);
    void RemoveAudioBuffer();
    // Capture needs a running playback and ends with it.
    void SetInPlaybackProc(bool isPlaying);

    int StartSendAudio(const TalkFormat &format);
    int SetAudio(const unsigned char *data, int length, unsigned timestamp, unsigned duration);
    int StopSendAudio();

    // 1 when the file was opened, else 0.
    int AddAudioFile(const char *path);
    void RemoveAudioFile();

    // Lets go of the capture buffer and the file of a session that is stopping.
    void shutDown();

    // For the session thread.
    // Without media, no key frame can grant a talk again.
    void connectionStarted(bool hasMedia);
    void connectionEnded();
    // A key frame names the client that talks to the camera, if any.
    TalkStatus updateStatus(const std::string &talker);
    bool isSendingFile() const;
    // The next package; empty when none is due.
    std::string nextMessage();

private:
    static void onRecord(unsigned char *data, int length, unsigned timestamp, unsigned duration, int, void *sender);

    void InternalRemoveAudioBuffer();
    bool hasSource() const { return m_captureBuffer || m_isPushing || m_file.isOpen(); }
    std::string DealWithAudioTalk();
    std::string DealWithSendAudio();
    std::string WriteAudioFile(std::unique_lock<std::mutex> &lock);
    std::string nextQueued(TalkPackageBuffer &source, bool &isEndPending);
    std::string audioPackage(const TalkPackageBuffer::Audio &audio, std::uint32_t number11 = 0);

    const SessionContext &m_session;

    // Serialises attaching and detaching. Detaching waits for a running onRecord, so m_mutex must be free then.
    std::mutex m_attachMutex;

    mutable std::mutex m_mutex; // guards all below
    TalkStatus m_status = TALK_UNKNOWN;
    bool m_isGranted = false;
    bool m_isPlaying = false;
    std::uint32_t m_sequence = 0;

    void *m_captureBuffer = nullptr;
    TalkPackageBuffer m_captured;
    bool m_isCaptureEndPending = false;

    bool m_isPushing = false;
    TalkPackageBuffer m_pushed;
    TalkFormat m_pushedFormat;
    bool m_isConfigPending = false;
    bool m_isPushEndPending = false;

    TalkFile m_file;
    bool m_isFileEndPending = false;
};

} // namespace KESH
