/*
 * Copies the packets of a URL into a local file on a worker thread, without decoding them, and
 * reports the outcome through a callback. Start checks its arguments and hands Download to the
 * worker. Download opens and probes the input, opens the output, and lets CopyPackets move packets
 * until the end, an error or a stop. Speed, position and duration go into atomics that other
 * threads may read meanwhile. The time-out counts from m_lastPacketTime, so each phase that may
 * block sets it anew first.
 */
#include "videoDownload.h"

#include "JxPlayerLog.h"

#include <Zeddon/Zeddon.h>

#include <cstdlib>
#include <optional>

namespace {

constexpr auto longestSilence = 30s;
// Seven seconds in FFmpeg's microseconds, which leaves most of the 30 seconds of longestSilence
// unused.
constexpr int64_t longestProbe = 7 * AV_TIME_BASE;
constexpr size_t minPathLength = 3;

void Trace(const std::string &line)
{
    // The environment is asked once, at the first call; a later change of the variable has no
    // effect.
    static const bool isWanted = std::getenv("DORVIK_ENGINE_TRACE") != nullptr;
    if (isWanted)
        std::fputs((line + '\n').c_str(), stderr);
}

} // namespace

videoDownload::videoDownload(const std::string &userId, const std::string &macId, const std::string &deviceId,
                             const std::string &token)
    : m_key(std::make_shared<StreamKey>(userId, macId, deviceId, token, Trace))
{
    // A failure is only traced, and Start can still be called: the key object goes to the input
    // all the same.
    if (m_key->StartResult() != ZEDDON_OK)
        Trace("zeddon_init_async error " + std::to_string(m_key->StartResult()));
}

void videoDownload::SetCallback(JxDownloadCallback callback)
{
    // Null is ignored, so a callback can be replaced but not taken away.
    if (callback)
        m_callback = callback;
}

void videoDownload::Report(JxDownloadResult result) const
{
    // A single load, so that the pointer tested is also the one called when SetCallback runs at
    // the same time.
    if (const JxDownloadCallback callback = m_callback)
        callback(result, 0, "");
}

bool videoDownload::HasTimedOut() const
{
    return Clock::now() - m_lastPacketTime > longestSilence;
}

int videoDownload::Start(const std::string &url, const std::string &path)
{
    if (m_copier.IsRunning()) {
        Report(JX_DOWNLOAD_BUSY);
        Trace("前一个下载过程尚未结束，不能开始新的下载。");
        return -10;
    }
    if (path.size() < minPathLength) {
        Report(JX_DOWNLOAD_SETUP_FAILED);
        return -1;
    }
    // The strings are captured by value, because the worker goes on after the caller's own may be
    // gone.
    m_copier.Start("download", [this, url, path] {
        Trace("开始视频下载......");
        const int result = Download(url, path);
        Trace(result < 0 ? "Error occurred: " + ErrorText(result) : "下载已完成…………");
        // Comes before the report, so that a Start that follows the report is not turned away as
        // busy.
        m_copier.RequestStop();
        Report(result < 0 ? JX_DOWNLOAD_FAILED : JX_DOWNLOAD_DONE);
    });
    return 0;
}

