/*
 * Lets video decoders write into large memory blocks that are mapped once and then used again.
 * FFmpeg calls allocateFrame for each new frame; it works out the layout of the planes, takes one
 * block for all of them from a process-wide pool and wraps it in a reference-counted buffer. When
 * the last reference goes, the buffer's callback returns the block, on whatever thread that
 * happens, so a mutex guards the pool. Blocks are sorted by their exact size, which must therefore
 * be the same in take and giveBack.
 */
#include <PlatformMedia/FrameMemory.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/imgutils.h>
#include <libavutil/pixdesc.h>
}

#include <sys/mman.h>

#include <deque>
#include <map>
#include <mutex>
#include <vector>

namespace media {
namespace {

constexpr int rowAlignment = 64;
constexpr size_t planePadding = 2 * rowAlignment; // vector instructions read past the last pixel

// Never more blocks are kept for later than are in use, so the memory shrinks when videos stop.
class BlockPool
{
public:
    // Null when memory is short.
    uint8_t *take(size_t size)
    {
        {
            const std::lock_guard lock(m_mutex);
            Blocks &blocks = m_blocks[size];
            // Counted before the mapping, as that runs without the lock; a failure takes the count
            // back.
            ++blocks.usedCount;
            if (!blocks.spare.empty()) {
                uint8_t *block = blocks.spare.back();
                blocks.spare.pop_back();
                return block;
            }
        }
        // Mapping all pages at once is many times faster than a page fault for each.
        void *block = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS | MAP_POPULATE, -1, 0);
        if (block != MAP_FAILED)
            return static_cast<uint8_t *>(block);
        const std::lock_guard lock(m_mutex);
        --m_blocks[size].usedCount;
        return nullptr;
    }

    void giveBack(uint8_t *block, size_t size)
    {
        std::vector<uint8_t *> surplus;
        {
            const std::lock_guard lock(m_mutex);
            Blocks &blocks = m_blocks[size];
            --blocks.usedCount;
            blocks.spare.push_back(block);
            // With four blocks in use and none spare, returning two leaves two of each. The third
            // return makes one in use and three spare, so the two oldest go. The last return frees
            // all.
            while (blocks.spare.size() > blocks.usedCount) {
                surplus.push_back(blocks.spare.front());
                blocks.spare.pop_front();
            }
        }
        for (uint8_t *unused : surplus)
            munmap(unused, size);
    }

private:
    struct Blocks
    {
        size_t usedCount = 0;
        std::deque<uint8_t *> spare; // the last one was used most recently
    };

    std::mutex m_mutex; // guards m_blocks
    std::map<size_t, Blocks> m_blocks;
};

BlockPool &pool()
{
    static BlockPool &instance = *new BlockPool; // players may still hold frames while the process exits
    return instance;
}

int allocateFrame(AVCodecContext *decoder, AVFrame *frame, int flags)
{
    const AVPixFmtDescriptor *format = av_pix_fmt_desc_get(AVPixelFormat(frame->format));
    if (!format || (format->flags & (AV_PIX_FMT_FLAG_PAL | AV_PIX_FMT_FLAG_HWACCEL)) ||
        !(decoder->codec->capabilities & AV_CODEC_CAP_DR1))
        return avcodec_default_get_buffer2(decoder, frame, flags);

    int width = frame->width, height = frame->height, alignment[AV_NUM_DATA_POINTERS];
    avcodec_align_dimensions2(decoder, &width, &height, alignment);
    // Aligned for the chroma rows too: with 4:2:0 in 8 bits, 1900 becomes 1920, a multiple of 128,
    // whose chroma rows take 960 bytes, a multiple of 64.
    width = FFALIGN(width, rowAlignment << format->log2_chroma_w);
    size_t planeSizes[4], size = 0;
    if (av_image_fill_linesizes(frame->linesize, AVPixelFormat(frame->format), width) < 0)
        return AVERROR(EINVAL);
    const ptrdiff_t strides[4] = {frame->linesize[0], frame->linesize[1], frame->linesize[2], frame->linesize[3]};
    if (av_image_fill_plane_sizes(planeSizes, AVPixelFormat(frame->format), height, strides) < 0)
        return AVERROR(EINVAL);
    for (size_t &planeSize : planeSizes)
        size += planeSize += planeSize ? planePadding : 0;

    uint8_t *block = pool().take(size);
    // The size travels in the opaque pointer itself, so nothing extra has to be allocated or
    // freed.
    const auto giveBack = [](void *blockSize, uint8_t *data) { pool().giveBack(data, size_t(blockSize)); };
    frame->buf[0] = block ? av_buffer_create(block, size, giveBack, reinterpret_cast<void *>(size), 0) : nullptr;
    if (!frame->buf[0]) {
        // Without a buffer, the callback never runs, so the block has to go back by hand.
        if (block)
            pool().giveBack(block, size);
        return AVERROR(ENOMEM);
    }
    for (int plane = 0; plane < 4 && planeSizes[plane]; ++plane) {
        frame->data[plane] = block;
        block += planeSizes[plane];
    }
    frame->extended_data = frame->data;
    return 0;
}

} // namespace

void shareFrameMemory(AVCodecContext &decoder)
{
    decoder.get_buffer2 = allocateFrame;
}

} // namespace media
