#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace mp4 {

// A new file, written at any position.
class OutputFile
{
public:
    OutputFile() = default;
    OutputFile(const OutputFile &) = delete;
    ~OutputFile() { close(); }

    // An existing file is emptied.
    bool create(const char *path);
    bool isOpen() const { return m_descriptor >= 0; }
    // Whether the file, which may be closed by now, did not exist before.
    bool isNew() const { return m_isNew; }
    bool write(uint64_t position, const void *data, size_t size);
    bool close();

private:
    int m_descriptor = -1;
    bool m_isNew = false;
};

// The "mdat" box: the samples, which go to the file as they arrive.
class CMediaDataBox
{
public:
    // With a reserve the box can grow beyond 4 GiB.
    CMediaDataBox(OutputFile &file, bool hasReserve) : m_file(file), m_hasReserve(hasReserve) {}

    bool open(uint64_t position);
    // Stores the sample's place in `offset`. A failure leaves the box as it was: what it has taken can still be written
    // when the disk has room again.
    bool append(const uint8_t *data, size_t size, uint64_t &offset);
    // Writes what waits and the size of the box.
    bool finish();

    uint64_t end() const { return m_end; }
    uint64_t lastOffset() const { return m_lastOffset; }

private:
    bool flush();

    OutputFile &m_file;
    const bool m_hasReserve;
    std::vector<uint8_t> m_waiting; // the last bytes before m_end: a system call for each sample would take longest
    uint64_t m_start = 0;
    uint64_t m_end = 0;
    uint64_t m_lastOffset = 0; // 0 before the first sample
};

} // namespace mp4
