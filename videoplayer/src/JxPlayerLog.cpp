/*
 * Buffers log lines in memory and lets one writer thread append them to a dated file. Callers
 * format a line and queue it under the mutex; the writer swaps the whole queue out, so that disk
 * writes happen without the lock. After a batch the writer also changes files when the day or the
 * size calls for it. StartLog opens the first file before the thread exists, and from then on the
 * handle and the names belong to that thread until it is joined.
 */
#include "JxPlayerLog.h"

#include <PlatformOs/LimitedFolder.h>
#include <PlatformOs/LocalTime.h>
#include <PlatformOs/Threads.h>
#include <Secrets/Mask.h>

#include <cstdarg>

namespace {

constexpr size_t maxLineLength = 1023;
constexpr size_t maxWaitingLines = 1024;

// A wall writes 64 logs at once. Each has one full file beside the current one.
constexpr long maxFileSize = 3 << 19;
constexpr std::uint64_t maxFolderSize = 200 << 20;

} // namespace

std::string PrintableUrl(const std::string &url)
{
    return secrets::mask(url.substr(0, url.find('?')));
}

std::string JxPlayerLog::MakePrefix()
{
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    // Adding 1000 and cutting the first digit pads the milliseconds to three places: 7 gives 1007,
    // then "007".
    return os::localTimeText("[%Y-%m-%d %H:%M:%S.", now.tv_sec) +
           std::to_string(1000 + now.tv_nsec / 1000000).substr(1) + "] Glimmet-V5.20 ";
}

void JxPlayerLog::WriteLog(const char *format, ...)
{
    char message[2 * maxLineLength];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(message, sizeof message, format, arguments);
    va_end(arguments);
    // Masking comes before the cut, so this cut cannot split a secret and hide it from the mask.
    // The newline is added last and survives in a line of full length.
    WriteLine((MakePrefix() + ' ' + secrets::mask(message)).substr(0, maxLineLength - 1) + '\n');
}

int JxPlayerLog::WriteLine(std::string line)
{
    const std::lock_guard lock(m_mutex);
    m_lines.push_back(std::move(line));
    // At 1024 lines the oldest 512 go, which bounds the memory while no writer takes them.
    if (m_lines.size() >= maxWaitingLines)
        m_lines.erase(m_lines.begin(), m_lines.begin() + maxWaitingLines / 2);
    m_changed.notify_one();
    return int(m_lines.size());
}

std::string JxPlayerLog::FileNameForToday() const
{
    return m_basePath + os::localTimeText("-%Y%m%d.log", std::time(nullptr));
}

bool JxPlayerLog::OpenFile()
{
    m_fileName = FileNameForToday();
    os::removeOldFiles(m_fileName.substr(0, m_fileName.rfind('/') + 1), ".log", maxFolderSize);
    // Append mode keeps what an earlier start wrote on the same day, and "e" closes the descriptor
    // on exec.
    m_file = std::fopen(m_fileName.c_str(), "ae");
    if (m_file)
        WriteLine("创建日志文件:[" + m_fileName + "]\n");
    return m_file;
}

void JxPlayerLog::StartLog(const std::string &basePath)
{
    if (const std::lock_guard lock(m_mutex); m_isRunning)
        return;
    // A writer that gave up after a failed file switch has ended but is still joinable, and
    // assigning to a joinable std::thread terminates the program.
    if (m_writer.joinable())
        m_writer.join();
    m_basePath = basePath;
    if (!OpenFile())
        return;
    // Taken only after OpenFile, which locks the same mutex through WriteLine.
    const std::lock_guard lock(m_mutex);
    m_isRunning = true;
    m_writer = os::startThread("player log", [this] { WriteLines(); });
}

void JxPlayerLog::StopLog()
{
    std::unique_lock lock(m_mutex);
    // With no writer nothing would take these lines. While one runs they stay, and it writes them
    // before it ends.
    if (!m_isRunning)
        m_lines.clear();
    m_isRunning = false;
    m_changed.notify_one();
    lock.unlock();
    if (m_writer.joinable())
        m_writer.join();
}

void JxPlayerLog::WriteLines()
{
    for (bool isRunning = true; isRunning;) {
        std::deque<std::string> lines;
        {
            std::unique_lock lock(m_mutex);
            m_changed.wait(lock, [this] { return !m_lines.empty() || !m_isRunning; });
            lines.swap(m_lines);
            // Read together with the swap, so lines queued before the stop are still written in
            // this last round.
            isRunning = m_isRunning;
        }
        for (const std::string &line : lines)
            std::fputs(line.c_str(), m_file);
        std::fflush(m_file);
        // After a failed switch m_file is null, so this path must not reach the fclose below.
        if (isRunning && !SwitchFile()) {
            const std::lock_guard lock(m_mutex);
            m_isRunning = false;
            return;
        }
    }
    std::fclose(m_file);
}

bool JxPlayerLog::SwitchFile()
{
    const bool isFull = std::ftell(m_file) > maxFileSize;
    if (!isFull && m_fileName == FileNameForToday())
        return true;
    std::fclose(m_file);
    // The rename has to precede OpenFile, which on the same day would open the full file again. It
    // replaces an earlier full file.
    if (isFull)
        std::rename(m_fileName.c_str(), (m_basePath + "-full.log").c_str());
    const bool isOpen = OpenFile();
    WriteLine((isOpen ? "日志文件创建成功:[" : "日志文件创建失败:[") + m_fileName + "]\n");
    return isOpen;
}
