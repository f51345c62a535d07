#include "base/thread.h"

#include <PlatformOs/Crash.h>
#include <PlatformOs/Folders.h>

namespace KESHP2P {

namespace {

// What happens when the library is loaded.
struct libraryLoad
{
    libraryLoad()
    {
        const std::string program = os::programFile();
        os::writeFallbackReportOnCrash(os::writableFolder() + program.substr(program.rfind('/')) + ".0.dmp");
        loadingThread.makeCurrent();
    }

    KESHBase::thread loadingThread;
} onLoad;

} // namespace

} // namespace KESHP2P
