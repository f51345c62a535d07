#pragma once

#include <Pennock/Folders.h>

#include "cloudapi/transport/HttpClient.h"

#include <string>

// Files and folders for the whole client. The folders are those of <Pennock/Folders.h>.
namespace qv {

std::string GetExeFileName();
std::wstring GetExeFileNameW();

// On failure the string, or the old file, is unchanged.
bool ReadWholeFile(const std::string &path, std::string &text);
bool WriteWholeFile(const std::string &path, const std::string &text);

// HttpClient::DownLoadFile and its cancel.
int DownloadFile(const std::string &url, const std::string &file, HttpClient::Progress progress, void *userData);
void CancelDownloadFile();

} // namespace qv
