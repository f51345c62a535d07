#include <Jorvale/VoskMuxer.h>

// PLACEHOLDER: a muxer that writes no file and says so.
namespace vosk {

class VoskMuxer::Impl
{
public:
    IVoskMuxerCallback *callback = nullptr;
};

VoskMuxer::VoskMuxer(const std::string &, TavCodecID, TavCodecID, bool, std::int64_t, const std::string &, unsigned,
                     unsigned, bool, bool)
    : m_impl(std::make_unique<Impl>())
{
}

VoskMuxer::~VoskMuxer() = default;

int VoskMuxer::start()
{
    return 0;
}

int VoskMuxer::stop()
{
    if (m_impl->callback)
        m_impl->callback->onCompleted(MUXER_ERROR_INIT, {});
    return 0;
}

int VoskMuxer::send_packet(TavPacketType, std::uint64_t, int, const std::uint8_t *, unsigned)
{
    return 0;
}

void VoskMuxer::set_callback(IVoskMuxerCallback *callback)
{
    m_impl->callback = callback;
}

} // namespace vosk
