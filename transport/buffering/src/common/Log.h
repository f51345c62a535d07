#pragma once

// The library's own log, "corvane.log". Messages carry their line end; secrets in them are masked here.
namespace KESH {

void SetLogFilePath(const char *folder);
void SetLogSwitch(unsigned char on);
bool IsLogging();
void WriteLog(const char *file, const char *function, int line, const char *format, ...)
    __attribute__((format(printf, 4, 5)));

} // namespace KESH

#define CORVANE_LOG(...) (KESH::IsLogging() ? KESH::WriteLog(__FILE__, __func__, __LINE__, __VA_ARGS__) : void())
