/*
 * Writes the output file and the media box in it. open puts down a header with a provisional size,
 * append collects samples in memory and hands out their final file positions at once, and finish
 * writes the rest and then the true size over the header. Because each write names its position,
 * no file pointer is shared.
 */
#include "MediaData.h"

#include "BoxWriter.h"

#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace mp4 {
namespace {

constexpr size_t maxWaitingBytes = 64 * 1024;

} // namespace

bool OutputFile::create(const char *path)
{
    close();
    constexpr int flags = O_WRONLY | O_CREAT | O_CLOEXEC;
    // O_EXCL makes this fail for an existing file, which is how a new one is told apart before the
    // second attempt empties the old one.
    m_descriptor = ::open(path, flags | O_EXCL, 0666);
    m_isNew = isOpen();
    if (!m_isNew)
        m_descriptor = ::open(path, flags | O_TRUNC, 0666);
    return isOpen();
}

bool OutputFile::write(uint64_t position, const void *data, size_t size)
{
    const auto *next = static_cast<const char *>(data);
    while (size > 0) {
        // May write less than asked, so the loop goes on with the rest.
        const ssize_t written = pwrite(m_descriptor, next, size, off_t(position));
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        next += written;
        position += size_t(written);
        size -= size_t(written);
    }
    return true;
}

bool OutputFile::close()
{
    const int descriptor = m_descriptor;
    // Cleared first, so that a second close, as from the destructor, does nothing and succeeds.
    m_descriptor = -1;
    return descriptor < 0 || ::close(descriptor) == 0;
}

bool CMediaDataBox::open(uint64_t position)
{
    BoxWriter header;
    header.u32(8).text("mdat");
    m_start = position;
    m_end = position + header.data().size();
    return m_file.write(m_start, header.data().data(), header.data().size());
}

bool CMediaDataBox::append(const uint8_t *data, size_t size, uint64_t &offset)
{
    // The first sample leaves room for a size of 64 bits.
    const uint64_t start = m_end + (m_lastOffset == 0 && m_hasReserve ? 8 : 0);
    if (!m_hasReserve && start + size > UINT32_MAX)
        return false;
    // Has to come before m_end grows, because flush derives its position from it.
    if (m_waiting.size() + size > maxWaitingBytes && !flush())
        return false;
    m_waiting.insert(m_waiting.end(), data, data + size);
    offset = m_lastOffset = start;
    m_end = start + size;
    return true;
}

bool CMediaDataBox::flush()
{
    // With m_end at 1000 and 200 bytes waiting, they go to 800. After a failure they keep waiting.
    if (!m_file.write(m_end - m_waiting.size(), m_waiting.data(), m_waiting.size()))
        return false;
    m_waiting.clear();
    return true;
}

bool CMediaDataBox::finish()
{
    if (!flush())
        return false;
    BoxWriter header;
    // The longer header takes 16 bytes, the last 8 being the room append left before the first
    // sample. Without that reserve append keeps m_end within 32 bits.
    if (m_end <= UINT32_MAX)
        header.u32(uint32_t(m_end - m_start));
    else
        header.u32(1).text("mdat").u64(m_end - m_start);
    return m_file.write(m_start, header.data().data(), header.data().size());
}

} // namespace mp4
