/*
 * Gives muxing::Mp4Muxer a callback interface with integer error codes. Packets go in through
 * send_packet; failures, progress and the name of the finished file come back through the receiver
 * held in Impl. A muxer can be started again after a stop and then writes to a newly named file.
 * The log lines of the muxing library are routed into the shared VoskLog as well.
 */
#include <Gildry/VoskMuxer.h>

#include <Gildry/VoskLog.h>
#include <Muxing/Log.h>
#include <Muxing/Mp4Muxer.h>

#include <atomic>
#include <cstdio>

bool muxing::isLogEnabled()
{
    return vosk::VoskLog::instance().level() <= vosk::LOG_LEVEL_INFO;
}

void muxing::writeLog(const char *function, const char *text)
{
    // The text is passed as an argument, not as the format, so percent signs in it stay as they
    // are.
    vosk::VoskMuxer::log("VoskMuxer", function, "%s", text);
}

namespace vosk {
namespace {

int toErrorCode(muxing::Failure failure)
{
    // Shifts one enumeration onto the other: SetupFailed becomes MUXER_ERROR_INIT and the failure
    // after it MUXER_ERROR_INIT + 1. Both must therefore keep the same order without gaps.
    return failure == muxing::NoFailure ? 0 : MUXER_ERROR_INIT - muxing::SetupFailed + failure;
}

LogLevel toLogLevel(unsigned level)
{
    return level == 0 ? LOG_LEVEL_SILENT : level == 1 ? LOG_LEVEL_INFO : LOG_LEVEL_DEBUG;
}

std::string outputFileName(const std::string &path)
{
    constexpr std::string_view extension = ".mp4";
    const std::string time = std::to_string(muxing::uniqueTime());
    // With the exact ending, "/a.mp4" becomes "/a_<time>.mp4". Anything else is taken as a folder,
    // so "/a.MP4" gives "/a.MP4/<time>.mp4". The size is checked first because the subtraction
    // would wrap on a shorter path.
    if (path.size() < extension.size() || path.substr(path.size() - extension.size()) != extension)
        return path + '/' + time + ".mp4";
    return path.substr(0, path.size() - extension.size()) + '_' + time + ".mp4";
}

// Logs when a call begins and when it ends.
class CallLog
{
public:
    // As a default argument, __builtin_LINE() yields the line of the caller.
    explicit CallLog(const char *function, int line = __builtin_LINE()) : m_function(function), m_line(line)
    {
        write("enter");
    }
    ~CallLog() { write("leave"); }
    CallLog(const CallLog &) = delete;
    CallLog &operator=(const CallLog &) = delete;

private:
    void write(const char *event) const
    {
        VoskLog::instance().debug("%s:%d:%s:%s\n", __FILE_NAME__, m_line, m_function, event);
    }

    const char *const m_function;
    const int m_line;
};

} // namespace

class VoskMuxer::Impl
{
public:
    Impl(const std::string &path, muxing::Settings settings)
        : path(path)
        , fileName(outputFileName(path))
        , muxer(
              std::move(settings), [this](muxing::Failure failure) { onError(failure); },
              [this](std::uint64_t time) {
                  if (IVoskMuxerCallback *receiver = callback)
                      receiver->onProgressUpdate(time);
              })
    {
    }

    void onError(muxing::Failure failure) const
    {
        if (IVoskMuxerCallback *receiver = callback)
            receiver->onError(toErrorCode(failure), "");
    }

    const std::string path;
    std::string fileName;
    bool hasStopped = false;
    // Users load it once into a local, so a set_callback(nullptr) between the check and the call
    // cannot make them call through null.
    std::atomic<IVoskMuxerCallback *> callback{nullptr};
    // Declared last and so destroyed first, while the callback member that its handlers read still
    // exists.
    muxing::Mp4Muxer muxer;
};

VoskMuxer::VoskMuxer(const std::string &path, TavCodecID video, TavCodecID audio, unsigned log_level, bool transcoding,
                     std::int64_t start_time, const std::string &font_path, unsigned, unsigned, bool, bool)
{
    // The log is shared by the process, so the newest muxer sets the level for all of them and
    // removes an output set earlier.
    VoskLog::instance().init(toLogLevel(log_level), nullptr);
    muxing::Settings settings;
    settings.videoCodec = video;
    settings.audioCodec = audio;
    if (transcoding)
        settings.waterMark = {start_time, font_path};
    m_impl = std::make_unique<Impl>(path, std::move(settings));
}

VoskMuxer::~VoskMuxer()
{
    const CallLog log(__func__);
    // This can still deliver onCompleted, so the receiver must outlive the muxer or be unset
    // before.
    stop();
}

int VoskMuxer::start()
{
    const CallLog log(__func__);
    // A second file must not replace the first one.
    const std::string fileName = m_impl->hasStopped ? outputFileName(m_impl->path) : m_impl->fileName;
    if (!m_impl->muxer.start(fileName))
        return -1;
    // Stored only after success: a refused start leaves the name of the current file alone.
    m_impl->fileName = fileName;
    return 0;
}

int VoskMuxer::stop()
{
    const CallLog log(__func__);
    const std::optional<muxing::Mp4Muxer::Result> result = m_impl->muxer.stop();
    if (!result)
        return -1;
    m_impl->hasStopped = true;
    // Without a file the name becomes empty, both for onCompleted and for outfile_name().
    if (!result->hasFile)
        m_impl->fileName.clear();
    if (IVoskMuxerCallback *receiver = m_impl->callback)
        receiver->onCompleted(toErrorCode(result->failure), m_impl->fileName.c_str());
    return 0;
}

int VoskMuxer::send_packet(TavPacketType type, std::uint64_t pts, int is_sync, const unsigned char *data,
                           unsigned length)
{
    return toErrorCode(m_impl->muxer.send(muxing::PacketType(type), pts, is_sync, data, length));
}

int VoskMuxer::send_packet(std::shared_ptr<TavPacket> packet)
{
    if (!packet)
        log("VoskMuxer", __func__, "Error: pkt is null!!!\n");
    // A null packet is replaced by an empty one, and the muxer's answer to that becomes the return
    // value. The reference keeps the temporary alive until the end of the function.
    const TavPacket &frame = packet ? *packet : TavPacket();
    return send_packet(TavPacketType(frame.type), frame.pts, frame.is_sync, frame.data.data(),
                       unsigned(frame.data.size()));
}

void VoskMuxer::set_callback(IVoskMuxerCallback *callback)
{
    m_impl->callback = callback;
}

const char *VoskMuxer::outfile_name() const
{
    return m_impl->fileName.c_str();
}

void VoskMuxer::log(const char *tag, const char *function, const char *format, ...)
{
    // Longer text is cut to 4095 characters.
    char text[4096];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    const bool hasTag = tag && *tag;
    VoskLog::instance().info("%s%s%s%s %s", hasTag ? "[" : "", hasTag ? tag : "", hasTag ? "] " : "",
                             function ? function : "", text);
}

void VoskMuxer::av_log_callback(void *, int, const char *format, va_list arguments)
{
    std::vector<char> message(40960);
    std::vsnprintf(message.data(), message.size(), format, arguments);
    VoskLog::instance().info("[LIBAV]  %s", message.data());
}

} // namespace vosk
