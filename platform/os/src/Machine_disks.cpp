#include <PlatformOs/Machine.h>

#include "SystemValues.h"

#include <mntent.h>
#include <sys/statvfs.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <set>

namespace os {

using Kind = Disk::Kind;

namespace {

bool startsWith(const std::string &text, const std::string &start)
{
    return text.compare(0, start.size(), start) == 0;
}

bool isNetworkFileSystem(const std::string &type)
{
    static const std::set<std::string> types = {"nfs", "nfs4", "cifs", "smb3", "ceph", "fuse.sshfs", "fuse.davfs"};
    return types.count(type) != 0;
}

// The drive that a device belongs to: "sda" for "sda1". Mapped devices (encrypted ones, volume groups) are their own.
std::string driveOf(const std::string &device)
{
    std::error_code error;
    const std::filesystem::path described = std::filesystem::canonical("/sys/class/block/" + device, error);
    const bool isPartition = std::filesystem::exists(described / "partition", error);
    return isPartition ? described.parent_path().filename() : described.filename();
}

Kind kindOfDrive(const std::string &drive)
{
    if (startsWith(drive, "sr"))
        return Kind::Optical;
    if (startsWith(drive, "ram") || startsWith(drive, "zram"))
        return Kind::Memory;
    return valueIn("/sys/block/" + drive + "/removable") == "1" ? Kind::Removable : Kind::Hard;
}

Disk mountedDisk(const std::string &folder, Kind kind)
{
    Disk disk;
    disk.folder = folder;
    disk.kind = kind;
    struct statvfs space;
    disk.isReady = statvfs(folder.c_str(), &space) == 0;
    if (disk.isReady) {
        disk.total = std::uint64_t(space.f_blocks) * space.f_frsize;
        disk.available = std::uint64_t(space.f_bavail) * space.f_frsize;
    }
    return disk;
}

} // namespace

std::vector<Disk> disks()
{
    std::vector<Disk> disks;
    std::set<std::string> devices, drives; // already listed; a device may be mounted in several places

    const std::unique_ptr<FILE, int (*)(FILE *)> mounts(setmntent("/proc/self/mounts", "r"), endmntent);
    mntent entry;
    char texts[16 * 1024];
    while (mounts && getmntent_r(mounts.get(), &entry, texts, sizeof texts)) {
        const std::string device = entry.mnt_fsname, folder = entry.mnt_dir;
        const bool isLocal = startsWith(device, "/dev/") && !startsWith(device, "/dev/loop");
        const bool isNetwork = isNetworkFileSystem(entry.mnt_type);
        if ((!isLocal && !isNetwork) || !devices.insert(device).second)
            continue;
        const std::string drive = isLocal ? driveOf(std::filesystem::path(device).filename()) : std::string();
        drives.insert(drive);
        disks.push_back(mountedDisk(folder, isNetwork ? Kind::Network : kindOfDrive(drive)));
    }

    // In a container the root is no device, or not mounted at all, yet it is the disk that programs there see.
    if (std::none_of(disks.begin(), disks.end(), [](const Disk &disk) { return disk.folder == "/"; }))
        disks.insert(disks.begin(), mountedDisk("/", Kind::Hard));

    for (const std::string &drive : namesIn("/sys/block")) {
        if (valueIn("/sys/block/" + drive + "/removable") == "1" && drives.count(drive) == 0)
            disks.push_back({"", kindOfDrive(drive), false, 0, 0});
    }
    return disks;
}

} // namespace os
