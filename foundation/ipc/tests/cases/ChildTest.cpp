/*
 * Tests a child against a bare QLocalServer that plays the host in the same process. The cases
 * cover the bytes in both directions, the reports when the host is lost or was never there, and a
 * send from within such a report.
 */
#include "Connection.h"
#include "Program.h"

#include <gtest/gtest.h>

#include <QLocalServer>

#include <memory>

using namespace std::chrono_literals;

namespace {

constexpr int ownIndex = 4;
// Compared byte for byte, so the form is that of compact QJsonDocument output, with sorted keys.
const QByteArray heartbeat = R"({"client_id":4,"type":"ipc_heartbeat"})";

// A child in this process, whose heartbeat comes quickly.
std::unique_ptr<Program> startChild()
{
    IPC::Intervals intervals;
    intervals.heartbeat = 50ms;
    return std::make_unique<Program>(IPC::IPC_MODULE_CHILD, intervals, ownIndex);
}

} // namespace

TEST(Child, ProvesThatItLivesAndReportsTheLossOfItsHost)
{
    QLocalServer server;
    // Has to listen before the child is made, which tries to connect only once.
    ASSERT_TRUE(server.listen(IPC::serverPath("Dorvik")));
    const auto child = startChild();
    ASSERT_TRUE(server.waitForNewConnection(5000));
    QLocalSocket *host = server.nextPendingConnection();

    // Names index 5 although the child was started with 4, so that the two can be told apart in
    // the reports below.
    const QByteArray message = R"({"client_id":5,"content":"","type":"grpc_loginout"})";
    host->write(IPC::frameOf(message, 5));
    EXPECT_TRUE(Program::waitUntil([&] { return !child->messages.isEmpty(); }));
    EXPECT_EQ(child->messages, QList{message});

    const QByteArray beats = IPC::frameOf(heartbeat, ownIndex) + IPC::frameOf(heartbeat, ownIndex);
    // Drops earlier beats: those compared next come after the message and must still carry index
    // 4.
    host->readAll();
    EXPECT_TRUE(Program::waitUntil([&] { return host->bytesAvailable() >= beats.size(); }));
    EXPECT_EQ(host->read(beats.size()), beats);
    EXPECT_TRUE(child->timeouts.isEmpty());

    // First the index that the host gave it, then its own for each heartbeat that finds no host.
    host->disconnectFromServer();
    EXPECT_TRUE(Program::waitUntil([&] { return child->timeouts.size() >= 3; }));
    // Further beats may already have added more reports, so only the first three are compared.
    EXPECT_EQ(child->timeouts.mid(0, 3), (QList<int>{5, ownIndex, ownIndex}));
}

TEST(Child, ReportsAHostThatIsNotThereAtEachHeartbeat)
{
    const auto child = startChild();
    // The failed attempt to connect is only logged; the first report comes with the first beat.
    EXPECT_TRUE(child->timeouts.isEmpty());
    EXPECT_TRUE(Program::waitUntil([&] { return child->timeouts.size() >= 2; }));
    EXPECT_EQ(child->timeouts.first(), ownIndex);
}

TEST(Child, MaySendWhileTheLossOfItsHostIsReported)
{
    const auto child = startChild();
    int reports = 0;
    const auto sendAgain = [](void *count, int) {
        // The bound ends the recursion if the guard in reportLoss should fail, so the test would
        // fail with a count instead of exhausting the stack.
        if (++*static_cast<int *>(count) < 1000)
            IPC::IPC_SendMsg("{}", ownIndex);
    };
    IPC::IPC_SetTimeoutCallback(sendAgain, &reports);
    // On the child's own thread the send runs at once, so the count is final when it returns.
    IPC::IPC_SendMsg("{}", ownIndex);
    EXPECT_EQ(reports, 1);
}
