#include <PlatformOs/Desktop.h>
#include <PlatformOs/Folders.h>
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

// This program changes some variables for its own windows, pages and requests. Others get them as they were when it
// started: with ours, programs that use Qt would draw nothing where they need OpenGL, or have the wrong size.
void open(const std::string &address)
{
    std::string atStart;
    readFile("/proc/self/environ", atStart);
    atStart.insert(0, 1, '\0');

    std::vector<std::string> command{"env"}, formerValues;
    for (const std::string variable :
         {"QT_QPA_PLATFORM", "QT_XCB_GL_INTEGRATION", "QT_NO_FAST_MOVE", "QT_QUICK_BACKEND",
          "QT_AUTO_SCREEN_SCALE_FACTOR", "QT_SCREEN_SCALE_FACTORS", "QTWEBENGINE_CHROMIUM_FLAGS",
          "QTWEBENGINE_DISABLE_SANDBOX", "force_s3tc_enable", "RES_OPTIONS"}) {
        command.insert(command.end(), {"-u", variable});
        const size_t start = atStart.find('\0' + variable + '=');
        if (start != std::string::npos)
            formerValues.emplace_back(atStart.c_str() + start + 1);
    }
    command.insert(command.end(), formerValues.begin(), formerValues.end());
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
