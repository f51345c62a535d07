#pragma once

#include <Tervain/Singleton.h>

// A library as the page bridge is one: loaded into the client, with a logger and singletons of its own.
namespace PageBridge {

struct Shared : Base::CSingleton<Shared>
{
};

__attribute__((visibility("default"))) void log(const char *text);
__attribute__((visibility("default"))) Shared *shared();

} // namespace PageBridge
