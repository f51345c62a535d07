/*
 * Passes encoded pictures and sound to an MP4 packer, merged by time. `OpenPacker` yields a
 * configured writer. With sound, samples are copied into one queue per track, and `release` writes
 * the earlier front while both queues hold something; without sound, pictures go straight to the
 * packer. `FinishPacker` writes the rest and has to come last. The write methods return nothing,
 * so a full disk shows only in `hasLostSamples`.
 */
#include "TrackWriter.h"

#include "DebugOutput.h"
#include "mp4/PackerError.h"

#include <algorithm>
#include <cstdio>

namespace {

// What one track may be ahead. A microphone that is switched off must not keep the pictures in memory.
constexpr size_t maxWaitingBytes = 4000000;

// What streams tell of it is not always credible.
int64_t checkedInterval(int64_t frameInterval)
{
    constexpr int64_t shortest = 5 * TrackWriter::millisecond, longest = 1000 * TrackWriter::millisecond;
    // An interval of 0, for a stream that does not tell it, also becomes 40 ms. The result is
    // above 0, which `WriteVideo` needs to move repeated times forward.
    return frameInterval >= shortest && frameInterval <= longest ? frameInterval : 40 * TrackWriter::millisecond;
}

} // namespace

TrackWriter::TrackWriter(std::string path, const Format &format)
    : m_path(std::move(path))
    , m_format(format)
    , m_frameInterval(checkedInterval(format.video.frameInterval))
    , m_nextSets(format.parameterSets)
{
}

std::unique_ptr<TrackWriter> TrackWriter::OpenPacker(const std::string &path, const Format &format)
{
    std::unique_ptr<TrackWriter> writer(new TrackWriter(path, format));
    if (const int error = writer->configure()) {
        debugOutput("Mp4MuxManager: cannot open %s, error %d\n", path.c_str(), error);
        writer->discardFile(); // on a full disk each attempt would leave an empty file
        return nullptr;
    }
    debugOutput("Mp4MuxManager: open mp4mux packer success.\n");
    return writer;
}

void TrackWriter::discardFile()
{
    if (m_packer.hasNewFile())
        std::remove(m_path.c_str());
}

int TrackWriter::configure()
{
    mp4::VideoParam video;
    video.dwCodec = m_format.videoCodec == media::Hevc ? mp4::VideoParam::H265 : mp4::VideoParam::H264;
    video.dwWidth = m_format.video.width;
    video.dwHeight = m_format.video.height;
    // The first error becomes the result, and the SetAudioConfig and SetVideoConfig calls after it
    // are skipped.
    int result = m_packer.Open(m_path.c_str());
    if (result == 0 && m_format.audio)
        result =
            m_packer.SetAudioConfig({mp4::AudioParam::Aac, m_format.audio->channels, m_format.audio->sampleRate, 16});
    if (result == 0)
        result = m_packer.SetVideoConfig(video);
    m_packer.AddMovieHeader();
    return result;
}

void TrackWriter::WriteVideo(const uint8_t *data, size_t size, int64_t time, bool isKey)
{
    // A picture whose time has not moved on gets one of its own, until the stream's times are ahead again.
    const bool hasMoved = !m_lastVideoStart || time > *m_lastVideoStart + millisecond;
    // With an interval of 40 ms, the times 100, 100, 100, 200 are written as 100, 140, 180, 200.
    // The maximum keeps the written times from going back, and lifts a time below 0 to 0.
    m_videoTime = hasMoved ? std::max(time, m_videoTime) : m_videoTime + m_frameInterval;
    // The time as given, not as written: the next picture is compared with the stream's own times.
    m_lastVideoStart = time;
    // Declared out here because `data` may point into it until the sample is queued or written.
    media::Bytes withSets;
    if (!m_nextSets.empty()) {
        const uint32_t codec = m_format.videoCodec;
        withSets = missingSets(codec, m_nextSets, media::parameterSetsOf(codec, {data, data + size}));
        // The sets go in front of one picture only, until `setParameterSets` gives new ones.
        m_nextSets.clear();
        withSets.insert(withSets.end(), data, data + size);
        data = withSets.data();
        size = withSets.size();
    }
    if (m_format.audio)
        push(m_video, data, size, m_videoTime, isKey);
    else
        writeSample(true, data, size, m_videoTime, isKey);
}

void TrackWriter::WriteAudio(const uint8_t *data, size_t size, int64_t time)
{
    push(m_audio, data, size, time, false);
}

void TrackWriter::push(Queue &queue, const uint8_t *data, size_t size, int64_t time, bool isKey)
{
    queue.samples.push_back({{data, data + size}, time, isKey});
    queue.byteCount += size;
    release();
}

void TrackWriter::release()
{
    // Which sample comes next is known only while both tracks have one. With pictures at 0 and 40
    // waiting, sound at 20 lets 0 and 20 out, and 40 stays. At equal times the picture goes first.
    while (!m_video.samples.empty() && !m_audio.samples.empty())
        writeFirst(m_audio.samples.front().time < m_video.samples.front().time ? m_audio : m_video);
    for (Queue *queue : {&m_video, &m_audio}) {
        // Over the limit the oldest samples leave without waiting, so sound that comes later may
        // stand behind pictures with later times.
        while (queue->byteCount > maxWaitingBytes)
            writeFirst(*queue);
    }
}

void TrackWriter::writeFirst(Queue &queue)
{
    const Sample sample = std::move(queue.samples.front());
    queue.samples.pop_front();
    queue.byteCount -= sample.data.size();
    writeSample(&queue == &m_video, sample.data.data(), sample.data.size(), sample.time, sample.isKey);
}

void TrackWriter::writeSample(bool isVideo, const uint8_t *data, size_t size, int64_t time, bool isKey)
{
    const auto exactTime = double(time);
    const int result = isVideo ? m_packer.WriteVideoSample(data, int(size), isKey, exactTime, exactTime)
                               : m_packer.WriteAudioSample(data, int(size), exactTime);
    m_hasLostSamples |= result == mp4::FileError;
}

int TrackWriter::FinishPacker()
{
    // `release` has left at least one queue empty, so writing them one after the other keeps the
    // order.
    for (Queue *queue : {&m_video, &m_audio}) {
        while (!queue->samples.empty())
            writeFirst(*queue);
    }
    return m_packer.Close();
}
