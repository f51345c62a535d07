#include <Tervain/CaptureDump.h>

#include <Tervain/Paths.h>

#include <PlatformOs/Crash.h>
#include <PlatformOs/Folders.h>

namespace Base {

void CCaptureDump::StartGenerateMiniDump()
{
    constexpr int keptDumps = 3;
    os::writeReportOnCrash(os::writableFolder() + "/dump", GetTargetAppName(), keptDumps);
}

} // namespace Base
