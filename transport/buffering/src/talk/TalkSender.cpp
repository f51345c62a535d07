#include "talk/TalkSender.h"

#include "protocol/Builders.h"

#include <Hesketh/Hesketh.h>

#include <utility>

namespace KESH {

namespace {

// In `number_11` of a package, tells the camera that the audio is a voice message.
constexpr std::uint32_t fromFileMark = 20;

} // namespace

TalkSender::TalkSender(const SessionContext &session) : m_session(session) {}

int TalkSender::AddAudioBuffer(void *captureBuffer, bool isGrantedNow)
{
    const std::lock_guard attaching(m_attachMutex);
    std::unique_lock lock(m_mutex);
    const TalkStatus status = m_status;
    if (m_session.isStopping() || !m_isPlaying || !captureBuffer) {
        SESSION_LOG(m_session, "not allowed, stop %d, proc %d.\n", m_session.isStopping(), m_isPlaying);
        return status;
    }
    if (hasSource()) {
        SESSION_LOG(m_session, "audio buffer/message %p/%x has been added.\n", m_captureBuffer, m_file.isOpen());
        return status;
    }
    m_captureBuffer = captureBuffer;
    m_isCaptureEndPending = false;
    m_captured.reset();
    m_isGranted |= isGrantedNow;
    lock.unlock();

    SESSION_LOG(m_session, "audio buffer added %p.\n", captureBuffer);
    KQ_audio_buffer_set_record_cb(captureBuffer, onRecord, this);
    return status;
}

void TalkSender::onRecord(unsigned char *data, int length, unsigned timestamp, unsigned duration, int, void *sender)
{
    auto *self = static_cast<TalkSender *>(sender);
    if (!self || !data || length <= 0 || self->m_session.isStopping())
        return;
    const std::lock_guard lock(self->m_mutex);
    self->m_captured.SetAudio({reinterpret_cast<const char *>(data), static_cast<std::size_t>(length)}, timestamp,
                              duration);
    self->m_session.wake();
}

void TalkSender::RemoveAudioBuffer()
{
    if (m_session.isStopping())
        SESSION_LOG(m_session, "not allowed.\n");
    else
        InternalRemoveAudioBuffer();
}

void TalkSender::InternalRemoveAudioBuffer()
{
    const std::lock_guard attaching(m_attachMutex);
    // Only holders of m_attachMutex change the pointer.
    if (!m_captureBuffer) {
        SESSION_LOG(m_session, "audio buffer has been removed.\n");
        return;
    }
    KQ_audio_buffer_set_record_cb(m_captureBuffer, nullptr, nullptr);
    SESSION_LOG(m_session, "audio buffer %p removed.\n", m_captureBuffer);

    const std::lock_guard lock(m_mutex);
    m_captured.WriteAudioBuffer();
    m_captureBuffer = nullptr;
    m_isCaptureEndPending = true;
    m_session.wake();
}

void TalkSender::SetInPlaybackProc(bool isPlaying)
{
    SESSION_LOG(m_session, "in live or playback proc %d\n", isPlaying);
    {
        const std::lock_guard lock(m_mutex);
        m_isPlaying = isPlaying;
    }
    if (!isPlaying)
        RemoveAudioBuffer();
}

int TalkSender::StartSendAudio(const TalkFormat &format)
{
    if (m_session.isStopping()) {
        SESSION_LOG(m_session, "not allowed, stop %d.\n", 1);
        return -1;
    }
    const std::lock_guard lock(m_mutex);
    if (hasSource()) {
        SESSION_LOG(m_session, "can not start to send audio, audio talk buffer %p, file %x.\n", m_captureBuffer,
                    m_file.isOpen());
        return -1;
    }
    SESSION_LOG(m_session, "rate %d, encode %d, channel %d\n", format.sampleRate, format.encodeFormat, format.channels);
    m_pushed.reset();
    m_pushedFormat = format;
    m_isPushing = m_isConfigPending = true;
    m_isPushEndPending = false;
    SESSION_LOG(m_session, "start to send audio.\n");
    m_session.wake();
    return 0;
}

int TalkSender::SetAudio(const unsigned char *data, int length, unsigned timestamp, unsigned duration)
{
    if (m_session.isStopping())
        return -1;
    if (length > static_cast<int>(TalkPackageBuffer::largestPacket)) {
        SESSION_LOG(m_session, "audio size %d out of range.\n", length);
        return -1;
    }
    if (data && length > 0) {
        const std::lock_guard lock(m_mutex);
        m_pushed.SetAudio({reinterpret_cast<const char *>(data), static_cast<std::size_t>(length)}, timestamp,
                          duration);
        m_session.wake();
    }
    return 0;
}

int TalkSender::StopSendAudio()
{
    const std::lock_guard lock(m_mutex);
    if (!std::exchange(m_isPushing, false)) {
        SESSION_LOG(m_session, "has stopped to send audio.\n");
        return 0;
    }
    SESSION_LOG(m_session, "stop to send audio.\n");
    m_pushed.WriteAudioBuffer();
    m_isPushEndPending = true;
    m_session.wake();
    return 0;
}

int TalkSender::AddAudioFile(const char *path)
{
    if (m_session.isStopping())
        return 0;
    if (!path || !*path || std::string_view(path).size() > UploadFile::longestPath) {
        SESSION_LOG(m_session, "The path of audio file is %s.\n", path ? "invalid" : "null");
        return 0;
    }
    const std::lock_guard lock(m_mutex);
    if (hasSource()) {
        SESSION_LOG(m_session, "%s proc.\n",
                    m_captureBuffer   ? "In audio talk"
                    : m_file.isOpen() ? "In audio message"
                                      : "in send audio package");
        return 0;
    }
    if (!m_file.open(path))
        return 0;
    SESSION_LOG(m_session, "audio file %s added, size %lld\n", path, m_file.size());
    m_session.wake();
    return 1;
}

void TalkSender::RemoveAudioFile()
{
    const std::lock_guard lock(m_mutex);
    m_isFileEndPending |= m_file.isOpen();
    m_file.close();
    m_session.wake();
}

void TalkSender::shutDown()
{
    InternalRemoveAudioBuffer();
    RemoveAudioFile();
}

void TalkSender::connectionStarted(bool hasMedia)
{
    const std::lock_guard lock(m_mutex);
    m_isGranted &= !hasMedia;
    m_isConfigPending = true;
}

void TalkSender::connectionEnded()
{
    std::unique_lock lock(m_mutex);
    m_status = TALK_UNKNOWN;
    const bool wasSendingFile = m_file.isOpen();
    m_file.close();
    lock.unlock();
    if (wasSendingFile)
        m_session.DealWithTypeCallback(NOTIFY_AUDIO_FILE_END, ERR_CONNECT);
}

TalkStatus TalkSender::updateStatus(const std::string &talker)
{
    const auto params = m_session.params();
    const std::lock_guard lock(m_mutex);
    if (!talker.empty() && talker != params->deviceid) {
        SESSION_LOG(m_session, " busy..., %s\n", talker.c_str());
        m_isGranted = false;
        return m_status = TALK_BUSY;
    }
    // What was said while the camera did not listen is stale.
    if (!std::exchange(m_isGranted, true)) {
        m_captured.dropQueued();
        m_pushed.dropQueued();
    }
    if (!talker.empty())
        SESSION_LOG(m_session, "remote deviceid %s\n", talker.c_str());
    SESSION_LOG(m_session, " idle..., %s\n", params->deviceid.c_str());
    return m_status = TALK_IDLE;
}

bool TalkSender::isSendingFile() const
{
    const std::lock_guard lock(m_mutex);
    return m_file.isOpen() || m_isFileEndPending;
}

std::string TalkSender::nextMessage()
{
    std::unique_lock lock(m_mutex);
    if (m_isCaptureEndPending || (m_captureBuffer && m_isGranted))
        return DealWithAudioTalk();
    if (std::exchange(m_isFileEndPending, false)) {
        SESSION_LOG(m_session, "read audio package from file finished and send\n");
        return audioPackage({});
    }
    if (m_file.isChunkDue(GetTickMs()))
        return WriteAudioFile(lock);
    if (m_isPushEndPending || (m_isPushing && m_isGranted))
        return DealWithSendAudio();
    return {};
}

std::string TalkSender::DealWithAudioTalk()
{
    return nextQueued(m_captured, m_isCaptureEndPending);
}

std::string TalkSender::DealWithSendAudio()
{
    if (!std::exchange(m_isConfigPending, false))
        return nextQueued(m_pushed, m_isPushEndPending);
    const std::string config = EncodeFormatToWJ2(m_pushedFormat);
    UplinkPackage package;
    package.type = PACKAGE_AUDIO_CONFIG;
    package.deviceId = m_session.params()->deviceid;
    package.payload = config;
    SESSION_LOG(m_session, " send audio config from %s, len %zu\n", package.deviceId.c_str(), config.size());
    return SetMediaPackageCmd(package);
}

std::string TalkSender::nextQueued(TalkPackageBuffer &source, bool &isEndPending)
{
    if (!m_isGranted)
        source.dropQueued();
    if (const TalkPackageBuffer::Audio audio = source.pop(); !audio.bytes.empty()) {
        SESSION_LOG(
            m_session, " send audio package from %s, start time is %u, duration is %u, len is %zu, index is %u\n",
            m_session.params()->deviceid.c_str(), audio.startTime, audio.duration, audio.bytes.size(), m_sequence);
        return audioPackage(audio);
    }
    if (!std::exchange(isEndPending, false))
        return {};
    SESSION_LOG(m_session, " send audio finished package\n");
    return audioPackage({});
}

std::string TalkSender::WriteAudioFile(std::unique_lock<std::mutex> &lock)
{
    const TalkFile::Chunk chunk = m_file.readChunk(GetTickMs());
    const std::string message = chunk.audio.bytes.empty() ? std::string() : audioPackage(chunk.audio, fromFileMark);
    const long long size = m_file.size(), offset = m_file.offset();
    m_isFileEndPending = chunk.end.has_value();
    lock.unlock();

    if (!message.empty()) {
        SESSION_LOG(m_session, "read audio package from file, size %zuB, starttime %u, span %u\n",
                    chunk.audio.bytes.size(), chunk.audio.startTime, chunk.audio.duration);
        m_session.notifyProgress(NOTIFY_AUDIO_FILE_PROGRESS, size, offset);
    }
    if (chunk.end)
        m_session.DealWithTypeCallback(NOTIFY_AUDIO_FILE_END, *chunk.end);
    return message;
}

// A package without audio ends the talk.
std::string TalkSender::audioPackage(const TalkPackageBuffer::Audio &audio, std::uint32_t number11)
{
    UplinkPackage package;
    package.deviceId = m_session.params()->deviceid;
    package.payload = audio.bytes;
    package.startTime = audio.startTime;
    package.duration = audio.duration;
    package.sequence = audio.bytes.empty() ? m_sequence : m_sequence++;
    package.number11 = number11;
    return SetMediaPackageCmd(package);
}

} // namespace KESH