int videoDownload::Download(const std::string &url, const std::string &path)
{
    // The error returned makes the worker report JX_DOWNLOAD_FAILED as well, so a failed set-up
    // gives two reports, this one first.
    const auto failSetUp = [this](int error, const std::string &message) {
        Trace(message);
        Report(JX_DOWNLOAD_SETUP_FAILED);
        return error;
    };
    m_speed = m_position = 0;
    m_lastPacketTime = Clock::now();

    // The first callback turns true after 30 seconds without a packet, the second as soon as a
    // stop is requested.
    MediaInput input([this] { return HasTimedOut(); }, [this] { return !m_copier.IsRunning(); }, m_key);
    if (const int result = input.Open(url); result < 0)
        return failSetUp(result, "Could not open input URL '" + PrintableUrl(url) + "'");
    // FFmpeg cannot read protected video, and would probe 90 seconds of an FLV stream: longer than the time-out.
    input.Context().max_analyze_duration = longestProbe;
    // Opening may have used up part of the 30 seconds; probing gets all of them again.
    m_lastPacketTime = Clock::now();
    if (const int result = input.FindStreamInfo(); result < 0)
        return failSetUp(result, "Failed to retrieve input stream information");
    // An unknown duration is a large negative number in FFmpeg and becomes 0. Fractions are cut
    // off: 10500000 microseconds give 10.
    m_duration = std::max<int64_t>(input.Context().duration, 0) / AV_TIME_BASE;

    MediaOutput output;
    if (const int result = output.Open(path, input.Context(), true); result < 0) {
        // A file that cannot be opened is no set-up failure: the caller gets JX_DOWNLOAD_FAILED
        // alone.
        if (output.FailedStep() != MediaOutput::OpenFile)
            return failSetUp(result, output.FailureText());
        Trace(output.FailureText());
        return result;
    }
    const int copyResult = CopyPackets(input, output);
    // Runs after a failed copy too, so that what has arrived is completed. The copy's error takes
    // precedence over this one.
    const int finishResult = output.Finish();
    return copyResult < 0 ? copyResult : finishResult;
}

int videoDownload::CopyPackets(MediaInput &input, MediaOutput &output)
{
    const Clock::time_point start = m_lastPacketTime = Clock::now();
    std::optional<int> firstSecond;
    int64_t byteCount = 0;
    for (;;) {
        Packet packet;
        const int result = input.Read(packet);
        // Looked at before the result, since a read that was broken off may return an error. A
        // stop counts as success, and the file is finished.
        if (!m_copier.IsRunning()) {
            Trace("video_download_processing_ is stop 1");
            return 0;
        }
        // A missing or rejected key ends the copy at once, other errors only after 30 seconds of
        // silence. An end of file that comes so late is taken for a lost connection.
        if (result == MediaInput::noKeyError || result == MediaInput::rejectedError || (result < 0 && HasTimedOut()))
            return result == AVERROR_EOF ? AVERROR(ETIMEDOUT) : result;
        if (input.HasGap())
            return AVERROR(EIO);
        if (result == AVERROR_EOF) {
            Trace("video_download_processing_ is eof  ");
            input.Close();
            // Asked again, so that a gap that shows only when the input is closed still fails the
            // download.
            return input.HasGap() ? AVERROR(EIO) : 0;
        }
        if (result < 0) {
            // Other errors are retried every 10 milliseconds until the silence has lasted too
            // long.
            m_copier.SleepFor(10ms);
            continue;
        }

        m_lastPacketTime = Clock::now();
        byteCount += packet->size;
        // An average since the copy began, over all streams read. It stays 0 for two seconds;
        // 3000000 bytes after 2.9 seconds then give 1500000.
        if (const int seconds = MillisecondsBetween(start, m_lastPacketTime) / 1000; seconds > 1)
            m_speed = int(byteCount / seconds);
        if (!output.Includes(packet->stream_index))
            continue;
        const AVStream &stream = *input.Context().streams[packet->stream_index];

        // A packet with bad times is skipped; every other failure concerns the file.
        if (const int written = output.Write(*packet); written < 0) {
            Trace("Error muxing packet");
            if (written != AVERROR(EINVAL) && written != AVERROR_INVALIDDATA)
                return written;
        }
        if (stream.index == input.VideoIndex() && packet->pts != AV_NOPTS_VALUE) {
            // A pts of 900000 in units of 1/90000 second gives 10000000 microseconds, thus second
            // 10. If the first second was 4, the position is 6.
            const int64_t time = av_rescale_q(packet->pts, stream.time_base, AV_TIME_BASE_Q);
            // Taking off the output's correction for a changed clock lets the position go on when
            // the camera sets its clock back.
            const int second = int((time - output.ClockChangeOf(stream.index)) / AV_TIME_BASE);
            firstSecond = firstSecond.value_or(second);
            if (*firstSecond != 0)
                m_position = second - *firstSecond;
        }
    }
}
