// How many round trips to the service an operator waits for: what takes longer at a distance of 200 ms than beside the
// service, divided by that distance. The machine's speed cancels out.

#include <benchmark/benchmark.h>

#include <QProcess>
#include <QVector>

#include <cstdio>

namespace {

constexpr int oneWayMs = 100;

struct Wait
{
    QString what;
    double seconds;
};

// As tour/RoundTrips.cpp prints them: "after 0.9 s: sign-in: main window".
QVector<Wait> waitsAt(int distanceMs)
{
    qputenv("DORVIK_DISTANCE", QByteArray::number(distanceMs));
    QProcess tour;
    tour.setProcessChannelMode(QProcess::MergedChannels);
    tour.start(TOUR, {"--gtest_filter=RoundTrips.English"});
    tour.waitForFinished(-1);
    const QString output = tour.readAll();
    if (tour.exitStatus() != QProcess::NormalExit || tour.exitCode() != 0)
        qFatal("%s", qPrintable(output));
    QVector<Wait> waits;
    for (const QString &line : output.split('\n')) {
        if (line.startsWith("after "))
            waits.append({line.section(": ", 1), line.section(' ', 1, 1).toDouble()});
    }
    return waits;
}

void roundTrips(benchmark::State &state)
{
    for ([[maybe_unused]] auto _ : state) {
        const QVector<Wait> near = waitsAt(0), far = waitsAt(oneWayMs);
        std::printf("%-45s%12s%12s%14s\n", "", "beside it", "200 ms away", "round trips");
        for (int i = 0; i < near.size(); ++i) {
            std::printf("%-45s%10.1f s%10.1f s%14.0f\n", qPrintable(near[i].what), near[i].seconds, far[i].seconds,
                        (far[i].seconds - near[i].seconds) * 1000 / (2 * oneWayMs));
        }
    }
}

} // namespace

BENCHMARK(roundTrips)->Name("Distance")->Iterations(1)->Unit(benchmark::kSecond);
