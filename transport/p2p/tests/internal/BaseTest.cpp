/*
 * Exercises threads, the message queue, signals, addresses, the cipher and the crash report.
 * Recorder serves as both message handler and slot owner, and hands what it receives to a function
 * that the test supplies. The queue and signal tests make awkward changes first and then compare
 * one recorded sequence, so a wrong order and a wrong omission both show.
 */
#include "base/encrypt.h"
#include "base/thread.h"
#include "net/asyncPacketSocket.h"
#include "net/errors.h"

#include <PlatformOs/Folders.h>

#include <gmock/gmock.h>

#include <future>

using namespace KESHBase;

namespace {

struct Recorder : messageHandler, sigslot::hasSlots
{
    void onMessage(message *) override {}
    void onSignal(int value) { act(value); }
    void onPacket(const char *, std::size_t size, const socketAddress &, asyncPacketSocket *) { act(size); }

    // Must be set before a signal or packet arrives, because calling an empty std::function
    // throws.
    std::function<void(int)> act;
};

} // namespace

TEST(Thread, TwoThreadsSendToEachOtherWhileADatagramIsServed)
{
    thread first, second;
    first.start();
    second.start();
    std::promise<int> received;
    Recorder reader;
    reader.act = [&](int size) { received.set_value(size); };
    std::unique_ptr<asyncUDPSocket> listener;
    // The socket is created on the first thread's own socket server and from that thread, so its
    // packets are read there while the same thread also serves calls.
    first.invoke([&] {
        listener = std::make_unique<asyncUDPSocket>(first.getSocketServer().createAsyncSocket(SOCK_DGRAM, AF_INET));
        listener->bind({"127.0.0.1", 0});
        listener->signalReadPacket.connect(&reader, &Recorder::onPacket);
    });

    // Each invoke waits for its result, so both threads can be waiting for each other at once.
    // They get through only if a waiting thread still runs the calls sent to it. The count is 200
    // per direction when every call ran on its target.
    const auto sendOften = [](thread *from, thread *to) {
        int delivered = 0;
        from->invoke([&] {
            for (int i = 0; i < 200; ++i)
                to->invoke([&] { delivered += to->isCurrent(); });
        });
        return delivered;
    };
    auto forth = std::async(std::launch::async, sendOften, &first, &second);
    auto back = std::async(std::launch::async, sendOften, &second, &first);
    const auto sender = second.getSocketServer().createSocket(SOCK_DGRAM, AF_INET);
    sender->sendTo("abc", 3, listener->getLocalAddress());
    EXPECT_EQ(forth.get() + back.get(), 400);
    EXPECT_EQ(received.get_future().get(), 3);

    // 70000 bytes exceed what a UDP datagram can hold. The send has to fail here, since a second
    // delivery would set the promise twice and throw.
    EXPECT_EQ(sender->sendTo(std::string(70000, 0).data(), 70000, listener->getLocalAddress()), -1);
    EXPECT_EQ(sender->getError(), ERROR_MESSAGE_TOO_LARGE);
    // Destroyed on the thread that serves it, so no read can be in progress there.
    first.invoke([&] { listener.reset(); });
}

TEST(MessageQueue, DeliversInTimeOrderAndForgetsDestroyedHandlers)
{
    messageQueue queue;
    Recorder kept;
    auto disposed = std::make_unique<Recorder>();
    // Negative delays make messages that are already overdue, by 1 ms and by 60 s, without any
    // waiting.
    queue.postDelayed(-1, &kept, 3);
    queue.postDelayed(-60000, &kept, 2);
    queue.postDelayed(-90000, disposed.get(), 9);
    queue.post(&kept, 1);
    queue.post(&kept, 8);
    queue.dispose(std::move(disposed));
    queue.clear(&kept, 8);
    queue.quit();
    queue.post(&kept, 7);

    std::vector<std::uint32_t> ids;
    for (message next; queue.get(next);)
        ids.push_back(next.messageId);
    // The immediate message 1 comes first, then the overdue ones by due time, 2 before 3. Message
    // 9 went with its handler, 8 was cleared and 7 was posted after quit, yet what was queued
    // before quit is still handed out.
    EXPECT_THAT(ids, testing::ElementsAre(1, 2, 3));
}

