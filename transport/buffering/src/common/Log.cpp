/*
 * Formats, masks and shortens each message, then appends it to one log file that all threads
 * share. CORVANE_LOG and WriteLog first test two atomic flags, so a call costs little while
 * logging is off or no file is open. The text is built before the file's mutex is taken, which
 * then covers just the size check and the write.
 */
#include "common/Log.h"

#include "common/Clock.h"
#include "common/Strings.h"

#include <Secrets/Mask.h>

#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <mutex>

namespace KESH {

namespace {

constexpr std::size_t longestHead = 254;
constexpr std::size_t longestLine = 1022;
constexpr long largestFileMb = 50;
constexpr unsigned linesBetweenSizeChecks = 1000;

std::atomic<bool> isSwitchedOn{true};
// Follows LogFile::m_file, so that IsLogging needs no lock.
std::atomic<bool> hasFile{false};

class LogFile
{
public:
    // Never destroyed: streams that the client leaves running still log while the process exits.
    static LogFile &instance()
    {
        static auto *file = new LogFile;
        return *file;
    }

    void open(const std::string &path)
    {
        const std::lock_guard lock(m_mutex);
        m_path = path;
        // Appends to what earlier runs left; `e` keeps the descriptor from programs that this
        // process starts.
        reopen("a+be");
    }

    void write(const std::string &line)
    {
        const std::lock_guard lock(m_mutex);
        if (m_file && m_lineCount % linesBetweenSizeChecks == 0)
            emptyIfTooLarge();
        // Tested after the size check, because reopening may have failed and left no file.
        if (!m_file)
            return;
        std::fwrite(line.data(), 1, line.size(), m_file);
        // Hands the line to the system at once, so it survives a crash of the process.
        std::fflush(m_file);
        ++m_lineCount;
    }

private:
    void reopen(const char *mode)
    {
        if (m_file)
            std::fclose(m_file);
        m_file = std::fopen(m_path.c_str(), mode);
        hasFile = m_file != nullptr;
    }

    void emptyIfTooLarge()
    {
        struct stat status;
        // Above 52428800 bytes the file is emptied and started anew; no older part is kept.
        if (stat(m_path.c_str(), &status) == 0 && status.st_size > largestFileMb * 1024 * 1024)
            reopen("we");
    }

    std::mutex m_mutex; // guards all below
    std::string m_path;
    std::FILE *m_file = nullptr;
    std::uint64_t m_lineCount = 0;
};

} // namespace

void SetLogFilePath(const char *folder)
{
    if (folder)
        LogFile::instance().open(std::string(folder) + "/corvane.log");
}

void SetLogSwitch(unsigned char on)
{
    isSwitchedOn = on != 0;
}

bool IsLogging()
{
    return isSwitchedOn && hasFile;
}

void WriteLog(const char *file, const char *function, int line, const char *format, ...)
{
    if (!IsLogging())
        return;
    va_list arguments;
    va_start(arguments, format);
    const std::string message = FormatTextV(format, arguments);
    va_end(arguments);

    const Millis now = GetCurrentTimeMs();
    const char *slash = std::strrchr(file, '/');
    const std::string head = FormatText("[%s.%lld][tid:%d][%s:%s:%d]", FormatTimeMs(now).c_str(), now % 1000, gettid(),
                                        slash ? slash + 1 : file, function, line);
    // Masking comes first: a secret that is cut in half would not be recognised.
    std::string text = (head.substr(0, longestHead) + secrets::mask(message)).substr(0, longestLine);
    // The text is not empty here, as the head starts with a bracket.
    if (text.back() != '\n') {
        // Leaves room for the line end: a text of 1022 characters is cut to 1021 and ends up at
        // 1022 again.
        text.resize(std::min(text.size(), longestLine - 1));
        text += '\n';
    }
    LogFile::instance().write(text);
}

} // namespace KESH
