#include <PlatformOs/LimitedFolder.h>

#include <algorithm>
#include <filesystem>
#include <vector>

namespace os {

namespace fs = std::filesystem;

void removeOldFiles(const std::string &folder, const std::string &ending, std::uint64_t maxBytes, std::size_t maxCount)
{
    struct File
    {
        fs::file_time_type written;
        std::uint64_t size;
        fs::path path;
    };
    std::vector<File> files;
    std::error_code error; // another program may clean up at the same time
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        std::error_code gone;
        if (entry->path().extension() != ending || !entry->is_regular_file(gone))
            continue;
        const File file{entry->last_write_time(gone), entry->file_size(gone), entry->path()};
        if (!gone)
            files.push_back(file);
    }
    std::sort(files.begin(), files.end(), [](const File &a, const File &b) { return a.written > b.written; });

    std::uint64_t total = 0;
    for (std::size_t i = 0; i < files.size(); ++i) {
        total += files[i].size;
        if (i > 0 && (i >= maxCount || total > maxBytes))
            fs::remove(files[i].path, error);
    }
}

} // namespace os
