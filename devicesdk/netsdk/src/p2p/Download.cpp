#include "p2p/Download.h"

#include "helpers/Log.h"
#include "p2p/PeerProtocol.h"

namespace netsdk {

namespace {

constexpr std::uint32_t queueSize = 1024 * 1024;
constexpr std::int32_t longestPacket = 1400;

} // namespace

Download::Download() : m_packets(queueSize) {}

bool Download::start(int session, int channel, std::function<void()> onBroken)
{
    m_channel = channel;
    return m_reader.start(session, channel, [this, onBroken = std::move(onBroken)] {
        if (!download_video_thread() && m_reader.isRunning())
            onBroken();
    });
}

int Download::take(void *destination)
{
    char record[sizeof DownloadPacket::index + longestPacket];
    const std::uint32_t length = m_packets.takeRecord(record, sizeof record);
    if (length == 0)
        return 0;
    std::int32_t index = 0;
    std::memcpy(&index, record, sizeof index);
    const std::size_t byteCount = length - sizeof index;
    if (byteCount == 0) {
        NETSDK_LOG("max index=%d, datalen=%d", index, 0);
        return -1;
    }
    std::memcpy(destination, record + sizeof index, byteCount);
    return int(byteCount);
}

bool Download::download_video_thread()
{
    char bytes[longestPacket];
    DownloadPacket packet{};
    std::int32_t lastIndex = 0;
    std::int64_t total = 0;
    bool isSaving = false;
    bool isComplete = false;
    while (!isComplete && m_reader.read(&packet, sizeof packet) && packet.length >= 0 &&
           packet.length <= longestPacket && m_reader.read(bytes, std::size_t(packet.length))) {
        if (std::uint32_t(packet.index) - std::uint32_t(lastIndex) > 1) {
            NETSDK_LOG("lost index=====bigen:%d----end:%d", lastIndex, packet.index);
            // The end may have any lower index. A file with a gap would look complete.
            if (isSaving && (packet.length > 0 || packet.index > lastIndex))
                break;
        }
        lastIndex = packet.index;
        total += packet.length;
        if (packet.index == 0 && !isSaving) {
            NETSDK_LOG("save data begin.");
            isSaving = true;
        }
        if (isSaving && !put(packet.index, {bytes, std::size_t(packet.length)}))
            break;
        isComplete = packet.length == 0;
    }
    NETSDK_LOG("download thread exit: max index=%d, sumdatalen=%lld", lastIndex, static_cast<long long>(total));
    return isComplete && isSaving;
}

bool Download::put(std::int32_t index, std::string_view bytes)
{
    constexpr int interval = 10;
    while (m_reader.isRunning() && !m_packets.hasRoomFor(sizeof index + bytes.size()))
        m_reader.sleep(interval);
    return m_reader.isRunning() && m_packets.putRecord({bytesOf(index), bytes});
}

} // namespace netsdk
