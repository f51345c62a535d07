/*
 * Checks recorded files for tests, mostly by running ffmpeg or ffprobe through outputOf and
 * parsing what they print. A failed command gives empty output, which becomes -1, an empty list or
 * false. The duration in the header is read directly from the file's bytes. FileSizeLimit makes
 * writes fail beyond a size for as long as it lives.
 */
#include <Footage/Mp4Check.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <sstream>

namespace footage {
namespace {

// The output of a command that names the file as $CHECKED_FILE; empty when it fails.
std::string outputOf(const std::string &command, const std::string &file)
{
    setenv("CHECKED_FILE", file.c_str(), 1); // so that the shell does not interpret the name
    std::FILE *pipe = popen(command.c_str(), "r");
    std::string output;
    // An int can tell the end of the output from a byte of 255, which a char could not.
    for (int byte; (byte = std::fgetc(pipe)) != EOF;)
        output += char(byte);
    return pclose(pipe) == 0 ? output : "";
}

} // namespace

int countVideoFrames(const std::string &file)
{
    // The first command decodes the whole file and fails on an error, so the frames are counted
    // only in a file that decodes throughout.
    const std::string count = outputOf("ffmpeg -nostdin -v error -xerror -i \"$CHECKED_FILE\" -f null - && "
                                       "ffprobe -v error -count_frames -select_streams v -of csv=p=0 "
                                       "-show_entries stream=nb_read_frames \"$CHECKED_FILE\"",
                                       file);
    return count.empty() ? -1 : std::atoi(count.c_str());
}

int durationOf(const std::string &file)
{
    const std::string seconds =
        outputOf("ffprobe -v error -of csv=p=0 -show_entries format=duration \"$CHECKED_FILE\"", file);
    return seconds.empty() ? -1 : int(std::atof(seconds.c_str()) * 1000);
}

int durationInHeaderOf(const std::string &file)
{
    std::ifstream stream(file, std::ios::binary);
    // Only the first 1000 bytes are searched, so a header that follows the media data gives -1.
    std::string start(1000, '\0');
    stream.read(start.data(), start.size());
    const std::size_t header = start.find("mvhd");
    if (header == start.npos)
        return -1;
    const auto number = [&](std::size_t offset) {
        unsigned value = 0;
        for (std::size_t i = 0; i < 4; ++i)
            value = value << 8 | std::uint8_t(start.at(header + offset + i));
        return value;
    };
    // Counted from the name of the box, the units per second are at 16 and the duration at 20, as
    // in version 0 of the box. 4800 units at 600 per second give 8000 ms.
    return int(number(20) * 1000.0 / number(16));
}

std::vector<int> keyFrameTimesOf(const std::string &file)
{
    std::istringstream packets(outputOf("ffprobe -v error -select_streams v -of csv=p=0 "
                                        "-show_entries packet=pts_time,flags \"$CHECKED_FILE\"",
                                        file));
    std::vector<int> times;
    for (std::string packet; std::getline(packets, packet);) {
        // A line such as "2.000000,K__" is a key frame at 2000 ms; atof stops at the comma.
        if (packet.find(",K") != std::string::npos)
            times.push_back(int(std::atof(packet.c_str()) * 1000));
    }
    return times;
}

std::vector<int> beepTimesOf(const std::string &file)
{
    // The filter reports through the log on stderr, hence the redirection and no lowered log
    // level. A beep is found as the end of at least 0.3 seconds of silence, so one without such a
    // pause before it is not listed.
    std::istringstream lines(outputOf("ffmpeg -nostdin -i \"$CHECKED_FILE\" -map 0:a "
                                      "-af silencedetect=noise=-25dB:duration=0.3 -f null - 2>&1",
                                      file));
    std::vector<int> times;
    const std::string marker = "silence_end: ";
    for (std::string line; std::getline(lines, line);) {
        if (const std::size_t found = line.find(marker); found != std::string::npos)
            times.push_back(int(std::atof(line.c_str() + found + marker.size()) * 1000));
    }
    return times;
}

bool showsWaterMark(const std::string &file, std::int64_t seconds)
{
    const std::string corner = "crop=240:24:0:0 -frames 1 -pix_fmt gray -f rawvideo -";
    const std::string shown = outputOf("ffmpeg -nostdin -v error -i \"$CHECKED_FILE\" -vf " + corner, file);
    // Draws the expected time on black as a reference and cuts out the same corner. Here
    // CHECKED_FILE names the font. Both outputs have one byte per pixel, 240 * 24 = 5760 in all.
    const std::string wanted =
        outputOf("ffmpeg -nostdin -v error -f lavfi -i color=black:640x360 -vf \"drawtext=fontfile=$CHECKED_FILE:"
                 "fontcolor=white:fontsize=18:y=4:text='%{pts\\:localtime\\:" +
                     std::to_string(seconds) + "}'\"," + corner,
                 waterMarkFont);
    if (shown.empty() || shown.size() != wanted.size())
        return false;
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        // Only pixels that are almost white in the reference count, so it does not matter what the
        // video shows behind the text. The lower bound of 200 leaves room for compression losses.
        if (std::uint8_t(wanted[i]) > 240 && std::uint8_t(shown[i]) < 200)
            return false;
    }
    return true;
}

FileSizeLimit::FileSizeLimit(std::size_t size)
{
    // The default action of this signal ends the process. When it is ignored, a write beyond the
    // limit returns an error instead.
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &m_previous);
    // Only the soft limit changes. A lowered hard limit could not be raised again by an ordinary
    // process in the destructor.
    const rlimit limit{size, m_previous.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
}

FileSizeLimit::~FileSizeLimit()
{
    setrlimit(RLIMIT_FSIZE, &m_previous);
}

} // namespace footage
