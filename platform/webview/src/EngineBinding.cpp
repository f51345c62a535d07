/*
 * Fills the object's function pointers from a library that the deployment settings name. A single
 * missing function makes the result 0.
 */
#include <PlatformWebView/EngineBinding.h>

#include "Libraries.h"

#include <Deployment/Deployment.h>

#include <dlfcn.h>

int EngineBinding::initialize(const void *settings)
{
    void *library = webview::loadLibrary(deployment::text("webPages.engineLibrary"));
    if (!library)
        return 0;

    // Collected in a separate object, so that a missing function leaves the current pointers as
    // they were.
    EngineBinding resolved;
#define RESOLVE(Result, name, ...)                                                                                     \
    resolved.name.m_function = reinterpret_cast<Result (*)(__VA_ARGS__)>(dlsym(library, #name));                       \
    if (!resolved.name.m_function)                                                                                     \
        return 0;
    WEB_ENGINE_FUNCTIONS(RESOLVE)
#undef RESOLVE

    *this = resolved;
    wkeInitializeEx(settings);
    return 1;
}
