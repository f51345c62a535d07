#include "VoskGildry.h"

#include "Support.h"

#include <PlatformOs/Threads.h>

#include <filesystem>
#include <utility>

namespace vosk {

VoskGildry::VoskGildry(Parameters parameters) : m_parameters(std::move(parameters)), m_demuxer(m_parameters.rawList) {}

VoskGildry::~VoskGildry()
{
    m_isRunning = false;
    if (m_thread.joinable())
        m_thread.join();
}

int VoskGildry::Init()
{
    if (const int result = m_demuxer.Open(m_parameters.inputFile))
        LOG_ERROR("Error: open demuxer_ failed, return %d\n", result);
    else if (m_parameters.duration == 0)
        LOG_ERROR("Error: invalid total_mp4_remux_duration %llu\n", 0ULL);
    else
        return 0;
    m_parameters.callback({Failed, -1, -1, "VoskGildry init failed"});
    return -1;
}

void VoskGildry::Start()
{
    m_isRunning = true;
    m_thread = os::startThread("raw to mp4", [this] { Loop(); });
}

void VoskGildry::Loop()
{
    startMuxer(m_parameters.outputFile);
    int result = 0;
    for (TavPacket packet; m_isRunning && (result = m_demuxer.ReadPacket(packet)) >= 0;) {
        if (packet.type == TAV_PACKET_VIDEO && packet.is_sync)
            sendKeyFrame(std::move(packet));
        else if (packet.type == TAV_PACKET_VIDEO || packet.type == TAV_PACKET_AUDIO)
            send(std::move(packet));
    }
    if (result == TavVDemuxer::EndOfFile)
        LOG_INFO("VoskGildry: read input EOF\n");
    LOG_INFO("VoskGildry: stop muxer\n");
    m_muxer->stop();

    if (result != TavVDemuxer::EndOfFile)
        fail(result);
    else if (m_files.empty())
        fail(MUXER_ERROR_INIT);
    if (m_isRunning.exchange(false)) {
        m_parameters.callback({Completed, 0, 0, {}, m_files});
        return;
    }
    for (const std::string &file : m_files)
        removeFile(file);
}

void VoskGildry::sendKeyFrame(TavPacket frame)
{
    TavPacket config = m_demuxer.GetVideoConfigPacket();
    const bool hasNewSound = !m_hasSound && m_demuxer.hasSound();
    if (m_videoConfig && (*m_videoConfig != config.payload || hasNewSound)) {
        std::filesystem::path file = m_parameters.outputFile;
        file.replace_filename(file.stem().string() + '_' + std::to_string(m_nextFileNumber++) +
                              file.extension().string());
        m_muxer->stop();
        m_finishedDuration = m_totalDuration;
        startMuxer(file);
    }
    m_videoConfig = config.payload;
    send(std::move(config));
    if (m_demuxer.audioConfig())
        send(*m_demuxer.audioConfig());
    send(std::move(frame));
}

void VoskGildry::send(TavPacket packet)
{
    m_muxer->send_packet(std::make_shared<TavPacket>(std::move(packet)));
}

void VoskGildry::startMuxer(const std::string &file)
{
    m_hasSound = m_demuxer.hasSound();
    m_muxer =
        std::make_unique<VoskMuxer>(file, m_demuxer.videoCodec(), m_demuxer.audioCodec(), m_parameters.withWaterMark,
                                    m_parameters.waterMarkStartTime, m_parameters.fontPath);
    m_muxer->set_callback(this);
    m_muxer->start();
}

// Reports the first failure only, and none after a stop.
void VoskGildry::fail(int code)
{
    if (m_isRunning.exchange(false))
        m_parameters.callback({Failed, code});
}

void VoskGildry::onError(int code, const std::string &)
{
    fail(code);
}

void VoskGildry::onCompleted(int code, const std::string &file)
{
    if (!file.empty())
        m_files.push_back(file);
    if (code == MUXER_ERROR_WRITE)
        fail(code);
}

void VoskGildry::onProgressUpdate(std::uint64_t milliseconds)
{
    m_totalDuration = m_finishedDuration + milliseconds;
    const int percent = int(std::min<std::uint64_t>(100, m_totalDuration * 100 / m_parameters.duration));
    if (std::exchange(m_lastPercent, percent) != percent)
        m_parameters.callback({Progress, percent});
}

} // namespace vosk
