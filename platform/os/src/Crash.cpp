#include <PlatformOs/Crash.h>

#include "SignalSafeText.h"
#include "SignalStack.h"

#include <dirent.h>
#include <execinfo.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <ucontext.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstring>
#include <ctime>
#include <filesystem>

// `handleCrash` and all that it calls run in a signal handler, maybe while another thread holds the lock of the memory
// allocator or of the time zone. So they only make system calls; what needs more is prepared in a Plan.
namespace os {

namespace {

const int fatalSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};
const int hourSeconds = 3600;

struct Plan
{
    std::string folder;
    std::string programName;
    int keep;
    std::string fixedFile = {}; // when set, it replaces the dated file in `folder`
    std::time_t madeAt = std::time(nullptr);
    // The UTC offset for each hour of the coming year: a program may run across a daylight saving change.
    std::array<int, 366 * 24> zoneOffsets = {};
};

std::atomic<const Plan *> currentPlan{nullptr};

// The thread that writes the report; others that crash meanwhile wait for the end.
std::atomic<pid_t> reporter{0};

struct LocalTime
{
    std::uint64_t year, month, day, hour, minute, second;
};

LocalTime localTime(const Plan &plan)
{
    const std::time_t now = std::time(nullptr);
    const std::int64_t lastHour = plan.zoneOffsets.size() - 1;
    const std::int64_t hour = std::clamp<std::int64_t>((now - plan.madeAt) / hourSeconds, 0, lastHour);
    const std::int64_t local = now + plan.zoneOffsets[hour];

    // The days since March 1st of the year 0, in eras of 400 years, give the date of the Gregorian calendar.
    const std::int64_t days = local / 86400 + 719468;
    const std::int64_t dayOfEra = days % 146097;
    const std::int64_t yearOfEra = (dayOfEra - dayOfEra / 1460 + dayOfEra / 36524 - dayOfEra / 146096) / 365;
    const std::int64_t dayOfYear = dayOfEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    const std::int64_t monthFromMarch = (5 * dayOfYear + 2) / 153;
    const std::int64_t month = monthFromMarch < 10 ? monthFromMarch + 3 : monthFromMarch - 9;

    LocalTime time;
    time.year = yearOfEra + days / 146097 * 400 + (month <= 2 ? 1 : 0);
    time.month = month;
    time.day = dayOfYear - (153 * monthFromMarch + 2) / 5 + 1;
    time.hour = local / hourSeconds % 24;
    time.minute = local / 60 % 60;
    time.second = local % 60;
    return time;
}

void writeText(int file, const SignalSafeText &text)
{
    if (write(file, text.data(), text.size()) < 0)
        return; // there is no way to report this
}

bool isReport(const dirent64 &entry)
{
    const size_t length = strlen(entry.d_name);
    return entry.d_type != DT_DIR && length > 4 && strcmp(entry.d_name + length - 4, ".dmp") == 0;
}

// Removes the first report by name when there are `keep` already.
void makeRoom(int folder, int keep)
{
    alignas(dirent64) char entries[4096];
    char first[256] = "";
    int count = 0;
    for (ssize_t size; (size = getdents64(folder, entries, sizeof entries)) > 0;) {
        for (ssize_t at = 0; at < size;) {
            const auto *entry = reinterpret_cast<const dirent64 *>(entries + at);
            at += entry->d_reclen;
            if (!isReport(*entry))
                continue;
            if (count++ == 0 || strcmp(entry->d_name, first) < 0)
                strcpy(first, entry->d_name);
        }
    }
    if (count >= keep)
        unlinkat(folder, first, 0);
}

int createReport(const Plan &plan)
{
    if (!plan.fixedFile.empty())
        return open(plan.fixedFile.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);

    mkdir(plan.folder.c_str(), 0755);
    const int folder = open(plan.folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0)
        return -1;
    makeRoom(folder, plan.keep);

    const LocalTime now = localTime(plan);
    SignalSafeText name;
    name << plan.programName.c_str() << "-";
    name.decimal(now.year, 4).decimal(now.month, 2).decimal(now.day, 2) << "-";
    name.decimal(now.hour, 2).decimal(now.minute, 2).decimal(now.second, 2) << ".dmp";
    return openat(folder, name.data(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
}

void writeRegisters(int file, const ucontext_t &context)
{
#ifdef __x86_64__
    static const char *const names[] = {"r8",  "r9",  "r10", "r11", "r12", "r13", "r14", "r15", "rdi",
                                        "rsi", "rbp", "rbx", "rdx", "rax", "rcx", "rsp", "rip", "eflags"};
    for (size_t i = 0; i < std::size(names); ++i) {
        SignalSafeText line;
        line << names[i] << " ";
        writeText(file, line.hexadecimal(context.uc_mcontext.gregs[i]) << "\n");
    }
#else
    (void)file, (void)context; // the call stack has to do
#endif
}

void writeMemoryMap(int file)
{
    const int map = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    char part[4096];
    for (ssize_t size; (size = read(map, part, sizeof part)) > 0;) {
        if (write(file, part, size) != size)
            break;
    }
}

void writeReport(const Plan &plan, int signal, const siginfo_t &information, const ucontext_t &context)
{
    const int file = createReport(plan);
    if (file < 0)
        return;

    SignalSafeText head;
    head << plan.programName.c_str() << ", process " << getpid() << ", thread " << gettid() << "\n";
    head << "signal " << signal << ", SIG" << sigabbrev_np(signal);
    const bool isFault = information.si_code > 0; // else a process sent it, mostly this one by abort()
    if (isFault) {
        head << ", code " << information.si_code << ", address ";
        head.hexadecimal(reinterpret_cast<std::uintptr_t>(information.si_addr));
    } else {
        head << ", sent by process " << information.si_pid;
    }
    writeText(file, head << "\n\nRegisters\n");
    writeRegisters(file, context);

    writeText(file, SignalSafeText() << "\nMemory map\n");
    writeMemoryMap(file);

    writeText(file, SignalSafeText() << "\nCall stack\n");
    void *frames[100];
    backtrace_symbols_fd(frames, backtrace(frames, std::size(frames)), file);
    close(file);
}

void handleCrash(int signal, siginfo_t *information, void *context)
{
    pid_t writing = 0;
    if (reporter.compare_exchange_strong(writing, gettid())) {
        // Should the report get stuck, the process ends all the same.
        ::signal(SIGALRM, SIG_DFL);
        alarm(10);
        writeReport(*currentPlan, signal, *information, *static_cast<ucontext_t *>(context));
    }
    while (writing != 0 && writing != gettid())
        pause();

    // The signal is delivered again with its default action as soon as this handler returns, in the state of the crash,
    // as a debugger expects.
    ::signal(signal, SIG_DFL);
    tgkill(getpid(), gettid(), signal);
}

struct sigaction prepareHandler()
{
    void *frame;
    backtrace(&frame, 1); // its first call loads a library, which a handler must not
    installSignalStack();

    struct sigaction action = {};
    action.sa_sigaction = handleCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigfillset(&action.sa_mask);
    sigdelset(&action.sa_mask, SIGALRM);
    return action;
}

} // namespace

void writeReportOnCrash(const std::string &folder, const std::string &programName, int keep)
{
    auto *plan = new Plan{std::filesystem::absolute(folder), programName, keep};
    for (size_t hour = 0; hour < plan->zoneOffsets.size(); ++hour) {
        const std::time_t time = plan->madeAt + static_cast<std::time_t>(hour) * hourSeconds;
        std::tm local;
        plan->zoneOffsets[hour] = localtime_r(&time, &local) ? static_cast<int>(local.tm_gmtoff) : 0;
    }
    delete currentPlan.exchange(plan);

    const struct sigaction action = prepareHandler();
    for (const int signal : fatalSignals)
        sigaction(signal, &action, nullptr);
}

void writeFallbackReportOnCrash(const std::string &file)
{
    if (currentPlan)
        return;
    currentPlan = new Plan{"", std::filesystem::path(file).stem(), 1, file};

    const struct sigaction action = prepareHandler();
    for (const int signal : fatalSignals) {
        struct sigaction current = {};
        if (sigaction(signal, nullptr, &current) == 0 && current.sa_handler == SIG_DFL)
            sigaction(signal, &action, nullptr);
    }
}

} // namespace os
