#include <PlatformOs/Desktop.h>
#include <PlatformOs/Processes.h>

#include <filesystem>
#include <thread>
#include <vector>

namespace os {

namespace {

std::string fileAddress(const std::string &file)
{
    static const char plain[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-_.~/";
    static const char digits[] = "0123456789ABCDEF";
    std::string address = "file://";
    for (const unsigned char character : file) {
        if (std::string_view(plain).find(character) != std::string_view::npos)
            address += character;
        else
            address += {'%', digits[character >> 4], digits[character & 15]};
    }
    return address;
}

// Returns false unless the program reports success.
bool run(std::vector<std::string> command)
{
    StartedProgram program;
    return program.start(std::move(command)) == 0 && program.waitForEnd(-1) && program.hasSucceeded();
}

// Without the variables that this program has set for its own windows and pages: other programs that use Qt would draw
// nothing where they need OpenGL.
void open(const std::string &address)
{
    std::vector<std::string> command{"env"};
    for (const char *variable : {"QT_QPA_PLATFORM", "QT_XCB_GL_INTEGRATION", "QT_NO_FAST_MOVE", "QT_QUICK_BACKEND",
                                 "QTWEBENGINE_CHROMIUM_FLAGS", "QTWEBENGINE_DISABLE_SANDBOX", "force_s3tc_enable"})
        command.insert(command.end(), {"-u", variable});
    command.insert(command.end(), {"xdg-open", address});
    run(std::move(command));
}

void show(const std::filesystem::path &file)
{
    const bool isShown = run({"dbus-send", "--session", "--print-reply", "--dest=org.freedesktop.FileManager1",
                              "/org/freedesktop/FileManager1", "org.freedesktop.FileManager1.ShowItems",
                              "array:string:" + fileAddress(file), "string:"});
    if (!isShown)
        open(file.parent_path());
}

} // namespace

void openOnDesktop(const std::string &url)
{
    std::thread(open, url).detach();
}

bool showInFileManager(const std::string &file)
{
    std::error_code error;
    const std::filesystem::path path = std::filesystem::absolute(file, error).lexically_normal();
    if (!std::filesystem::exists(path, error))
        return false;
    std::thread(show, path).detach();
    return true;
}

} // namespace os
