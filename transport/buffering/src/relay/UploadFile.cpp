#include "relay/UploadFile.h"

#include "common/Log.h"

#include <sys/stat.h>

#include <cerrno>
#include <cstring>

namespace KESH {

bool UploadFile::open(const std::string &path, const char *kind)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0 || !S_ISREG(status.st_mode)) {
        CORVANE_LOG("stat file %s failed.\n", path.c_str());
        return false;
    }
    m_size = status.st_size;
    m_offset = 0;
    if (m_size <= 0) {
        CORVANE_LOG("file size %lld invalid.\n", m_size);
        return false;
    }
    m_file.reset(std::fopen(path.c_str(), "rbe"));
    if (!m_file)
        CORVANE_LOG(" errno %d, error msg: %s, will break %s file opening.\n", errno, std::strerror(errno), kind);
    return isOpen();
}

std::string UploadFile::read(std::size_t count)
{
    std::string bytes(count, '\0');
    bytes.resize(std::fread(bytes.data(), 1, count, m_file.get()));
    m_offset += bytes.size();
    return bytes;
}

} // namespace KESH
