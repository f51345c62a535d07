// What it costs to receive live video from many direct cameras. Times are processor time of this process; the cameras
// are another one.

#include <Lobrey/Lobrey.h>

#include <benchmark/benchmark.h>

#include <netinet/in.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstring>
#include <ctime>
#include <string>
#include <thread>
#include <vector>

namespace {

using Clock = std::chrono::steady_clock;

constexpr int cameraCount = 64;
constexpr int framesPerSecond = 25;
constexpr int frameSize = 10'000; // 2 Mbit/s
constexpr int seconds = 5;

std::string message(const char *magic, std::int16_t code, const std::string &body)
{
    std::string text(23, '\0');
    const auto length = std::int32_t(body.size());
    std::memcpy(text.data(), magic, 4);
    std::memcpy(text.data() + 4, &code, sizeof code);
    std::memcpy(text.data() + 15, &length, sizeof length);
    return text + body;
}

// Accepts every login, and sends frames of one size on the media connections, spread evenly over time.
[[noreturn]] void playCameras(int listener)
{
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    signal(SIGPIPE, SIG_IGN);
    const std::string frame = message("MO_V", 1, std::string(13 + frameSize, 'x'));
    std::vector<pollfd> polled{{listener, POLLIN, 0}};
    std::vector<int> viewers;
    std::size_t next = 0;
    auto nextTime = Clock::now();
    for (;;) {
        const auto wait = std::chrono::duration_cast<std::chrono::milliseconds>(nextTime - Clock::now()).count();
        poll(polled.data(), polled.size(), viewers.empty() ? -1 : std::max(int(wait), 0));
        for (; !viewers.empty() && Clock::now() >= nextTime; ++next) {
            nextTime += std::chrono::microseconds(1'000'000 / framesPerSecond / viewers.size());
            if (send(viewers[next % viewers.size()], frame.data(), frame.size(), MSG_NOSIGNAL) < 0)
                viewers.erase(viewers.begin() + long(next % viewers.size()));
        }
        if (viewers.empty())
            nextTime = Clock::now();
        for (std::size_t i = polled.size(); i-- > 1;) {
            if (!polled[i].revents)
                continue;
            char request[4096];
            const ssize_t length = recv(polled[i].fd, request, sizeof request, 0);
            if (length <= 0) {
                close(polled[i].fd);
                polled.erase(polled.begin() + long(i));
            } else if (request[3] == 'V') {
                viewers.push_back(polled[i].fd);
                polled.erase(polled.begin() + long(i));
            } else if (request[4] != char(255) && request[4] != 6) {
                const std::string response = message("MO_O", std::int16_t(request[4] + 1), std::string(6, '\0'));
                send(polled[i].fd, response.data(), response.size(), MSG_NOSIGNAL);
            }
        }
        if (polled[0].revents)
            polled.push_back({accept(listener, nullptr, nullptr), POLLIN, 0});
    }
}

class Cameras
{
public:
    Cameras() : m_listener(socket(AF_INET, SOCK_STREAM, 0))
    {
        m_address = {AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof m_address;
        auto *name = reinterpret_cast<sockaddr *>(&m_address);
        if (bind(m_listener, name, size) != 0 || listen(m_listener, 256) != 0 ||
            getsockname(m_listener, name, &size) != 0)
            std::abort();
        m_process = fork();
        if (m_process == 0)
            playCameras(m_listener);
        close(m_listener);
    }

    ~Cameras()
    {
        kill(m_process, SIGKILL);
        waitpid(m_process, nullptr, 0);
    }

    const sockaddr_in &address() const { return m_address; }

private:
    const int m_listener;
    sockaddr_in m_address;
    pid_t m_process;
};

double processorTime()
{
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// Waits until all cameras send and the memory for their frames is in use, and then measures for a while.
void measure(benchmark::State &state, const std::atomic<long> &byteCount)
{
    while (byteCount < cameraCount * 1'000'000L)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    for (auto _ : state) {
        const double start = processorTime();
        const long firstByte = byteCount;
        std::this_thread::sleep_for(std::chrono::seconds(seconds));
        state.SetIterationTime(processorTime() - start);
        state.counters["Mbit/s"] = double(byteCount - firstByte) * 8 / 1e6 / seconds;
    }
}

void receivePlain(benchmark::State &state)
{
    const Cameras cameras;
    std::atomic<long> byteCount = 0;
    std::vector<int> sockets;
    std::vector<std::thread> threads;
    for (int i = 0; i < cameraCount; ++i) {
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        connect(socket, reinterpret_cast<const sockaddr *>(&cameras.address()), sizeof(sockaddr_in));
        const std::string login = message("MO_V", 0, std::string(4, '\0'));
        send(socket, login.data(), login.size(), 0);
        sockets.push_back(socket);
        threads.emplace_back([&byteCount, socket] {
            std::vector<char> buffer(64 * 1024);
            for (ssize_t count; (count = recv(socket, buffer.data(), buffer.size(), 0)) > 0;)
                byteCount += count;
        });
    }
    measure(state, byteCount);
    for (int i = 0; i < cameraCount; ++i) {
        shutdown(sockets[i], SHUT_RDWR);
        threads[i].join();
        close(sockets[i]);
    }
}

void receiveOurs(benchmark::State &state)
{
    const Cameras cameras;
    COM_AVD_DEV_Init();
    std::vector<void *> handles(cameraCount);
    for (void *&handle : handles) {
        if (!COM_AVD_DEV_OpenCamera(&handle, "", 0, "", 0, 0, 0, "admin", "", "127.0.0.1",
                                    ntohs(cameras.address().sin_port), 0, COM_AVD_CONNECT_DIRECT, 0))
            std::abort();
    }
    std::atomic<long> byteCount = 0;
    std::atomic<bool> isOver = false;
    // A video wall: it takes a frame from each camera for every picture that it draws.
    std::thread application([&] {
        std::vector<char> frame(COM_AVD_MAX_FRAME);
        for (auto time = Clock::now(); !isOver; time += std::chrono::milliseconds(1000 / framesPerSecond)) {
            std::this_thread::sleep_until(time);
            for (void *handle : handles)
                byteCount += COM_AVD_DEV_GetVideoData(handle, frame.data());
        }
    });
    measure(state, byteCount);
    isOver = true;
    application.join();
    COM_AVD_DEV_DeInit();
}

BENCHMARK(receivePlain)->Name("64 direct cameras/plain")->UseManualTime()->Iterations(1)->Repetitions(3);
BENCHMARK(receiveOurs)->Name("64 direct cameras/ours")->UseManualTime()->Iterations(1)->Repetitions(3);

} // namespace
