#pragma once

#include <Tervain/Singleton.h>

// A library that, like the page bridge, is loaded into the client and has its own logger and singletons.
namespace PageBridge {

struct Shared : Base::CSingleton<Shared>
{
};

__attribute__((visibility("default"))) void log(const char *text);
__attribute__((visibility("default"))) Shared *shared();

} // namespace PageBridge
