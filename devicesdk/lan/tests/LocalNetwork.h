#pragma once

#include <arpa/inet.h>
#include <net/if.h>
#include <net/route.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>

constexpr char localAddress[] = "192.168.7.2";

// Moves the calling thread, with the threads that it starts later, into a new network of one machine. There the machine
// hears its own broadcasts and multicasts, and all ports are free. Returns false when the system forbids it.
inline bool enterLocalNetwork()
{
    if (unshare(CLONE_NEWNET) != 0 && unshare(CLONE_NEWUSER | CLONE_NEWNET) != 0)
        return false;
    char name[] = "lo";
    ifreq flags{}, address{};
    std::strcpy(flags.ifr_name, "lo");
    std::strcpy(address.ifr_name, "lo:1");
    flags.ifr_flags = IFF_UP;
    auto &inet = reinterpret_cast<sockaddr_in &>(address.ifr_addr);
    inet.sin_family = AF_INET;
    inet.sin_addr.s_addr = inet_addr(localAddress);
    rtentry everywhere{};
    everywhere.rt_dst.sa_family = everywhere.rt_genmask.sa_family = AF_INET;
    everywhere.rt_flags = RTF_UP;
    everywhere.rt_dev = name;
    const int descriptor = socket(AF_INET, SOCK_DGRAM, 0);
    const bool isUp = ioctl(descriptor, SIOCSIFFLAGS, &flags) == 0 && ioctl(descriptor, SIOCSIFADDR, &address) == 0 &&
                      ioctl(descriptor, SIOCADDRT, &everywhere) == 0;
    close(descriptor);
    return isUp;
}