TEST(Signal, BearsChangesWhileItIsEmitted)
{
    auto changed = std::make_unique<sigslot::signal<int>>();
    std::vector<std::unique_ptr<Recorder>> receivers(4);
    std::string calls;
    for (int i = 0; i < 4; ++i) {
        receivers[i] = std::make_unique<Recorder>();
        changed->connect(receivers[i].get(), &Recorder::onSignal);
        receivers[i]->act = [&, i](int round) {
            calls += std::to_string(i);
            if (i == 0) {
                changed->disconnect(receivers[0].get());
                receivers[1].reset();
            } else if (round == 2) {
                changed.reset();
            }
        };
    }
    changed->emit(1);
    changed->emit(2);
    // Round 1 gives "023": receiver 0 disconnects itself and destroys receiver 1 before its turn.
    // Round 2 starts at receiver 2, which destroys the signal during the emit, so receiver 3 is
    // not reached.
    EXPECT_EQ(calls, "0232");
}

TEST(Address, IsClassifiedAndOrdered)
{
    const std::tuple<const char *, bool, bool, bool> cases[] = {
        // text, any, loopback, private; in ascending order
        {"localhost", 0, 0, 0}, {"0.0.0.0", 1, 0, 0},        {"9.0.0.0", 0, 0, 0},          {"10.0.0.0", 0, 0, 1},
        {"127.8.0.1", 0, 1, 1}, {"172.31.0.1", 0, 0, 1},     {"172.32.0.1", 0, 0, 0},       {"::", 1, 0, 0},
        {"::1", 0, 1, 1},       {"::ffff:0.0.0.0", 1, 0, 0}, {"::ffff:127.0.0.1", 0, 0, 0}, {"fe80::1", 0, 0, 1}};
    socketAddress previous;
    for (const auto &[text, any, loopback, isPrivate] : cases) {
        const socketAddress address(text, 80);
        const IPAddress &ip = address.ip();
        EXPECT_EQ(std::tuple(ip.isAny(), ip.isLoopback(), ip.isPrivate()), std::tuple(any, loopback, isPrivate))
            << text;
        EXPECT_TRUE(previous < address && !(address < previous)) << text;
        previous = address;
    }
}

TEST(Cipher, ChainsMessagesAndRefusesBadPadding)
{
    KESHBase::encrypt sender, receiver;
    sender.initial(KESHBase::encrypt::MODE_ENCRYPT, 0, "abcdefgh");
    receiver.initial(KESHBase::encrypt::MODE_DECRYPT, 0, "abcdefgh");
    std::string ciphertext, plaintext;
    sender.encryptData("hello", ciphertext);
    // Computed with Python's hashlib and `openssl enc -aes-128-cbc`.
    EXPECT_EQ(ciphertext, std::string("\x73\x2B\x56\xBB\xFB\x13\xF7\x17\x10\x87\x69\xCF\x83\xA5\x7A\x95", 16));
    // The text is not checked, but the receiver must take this message too, so that both ends go
    // through the same sequence.
    receiver.decryptData(ciphertext, plaintext);

    for (const std::size_t size : {0, 15, 16, 17, 128}) {
        // Padding adds 1 to 16 bytes, so a full block gains another: 15 gives 16, 16 gives 32.
        EXPECT_EQ(sender.encryptData(std::string(size, 'x'), ciphertext), int(size / 16 * 16 + 16));
        EXPECT_EQ(receiver.decryptData(ciphertext, plaintext), int(size));
        EXPECT_EQ(plaintext, std::string(size, 'x'));
    }
    sender.encryptData(std::string(32, 'x'), ciphertext);
    // 17 bytes are not whole blocks. The next cut is, but its last plain byte is 'x', 120, which
    // is more than a block of padding.
    EXPECT_EQ(receiver.decryptData(ciphertext.substr(0, 17), plaintext), -1);
    EXPECT_EQ(receiver.decryptData(ciphertext.substr(0, 32), plaintext), -1) << "'x' is no padding value";
}

TEST(LibraryLoad, ACrashLeavesAReportAndANonZeroStatus)
{
    // The child process is a new run of this program, which inherits this test's writable folder.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The child must still die by the signal, so writing the report may not turn the crash into an
    // ordinary exit.
    EXPECT_EXIT(std::abort(), testing::KilledBySignal(SIGABRT), "");
    std::string report;
    EXPECT_TRUE(os::readFile(os::writableFolder() + "/WendalInternalTests.0.dmp", report));
    EXPECT_THAT(report, testing::HasSubstr("Call stack"));
}
