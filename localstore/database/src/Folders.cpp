#include <Pennock/Folders.h>

#include <PlatformOs/Folders.h>

#include <QString>

namespace qv {

namespace {

std::wstring wide(const std::string &text)
{
    return QString::fromStdString(text).toStdWString();
}

std::string folderInUserData(const char *name)
{
    const std::string folder = os::userDataFolder() + "/" + name;
    os::makeFolder(folder, 0700);
    return folder + "/";
}

} // namespace

std::string GetModulePath()
{
    return os::programFolder();
}

std::wstring GetModulePathW()
{
    return wide(GetModulePath());
}

std::string GetModuleName()
{
    const std::string file = os::programFile();
    return file.substr(file.rfind('/') + 1);
}

std::wstring GetModuleNameW()
{
    return wide(GetModuleName());
}

std::string GetAppDataPath()
{
    return os::userDataFolder();
}

std::wstring GetAppDataPathW()
{
    return wide(GetAppDataPath());
}

std::string GetLogPath()
{
    return folderInUserData("log");
}

std::string GetDbPath()
{
    return folderInUserData("db");
}

std::string GetThumbnailPath()
{
    return folderInUserData("thumbnail");
}

bool ReadFileToString(const std::string &path, std::string &text)
{
    return os::readFile(path, text);
}

bool WriteStringToFile(const std::string &path, const std::string &text)
{
    return os::replaceFile(path, text);
}

} // namespace qv
