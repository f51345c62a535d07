// The main routine of every benchmark program: after Google Benchmark's own table it prints how "<what>/ours"
// compares with its baseline "<what>/plain" of the same run.

#include <benchmark/benchmark.h>

#include <cstdio>
#include <map>
#include <string>

namespace {

class RatioReporter : public benchmark::ConsoleReporter
{
public:
    void ReportRuns(const std::vector<Run> &runs) override
    {
        ConsoleReporter::ReportRuns(runs);
        for (const Run &run : runs) {
            // With repetitions the median is reported after the single runs and replaces their
            // times. Failed runs are left out, so a pair with a failed half prints no ratio.
            if (!run.error_occurred && (run.run_type == Run::RT_Iteration || run.aggregate_name == "median"))
                m_seconds[run.run_name.function_name] = run.GetAdjustedRealTime();
        }
    }

    // Runs once all benchmarks are done, so the order in which a pair runs does not matter.
    void Finalize() override
    {
        for (const auto &[name, ours] : m_seconds) {
            const std::size_t slash = name.rfind("/ours");
            if (slash == std::string::npos)
                continue;
            // For "copy/ours" this is "copy", whose baseline is "copy/plain". If plain takes 30
            // and ours 12, the line says 2.50 times. Both must be measured in the same time unit.
            const std::string what = name.substr(0, slash);
            const auto plain = m_seconds.find(what + "/plain");
            if (plain != m_seconds.end())
                std::printf("%s: %.2f times the speed of the plain baseline\n", what.c_str(), plain->second / ours);
        }
    }

private:
    std::map<std::string, double> m_seconds;
};

} // namespace

int main(int argc, char **argv)
{
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv))
        return 1;
    RatioReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return 0;
}
