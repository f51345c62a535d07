#pragma once

// Measures for how long the GUI thread does not come to its timers, and tells where it was when that takes too long.

#include "ClientDriver.h"

#include <PlatformOs/Folders.h>

#include <QElapsedTimer>
#include <QProcess>
#include <QTimer>

#include <dlfcn.h>
#include <execinfo.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

namespace driver {

// Milliseconds.
constexpr qint64 longestAcceptedStall = 50, samplingInterval = 4;

using Stack = std::vector<void *>; // return addresses, the innermost first

// The GUI thread copies its own stack in a signal handler.
class StackSampler
{
public:
    StackSampler()
    {
        void *frame = nullptr;
        backtrace(&frame, 1); // its first call loads a library, which a handler must not
        std::signal(SIGUSR2, [](int) {
            s_count = backtrace(s_frames, std::size(s_frames));
            s_isTaken = true;
        });
        inGui([this] {
            m_thread = pthread_self();
            m_schedule = "/proc/self/task/" + std::to_string(gettid()) + "/schedstat";
        });
    }

    // For how many milliseconds the thread has been ready to run while others had the processors.
    double waitedForProcessor() const
    {
        std::string statistics;
        os::readFile(m_schedule, statistics);
        return std::atof(statistics.c_str() + statistics.find(' ')) / 1e6;
    }

    Stack take() const
    {
        s_isTaken = false;
        pthread_kill(m_thread, SIGUSR2);
        while (!s_isTaken)
            std::this_thread::sleep_for(200us);
        const int ownFrames = 2;
        return Stack(s_frames + ownFrames, s_frames + std::max<int>(s_count, ownFrames));
    }

private:
    static inline void *s_frames[200];
    static inline std::atomic<int> s_count;
    static inline std::atomic<bool> s_isTaken;
    pthread_t m_thread;
    std::string m_schedule;
};

using Names = std::map<void *, std::string>;

// The functions' names, by one call of addr2line for each library.
inline Names namesOf(const std::vector<Stack> &stacks)
{
    std::map<std::string, std::map<std::string, std::vector<void *>>> places; // by library and offset
    Names names;
    for (const Stack &stack : stacks) {
        for (void *frame : stack) {
            Dl_info place;
            if (!names.emplace(frame, "?").second || !dladdr(frame, &place))
                continue;
            char offset[32];
            std::snprintf(offset, sizeof offset, "%#tx",
                          static_cast<char *>(frame) - static_cast<char *>(place.dli_fbase) - 1);
            places[place.dli_fname][offset].push_back(frame);
            names[frame] = place.dli_sname ? place.dli_sname : place.dli_fname;
        }
    }
    for (const auto &[library, offsets] : places) {
        QStringList arguments{"-Cfe", QString::fromStdString(library)};
        for (const auto &[offset, frames] : offsets)
            arguments << QString::fromStdString(offset);
        QProcess reader;
        reader.start("addr2line", arguments);
        reader.waitForFinished();
        for (const auto &[offset, frames] : offsets) {
            const std::string name = reader.readLine().trimmed().left(150).toStdString();
            reader.readLine(); // file and line, which release builds do not know
            for (void *frame : frames)
                names[frame] = name.empty() || name == "??" ? names[frame] : name;
        }
    }
    return names;
}

// Where the thread spent a stall, from the event loop inwards. A sample stands for four milliseconds.
struct CallTree
{
    int sampleCount = 0;
    std::map<std::string, CallTree> callees;

    void print(int fewestSamples, int depth = 0) const
    {
        for (const auto &[name, callee] : callees) {
            if (callee.sampleCount < fewestSamples)
                continue;
            std::printf("%*s%d %s\n", 2 * depth, "", callee.sampleCount, name.c_str());
            // A function that spends its time in one other is not worth a level of its own.
            callee.print(fewestSamples, depth + (callees.size() > 1));
        }
    }
};

struct Stall
{
    const char *phase;
    qint64 length = 0;
    double waitedForProcessor = 0; // part of it
    std::vector<Stack> samples;
};

inline std::vector<Stall> &longStalls()
{
    static std::vector<Stall> stalls;
    return stalls;
}

// The longest time for which the GUI thread does not come to its timers while `action` runs, in milliseconds.
template <typename Action>
double longestStall(const char *phase, Action action)
{
    static const StackSampler sampler;
    std::atomic<int> tickCount = 0;
    std::atomic<qint64> longestPause = 0; // between ticks, since the watch last asked
    QElapsedTimer sinceTick;              // used by the GUI thread only: the watch may itself run late
    std::unique_ptr<QTimer> timer;
    inGui([&] {
        sinceTick.start();
        timer = std::make_unique<QTimer>();
        timer->setTimerType(Qt::PreciseTimer);
        timer->callOnTimeout([&] {
            longestPause = std::max(longestPause.load(), sinceTick.restart());
            ++tickCount;
        });
        timer->start(5ms);
    });

    std::atomic<bool> isOver = false;
    qint64 longest = 0;
    std::thread watch([&] {
        while (!isOver) {
            QElapsedTimer time;
            time.start();
            Stall stall{phase, 0, -sampler.waitedForProcessor(), {}};
            for (const int before = tickCount; tickCount == before && !isOver; std::this_thread::sleep_for(1ms)) {
                // Not more often, as taking a sample holds the thread up too.
                if (time.elapsed() > 10 + samplingInterval * qint64(stall.samples.size()))
                    stall.samples.push_back(sampler.take());
            }
            stall.length = longestPause.exchange(0);
            longest = std::max(longest, stall.length);
            stall.waitedForProcessor += sampler.waitedForProcessor();
            if (stall.length > longestAcceptedStall)
                longStalls().push_back(std::move(stall));
        }
    });
    action();
    isOver = true;
    watch.join();
    inGui([&] {
        longest = std::max({longest, longestPause.load(), sinceTick.elapsed()});
        timer.reset();
    });
    return double(longest);
}

// One tree for all long stalls of a phase.
inline void printLongStalls()
{
    struct Phase
    {
        QStringList stalls;
        std::vector<Stack> samples;
    };
    std::map<std::string, Phase> phases;
    for (const Stall &stall : longStalls()) {
        Phase &phase = phases[stall.phase];
        phase.stalls << QString("%1 (%2)").arg(stall.length).arg(qRound(stall.waitedForProcessor));
        phase.samples.insert(phase.samples.end(), stall.samples.begin(), stall.samples.end());
    }
    for (auto &[name, phase] : phases) {
        std::printf("%s: the GUI thread was blocked for %s ms (in brackets: as no processor was free)\n", name.c_str(),
                    qPrintable(phase.stalls.join(", ")));
        Names names = namesOf(phase.samples);
        CallTree tree;
        for (const Stack &stack : phase.samples) {
            CallTree *node = &tree;
            for (auto frame = stack.rbegin(); frame != stack.rend(); ++frame) {
                node = &node->callees[names[*frame]];
                ++node->sampleCount;
            }
        }
        tree.print(std::max<int>(phase.samples.size() / 20, 2));
    }
    std::fflush(stdout);
}

} // namespace driver
