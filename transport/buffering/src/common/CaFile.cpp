/*
 * Joins the readable certificate files into one text, puts it in an anonymous memory file and
 * hands out its path under /proc/self/fd. The descriptor is opened once and then kept, guarded by
 * a mutex, so that the path stays the same when the certificates are generated again.
 */
#include "common/CaFile.h"

#include "common/Log.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/Folders.h>

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <mutex>

namespace KESH {

namespace {

std::mutex descriptorMutex; // guards `descriptor`
int descriptor = -1;

int createMemoryFile(const std::string &content)
{
    const int file = memfd_create("certificates", MFD_CLOEXEC);
    // A short write counts as failure, since a truncated list would lack certificates.
    if (file >= 0 && write(file, content.data(), content.size()) != static_cast<ssize_t>(content.size())) {
        close(file);
        return -1;
    }
    return file;
}

} // namespace

bool GenerateCafile()
{
    std::string certificates;
    for (const std::string &source : {os::systemCertificateFile(), deployment::extraCertificateFile()}) {
        std::string content;
        // A source that cannot be read is skipped. The line end keeps one file's last line apart
        // from the next file's first.
        if (os::readFile(source, content))
            certificates += content + "\n";
    }
    const int length = static_cast<int>(certificates.size());
    const int file = certificates.empty() ? -1 : createMemoryFile(certificates);
    if (file < 0) {
        CORVANE_LOG("generage cafile failed, file length:%d, read length:%d\n", 0, length);
        return false;
    }
    CORVANE_LOG("generage cafile success, length:%d\n", length);
    const std::lock_guard lock(descriptorMutex);
    if (descriptor < 0) {
        descriptor = file;
    } else {
        // Puts the new file behind the old number, so a path given out earlier now opens the new
        // content.
        dup3(file, descriptor, O_CLOEXEC); // streams may still hold the path
        close(file);
    }
    return true;
}

std::string GetCafilePath()
{
    const std::lock_guard lock(descriptorMutex);
    return descriptor < 0 ? std::string() : "/proc/self/fd/" + std::to_string(descriptor);
}

} // namespace KESH
