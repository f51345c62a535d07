/*
 * Passes arriving samples to a recorder and keeps a group of recent ones, so that a new recording
 * can begin at the key frame being shown instead of the newest. Only the format is locked; add and
 * interrupt share the group without a lock and must not overlap.
 */
#include "RecordingTap.h"

#include <Ardley/Results.h>

#include <algorithm>

namespace quillan {
namespace {

constexpr size_t maxGroupBytes = 16 << 20;

bool isSame(const FormatPointer &one, const FormatPointer &other)
{
    return one == other || (one && other && *one == *other);
}

size_t sizeOf(const Sample &sample)
{
    return sizeof sample + sample.data->size();
}

bool send(vosk::GlobalConfiger &config, const Sample &sample)
{
    return config.SendRecordPacket({sample.kind == Sample::Video, sample.data->data(), uint32_t(sample.data->size()),
                                    sample.isKey, uint32_t(sample.time), uint32_t(sample.duration)});
}

} // namespace

void RecordingTap::add(vosk::GlobalConfiger &config, const Sample &sample, const FormatPointer &audioFormat,
                       int64_t shownTime)
{
    const auto &isRecording = config.GetConfigBaseData().dwLastRecord;
    // A changed format empties the group, and this same key frame then starts the new one. The
    // message for the next file goes out before the frame does.
    if (sample.isKey && adoptFormat(sample, audioFormat))
        interrupt();
    // A file has one audio format, so that sound in a new one waits for the next key frame.
    if ((m_isInterrupted && !sample.isKey) ||
        (sample.kind == Sample::Audio && !isSame(sample.format, m_format.tracks.audio)))
        return;
    remember(sample, shownTime);
    if (std::exchange(m_isInterrupted, false) && isRecording)
        config.SendSourceMessage({vosk::MESSAGE_KIND_SOURCE, vosk::Vosk_PLAYER_MESSAGE_RECORD_NEXT_FILE, 0, 0, {}});

    if (isRecording) {
        if (!send(config, sample))
            config.SetLastRecord(0);
    } else if (m_group.front().isKey && send(config, m_group.front())) {
        config.SetLastRecord(1);
        std::for_each(m_group.begin() + 1, m_group.end(), [&](const Sample &next) { send(config, next); });
    }
}

void RecordingTap::interrupt()
{
    m_isInterrupted = true;
    m_group.clear();
    m_groupBytes = 0;
}

RecordingTap::Format RecordingTap::format()
{
    const std::lock_guard lock(m_mutex);
    return m_format;
}

// True when the file that is being written cannot take this key frame.
bool RecordingTap::adoptFormat(const Sample &keyFrame, const FormatPointer &audioFormat)
{
    const std::lock_guard lock(m_mutex);
    // Gives the clock time of time 0: a key frame at time 4000 with utc 100000 yields 96000.
    m_format.startTime = keyFrame.utc ? keyFrame.utc - keyFrame.time : 0;
    const Tracks old = m_format.tracks;
    m_format.tracks = {keyFrame.format, audioFormat ? audioFormat : old.audio};
    return !isSame(old.video, m_format.tracks.video) || !isSame(old.audio, m_format.tracks.audio);
}

void RecordingTap::remember(const Sample &sample, int64_t shownTime)
{
    m_group.push_back(sample);
    if ((m_groupBytes += sizeOf(sample)) > maxGroupBytes) {
        m_group.assign(1, sample); // the next recording begins with a later key frame
        m_groupBytes = sizeOf(sample);
        return;
    }

    // Finds the last key frame already shown: with key frames at 0, 2000 and 4000 and 3000 shown,
    // the group is cut to begin at 2000.
    const auto shown = std::find_if(m_group.rbegin(), m_group.rend(),
                                    [&](const Sample &each) { return each.isKey && each.time <= shownTime; });
    if (shown == m_group.rend() || shown.base() == m_group.begin() + 1)
        return;
    // Sound may arrive ahead of the key frame that it belongs to.
    const auto keyFrame = shown.base() - 1;
    const auto isOutdated = [&](const Sample &old) { return old.kind == Sample::Video || old.time < keyFrame->time; };
    const auto first = m_group.erase(std::remove_if(m_group.begin(), keyFrame, isOutdated), keyFrame);
    // Puts the key frame before the early sound that was kept, because add starts a recording only
    // if the group's first sample is a key frame.
    std::rotate(m_group.begin(), first, first + 1);
    m_groupBytes = 0;
    for (const Sample &each : m_group)
        m_groupBytes += sizeOf(each);
}

} // namespace quillan
