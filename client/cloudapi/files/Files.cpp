#include "cloudapi/files/Files.h"

namespace qv {

std::string GetExeFileName()
{
    return GetModuleName();
}

std::wstring GetExeFileNameW()
{
    return GetModuleNameW();
}

bool ReadWholeFile(const std::string &path, std::string &text)
{
    return ReadFileToString(path, text);
}

bool WriteWholeFile(const std::string &path, const std::string &text)
{
    return WriteStringToFile(path, text);
}

int DownloadFile(const std::string &url, const std::string &file, HttpClient::Progress progress, void *userData)
{
    return HttpClient::DownLoadFile(url, file, progress, userData);
}

void CancelDownloadFile()
{
    HttpClient::CancelDownLoad();
}

} // namespace qv
