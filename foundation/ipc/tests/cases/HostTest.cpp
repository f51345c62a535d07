/*
 * Runs a real host in the test process against a relay program, and in places against other
 * programs, mostly through the public functions. Messages and timeouts collect in `program` while
 * waitUntil lets events run; between such waits the host handles nothing, which several tests use
 * to fix the order of events. A relay tells its process id in a message of type "process", so that
 * a test can stop or kill it.
 */
#include "Connection.h"
#include "Program.h"

#include <PlatformOs/InstanceLock.h>
#include <PlatformOs/Processes.h>
#include <Tervain/Logger.h>

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTimer>

#include <algorithm>
#include <csignal>
#include <thread>

#include <sys/wait.h>

using namespace std::chrono_literals;

namespace {

// This process is the host; tests/relay is the program that it starts.
class Host : public testing::Test
{
protected:
    explicit Host(const IPC::Intervals &intervals = {}) : program(IPC::IPC_MODULE_HOST, intervals) {}

    void startRelay(QJsonObject part = {})
    {
        part.insert("processName", "Dorvik");
        part.insert("processId", 0);
        // Each relay gets index 0, so a further start replaces the relay before it.
        IPC::IPC_StartProcess("WexholmRelay.exe", QJsonDocument(part).toJson().toStdString(), 0);
    }

    // A relay that sends these bytes in pieces of some size.
    void startStream(const QByteArray &bytes, int piece, bool isKilled = false)
    {
        const QString path = QDir::homePath() + "/stream";
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
        // The start is only queued here and happens when events are handled. By then `file` has
        // gone out of scope, which writes its buffer to the disk.
        startRelay({{"stream", path}, {"piece", piece}, {"isKilled", isKilled}});
    }

    void say(const QString &content, int index = 0)
    {
        QString message;
        IPC::IPC_GetSendMsg(message, index, "question", content.toUtf8());
        IPC::IPC_SendMsg(message.toUtf8(), index);
    }

    // The contents of what the relays have said in messages of this type.
    QStringList heard(const QString &wantedType) const
    {
        QStringList contents;
        for (const QByteArray &message : program.messages) {
            // Fresh for each message, because a text that is no JSON object leaves them untouched.
            int index = 0;
            QString type;
            QString content;
            IPC::IPC_ParseSendMsg(message, index, type, content);
            if (type == wantedType)
                contents += content;
        }
        return contents;
    }

    QStringList answers() const { return heard("answer"); }

    // Waits for the relay that was started as the `count`th; 0 when it does not come.
    int processOfRelay(int count = 1)
    {
        // The messages of earlier relays stay in the list, so the second relay is found at
        // position 1.
        const auto isThere = [=] { return heard("process").size() >= count; };
        return Program::waitUntil(isThere) ? heard("process").at(count - 1).toInt() : 0;
    }

    Program program;
};

constexpr auto supervision = 500ms;

// A host with short intervals for heartbeat checks and for giving up on a child that does not connect.
class HostWithShortIntervals : public Host
{
protected:
    // The manager uses only the last two values. The relay gets its own heartbeat interval as an
    // argument.
    HostWithShortIntervals() : Host({20s, supervision, 10s}) {}

