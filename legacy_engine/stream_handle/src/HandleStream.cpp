/*
 * Turns an address into a stream that reads from a handle of the stream buffer. open finds out by
 * a first read whether the stream exists and keeps the bytes, which the next IoRead returns. It
 * expects an address that handles accepts, since it looks for the key right after the scheme.
 */
#include <StreamHandle/HandleStream.h>

#include <Corvane/Corvane.h>
#include <SourceFeeds/RecordFeed.h>

#include <charconv>
#include <cstring>
#include <strings.h>
#include <utility>

using feeds::RecordFeed;

namespace {

constexpr char scheme[] = "tcpliveview://", otherScheme[] = "rtpliveview://", key[] = "tcphandle=";
// Both schemes have 14 characters, so one length serves for either.
constexpr size_t schemeLength = sizeof scheme - 1, keyLength = sizeof key - 1;
constexpr int noSuchStream = -1;

} // namespace

bool HandleStream::handles(const std::string &address)
{
    return strncasecmp(address.c_str(), scheme, schemeLength) == 0 ||
           strncasecmp(address.c_str(), otherScheme, schemeLength) == 0;
}

std::shared_ptr<HandleStream> HandleStream::open(const std::string &address)
{
    if (address.compare(schemeLength, keyLength, key) != 0)
        return {};
    const char *const end = address.data() + address.size();
    int64_t handle = 0;
    // 12x is refused because from_chars stops before the end. Without digits, or with more than an
    // int64_t holds, handle stays 0 and is refused too.
    if (std::from_chars(address.data() + schemeLength + keyLength, end, handle).ptr != end || handle == 0)
        return {};

    std::shared_ptr<HandleStream> stream(new HandleStream(reinterpret_cast<void *>(intptr_t(handle))));
    std::vector<char> block(RecordFeed::blockSize);
    const int size = stream->IoRead(block.data(), RecordFeed::blockSize);
    if (size == RecordFeed::streamEnded)
        return {};
    if (size > 0)
        stream->m_firstBytes.assign(block.begin(), block.begin() + size);
    return stream;
}

int HandleStream::IoRead(char *buffer, int capacity)
{
    if (!m_firstBytes.empty()) {
        const std::vector<char> bytes = std::exchange(m_firstBytes, {});
        std::memcpy(buffer, bytes.data(), bytes.size());
        return int(bytes.size());
    }
    const long size = KESH::KQ_player_read_data(m_handle, reinterpret_cast<unsigned char *>(buffer), capacity);
    return size == noSuchStream ? RecordFeed::streamEnded : int(size);
}
