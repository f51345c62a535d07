#include <SourceFeeds/SampleQueue.h>

#include <algorithm>

namespace feeds {
namespace {

// Nobody reads the audio while its track is off or playback is very fast. Then no more than this is kept of it.
constexpr int64_t maxUnreadAudio = 3000;

// A sample without data still takes memory.
size_t sizeOf(const Sample &sample)
{
    return sizeof sample + sample.data->size();
}

} // namespace

void SampleQueue::push(Sample sample)
{
    m_byteCount += sizeOf(sample);
    m_samples[sample.kind].push_back(std::move(sample));
}

const Sample *SampleQueue::front(Sample::Kind kind) const
{
    return m_samples[kind].empty() ? nullptr : &m_samples[kind].front();
}

void SampleQueue::pop(Sample::Kind kind)
{
    const Sample sample = std::move(m_samples[kind].front());
    m_samples[kind].pop_front();
    m_byteCount -= sizeOf(sample);
    if (kind == Sample::Audio) {
        m_audioReadEnd = sample.end();
        m_lastAudioRead = m_videoReadEnd;
    } else if (kind == Sample::Video) {
        m_videoReadEnd = sample.end();
        if (sample.time > m_lastAudioRead + maxUnreadAudio)
            dropBefore(Sample::Audio, sample.time - maxUnreadAudio);
    }
}

void SampleQueue::reset(int64_t position)
{
    *this = {};
    m_videoReadEnd = m_audioReadEnd = m_lastAudioRead = position;
}

int64_t SampleQueue::position() const
{
    return m_samples[Sample::Video].empty() ? m_videoReadEnd : m_samples[Sample::Video].front().time;
}

int64_t SampleQueue::end() const
{
    return m_samples[Sample::Video].empty() ? m_videoReadEnd : m_samples[Sample::Video].back().end();
}

int64_t SampleQueue::audioEnd() const
{
    return m_samples[Sample::Audio].empty() ? m_audioReadEnd : m_samples[Sample::Audio].back().end();
}

std::optional<int64_t> SampleQueue::nextKeyFrame() const
{
    for (const Sample &sample : m_samples[Sample::Video]) {
        if (sample.isKey)
            return sample.time;
    }
    return {};
}

std::optional<int64_t> SampleQueue::keyFrameBefore(int64_t time) const
{
    std::optional<int64_t> found;
    for (const Sample &sample : m_samples[Sample::Video]) {
        if (sample.isKey && sample.time <= time)
            found = sample.time;
    }
    return found;
}

void SampleQueue::dropBefore(int64_t time)
{
    dropVideoBefore(time);
    dropBefore(Sample::Audio, time);
}

void SampleQueue::dropVideoBefore(int64_t time)
{
    dropBefore(Sample::Video, time);
    dropBefore(Sample::Detection, time);
}

int64_t SampleQueue::cutTo(int64_t keyFrameTime)
{
    const int64_t distance = keyFrameTime - position();
    dropVideoBefore(keyFrameTime);
    // The audio is read ahead of the video, and must not go back.
    dropBefore(Sample::Audio, std::max(keyFrameTime, m_audioReadEnd + distance));
    for (std::deque<Sample> &samples : m_samples) {
        for (Sample &sample : samples)
            sample.time -= distance;
    }
    return distance;
}

void SampleQueue::dropBefore(Sample::Kind kind, int64_t time)
{
    for (auto &samples = m_samples[kind]; !samples.empty() && samples.front().time < time; samples.pop_front())
        m_byteCount -= sizeOf(samples.front());
}

} // namespace feeds
