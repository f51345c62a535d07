/*
 * Runs the conversion on the worker thread: Run creates and opens a source, and convert polls its
 * state and copies one frame per round while it streams. A round without a muxer first begins a
 * file through DoInit, which sizes the buffers, starts a muxer and sends it the configurations.
 * DoRecord keeps audio and video in step, and copyVideo decides where one file ends and the next
 * begins. The muxer is shared with the thread that closes the converter, so it is stored, taken
 * and looked up under m_mutex.
 */
#include "CGildry.h"
#include "Codecs.h"

#include <algorithm>

namespace {

constexpr unsigned openingInterval = 10, retryInterval = 100; // ms

} // namespace

int CGildry::Run()
{
    IWJ2Spliter *created = nullptr;
    if (CreateSourceInstance(WJ2_SPLITTER_ID, &created) != WJ2_ERR_NONE) {
        reportError(WJ2_ERR_NO_MEMORY);
        return WJ2_ERR_NO_MEMORY;
    }
    const std::shared_ptr<IWJ2Spliter> source(
        created, [](IWJ2Spliter *parser) { ReleaseSourceInstance(WJ2_SPLITTER_ID, parser); });

    const int result = LoadSplitter(source);
    if (result == WJ2_ERR_NONE)
        convert(*source);
    else
        reportError(result);
    {
        // Cleared before the source is closed, so that SetConfig, which uses it under this lock,
        // cannot reach a closed one.
        const std::lock_guard lock(m_mutex);
        m_pSpliter = nullptr;
    }
    source->Close();
    // Close completes the file on the thread that calls it.
    if (!m_isClosing)
        UninitMp4Mux();
    return result;
}

int CGildry::LoadSplitter(const std::shared_ptr<IWJ2Spliter> &source)
{
    std::unique_lock lock(m_mutex);
    // The source ignores what does not concern it.
    for (const auto &[option, text] : m_options.texts) {
        if (!text.empty())
            source->SetConfig(option, text.c_str());
    }
    for (const auto &[option, number] : m_options.numbers) {
        const bool isTimeout = option == WJ2_CFG_SPLITER_CONN_TIMEOUT || option == WJ2_CFG_SPLITER_RECV_TIMEOUT;
        // A time-out of 0 leaves the source's default in place, while the other numbers may be 0.
        // Negative numbers are not passed on.
        if (number > 0 || (number == 0 && !isTimeout))
            source->SetConfig(option, &number);
    }
    if (m_options.context)
        source->SetConfig(WJ2_CFG_COMMON_CONTEXT, m_options.context);
    if (!m_options.timeline.empty())
        source->SetConfig(WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE, m_options.timeline.data());
    const WJ2SPLITERCALLBACK events{this, SpliterCallback};
    source->SetConfig(WJ2_CFG_SPLITTER_EVENT_CALLBACK, &events);
    m_pSpliter = source;
    const std::string address = m_address;
    // An event during Open would lock m_mutex again in callBack. m_pSpliter is already set, so
    // options given meanwhile still reach the source.
    lock.unlock();

    const int result = source->Open(address.c_str());
    // Waiting is no failure: convert polls the state until the source streams.
    return result == WJ2_ERR_WAITING ? WJ2_ERR_NONE : result;
}

void CGildry::convert(IWJ2Spliter &source)
{
    m_isOver = false;
    while (!m_bUserStop && !m_isOver) {
        uint32_t state = WJ2_SOURCE_OPENING;
        int result = DoQuery(source, state);
        if (result != WJ2_ERR_NONE) {
            reportError(result);
        } else if (state < WJ2_SOURCE_STREAMING || state >= WJ2_SOURCE_STOPPED) {
            m_stopped.Wait(openingInterval);
        } else {
            if (!muxer())
                result = DoInit(source);
            if (result == WJ2_ERR_NONE)
                result = DoRecord(source);
        }
        // An error does not end the loop; the step is tried again. The wait is on m_stopped, so
        // Close cuts it short.
        if (result != WJ2_ERR_NONE)
            m_stopped.Wait(retryInterval);
    }
}

