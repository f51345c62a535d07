#pragma once

#include "codecs/ParameterSets.h"
#include "mp4/CMP4MFPacker.h"

#include <deque>
#include <optional>

// Writes one MP4 file with pictures and perhaps sound. Samples wait until the other track has come as far, so that the
// file has them in the order of their times. Times count 100 ns.
class TrackWriter
{
public:
    static constexpr int64_t millisecond = 10000;

    struct Format
    {
        uint32_t videoCodec = media::H264; // or media::Hevc
        SpsInfo video;
        media::Bytes parameterSets;         // with start codes
        std::optional<media::Format> audio; // AAC
    };

    // Null when the file cannot be created.
    static std::unique_ptr<TrackWriter> OpenPacker(const std::string &path, const Format &format);

    // Those that the next picture does not bring itself are put in front of it. The first picture gets the format's.
    void setParameterSets(const media::Bytes &sets) { m_nextSets = sets; }
    void WriteVideo(const uint8_t *data, size_t size, int64_t time, bool isKey);
    void WriteAudio(const uint8_t *data, size_t size, int64_t time);

    // Writes what waits and closes the file. 0 or a mp4::PackerError.
    int FinishPacker();

    // Deletes the finished file, unless there was one in its place before.
    void discardFile();

    // Whether a sample could not be stored, as on a full disk.
    bool hasLostSamples() const { return m_hasLostSamples; }

private:
    struct Sample
    {
        std::vector<uint8_t> data;
        int64_t time;
        bool isKey;
    };
    struct Queue
    {
        std::deque<Sample> samples;
        size_t byteCount = 0;
    };

    TrackWriter(std::string path, const Format &format);
    int configure();
    void push(Queue &queue, const uint8_t *data, size_t size, int64_t time, bool isKey);
    void release();
    void writeFirst(Queue &queue);
    void writeSample(bool isVideo, const uint8_t *data, size_t size, int64_t time, bool isKey);

    const std::string m_path;
    const Format m_format;
    const int64_t m_frameInterval;
    mp4::CMP4MFPacker m_packer;
    Queue m_video, m_audio;
    media::Bytes m_nextSets;
    std::optional<int64_t> m_lastVideoStart;
    int64_t m_videoTime = 0;
    bool m_hasLostSamples = false;
};
