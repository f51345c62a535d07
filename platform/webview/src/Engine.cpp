#include <PlatformWebView/Engine.h>

#include "Libraries.h"
#include "Page.h"

#include <QtGlobal>

#include <dlfcn.h>
#include <unistd.h>

namespace webview {

namespace {

bool isStarted = false;

// Done while the program is loaded. Later it has threads, and one that reads a variable crashes when another adds one.
[[maybe_unused]] const bool isEnvironmentPrepared = [] {
    // The client runs without OpenGL, and the engine's sandbox refuses to run as root.
    qputenv("QT_QUICK_BACKEND", "software");
    // On the terminal it would report even the certificates that we accept.
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", "--disable-gpu --log-level=3 " + qgetenv("QTWEBENGINE_CHROMIUM_FLAGS"));
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    qputenv("force_s3tc_enable", "false"); // the engine sets it too, but a variable that exists stays where it is
    return true;
}();

void *backend()
{
    static void *const library = loadLibrary("libWebBackend.so");
    return library;
}

} // namespace

void loadEngine()
{
    backend();
}

void startEngine()
{
    createPageFunction();
}

void forgetSession()
{
    if (isStarted)
        reinterpret_cast<void (*)()>(dlsym(backend(), "forgetStorage"))();
}

CreatePage createPageFunction()
{
    static const CreatePage createPage = []() -> CreatePage {
        if (!backend())
            return nullptr;
        reinterpret_cast<void (*)()>(dlsym(backend(), "startBrowser"))();
        isStarted = true;
        return reinterpret_cast<CreatePage>(dlsym(backend(), "createPage"));
    }();
    return createPage;
}

} // namespace webview
