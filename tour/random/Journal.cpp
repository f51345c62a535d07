/*
 * Runs the clients of a random run one after another, with a common journal in shared memory.
 * superviseClients() maps it and forks; the child returns and records its actions with
 * nextAction() and then describe(), while the parent waits. A successful exit leads to the next
 * client until the run is finished or its time is over; any other exit prints the last actions and
 * ends the run.
 */
#include "random/Journal.h"

#include <PlatformOs/Folders.h>

#include <QDir>

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iostream>

#include <csignal>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace tour::journal {

namespace {

constexpr unsigned shownActions = 40;

// The texts lie in fixed arrays within the struct, as a string's heap memory would belong to one
// process only.
struct Journal
{
    unsigned seed;
    Clock::duration length;
    Clock::time_point start; // of the first action: it takes a while to start the client
    int clients;
    std::atomic<unsigned> actions;
    std::atomic<bool> isFinished;
    std::array<char[300], shownActions> texts;
};

Journal *journal = nullptr;

double numberFrom(const char *variable, double otherwise)
{
    const char *const text = std::getenv(variable);
    return text ? std::atof(text) : otherwise;
}

void printCrashReports()
{
    const QDir folder(QString::fromStdString(os::writableFolder() + "/dump"));
    for (const QString &name : folder.entryList({"*.dmp"}, QDir::Files)) {
        std::string report;
        os::readFile(folder.filePath(name).toStdString(), report);
        // Prints the first paragraph and the call stack. Without a call stack find() gives npos,
        // and the limit to the size makes the second part empty where substr() would throw.
        std::cout << report.substr(0, report.find("\n\n"))
                  << report.substr(std::min(report.find("\nCall stack"), report.size()));
    }
}

void printFailure(int status)
{
    printCrashReports();
    if (WIFSIGNALED(status))
        std::cout << "The client was ended by the signal " << strsignal(WTERMSIG(status)) << ".\n";
    std::cout << "The last actions:\n";
    const unsigned count = journal->actions;
    // The texts form a ring: after 100 actions this prints numbers 61 to 100, from slots 20 to 39
    // and then 0 to 19.
    for (unsigned i = count - std::min(count, shownActions); i < count; ++i)
        std::cout << i + 1 << ". " << journal->texts[i % shownActions] << '\n';
    std::cout << "Repeat them with DORVIK_RANDOM_SEED=" << journal->seed << std::endl;
}

} // namespace

void superviseClients()
{
    void *memory = mmap(nullptr, sizeof(Journal), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) {
        std::perror("mmap");
        std::_Exit(EXIT_FAILURE);
    }
    journal = new (memory) Journal{};
    journal->seed = unsigned(numberFrom("DORVIK_RANDOM_SEED", 1));
    // A third of a minute, 20 seconds, unless the variable says otherwise.
    const std::chrono::duration<double, std::ratio<60>> minutes(numberFrom("DORVIK_RANDOM_MINUTES", 1.0 / 3));
    journal->length = std::chrono::duration_cast<Clock::duration>(minutes);

    for (;;) {
        ++journal->clients;
        const pid_t client = fork();
        if (client == 0) {
            // The client is killed when the process that watches it dies, so none is left behind.
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            return;
        }
        int status = 0;
        if (client < 0 || waitpid(client, &status, 0) != client) {
            std::perror("The client cannot be started");
            std::_Exit(EXIT_FAILURE);
        }
        const bool isSuccess = WIFEXITED(status) && WEXITSTATUS(status) == EXIT_SUCCESS;
        if (!isSuccess)
            printFailure(status);
        if (!isSuccess || journal->isFinished || isTimeOver()) {
            std::cout << "Seed " << journal->seed << ": " << journal->actions << " actions in " << journal->clients
                      << " clients." << std::endl;
            std::_Exit(isSuccess ? EXIT_SUCCESS : EXIT_FAILURE);
        }
    }
}

unsigned seed()
{
    return journal->seed;
}

bool isTimeOver()
{
    // Before the first action the start is not set, so the time cannot be over.
    return journal->actions > 0 && Clock::now() > journal->start + journal->length;
}

unsigned nextAction()
{
    if (journal->actions == 0)
        journal->start = Clock::now();
    // The slot may hold the text of 40 actions ago. An action that ends before describe() is then
    // printed without text.
    journal->texts[journal->actions % shownActions][0] = '\0';
    return ++journal->actions;
}

void describe(const QString &action)
{
    const QByteArray text = action.simplified().toUtf8();
    const std::chrono::duration<double> time = Clock::now() - journal->start;
    auto &line = journal->texts[(journal->actions - 1) % shownActions];
    std::snprintf(line, sizeof line, "%6.1f s  %s", time.count(), text.constData());
}

void finish()
{
    journal->isFinished = true;
}

} // namespace tour::journal
