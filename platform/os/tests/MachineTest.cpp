#include <PlatformOs/Folders.h>
#include <PlatformOs/Machine.h>

#include "ChildProcess.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <list>
#include <set>

namespace fs = std::filesystem;
using Kind = os::NetworkAdapter::Kind;

namespace {

// A folder that describes devices as the kernel does in /sys.
class DescribedDevices
{
public:
    std::string folder() const { return m_folder; }

    void write(const fs::path &file, const std::string &value)
    {
        fs::create_directories((m_folder / file).parent_path());
        std::ofstream(m_folder / file) << value << "\n";
    }

    void addAdapter(const std::string &name, const std::string &bus, const std::string &address,
                    bool isWireless = false)
    {
        const fs::path adapter = "class/net/" + name;
        write(adapter / "address", address);
        write(adapter / "ifindex", std::to_string(++m_adapters));
        if (isWireless)
            fs::create_directories(m_folder / adapter / "phy80211");
        if (!bus.empty()) {
            fs::create_directories(m_folder / adapter / "device");
            fs::create_directory_symlink("../../../../bus/" + bus, m_folder / adapter / "device/subsystem");
        }
    }

private:
    fs::path m_folder = os::writableFolder() + "/sys";
    int m_adapters = 0;
};

} // namespace

TEST(Machine, TellsAdaptersApartByTheirBus)
{
    DescribedDevices devices;
    devices.addAdapter("zlan", "pci", "00:1b:21:00:00:01");
    devices.addAdapter("usblan", "usb", "00:1b:21:00:00:02");
    devices.addAdapter("awlan", "pci", "00:1b:21:00:00:03", true);
    devices.addAdapter("bnep", "bluetooth", "00:1b:21:00:00:04");
    devices.addAdapter("bridge", "", "00:00:00:00:00:00");
    devices.addAdapter("guest", "virtio", "00:1b:21:00:00:06");

    std::string found;
    for (const os::NetworkAdapter &adapter : os::networkAdapters(devices.folder()))
        found += adapter.name + " " + std::to_string(int(adapter.kind)) + " " + adapter.hardwareAddress + "\n";
    EXPECT_EQ(found, "zlan 0 001b21000001\n"
                     "usblan 3 001b21000002\n"
                     "awlan 1 001b21000003\n"
                     "bnep 2 001b21000004\n"
                     "bridge 3 \n"
                     "guest 0 001b21000006\n");
}

TEST(Machine, IsNamedByItsBestAdapter)
{
    DescribedDevices devices;
    const auto identity = [&] { return os::machineIdentity(devices.folder()); };

    devices.addAdapter("usblan", "usb", "00:1b:21:00:00:01");
    const std::string made = identity();
    EXPECT_EQ(made.size(), 12u);
    EXPECT_EQ(identity(), made);

    devices.addAdapter("guest", "virtio", "52:54:00:00:00:02");
    EXPECT_EQ(identity(), made) << "another virtual machine may have the same address";

    devices.addAdapter("bnep", "bluetooth", "00:1b:21:00:00:03");
    EXPECT_EQ(identity(), "001b21000003");
    devices.addAdapter("wlan", "pci", "00:1b:21:00:00:04", true);
    EXPECT_EQ(identity(), "001b21000004");
    devices.addAdapter("lan", "pci", "00:1b:21:00:00:05");
    devices.addAdapter("alan", "pci", "00:1b:21:00:00:06");
    EXPECT_EQ(identity(), "001b21000005");
}

TEST(Machine, HasOneMadeIdentityHoweverManyProcessesAskFirst)
{
    const std::string results = os::writableFolder() + "/results";
    ASSERT_TRUE(os::makeFolder(results));
    {
        std::list<ChildProcess> processes;
        for (int i = 0; i < 16; ++i)
            processes.emplace_back(
                [&] { os::replaceFile(results + "/" + std::to_string(i), os::machineIdentity("/none")); });
        for (ChildProcess &process : processes)
            process.waitForEnd();
    }
    std::set<std::string> identities = {os::machineIdentity("/none")};
    for (int i = 0; i < 16; ++i) {
        std::string identity;
        ASSERT_TRUE(os::readFile(results + "/" + std::to_string(i), identity));
        identities.insert(identity);
    }
    EXPECT_EQ(identities.size(), 1u);
}

TEST(Machine, ListsGraphicsAdapters)
{
    DescribedDevices devices;
    devices.write("class/drm/card0/device/uevent", "DRIVER=amdgpu\nPCI_CLASS=30000\nPCI_ID=1002:73BF");
    devices.write("class/drm/card0/device/mem_info_vram_total", "17163091968");
    devices.write("class/drm/card0-HDMI-A-1/status", "connected");
    devices.write("class/drm/renderD128/device/uevent", "DRIVER=amdgpu");

    const auto adapters = os::graphicsAdapters(devices.folder());
    ASSERT_EQ(adapters.size(), 1u);
    EXPECT_EQ(adapters[0].description, "amdgpu 1002:73BF");
    EXPECT_EQ(adapters[0].dedicatedVideoMemory, 17163091968u);
}

TEST(Machine, DescribesTheOneItRunsOn)
{
    const os::SystemVersion version = os::systemVersion();
    EXPECT_NE(version.name, "");
    EXPECT_THAT(version.version, testing::MatchesRegex("[0-9]+\\.[0-9]+"));

    os::Memory memory;
    ASSERT_TRUE(os::readMemory(memory));
    EXPECT_GT(memory.available, 0u);
    EXPECT_GT(memory.total, memory.available);

    const auto disks = os::disks();
    const auto root = std::find_if(disks.begin(), disks.end(), [](const os::Disk &disk) { return disk.folder == "/"; });
    ASSERT_NE(root, disks.end());
    EXPECT_TRUE(root->isReady);
    EXPECT_GT(root->total, root->available);

    const os::ProcessorTimes before = os::processorTimes();
    while (os::processorTimes().user + os::processorTimes().busyKernel == before.user + before.busyKernel)
        ; // this loop itself makes them grow
    EXPECT_GE(os::processorTimes().idle, before.idle);
}
