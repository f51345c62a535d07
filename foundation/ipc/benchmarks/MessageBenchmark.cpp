// A million messages from another process, through the library and through a bare local socket.

#include <Wexholm/IPC.h>

#include <PlatformOs/Folders.h>

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QLocalServer>
#include <QLocalSocket>

#include <csignal>
#include <fstream>

#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int messageCount = 1000000;
constexpr char hostName[] = "WexholmBenchmark";
// Both variants send these same bytes, so their results can be compared.
const QByteArray message = R"({"client_id":0,"content":"{\"code\":\"NOTIFY_DEVICE_ALARM\"}","type":"grpc_new_msg"})";

QString plainServer()
{
    return QString::fromStdString(os::runtimeFolder()) + "/WexholmBenchmarkPlain";
}

void sendPlainly()
{
    QLocalSocket socket;
    socket.connectToServer(plainServer());
    for (int sent = 0; sent < messageCount; ++sent) {
        socket.write(message);
        socket.flush();
        // No event loop runs here, so the socket's buffer is drained by hand once it holds more
        // than 1 MiB.
        while (socket.bytesToWrite() > 1024 * 1024)
            socket.waitForBytesWritten();
    }
    // Keeps the process alive and sends what is still buffered, until the parent kills it.
    QCoreApplication::exec();
}

void sendThroughLibrary()
{
    IPC::IPC_Init(IPC::IPC_MODULE_CHILD, hostName, 0);
    for (int sent = 0; sent < messageCount; ++sent)
        IPC::IPC_SendMsg(message, 0);
    QCoreApplication::exec();
}

double residentMegabytes(pid_t process)
{
    std::ifstream file("/proc/" + std::to_string(process) + "/statm");
    double total = 0;
    double resident = 0;
    // The first two fields of statm are the total and resident sizes in pages: 2560 pages of 4096
    // bytes give 10 MB.
    file >> total >> resident;
    return resident * sysconf(_SC_PAGESIZE) / 1024 / 1024;
}

// A child process that starts sending on command. It is created first, so that the fork copies little.
class Sender
{
public:
    explicit Sender(void (*send)())
    {
        // The pipe must exist before the fork, so that both processes hold its ends.
        if (pipe(m_start) != 0)
            return;
        m_process = fork();
        // The parent leaves here. The child stays in the constructor for its whole life and never
        // returns to the benchmark's code.
        if (m_process != 0)
            return;
        char byte = 0;
        // Blocks until start() writes its byte, so the parent can set up its server first.
        if (read(m_start[0], &byte, 1) == 1) {
            int argumentCount = 0;
            const QCoreApplication application(argumentCount, nullptr);
            send();
        }
        // Skips the exit handlers and the flushing of stdio buffers that the child copied from the
        // parent.
        _exit(0);
    }

    ~Sender()
    {
        // The child sits in an event loop that nothing ends, so it is killed; waitpid then removes
        // its process entry.
        kill(m_process, SIGKILL);
        waitpid(m_process, nullptr, 0);
    }

    // The one byte sent is the terminating null of the empty string.
    void start() const { benchmark::DoNotOptimize(write(m_start[1], "", 1)); }

    pid_t process() const { return m_process; }

private:
    int m_start[2] = {-1, -1};
    pid_t m_process = -1;
};

// Runs until `received` has counted every message; the memory of both sides should not grow after the first tenth.
void measure(benchmark::State &state, const Sender &sender, const int &received)
{
    QElapsedTimer clock;
    clock.start();
    sender.start();
    // `received` is a reference to the caller's counter, which the callbacks raise inside
    // processEvents.
    const auto runUntil = [&](int count) {
        while (received < count)
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        return residentMegabytes(getpid()) + residentMegabytes(sender.process());
    };
    // The first reading comes after 100000 messages, when buffers have had time to fill, so the
    // growth covers the remaining 900000.
    const double early = runUntil(messageCount / 10);
    const double late = runUntil(messageCount);
    state.SetIterationTime(clock.nsecsElapsed() / 1e9);
    state.SetItemsProcessed(received);
    state.counters["growth_MB"] = late - early;
}

void plainMessages(benchmark::State &state)
{
    for (auto _ : state) {
        // Forks before this process has its own QCoreApplication, so the child can create one of
        // its own.
        const Sender sender(sendPlainly);
        int argumentCount = 0;
        const QCoreApplication application(argumentCount, nullptr);
        int received = 0;
        qint64 bytes = 0;
        QLocalServer server;
        // A socket file left by a run that was cut short would make listen fail.
        QLocalServer::removeServer(plainServer());
        server.listen(plainServer());
        QObject::connect(&server, &QLocalServer::newConnection, [&] {
            QLocalSocket *socket = server.nextPendingConnection();
            QObject::connect(socket, &QLocalSocket::readyRead, [&, socket] {
                bytes += socket->readAll().size();
                // The stream keeps no message boundaries, so messages are counted by total size; a
                // partial one counts once its rest has arrived.
                received = static_cast<int>(bytes / message.size());
            });
        });
        measure(state, sender, received);
    }
}
BENCHMARK(plainMessages)->Name("Messages/plain")->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void ourMessages(benchmark::State &state)
{
    for (auto _ : state) {
        const Sender sender(sendThroughLibrary);
        int argumentCount = 0;
        const QCoreApplication application(argumentCount, nullptr);
        int received = 0;
        IPC::IPC_Init(IPC::IPC_MODULE_HOST, hostName, 0);
        IPC::IPC_SetMsgCallback([](void *count, const char *, int) { ++*static_cast<int *>(count); }, &received);
        measure(state, sender, received);
    }
}
// One iteration, because IPC_Init takes effect once in a process.
BENCHMARK(ourMessages)->Name("Messages/ours")->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
