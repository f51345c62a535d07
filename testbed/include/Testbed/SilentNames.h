#pragma once

#include <dlfcn.h>
#include <netdb.h>
#include <unistd.h>

#include <string_view>

// A name server that does not respond: in a test program with this header in one of its files, every lookup of a name
// that ends in ".silent" hangs for a minute. Needs no library.
extern "C" __attribute__((visibility("default"))) int getaddrinfo(const char *name, const char *service,
                                                                  const addrinfo *hints, addrinfo **result)
{
    constexpr std::string_view ending = ".silent";
    const std::string_view text(name ? name : "");
    const bool isLookup = !hints || !(hints->ai_flags & AI_NUMERICHOST);
    if (isLookup && text.size() > ending.size() && text.substr(text.size() - ending.size()) == ending)
        sleep(60);
    static const auto system = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return system(name, service, hints, result);
}
