/*
 * Logs and hands out a singleton from within the bridge library.
 */
#include "PageBridge.h"

#include <Tervain/Logger.h>

void PageBridge::log(const char *text)
{
    Log::info("PageBridge::log", "{}", text);
}

PageBridge::Shared *PageBridge::shared()
{
    return Shared::GetInstance();
}