int CGildry::DoQuery(IWJ2Spliter &source, uint32_t &state)
{
    MWJ2MediaSourceController *controller = nullptr;
    const int result = source.GetSourceControl(&controller);
    if (result == WJ2_ERR_NOT_INIT)
        return WJ2_ERR_NONE;
    uint32_t percent = 0, reserved = 0;
    return result == WJ2_ERR_NONE && controller ? controller->QueryStatus(&state, &percent, &reserved) : result;
}

// Begins a file.
int CGildry::DoInit(IWJ2Spliter &source)
{
    WJ2ClipInfo clip{};
    if (const int result = source.GetClipInfo(&clip))
        return result;
    m_dwDuration = clip.duration;
    m_audio.isPresent = clip.hasAudio;
    m_video.isPresent = clip.hasVideo;
    if (!clip.hasVideo) {
        m_isOver = true;
        reportError(WJ2_ERR_NOT_AVAILABLE);
        return WJ2_ERR_NOT_AVAILABLE;
    }

    // Without a buffer, the source tells how large its frames can be.
    uint32_t size = 0, time = 0, span = 0;
    int isKeyFrame = 0;
    if (clip.hasAudio) {
        if (const int result = source.ReadAudioFrame(nullptr, 0, &size, &time, &span))
            return result;
        m_audio.buffer.resize(std::max<size_t>(m_audio.buffer.size(), size));
    }
    if (const int result = source.ReadVideoFrame(nullptr, 0, &size, &time, &span, &isKeyFrame))
        return result;
    // Buffers only grow, and resize keeps their content: when copyVideo begins a new file, the key
    // frame it has just read stays in this one.
    m_video.buffer.resize(std::max<size_t>(m_video.buffer.size(), size));

    // The muxer has to be stored first, as send drops what comes without one. Each file has its
    // own muxer and so needs the configurations again.
    if (const int result = InitMp4Mux(source))
        return result;
    const auto sendConfig = [&](bool isPresent, uint32_t option, vosk::TavPacketType type) {
        WJ2SpecificData data{};
        if (isPresent && source.GetConfig(option, &data) == WJ2_ERR_NONE && data.data && data.size)
            send(type, 0, 0, data.data, data.size);
    };
    sendConfig(clip.hasVideo, WJ2_CFG_VIDEO_SPECIFIC_DATA, vosk::TAV_PACKET_VIDEO_CONFIG);
    sendConfig(clip.hasAudio, WJ2_CFG_AUDIO_SPECIFIC_DATA, vosk::TAV_PACKET_AUDIO_CONFIG);
    return WJ2_ERR_NONE;
}

int CGildry::InitMp4Mux(IWJ2Spliter &source)
{
    std::unique_lock lock(m_mutex);
    Options options = m_options;
    lock.unlock();
    if (options.folder.empty()) {
        reportError(WJ2_ERR_INVALID_PARAM);
        return WJ2_ERR_INVALID_PARAM;
    }
    std::string path = options.folder;
    // With the folder "/rec" and the name "cam", the first path is "/rec/cam_0.mp4", to which the
    // muxer adds the time. The count goes on across Open. Without a name, the folder alone is
    // passed.
    if (const std::string &name = options.texts[WJ2_CFG_MP4MUXER_BASE_FILENAME]; !name.empty())
        path += '/' + name + '_' + std::to_string(m_fileCount++) + ".mp4";

    int64_t startTime = 0;
    source.GetConfig(WJ2_CFG_SPLITTER_START_TIME, &startTime);
    WJ2VideoInfo video{};
    WJ2AudioInfo audio{};
    source.GetVideoInfo(&video);
    source.GetAudioInfo(&audio);
    const auto muxer = std::make_shared<vosk::TavMp4Muxer>(
        path.c_str(), toVideoCodec(video.codec), toAudioCodec(audio.codec),
        options.numbers[WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL], options.numbers[WJ2_CFG_CODEC_ENABLE_WATER_MARKER],
        startTime ? startTime : options.startTime, options.texts[WJ2_CFG_DISPLAY_FONT_PATH].c_str());
    muxer->set_callback(this);

    lock.lock();
    if (m_isClosing || muxer->start() != 0)
        return WJ2_ERR_NOT_INIT;
    m_muxer = muxer;
    return WJ2_ERR_NONE;
}

