#pragma once

#include "SampleDescription.h"

// The tables that say for each sample of a track when it is shown and where it lies. Each sample is a chunk of its own.
namespace mp4 {

// Durations, as runs of equal ones.
class CTimeToSampleBox final : public CBox
{
public:
    explicit CTimeToSampleBox(const BoxStyle &style) : CBox(code("stts"), style) {}
    // A duration of 0 counts as 1.
    void AddDuration(uint32_t count, uint32_t duration);
    void clear() { m_runs.clear(); }
    int PackBoxData(BoxWriter &out) override;

private:
    std::vector<uint32_t> m_runs; // count, duration
};

// How long after its decoding each sample is shown. Left out when empty.
class CCompositionOffsetBox final : public CBox
{
public:
    explicit CCompositionOffsetBox(const BoxStyle &style) : CBox(code("ctts"), style) {}
    void AddOffset(uint32_t count, int32_t offset);
    bool isEmpty() const { return m_entries.empty(); }
    int PackBoxData(BoxWriter &out) override;

private:
    std::vector<uint32_t> m_entries; // count, offset
};

// The samples that decoding can begin with. Left out when empty.
class CSyncSampleBox final : public CBox
{
public:
    explicit CSyncSampleBox(const BoxStyle &style) : CBox(code("stss"), style) {}
    void AddSync(uint32_t sampleNumber) { m_samples.push_back(sampleNumber); }
    int PackBoxData(BoxWriter &out) override;

private:
    std::vector<uint32_t> m_samples; // from 1 on
};

class CSampleSizeBox final : public CBox
{
public:
    explicit CSampleSizeBox(const BoxStyle &style) : CBox(code("stsz"), style) {}
    void AddSize(uint32_t size);
    const std::vector<uint32_t> &sizes() const { return m_sizes; }
    // Replaces all sizes by `count` equal ones.
    void setUniform(uint32_t size, uint32_t count);
    int PackBoxData(BoxWriter &out) override;

private:
    std::vector<uint32_t> m_sizes; // empty when uniform
    uint32_t m_count = 0;
    uint32_t m_uniformSize = 0; // 0 when the sizes differ
};

class CSampleToChunkBox final : public CBox
{
public:
    explicit CSampleToChunkBox(const BoxStyle &style) : CBox(code("stsc"), style) {}
    void AddEntry(uint32_t firstChunk, uint32_t samplesPerChunk);
    void clear() { m_entries.clear(); }
    int PackBoxData(BoxWriter &out) override;

private:
    std::vector<uint32_t> m_entries; // first chunk, samples per chunk, sample description
};

class CChunkOffsetBox final : public CBox
{
public:
    explicit CChunkOffsetBox(const BoxStyle &style) : CBox(code("stco"), style) {}
    void AddOffset(uint64_t offset) { m_offsets.push_back(offset); }
    int PackBoxData(BoxWriter &out) override;

    bool has64Bits = false;

private:
    std::vector<uint64_t> m_offsets;
};

class CSampleTableBox final : public CContainerBox
{
public:
    explicit CSampleTableBox(const BoxStyle &style) : CContainerBox(code("stbl"), style) {}
    int InitBoxData(uint32_t handler, uint32_t entryType) override;

    // They exist after InitBoxData.
    CSampleDescriptionBox *description = nullptr;
    CTimeToSampleBox *durations = nullptr;
    CCompositionOffsetBox *compositionOffsets = nullptr;
    CSyncSampleBox *syncSamples = nullptr; // null for sound
    CSampleSizeBox *sizes = nullptr;
    CSampleToChunkBox *chunks = nullptr;
    CChunkOffsetBox *offsets = nullptr;
};

} // namespace mp4
