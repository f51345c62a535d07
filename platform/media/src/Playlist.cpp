/*
 * Recognises HLS playlists, reads them into memory and cuts off the segments before a given time.
 * The checks search the text for tags instead of parsing it. playlistFrom goes through the lines
 * once, adds up the segments' durations and keeps the tags that belong to no single segment. The
 * edited text can be offered as a stream again, while a separate opener gives access to regular
 * local files alone.
 */
#include "Playlist.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace media {
namespace {

bool startsWith(const std::string &text, const char *start)
{
    return text.rfind(start, 0) == 0;
}

class TextStream : public InputStream
{
public:
    explicit TextStream(std::string bytes) : m_bytes(std::move(bytes)) {}

    // Gives 0 at the end. The position can't pass the size, as seek refuses that, so the
    // subtraction doesn't wrap.
    int read(uint8_t *buffer, int capacity) override
    {
        const size_t count = std::min(size_t(capacity), m_bytes.size() - m_position);
        std::memcpy(buffer, m_bytes.data() + m_position, count);
        m_position += count;
        return int(count);
    }

    bool seek(int64_t position) override
    {
        if (position < 0 || position > size())
            return false;
        m_position = size_t(position);
        return true;
    }

    int64_t size() override { return int64_t(m_bytes.size()); }

private:
    const std::string m_bytes;
    size_t m_position = 0;
};

class LocalStream : public InputStream
{
public:
    explicit LocalStream(const std::string &path) : m_file(path, std::ios::binary) {}

    int read(uint8_t *buffer, int capacity) override
    {
        // Reading up to the end sets the stream's error flags, and later calls would fail until
        // they are cleared.
        m_file.clear();
        return int(m_file.read(reinterpret_cast<char *>(buffer), capacity).gcount());
    }

    bool seek(int64_t position) override
    {
        m_file.clear();
        return bool(m_file.seekg(position));
    }

    int64_t size() override
    {
        m_file.clear();
        const auto position = m_file.tellg();
        const int64_t end = m_file.seekg(0, std::ios::end).tellg();
        m_file.seekg(position);
        return end;
    }

private:
    std::ifstream m_file;
};

class LocalFiles : public InputOpener
{
public:
    explicit LocalFiles(const std::function<bool()> &isInterrupted) : m_isInterrupted(isInterrupted) {}

    std::unique_ptr<InputStream> open(const std::string &url) override
    {
        constexpr char scheme[] = "file:";
        // "file:/tmp/a.ts" becomes "/tmp/a.ts"; a URL of another scheme gives an empty path, which
        // is no regular file, and so null.
        const std::string path = startsWith(url, scheme) ? url.substr(std::strlen(scheme)) : std::string();
        std::error_code error;
        return std::filesystem::is_regular_file(path, error) ? std::make_unique<LocalStream>(path) : nullptr;
    }

    bool isInterrupted() override { return m_isInterrupted && m_isInterrupted(); }

private:
    const std::function<bool()> m_isInterrupted;
};

} // namespace

bool isPlaylist(const std::string &url)
{
    const std::string path = url.substr(0, url.find_first_of("?#"));
    constexpr std::string_view extension = ".m3u8";
    return path.size() > extension.size() && path.compare(path.size() - extension.size(), path.npos, extension) == 0;
}

bool beginsPlaylist(InputStream &stream)
{
    constexpr std::string_view start = "#EXTM3U";
    size_t count = 0;
    // Stops at the first wrong byte, so little of another stream is read; the seek afterwards lets
    // the next reader begin at the start.
    for (uint8_t byte = 0; count < start.size() && stream.read(&byte, 1) == 1 && byte == uint8_t(start[count]);)
        ++count;
    stream.seek(0);
    return count == start.size();
}

bool hasFragments(const std::string &playlist)
{
    return playlist.find("#EXT-X-MAP:") != playlist.npos && playlist.find("#EXT-X-ENDLIST") != playlist.npos;
}

bool hasTimeLines(const std::string &playlist)
{
    constexpr char mark[] = "\n#EXT-X-DISCONTINUITY"; // another tag begins with it
    size_t end = playlist.find(mark);
    // In "#EXT-X-DISCONTINUITY-SEQUENCE:5" a hyphen follows the mark, so the search goes on behind
    // it.
    while (end != playlist.npos && playlist.compare(end += std::strlen(mark), 1, "-") == 0)
        end = playlist.find(mark, end);
    return end != playlist.npos && playlist.find("#EXT-X-ENDLIST") != playlist.npos;
}

std::string playlistFrom(const std::string &playlist, int64_t time, int64_t &start)
{
    if (playlist.find("#EXT-X-STREAM-INF:") != playlist.npos)
        return playlist; // its lines name further playlists
    std::istringstream lines(playlist);
    std::string rest;
    double end = 0; // of the segment that the line belongs to
    bool isLeftOut = true;
    unsigned long long offset = 0; // of the segment in its file
    // With segments of 4 s and a time of 5000, the first ends at 4000 and is left out. The second
    // ends at 8000, so it is kept and the start is 4000. If all end too early, only general tags
    // remain and the start is that of the last segment.
    for (std::string line; std::getline(lines, line);) {
        constexpr char duration[] = "#EXTINF:", range[] = "#EXT-X-BYTERANGE:";
        if (startsWith(line, duration)) {
            const double seconds = std::strtod(line.c_str() + std::strlen(duration), nullptr);
            const double length = seconds > 0 && seconds < 1e6 ? seconds * 1000 : 0; // it may be no number
            end += length;
            if (isLeftOut)
                start = int64_t(end - length);
            // Once a segment is kept, all that follow are, too.
            isLeftOut &= end <= double(time);
        }
        const bool isRange = startsWith(line, range);
        if (isRange) { // without an offset, it follows the one before, which may be left out
            char *rangeEnd = nullptr;
            const unsigned long long size = std::strtoull(line.c_str() + std::strlen(range), &rangeEnd, 10);
            // After "1000@0", a plain "500" is written as "500@1000". The offset also advances
            // over segments that are left out.
            if (*rangeEnd == '@')
                offset = std::strtoull(rangeEnd + 1, nullptr, 10);
            line = range + std::to_string(size) + '@' + std::to_string(offset);
            offset += size;
        }
        const bool isOfSegment = startsWith(line, duration) || isRange || (!line.empty() && line[0] != '#');
        if (!isOfSegment || !isLeftOut)
            rest += line + '\n';
    }
    return rest;
}

std::optional<std::string> readPlaylist(InputStream &stream)
{
    constexpr size_t longest = 16 << 20;
    std::string text;
    char buffer[32768];
    int size = 0;
    // A result of 0 is the end and a negative one a failure. When the limit ends the loop, the
    // size is still positive, so that gives nothing as well.
    while ((size = stream.read(reinterpret_cast<uint8_t *>(buffer), sizeof buffer)) > 0 && text.size() <= longest)
        text.append(buffer, size_t(size));
    return size == 0 ? std::optional(std::move(text)) : std::nullopt;
}

std::unique_ptr<InputStream> makeStream(std::string bytes)
{
    return std::make_unique<TextStream>(std::move(bytes));
}

std::unique_ptr<InputOpener> localFiles(const std::function<bool()> &isInterrupted)
{
    return std::make_unique<LocalFiles>(isInterrupted);
}

} // namespace media
