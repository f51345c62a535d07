#include "streams/PlayerModuleConfig.h"

#include <PlatformOs/Folders.h>

namespace qv {

QvPlayerModuleConfig &GetPlayerModuleConfig()
{
    // Never destroyed: threads of the stream buffer may run until the process ends.
    static auto *const config = new QvPlayerModuleConfig;
    return *config;
}

std::string GetProgramFolder()
{
    return os::programFolder();
}

std::string GetCertificatePath()
{
    return GetProgramFolder() + "/bundle/certificate.crt";
}

std::string GetCloudIniPath()
{
    return GetProgramFolder() + "/bundle/cloud_pro.ini";
}

int ProcessDeviceEncryptInfo(std::string, std::string, std::string, std::string, std::string)
{
    return 1;
}

} // namespace qv
