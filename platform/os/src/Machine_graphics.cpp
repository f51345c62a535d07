#include <PlatformOs/Machine.h>

#include "SystemValues.h"

#include <cstdlib>
#include <fstream>

namespace os {

namespace {

// "card0" is an adapter, "card0-HDMI-A-1" one of its connectors.
bool isAdapter(const std::string &name)
{
    return name.compare(0, 4, "card") == 0 && name.find('-') == std::string::npos;
}

std::uint64_t bytesIn(const std::string &file)
{
    return std::strtoull(valueIn(file).c_str(), nullptr, 10);
}

// Lines such as `DRIVER=amdgpu` and `PCI_ID=1002:73BF` describe a device.
std::string deviceEvent(const std::string &device, const std::string &name)
{
    std::ifstream event(device + "/uevent");
    for (std::string line; std::getline(event, line);) {
        if (line.compare(0, name.size() + 1, name + "=") == 0)
            return line.substr(name.size() + 1);
    }
    return "";
}

} // namespace

std::vector<GraphicsAdapter> graphicsAdapters(const std::string &system)
{
    const std::string folder = system + "/class/drm/";
    std::vector<GraphicsAdapter> adapters;
    for (const std::string &name : namesIn(folder)) {
        if (!isAdapter(name))
            continue;
        const std::string device = folder + name + "/device";
        adapters.push_back({deviceEvent(device, "DRIVER") + " " + deviceEvent(device, "PCI_ID"),
                            bytesIn(device + "/mem_info_vram_total"), bytesIn(device + "/mem_info_gtt_total")});
    }
    return adapters;
}

} // namespace os
