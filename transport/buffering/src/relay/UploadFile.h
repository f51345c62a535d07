#pragma once

#include <cstdio>
#include <memory>
#include <string>

namespace KESH {

// A file that is sent to the relay piece by piece.
class UploadFile
{
public:
    static constexpr std::size_t longestPath = 259;

    // Fails with a log line for a file that is missing, empty or unreadable. `kind` names it in the log.
    bool open(const std::string &path, const char *kind);
    void close() { m_file.reset(); }
    bool isOpen() const { return m_file != nullptr; }

    // Fewer bytes at the end of the file, or after a read error.
    std::string read(std::size_t count);

    long long size() const { return m_size; }
    long long offset() const { return m_offset; }

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE *)> m_file{nullptr, std::fclose};
    long long m_size = 0;
    long long m_offset = 0;
};

} // namespace KESH
