/*
 * Names the footage files, writes clips to them and reads them back. One template, transfer, lists
 * the fields for both directions: it gets a Writer or a Reader as its archive, so that the order
 * cannot differ between them. Numbers are stored as their bytes in memory; strings and the list of
 * frames have a 32-bit count in front.
 */
#include "ClipFile.h"

#include <fstream>

namespace footage {
namespace {

struct Writer
{
    std::ofstream file;

    template <typename Number>
    void operator()(const Number &value)
    {
        file.write(reinterpret_cast<const char *>(&value), sizeof value);
    }
    // For a string this overload wins over the template, which would write the bytes of the string
    // object instead of its text.
    void operator()(const std::string &bytes)
    {
        (*this)(uint32_t(bytes.size()));
        file << bytes;
    }
    void count(const std::vector<Frame> &frames) { (*this)(uint32_t(frames.size())); }
};

struct Reader
{
    std::ifstream file;

    template <typename Number>
    void operator()(Number &value)
    {
        file.read(reinterpret_cast<char *>(&value), sizeof value);
    }
    void operator()(std::string &bytes)
    {
        count(bytes);
        file.read(bytes.data(), std::streamsize(bytes.size()));
    }
    template <typename Container>
    void count(Container &items)
    {
        uint32_t size = 0;
        (*this)(size);
        // After a failed read the container becomes empty, so the loops over it end.
        items.resize(file ? size : 0);
    }
};

// The files carry no version, so changing the order or type of a field makes existing files
// unreadable.
template <typename Archive, typename ClipType>
void transfer(Archive &archive, ClipType &clip)
{
    archive(clip.codec);
    archive(clip.config);
    archive(clip.width);
    archive(clip.height);
    archive(clip.duration);
    archive.count(clip.frames);
    for (auto &frame : clip.frames) {
        archive(frame.data);
        archive(frame.time);
        archive(frame.duration);
        archive(frame.isKey);
    }
}

} // namespace

const char *nameOf(Scene scene)
{
    static const char *const names[sceneCount] = {"entrance",  "till",    "shop",   "kitchen",
                                                  "stockroom", "carpark", "office", "yard"};
    return names[int(scene)];
}

std::string fileName(Scene scene, Quality quality, VideoCodec codec)
{
    static const char *const heights[] = {"-360", "-720", "-1080", "-2160"};
    // Scene 1, quality 1 and H265 give "till-720-h265.clip".
    return std::string(nameOf(scene)) + heights[int(quality)] +
           (codec == VideoCodec::H265 ? "-h265.clip" : "-h264.clip");
}

std::string fileName(AudioCodec codec)
{
    return codec == AudioCodec::Aac ? "sound-aac.clip" : "sound-g711a.clip";
}

std::string stillFileName(Scene scene)
{
    return std::string(nameOf(scene)) + ".jpg";
}

bool saveClip(const Clip &clip, const std::string &path)
{
    Writer writer{std::ofstream(path, std::ios::binary)};
    transfer(writer, clip);
    return bool(writer.file.flush());
}

std::optional<Clip> loadClip(const std::string &path)
{
    Reader reader{std::ifstream(path, std::ios::binary)};
    Clip clip;
    transfer(reader, clip);
    // One check at the end suffices, because a stream that has failed stays failed and ignores
    // further reads.
    if (!reader.file || clip.frames.empty())
        return {};
    return clip;
}

} // namespace footage
