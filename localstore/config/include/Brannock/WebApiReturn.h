#pragma once

#include <Brannock/Export.h>

#include <cstdint>

// Lets programs observe the result codes of the service's web API, whoever called it.

using WebApiReturnCallBack = std::uint16_t (*)(std::int32_t code, void *user);

// Watchers stay until the process ends. They are installed before the first code is reported.
BRANNOCK_API void InstallCheckWebApiReturnCallBack(WebApiReturnCallBack callBack, void *user);

// Calls every watcher, in the order in which they came, on this thread.
BRANNOCK_API void CheckWebApiReturn(std::int32_t code);
