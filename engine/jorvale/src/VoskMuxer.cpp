/*
 * Runs the MP4 muxer for callers that use Vosk types: it translates settings, packets and
 * failures, picks the file name, and passes errors and progress to one callback. The constructor
 * fixes the settings, while write_fragments and keep_gaps take effect at the next start. stop ends
 * a run and reports its result. The destructor calls it too, so the callback must live until then
 * or be set to null before.
 */
#include <Jorvale/VoskMuxer.h>

#include <Ardley/VoskLog.h>
#include <Jorvale/VoskDenoise.h>
#include <Muxing/Log.h>
#include <Muxing/Mp4Muxer.h>

#include <atomic>

bool muxing::isLogEnabled()
{
    return vosk::VoskLog::instance().level() <= vosk::LogLevel::info;
}

void muxing::writeLog(const char *function, const char *text)
{
    vosk::VoskLog::instance().info("[VoskMuxer] %s %s", function, text);
}

namespace vosk {
namespace {

constexpr int highestDenoisedRate = 16000;

static_assert(MUXER_ERROR_INIT - muxing::SetupFailed == MUXER_ERROR_FONT_PATH - muxing::NoFont);

// With MUXER_ERROR_INIT at 60602, InvalidPacket becomes 60602 - 1 + 4 = 60605. The assertion above
// ties the first and the last code to the same base.
int toErrorCode(muxing::Failure failure)
{
    return failure == muxing::NoFailure ? 0 : MUXER_ERROR_INIT - muxing::SetupFailed + failure;
}

// A path that ends in .mp4 is the file itself; any other is taken as a folder.
std::string outputFileName(const std::string &path)
{
    constexpr std::string_view extension = ".mp4";
    if (path.size() >= extension.size() && path.substr(path.size() - extension.size()) == extension)
        return path;
    return path + '/' + std::to_string(muxing::uniqueTime()) + ".mp4";
}

muxing::SampleFilter makeDenoiser(int sampleRate)
{
    int result = 0;
    const auto denoiser = std::make_shared<VoskSpeexDenoise>(&result, sampleRate, 0);
    if (sampleRate > highestDenoisedRate || result != 0)
        return {};
    // The denoiser is shared because std::function needs a target that can be copied. Its output
    // lies in its own buffer, not in `samples`, so assign may overwrite them. While less than a
    // frame has gathered, the size is 0 and the block becomes empty.
    return [denoiser](std::vector<std::int16_t> &samples) {
        std::int16_t *output = nullptr;
        int size = 0;
        denoiser->process(samples.data(), unsigned(samples.size() * sizeof *output), &output, &size);
        samples.assign(output, output + size / sizeof *output);
    };
}

} // namespace

class VoskMuxer::Impl
{
public:
    Impl(const std::string &path, muxing::Settings settings)
        : path(path)
        , fileName(outputFileName(path))
        , muxer(
              std::move(settings),
              [this](muxing::Failure failure) {
                  // Read once, since set_callback may change the pointer between the check and the
                  // call.
                  if (IVoskMuxerCallback *receiver = callback)
                      receiver->onError(toErrorCode(failure), {});
              },
              [this](std::uint64_t time) {
                  if (IVoskMuxerCallback *receiver = callback)
                      receiver->onProgressUpdate(time);
              })
    {
    }

    const std::string path;
    std::string fileName; // empty after a run that wrote no file
    bool hasStopped = false;
    std::atomic<IVoskMuxerCallback *> callback{nullptr};
    bool hasFragments = false;
    bool keepsGaps = false;
    // Declared last so that it is destroyed first: its callbacks use the members above.
    muxing::Mp4Muxer muxer;
};

VoskMuxer::VoskMuxer(const std::string &path, TavCodecID videoCodec, TavCodecID audioCodec, bool withWaterMark,
                     std::int64_t waterMarkStartTime, const std::string &fontPath, unsigned, unsigned, bool, bool)
{
    muxing::Settings settings;
    settings.videoCodec = videoCodec;
    settings.audioCodec = audioCodec;
    if (withWaterMark)
        settings.waterMark = {waterMarkStartTime, fontPath};
    // A GOP of exactly 1000 ms is thus still too short and gets added to the next one.
    settings.shortestGop = 1001;
    settings.longestGop = 4000;
    settings.makeSampleFilter = makeDenoiser;
    m_impl = std::make_unique<Impl>(path, std::move(settings));
}

VoskMuxer::~VoskMuxer()
{
    stop();
}

void VoskMuxer::write_fragments()
{
    m_impl->hasFragments = true;
}

void VoskMuxer::keep_gaps()
{
    m_impl->keepsGaps = true;
}

int VoskMuxer::start()
{
    // A second file in the same folder must not replace the first one.
    const std::string fileName = m_impl->hasStopped ? outputFileName(m_impl->path) : m_impl->fileName;
    if (!m_impl->muxer.start(fileName, m_impl->hasFragments, m_impl->keepsGaps))
        return -1;
    // Set only after success, so a start that is refused during a run leaves the name of the file
    // being written.
    m_impl->fileName = fileName;
    return 0;
}

int VoskMuxer::stop()
{
    const std::optional<muxing::Mp4Muxer::Result> result = m_impl->muxer.stop();
    if (!result)
        return -1;
    m_impl->hasStopped = true;
    if (!result->hasFile)
        m_impl->fileName.clear();
    // Without a file the code is MUXER_ERROR_INIT, whatever failed last, and the name is empty.
    if (IVoskMuxerCallback *receiver = m_impl->callback)
        receiver->onCompleted(result->hasFile ? toErrorCode(result->failure) : MUXER_ERROR_INIT, m_impl->fileName);
    return 0;
}

int VoskMuxer::send_packet(TavPacketType type, std::uint64_t pts, int is_sync, const std::uint8_t *data, unsigned size)
{
    return toErrorCode(m_impl->muxer.send(muxing::PacketType(type), pts, is_sync, data, size));
}

int VoskMuxer::send_packet(std::shared_ptr<TavPacket> packet)
{
    // Either branch gives a temporary, a copy of the packet or an empty one, and the reference
    // keeps it alive through the call. A null packet is thus refused in the same way as one
    // without data.
    const TavPacket &frame = packet ? *packet : TavPacket();
    return send_packet(TavPacketType(frame.type), frame.pts, frame.is_sync, frame.payload.data(),
                       unsigned(frame.payload.size()));
}

const char *VoskMuxer::outfile_name() const
{
    return m_impl->fileName.c_str();
}

void VoskMuxer::set_callback(IVoskMuxerCallback *callback)
{
    m_impl->callback = callback;
}

void VoskMuxer::av_log_callback(void *, int, const char *format, va_list arguments)
{
    // A longer message is cut to 40959 characters.
    std::vector<char> message(40960);
    std::vsnprintf(message.data(), message.size(), format, arguments);
    VoskLog::instance().info("[LIBAV]  %s", message.data());
}

} // namespace vosk
