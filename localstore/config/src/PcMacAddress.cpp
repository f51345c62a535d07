#include "PcMacAddress.h"

#include <PlatformOs/Machine.h>

namespace qv {

std::string GetPcMacAddress()
{
    return "pc_" + os::machineIdentity();
}

} // namespace qv
