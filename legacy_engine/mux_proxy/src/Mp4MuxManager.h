#pragma once

#include "G711Transcoder.h"
#include "TrackWriter.h"

#include <Holvane/Holvane.h>
#include <PlatformMedia/RecordingClock.h>

#include <atomic>
#include <mutex>

// One recorder. Any thread may call it.
class Mp4MuxManager
{
public:
    static constexpr size_t maxPathSize = 259;

    Mp4MuxManager();
    ~Mp4MuxManager();

    void SetAudioVideoType(int audioType, int videoType);
    void SetCallback(kesh::MP4MUXCBPROC function, void *user);
    bool SetMp4Library(const char *location);

    void StartRecordViaCb();
    // The finished file or "". The text changes with the next call.
    const char *StopRecordViaCb();

    // Takes a packet of the stream; the results are those of kesh::StreamDataCallback.
    int StreamDataCb(const kesh::RecorderCBData &packet);

    // Returns whether the whole source was converted.
    bool ConvertRawFile(const char *source, const char *destination);
    void cancelConversion() { m_isCancelled = true; }

    // Ends the recording and any conversion for good.
    void close();

private:
    enum class Stage { Rejected = -1, FirstPacket, SecondPacket, Media };
    struct Progress
    {
        kesh::MP4MUXCBPROC function = nullptr;
        void *user = nullptr;
    };

    // These expect m_mutex to be held. `recorded` receives the length of the file after a further picture.
    int takePacket(const kesh::RecorderCBData &packet, std::optional<int64_t> &recorded);
    int takeVideoConfig(const kesh::RecorderCBData &packet);
    int takeAudioConfig(const kesh::RecorderCBData &packet, std::optional<int64_t> &recorded);
    int reject(int result, const std::string &reason);
    int CheckStreamData(const kesh::RecorderCBData &packet, std::optional<int64_t> &recorded);
    void refreshVideoConfig(const media::Bytes &parameterSets);
    void startFile(const kesh::RecorderCBData &picture);
    void traceStart(const kesh::RecorderCBData &picture) const;
    std::string chooseFile(bool &isCreated) const;
    void takeSound(const kesh::RecorderCBData &packet);
    void writeSound(const uint8_t *data, size_t size, int64_t start, uint32_t cameraTime);
    std::string finishFile();

    std::mutex m_mutex; // guards all members but the atomic ones
    Stage m_stage = Stage::FirstPacket;
    Progress m_progress;
    std::string m_location;
    char m_stoppedFile[maxPathSize + 1] = "";

    uint32_t m_lastVideoTime = 0, m_lastAudioTime = 0; // of the newest packets, for the trace
    std::optional<int> m_audioType;
    uint32_t m_videoCodec = media::NoCodec;
    media::Bytes m_parameterSets; // with start codes
    SpsInfo m_video;
    std::optional<media::Format> m_audio;
    std::unique_ptr<G711Transcoder> m_transcoder; // null for AAC

    bool m_isRequested = false; // from the start of a recording to its stop
    int m_fileNumber = 1;       // within the recording
    std::string m_file;
    std::unique_ptr<TrackWriter> m_writer; // null before the first picture
    std::optional<media::RecordingClock> m_clock;
    int64_t m_lastAudioStart = 0;

    std::atomic<bool> m_isCancelled{false}; // ends a conversion
    std::atomic<bool> m_isClosed{false};
};
