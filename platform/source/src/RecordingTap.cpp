#include "RecordingTap.h"

#include <Ardley/Results.h>

#include <algorithm>
#include <utility>

namespace quillan {
namespace {

constexpr size_t maxGroupBytes = 16 << 20;

bool send(vosk::GlobalConfiger &config, const Sample &sample)
{
    return config.SendRecordPacket({sample.kind == Sample::Video, sample.data->data(), uint32_t(sample.data->size()),
                                    sample.isKey, uint32_t(sample.time), uint32_t(sample.duration)});
}

} // namespace

void RecordingTap::add(vosk::GlobalConfiger &config, const Sample &sample)
{
    const auto &isRecording = config.GetConfigBaseData().dwLastRecord;
    remember(sample);
    if (m_isInterrupted) {
        if (!sample.isKey)
            return;
        m_isInterrupted = false;
        if (isRecording)
            config.SendSourceMessage({vosk::MESSAGE_KIND_SOURCE, vosk::Vosk_PLAYER_MESSAGE_RECORD_NEXT_FILE, 0, 0, {}});
    }

    if (isRecording) {
        if (!send(config, sample))
            config.SetLastRecord(0);
    } else if (!m_group.empty() && m_group.front().isKey && send(config, m_group.front())) {
        config.SetLastRecord(1);
        std::for_each(m_group.begin() + 1, m_group.end(), [&](const Sample &next) { send(config, next); });
    }
}

void RecordingTap::interrupt()
{
    m_isInterrupted = true;
    m_group.clear();
}

void RecordingTap::remember(const Sample &sample)
{
    if (!sample.isKey) {
        m_group.push_back(sample);
        if ((m_groupBytes += sizeof sample + sample.data->size()) > maxGroupBytes) {
            m_group.clear();
            m_groupBytes = 0;
        }
        return;
    }
    // Audio is read ahead, so some of it belongs to the new key frame.
    const auto isOutdated = [&](const Sample &old) { return old.kind == Sample::Video || old.time < sample.time; };
    m_group.erase(std::remove_if(m_group.begin(), m_group.end(), isOutdated), m_group.end());
    m_group.insert(m_group.begin(), sample);
    m_groupBytes = 0;
}

} // namespace quillan
