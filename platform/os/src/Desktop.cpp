#include <PlatformOs/Desktop.h>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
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

// Runs a program without a shell, its output unseen, and waits for its end. False unless it reports success.
bool run(std::vector<std::string> command)
{
    std::vector<char *> arguments;
    for (std::string &argument : command)
        arguments.push_back(argument.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
    pid_t process = 0;
    const int error = posix_spawnp(&process, arguments[0], &actions, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error != 0)
        return false;

    int status = 0;
    while (waitpid(process, &status, 0) < 0) {
        if (errno != EINTR)
            return false;
    }
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

void show(const std::filesystem::path &file)
{
    const bool isShown = run({"dbus-send", "--session", "--print-reply", "--dest=org.freedesktop.FileManager1",
                              "/org/freedesktop/FileManager1", "org.freedesktop.FileManager1.ShowItems",
                              "array:string:" + fileAddress(file), "string:"});
    if (!isShown)
        run({"xdg-open", file.parent_path()});
}

} // namespace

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
