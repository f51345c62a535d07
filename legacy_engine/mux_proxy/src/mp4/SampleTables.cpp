/*
 * Collects the timing, size and position of a track's samples and writes them as the boxes of the
 * sample table. CSampleTableBox::InitBoxData creates the tables and has to run before anything is
 * added through its pointers. The tables are flat vectors of 32-bit numbers, two or three to an
 * entry, so each count is the vector's size divided by that number. Only the chunk offsets are
 * held in 64 bits.
 */
#include "SampleTables.h"

#include <algorithm>

namespace mp4 {

void CTimeToSampleBox::AddDuration(uint32_t count, uint32_t duration)
{
    duration = std::max(duration, 1u);
    // The count stands just ahead of the duration. Durations of 3000, 3000 and 0 give the runs {2,
    // 3000, 1, 1}.
    if (!m_runs.empty() && m_runs.back() == duration)
        m_runs[m_runs.size() - 2] += count;
    else
        m_runs.insert(m_runs.end(), {count, duration});
}

int CTimeToSampleBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        // Without samples, one entry of zeros is written rather than an empty table.
        const std::vector<uint32_t> none = {0, 0};
        const auto &runs = m_runs.empty() ? none : m_runs;
        out.u32(0).u32(uint32_t(runs.size() / 2)).table(runs);
    });
    return 0;
}

void CCompositionOffsetBox::AddOffset(uint32_t count, int32_t offset)
{
    m_entries.insert(m_entries.end(), {count, uint32_t(offset)});
}

int CCompositionOffsetBox::PackBoxData(BoxWriter &out)
{
    if (!m_entries.empty())
        out.box(m_type, [&] { out.u32(0).u32(uint32_t(m_entries.size() / 2)).table(m_entries); });
    return 0;
}

int CSyncSampleBox::PackBoxData(BoxWriter &out)
{
    // Without this box, readers take each sample for a sync sample.
    if (!m_samples.empty())
        out.box(m_type, [&] { out.u32(0).u32(uint32_t(m_samples.size())).table(m_samples); });
    return 0;
}

void CSampleSizeBox::AddSize(uint32_t size)
{
    // Once two sizes differ, this stays 0: sizes of 100, 100 and 50 give 100, 100 and 0.
    m_uniformSize = m_count == 0 || m_uniformSize == size ? size : 0;
    m_sizes.push_back(size);
    ++m_count;
}

void CSampleSizeBox::setUniform(uint32_t size, uint32_t count)
{
    // From here on sizes() is empty, and the count alone tells how many samples there are.
    m_sizes.clear();
    m_uniformSize = size;
    m_count = count;
}

int CSampleSizeBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] {
        out.u32(0).u32(m_uniformSize).u32(m_count);
        if (m_uniformSize == 0)
            out.table(m_sizes);
    });
    return 0;
}

void CSampleToChunkBox::AddEntry(uint32_t firstChunk, uint32_t samplesPerChunk)
{
    // The last number is the sample description, counted from 1; "stsd" has just one.
    m_entries.insert(m_entries.end(), {firstChunk, samplesPerChunk, 1});
}

int CSampleToChunkBox::PackBoxData(BoxWriter &out)
{
    out.box(m_type, [&] { out.u32(0).u32(uint32_t(m_entries.size() / 3)).table(m_entries); });
    return 0;
}

// Takes 8 bytes for each offset, also when 4 are enough: readers that are used to this layout skip the "free" box.
int CChunkOffsetBox::PackBoxData(BoxWriter &out)
{
    const size_t count = m_offsets.size();
    // Offsets of 4 GiB and more need `has64Bits`, as the short form cuts them to 32 bits.
    out.box(has64Bits ? code("co64") : m_type, [&] {
        out.u32(0).u32(uint32_t(count));
        for (const uint64_t offset : m_offsets)
            has64Bits ? out.u64(offset) : out.u32(uint32_t(offset));
    });
    // One offset leaves 4 bytes over, too few for the 8-byte header of a "free" box. Two leave 8,
    // an empty box; three leave 12, a box with 4 bytes in it.
    if (!has64Bits && count == 1)
        out.zeros(4);
    else if (!has64Bits && count > 1)
        out.box(code("free"), [&] { out.zeros(4 * count - 8); });
    return 0;
}

int CSampleTableBox::InitBoxData(uint32_t handler, uint32_t entryType)
{
    // The table owns its children; these pointers only give access to them.
    offsets = &AddChild(std::make_unique<CChunkOffsetBox>(m_style));
    chunks = &AddChild(std::make_unique<CSampleToChunkBox>(m_style));
    sizes = &AddChild(std::make_unique<CSampleSizeBox>(m_style));
    if (handler == code("vide"))
        syncSamples = &AddChild(std::make_unique<CSyncSampleBox>(m_style));
    compositionOffsets = &AddChild(std::make_unique<CCompositionOffsetBox>(m_style));
    durations = &AddChild(std::make_unique<CTimeToSampleBox>(m_style));
    description = &AddChild(std::make_unique<CSampleDescriptionBox>(m_style, entryType));
    return CContainerBox::InitBoxData(handler, entryType);
}

} // namespace mp4
