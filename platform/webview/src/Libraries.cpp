/*
 * Loads a library, preferring a copy that lies next to the binary with this code.
 */
#include "Libraries.h"

#include <QtDebug>

#include <dlfcn.h>

#include <filesystem>

namespace webview {

void *loadLibrary(const std::string &name)
{
    Dl_info self{};
    dladdr(reinterpret_cast<void *>(&loadLibrary), &self);
    const std::filesystem::path beside = std::filesystem::path(self.dli_fname).parent_path() / name;
    std::error_code ignored;
    // A name without a slash makes dlopen search the system's paths, while a full path names one
    // file.
    void *library = dlopen(std::filesystem::exists(beside, ignored) ? beside.c_str() : name.c_str(), RTLD_LAZY);
    if (!library)
        qWarning() << "Web pages cannot be shown:" << dlerror();
    return library;
}

} // namespace webview