void CGildry::UninitMp4Mux()
{
    // Taking the pointer out under the lock leaves the stop to one caller, though the worker and
    // Close may both come here. The stop follows the unlock, because it calls onCompleted, which
    // locks m_mutex through callBack.
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<vosk::TavMp4Muxer> muxer = std::move(m_muxer);
    m_muxer = nullptr;
    lock.unlock();
    if (muxer)
        muxer->stop();
}

std::shared_ptr<vosk::TavMp4Muxer> CGildry::muxer()
{
    const std::lock_guard lock(m_mutex);
    return m_muxer;
}

void CGildry::send(vosk::TavPacketType type, uint32_t time, int isKeyFrame, const uint8_t *data, uint32_t size)
{
    // The shared pointer keeps the muxer alive during the call. No lock is held while send_packet
    // blocks on a full queue, or finish could not reach the muxer to stop it.
    if (const std::shared_ptr<vosk::TavMp4Muxer> receiver = muxer())
        receiver->send_packet(type, time, isKeyFrame, data, size);
}

// Copies the next frame of the track that is behind. At equal times the video goes first, since a file begins with it.
int CGildry::DoRecord(IWJ2Spliter &source)
{
    // With the audio at 40 ms and the video at 80, audio is read; with both at 80, video. Once one
    // track has ended, the other goes on alone.
    if (m_audio.isOpen() && (!m_video.isOpen() || m_audio.end < m_video.end)) {
        uint32_t size = 0, span = 0;
        const int result =
            source.ReadAudioFrame(m_audio.buffer.data(), uint32_t(m_audio.buffer.size()), &size, &m_audio.time, &span);
        m_audio.hasEnded = result == WJ2_ERR_END_OF_DATA;
        if (result == WJ2_ERR_NONE && size > 0)
            send(vosk::TAV_PACKET_AUDIO, m_audio.time, 0, m_audio.buffer.data(), size);
        m_audio.end = m_audio.time + span;
        // An empty frame stands for missing sound, for which the video must not wait.
        if (!m_audio.hasEnded && (result != WJ2_ERR_NONE || size > 0))
            return result;
    }
    if (m_video.isOpen()) {
        const int result = copyVideo(source);
        if (!m_video.hasEnded)
            return result;
    }
    if (!m_audio.isOpen() && !m_video.isOpen()) {
        // Set before the muxer stops, since onCompleted reads m_bSendDataEnd to mark the end of
        // the conversion.
        m_isOver = m_bSendDataEnd = true;
        UninitMp4Mux();
    }
    return WJ2_ERR_NONE;
}

int CGildry::copyVideo(IWJ2Spliter &source)
{
    uint32_t size = 0, time = 0, span = 0;
    int isKeyFrame = 0;
    int result =
        source.ReadVideoFrame(m_video.buffer.data(), uint32_t(m_video.buffer.size()), &size, &time, &span, &isKeyFrame);
    m_video.hasEnded = result == WJ2_ERR_END_OF_DATA;
    if (result == WJ2_ERR_SPLITER_CODEINFO_CHANGED) {
        // The next round of convert finds no muxer and begins a file with the new parameters.
        endFile();
        return WJ2_ERR_NONE;
    }
    // The length is measured at the frame before this one. With a limit of 300000 ms and a file
    // begun at 0, a key frame that follows a frame at 299960 stays in the file; one that follows a
    // frame at 300000 begins the next, whose start is noted as 300000.
    if (result == WJ2_ERR_NONE && isKeyFrame && isFileLongEnough()) {
        endFile();
        result = DoInit(source); // keeps the frame in the buffer
    }
    if (result != WJ2_ERR_NONE)
        return result;
    if (size > 0)
        send(vosk::TAV_PACKET_VIDEO, time, isKeyFrame, m_video.buffer.data(), size);
    m_video.time = time;
    m_video.end = time + span;
    return WJ2_ERR_NONE;
}

bool CGildry::isFileLongEnough()
{
    const std::lock_guard lock(m_mutex);
    // The sum is made in 64 bits, as two large 32-bit values would wrap around.
    return m_options.hasLengthLimit && m_video.time >= uint64_t(m_lLastMuxMp4Duration) + m_options.fileLength;
}

void CGildry::endFile()
{
    // Progress reported during the stop is still added to the old file's start, so that start
    // changes only afterwards.
    UninitMp4Mux();
    m_lLastMuxMp4Duration = m_video.time;
}