    // At 50 ms, about ten beats fall between two looks.
    void startBeatingRelay() { startRelay({{"heartbeat", 50}}); }
};

QByteArray readLog()
{
    QFile file(qEnvironmentVariable("DORVIK_WRITABLE_FOLDER") + "/log/WexholmTests/WexholmTests.log");
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

QByteArray push(int number, int size)
{
    QString message;
    // The number makes each message distinct and shows its place in the order; push(2, 3) has the
    // content "2xxx停". The last character takes three bytes, so a length counted in characters
    // would be wrong.
    IPC::IPC_GetSendMsg(message, 0, "grpc_new_msg", QByteArray::number(number) + QByteArray(size, 'x') + "停");
    return message.toUtf8();
}

QByteArray framed(const QList<QByteArray> &messages)
{
    QByteArray stream;
    for (const QByteArray &message : messages)
        stream += IPC::frameOf(message, 0);
    return stream;
}

} // namespace

// Commands that wait then would wake up an event loop that no longer exists.
TEST(HostProcess, NotifiesNobodyOnceTheApplicationHasGone)
{
    // The count includes the entries for the folder itself and its parent, which cancel out in the
    // difference.
    const auto threadCount = [] { return static_cast<int>(QDir("/proc/self/task").count()); };
    const auto endApplication = [&] {
        std::thread([] {}).join(); // ThreadSanitizer starts one of its own beside the first
        const int before = threadCount();
        IPC::IPC_Init(IPC::IPC_MODULE_HOST, "Dorvik", 0);
        // Leaves a command waiting, so the notifier has a reason to go on when the application
        // ends.
        IPC::IPC_StopProcess("WexholmRelay", 0);
        // Runs the post routine that stops the notifications, without leaving the process.
        qApp->~QCoreApplication();
        const QDeadlineTimer deadline(5s);
        while (threadCount() > before && !deadline.hasExpired())
            std::this_thread::yield(); // the system may list a thread a little longer than it runs
        // The exit code is the number of threads left over, and 0 means that the notifier has
        // gone. _Exit skips static destructors and exit handlers, which might touch the destroyed
        // application.
        std::_Exit(threadCount() - before);
    };
    EXPECT_EXIT(endApplication(), testing::ExitedWithCode(0), "");
}

TEST_F(Host, HearsMessagesOfAnySizeInOddPieces)
{
    QList<QByteArray> pushes;
    for (const int size : {10, 200 * 1024, 0, 3000, 17})
        pushes += push(pushes.size(), size);
    // Puts noise in front and a start marker with a broken length in the middle. The piece size
    // has no relation to the frames, so cuts fall anywhere in them.
    startStream("no message" + framed(pushes) + "dorvik_start00000abc" + framed({push(9, 9)}), 1237);
    pushes += push(9, 9);
    EXPECT_TRUE(Program::waitUntil([&] { return program.messages.size() >= pushes.size(); }));
    EXPECT_EQ(program.messages, pushes);
}

TEST_F(Host, HearsAMegabyteInSingleBytes)
{
    // The frame stays incomplete for about a million written pieces, so the work for each must not
    // grow with what has already arrived.
    const QByteArray message = push(0, 1024 * 1024);
    startStream(framed({message, push(1, 1)}), 1);
    EXPECT_TRUE(Program::waitUntil([&] { return program.messages.size() >= 2; }));
    EXPECT_EQ(program.messages, (QList<QByteArray>{message, push(1, 1)}));
}

TEST_F(Host, ReportsAKilledChildOnceAndStartsItAgain)
{
    for (int round = 1; round <= 2; ++round) {
        startRelay();
        const int relay = processOfRelay(round);
        ASSERT_GT(relay, 0);
        say("停 € 😀");
        EXPECT_TRUE(Program::waitUntil([&] { return answers().size() == round; }));
        EXPECT_EQ(answers().last(), "停 € 😀");

        kill(relay, SIGKILL);
        // No events are handled between the kill and these sends, so the host still takes the
        // child for connected. They must neither end this process nor add reports.
        for (int i = 0; i < 100; ++i)
            say("too late");
        EXPECT_TRUE(Program::waitUntil([&] { return program.timeouts.size() == round; }));
        // Index 0 has no child now, so this is dropped without a report.
        say("nobody");
    }
    // No child ever had index 7, but a stop is always reported. As it comes last, a surplus report
    // for 0 would stand before it in the list.
    IPC::IPC_StopProcess("WexholmRelay.exe", 7);
    EXPECT_TRUE(Program::waitUntil([this] { return program.timeouts.contains(7); }));
    EXPECT_EQ(program.timeouts, (QList<int>{0, 0, 7}));
}

TEST_F(Host, HearsAllThatACrashedChildHadSent)
{
    QList<QByteArray> pushes;
    for (int number = 0; number < 200; ++number)
        pushes += push(number, 10);
    // The host sends more than the child reads before it dies, and has read only the first piece by then.
    program.onMessage = [this](const QByteArray &) {
        // Only the first message sets off the exchange; the later ones are just collected.
        if (program.messages.size() > 1)
            return;
        // A megabyte is more than the socket takes at once, so part of it is still waiting when
        // the child dies.
        say("go on" + QString(1024 * 1024, 'x'));
        // The relay holds this lock while it lives. Waiting without handling events keeps the rest
        // of its messages unread until it is dead.
        while (os::InstanceLock("relay").isHeldElsewhere())
            std::this_thread::yield();
        // A send to the dead child must not throw away what it had sent before.
        say("too late");
    };
    startStream(framed(pushes), 100, true);
    EXPECT_TRUE(Program::waitUntil([this] { return !program.timeouts.isEmpty(); }));
    EXPECT_EQ(program.messages, pushes);
    EXPECT_EQ(program.timeouts, QList{0});
}

TEST_F(Host, HearsAChildThatIsGoneBeforeItsConnectionIsSeen)
{
    startStream(framed({push(0, 10)}), 1000, true);
    bool wasThere = false;
    const auto isGone = [&wasThere] {
        siginfo_t child = {};
        // Before the start there is no child, waitid fails and events go on. Once there is one,
        // the loop holds this thread until it has ended. WNOWAIT leaves the exit status for the
        // host to collect.
        while (waitid(P_ALL, 0, &child, WEXITED | WNOHANG | WNOWAIT) == 0 && child.si_pid == 0)
            wasThere = true; // and no event is handled before it has gone
        return wasThere;
    };
    EXPECT_TRUE(Program::waitUntil(isGone));
    EXPECT_TRUE(Program::waitUntil([this] { return !program.timeouts.isEmpty(); }));
    EXPECT_EQ(program.messages, QList{push(0, 10)});
}

TEST_F(HostWithShortIntervals, StaysResponsiveWhileAChildHangs)
{
    startBeatingRelay();
    const int relay = processOfRelay();
    ASSERT_GT(relay, 0);
    // A stopped process keeps its connection open but neither reads nor beats.
    kill(relay, SIGSTOP);

    qint64 longestGap = 0;
    QElapsedTimer sinceTick;
    QTimer tick;
    // The longest time between two ticks shows how long the thread was kept from its event loop.
    QObject::connect(&tick, &QTimer::timeout, [&] { longestGap = std::max(longestGap, sinceTick.restart()); });
    sinceTick.start();
    tick.start(1);
    QStringList questions;
    // About 4 MB in all, more than the socket buffers are expected to hold, so the host has to
    // keep the rest without blocking.
    for (int number = 0; number < 40; ++number) {
        questions += QString::number(number) + QString(100 * 1024, 'x');
        say(questions.last());
        // Lets the tick run between sends; without it the gap would measure this loop and not a
        // single send.
        QCoreApplication::processEvents();
    }
    // Two looks have found no beat by then, and the child is still kept.
    EXPECT_TRUE(Program::waitUntil([this] { return program.timeouts.size() >= 2; }));
    EXPECT_LT(longestGap, 500); // a few on an idle machine; waiting for the child would take 1000 and more
    RecordProperty("longest gap in ms", static_cast<int>(longestGap));

    kill(relay, SIGCONT);
    EXPECT_TRUE(Program::waitUntil([&] { return answers().size() >= questions.size(); }));
    // Nothing was lost or reordered while the child stood still.
    EXPECT_EQ(answers(), questions);
}

TEST_F(Host, EndsAChildThatLeavesMegabytesUnread)
{
    startRelay();
    const int relay = processOfRelay();
    ASSERT_GT(relay, 0);
    kill(relay, SIGSTOP);
    const QString large(1024 * 1024, 'x');
    for (int count = 0; count < 20; ++count)
        say(large);
    // Signal 0 only probes. It still succeeds for a stopped process and for one whose exit status
    // nobody has collected, so a failure means that the host has both ended the child and waited
    // for it.
    EXPECT_TRUE(Program::waitUntil([relay] { return kill(relay, 0) != 0; }));
}

TEST_F(HostWithShortIntervals, ReportsASilentChildAtEachLookAndKeepsIt)
{
    // Without the "heartbeat" entry the looks find no beat, so a report comes every 500 ms.
    startRelay();
    EXPECT_TRUE(Program::waitUntil([this] { return program.timeouts.size() >= 3; }));
    say("still there?");
    EXPECT_TRUE(Program::waitUntil([this] { return answers() == QStringList("still there?"); }));
}

TEST_F(HostWithShortIntervals, TakesAHeartbeatThatWaitsToBeReadForOne)
{
    startBeatingRelay();
    ASSERT_GT(processOfRelay(), 0);
    // Two looks fall due while nothing is read. When events run again, the check may come before
    // the waiting beats are read, and must not report silence.
    std::this_thread::sleep_for(2 * supervision);
    const int heard = program.messages.size();
    // Twenty more beats take about a second, so further looks pass within this wait.
    EXPECT_TRUE(Program::waitUntil([&] { return program.messages.size() > heard + 20; }));
    EXPECT_TRUE(program.timeouts.isEmpty());
}

TEST_F(HostWithShortIntervals, EndsAProgramThatDoesNotConnectAndGoesOn)
{
    // The process id keeps the copies of parallel test runs apart when processes are searched by
    // name.
    const std::string name = "Unconnected" + std::to_string(getpid());
    const QString sleeper = QDir::homePath() + "/" + QString::fromStdString(name);
    ASSERT_TRUE(QFile::copy("/bin/sleep", sleeper));
    // The path contains slashes and is therefore used as it stands. The program sleeps for 1000 s
    // and never connects.
    IPC::IPC_StartProcess(sleeper.toStdString(), "1000", 3);
    // Queued behind the sleeper, so it starts only after that one has been given up, 10 s later.
    startBeatingRelay();
    EXPECT_TRUE(Program::waitUntil([&] { return !os::processesOf(name).empty(); }));

    // Messages from another connection are delivered, but it does not become the started child.
    QLocalSocket stranger;
    stranger.connectToServer(IPC::serverPath("Dorvik"));
    // The second message claims index 3, which the sleeper has, but the stranger's process id
    // differs from that of the started program.
    stranger.write(framed({"hello", R"({"client_id":3,"type":"ipc_heartbeat"})"}));
    EXPECT_TRUE(Program::waitUntil([this] { return program.messages.size() == 2; }));
    EXPECT_EQ(program.messages.first(), "hello");
    // Index 3 is not paired, so this has to be dropped and not sent to the stranger.
    say("for the child", 3);

    // The relay's arrival proves that the queue went on, so the sleeper must have been ended by
    // now.
    EXPECT_GT(processOfRelay(), 0);
    EXPECT_TRUE(os::processesOf(name).empty());
    EXPECT_EQ(stranger.bytesAvailable(), 0);
    EXPECT_EQ(program.timeouts, QList{3});
}

TEST_F(Host, ReportsAProgramThatCannotRunAtOnce)
{
    BramwickInitialize("");
    QElapsedTimer clock;
    clock.start();
    IPC::IPC_StartProcess("Missing.exe", {}, 1);
    // Unlike a missing program this one does start, but ends without having connected, which the
    // host learns from the ended signal.
    IPC::IPC_StartProcess("/bin/false", {}, 2);
    EXPECT_TRUE(Program::waitUntil([this] { return program.timeouts == QList{1, 2}; }));
    // The limit for connecting is 30 s by default, so 15 s leaves room for a slow machine and
    // still shows that neither start waited for it.
    EXPECT_LT(clock.elapsed(), 15'000) << "long before the time for connecting is over";
    EXPECT_TRUE(readLog().contains("/bin/false has ended with exit code 1"));
}

TEST_F(Host, ReplacesAChildUnderTheSameIndex)
{
    startRelay();
    const int first = processOfRelay(1);
    startRelay();
    EXPECT_NE(processOfRelay(2), first);
    // The first relay must have ended before the second started, as stopping waits for the
    // process.
    EXPECT_NE(kill(first, 0), 0);
    say("second");
    EXPECT_TRUE(Program::waitUntil([this] { return answers() == QStringList("second"); }));
    // A replacement is no loss, so nothing is reported for the index.
    EXPECT_TRUE(program.timeouts.isEmpty());
}

TEST_F(Host, KeepsTheOrderWhenAReceiverRunsAnEventLoop)
{
    QList<QByteArray> pushes;
    for (int number = 0; number < 50; ++number)
        pushes += push(number, 20 * 1024);
    int running = 0;
    program.onMessage = [&](const QByteArray &) {
        // Stays at 1 unless another message is delivered while the receiver is still inside its
        // own event loop.
        EXPECT_EQ(++running, 1);
        QCoreApplication::processEvents(QEventLoop::AllEvents, 1);
        --running;
    };
    startStream(framed(pushes), 5000);
    EXPECT_TRUE(Program::waitUntil([&] { return program.messages.size() >= pushes.size(); }));
    EXPECT_EQ(program.messages, pushes);
}

TEST_F(Host, SendsFromAnyThread)
{
    startRelay();
    ASSERT_GT(processOfRelay(), 0);
    // The sends are queued to the host's thread, which is blocked in join(), so they are carried
    // out only during the wait below.
    std::thread([this] {
        for (int number = 0; number < 100; ++number)
            say(QString::number(number));
    }).join();
    EXPECT_TRUE(Program::waitUntil([this] { return answers().size() >= 100; }));
    // The last answer belongs to the last question, which shows that the queued calls kept their
    // order.
    EXPECT_EQ(answers().last(), "99");
}

TEST_F(Host, KeepsContentsOutOfTheLog)
{
    BramwickInitialize("");
    startRelay();
    ASSERT_GT(processOfRelay(), 0);
    say("a login token");
    EXPECT_TRUE(Program::waitUntil([this] { return answers() == QStringList("a login token"); }));

    const QByteArray lines = readLog();
    // Makes sure that the log was found and has the line about the message; an empty log would
    // pass the next check for nothing.
    EXPECT_TRUE(lines.contains("send info is question"));
    EXPECT_FALSE(lines.contains("a login token"));
}
