/*
 * Measures how fast a session carries bulk data, over a slowed link and over loopback with plain
 * TCP for comparison, and how much processor time idle channels cost. The session benchmarks share
 * `transfer`, which connects before the timed loop and ends an iteration only when the viewer has
 * everything.
 */
#include "Peers.h"

#include <benchmark/benchmark.h>

#include <sys/socket.h>
#include <unistd.h>

#include <ctime>

using namespace std::chrono_literals;

namespace {

void transfer(benchmark::State &state, Peers &peers, std::size_t size)
{
    const Peers::Stream stream = peers.connect();
    const std::string data = noise(size);
    for (auto _ : state) {
        peers.camera.send(stream.atCamera, data);
        if (peers.viewer.receive(stream.atViewer.id, size).size() != size)
            state.SkipWithError("data is missing");
    }
    state.SetBytesProcessed(state.iterations() * size);
}

// Should reach 0.8 of the link's rate.
void slowLink(benchmark::State &state)
{
    const double bitsPerSecond = 10e6;
    const std::size_t size = 10'000'000;
    Peers peers;
    peers.useOnly(Peers::Route::Local);
    peers.link.setQuality({0, 0, 0, 20ms, bitsPerSecond});
    transfer(state, peers, size);
    // The data needs at least 80 Mbit / 10 Mbit/s = 8 s. The counter divides this by the real time
    // of an iteration, so 10 s give 0.8.
    state.counters["shareOfLink"] =
        benchmark::Counter(size * 8 / bitsPerSecond, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(slowLink)->Name("10 Mbit/s, 20 ms each way")->UseRealTime()->Unit(benchmark::kMillisecond);

// Shared by both loopback benchmarks, so that their results compare.
const std::size_t loopbackSize = 20'000'000;

void loopbackSession(benchmark::State &state)
{
    Peers peers;
    transfer(state, peers, loopbackSize);
}
BENCHMARK(loopbackSession)->Name("loopback/ours")->UseRealTime()->Unit(benchmark::kMillisecond);

void loopbackTcp(benchmark::State &state)
{
    sockaddr_in address = testbed::UdpLoop::loopback(0);
    auto *generic = reinterpret_cast<sockaddr *>(&address);
    socklen_t size = sizeof address;
    const int listener = socket(AF_INET, SOCK_STREAM, 0), sender = socket(AF_INET, SOCK_STREAM, 0);
    // The order matters: port 0 lets the system choose one, and `getsockname` writes it into the
    // address that `connect` then uses. The connection waits in the backlog, so no second thread
    // has to accept it.
    if (bind(listener, generic, size) || listen(listener, 1) || getsockname(listener, generic, &size) ||
        connect(sender, generic, size))
        return state.SkipWithError("no TCP connection");
    const int receiver = accept(listener, nullptr, nullptr);
    const std::string data = noise(loopbackSize);
    for (auto _ : state) {
        // Sending needs its own thread, as it blocks once the socket buffers are full and nobody
        // reads.
        std::thread sending([&] { send(sender, data.data(), data.size(), 0); });
        std::string received(data.size(), 0);
        recv(receiver, received.data(), received.size(), MSG_WAITALL);
        sending.join();
    }
    state.SetBytesProcessed(state.iterations() * loopbackSize);
    for (const int descriptor : {listener, sender, receiver})
        close(descriptor);
}
BENCHMARK(loopbackTcp)->Name("loopback/plain")->UseRealTime()->Unit(benchmark::kMillisecond);

// One client should need less than 2% of a core. The process runs both ends, so it is charged half.
void idleChannels(benchmark::State &state)
{
    const auto duration = 10s;
    Peers peers(64);
    std::vector<std::string> channelIds(64);
    for (std::string &id : channelIds) {
        // All channels are opened before the first status is awaited, so they connect side by
        // side.
        id = peers.openChannel();
        std::this_thread::sleep_for(7ms); // spreads the pings, which would otherwise share their wake-ups
    }
    for (const std::string &id : channelIds) {
        if ((peers.viewer.nextChannelStatus(id) & 0xF0) != KESHP2P::CHANNEL_CREATE_OK)
            return state.SkipWithError("a channel did not connect");
    }
    const std::clock_t start = std::clock();
    for (auto _ : state)
        std::this_thread::sleep_for(duration);
    // `clock` adds up the processor time of all threads: 0.4 s within the 10 s make 4%, and half
    // of that is 2%.
    state.counters["percentOfCore"] = 100.0 * (std::clock() - start) / CLOCKS_PER_SEC / duration.count() / 2;
}
// The formula divides by one duration, so there must be exactly one iteration.
BENCHMARK(idleChannels)->Name("64 idle channels")->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
