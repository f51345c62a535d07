#include <Footage/Mp4Check.h>

#include <cstdio>
#include <cstdlib>

namespace footage {

int countVideoFrames(const std::string &file)
{
    setenv("CHECKED_FILE", file.c_str(), 1); // so that the shell does not interpret the name
    std::FILE *output = popen("ffmpeg -nostdin -v error -xerror -i \"$CHECKED_FILE\" -f null - && "
                              "ffprobe -v error -count_frames -select_streams v -of csv=p=0 "
                              "-show_entries stream=nb_read_frames \"$CHECKED_FILE\"",
                              "r");
    int count = -1;
    const bool isRead = std::fscanf(output, "%d", &count) == 1;
    return pclose(output) == 0 && isRead ? count : -1;
}

} // namespace footage
