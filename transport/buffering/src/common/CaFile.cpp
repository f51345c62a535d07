#include "common/CaFile.h"

#include "common/Log.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/Folders.h>

#include <mutex>

namespace KESH {

namespace {

std::mutex pathMutex; // guards storedPath()

std::string &storedPath()
{
    static auto *path = new std::string;
    return *path;
}

} // namespace

bool GenerateCafile(const std::string &folder)
{
    std::string certificates;
    for (const std::string &source : {os::systemCertificateFile(), deployment::extraCertificateFile()}) {
        std::string content;
        if (os::readFile(source, content))
            certificates += content + "\n";
    }
    const std::string path = folder + "/cert";
    const int length = static_cast<int>(certificates.size());
    if (folder.empty() || certificates.empty() || !os::replaceFile(path, certificates)) {
        CORVANE_LOG("generage cafile failed, file length:%d, read length:%d\n", 0, length);
        return false;
    }
    CORVANE_LOG("generage cafile success, length:%d\n", length);
    const std::lock_guard lock(pathMutex);
    storedPath() = path;
    return true;
}

std::string GetCafilePath()
{
    const std::lock_guard lock(pathMutex);
    return storedPath();
}

} // namespace KESH
