#include <udt_trans/Peers.h>

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <condition_variable>
#include <cstring>
#include <future>
#include <list>
#include <mutex>
#include <string>
#include <thread>

namespace {

constexpr std::size_t greetingSize = 80;

// Sends back what it receives.
class Device
{
public:
    Device() : m_listener(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        auto *name = reinterpret_cast<sockaddr *>(&address);
        EXPECT_EQ(bind(m_listener, name, size), 0);
        EXPECT_EQ(listen(m_listener, 10), 0);
        getsockname(m_listener, name, &size);
        this->address = "127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        m_acceptor = std::thread([this] {
            for (int client; (client = accept(m_listener, nullptr, nullptr)) >= 0;) {
                std::lock_guard lock(m_mutex);
                m_clients.push_back({client, std::thread([this, client] { serve(client); })});
            }
        });
    }

    ~Device()
    {
        shutdown(m_listener, SHUT_RDWR);
        m_acceptor.join();
        cut();
        for (Client &client : m_clients) {
            client.thread.join();
            close(client.socket);
        }
        close(m_listener);
    }

    void cut()
    {
        std::lock_guard lock(m_mutex);
        for (Client &client : m_clients)
            shutdown(client.socket, SHUT_RDWR);
    }

    std::string address;
    std::atomic<int> greetingCount = 0;

private:
    struct Client
    {
        int socket;
        std::thread thread;
    };

    void serve(int client)
    {
        char bytes[65536];
        if (recv(client, bytes, greetingSize, MSG_WAITALL) != greetingSize)
            return;
        EXPECT_STREQ(bytes + 16, "yard");
        ++greetingCount;
        for (ssize_t count; (count = recv(client, bytes, sizeof bytes, 0)) > 0;)
            send(client, bytes, std::size_t(count), MSG_NOSIGNAL);
    }

    const int m_listener;
    std::mutex m_mutex; // guards m_clients
    std::list<Client> m_clients;
    std::thread m_acceptor;
};

// What the library has reported last.
struct State
{
    static void set(int, void *state, int value)
    {
        auto &self = *static_cast<State *>(state);
        std::lock_guard lock(self.mutex);
        self.value = value;
        self.changed.notify_all();
    }

    bool becomes(int expected)
    {
        std::unique_lock lock(mutex);
        return changed.wait_for(lock, std::chrono::seconds(10), [&] { return value == expected; });
    }

    std::mutex mutex;
    std::condition_variable changed;
    int value = -1;
};

class Peers : public testing::Test
{
protected:
    Peers()
    {
        UDTT_Init(512);
        UDTT_SetCallBack(State::set);
        UDTT_CreatePeer(&peer, 60);
    }
    ~Peers() override { UDTT_DeInit(); }

    std::string read(int channel, std::size_t length)
    {
        std::string text(length, '\0');
        for (std::size_t count = 0; count < length;) {
            const int result = UDTT_Session_ReadData(session, text.data() + count, int(length - count), channel);
            if (result < 0)
                return "";
            count += std::size_t(result);
        }
        return text;
    }

    Device device;
    State state;
    int peer = 0;
    int session = 0;
};

} // namespace

TEST_F(Peers, CarriesIndependentChannels)
{
    ASSERT_EQ(UDTT_Connect(peer, "yard", device.address.c_str(), &session), 0);
    ASSERT_EQ(UDTT_SetSessionCallback_UserData(session, &state), 0);
    EXPECT_TRUE(state.becomes(1));
    EXPECT_EQ(UDTT_Session_WriteData(session, "x", 1, 200), -1);
    EXPECT_EQ(UDTT_Session_Channel_ON(session, 256), -1);
    ASSERT_EQ(UDTT_Session_Channel_ON(session, 200), 0);
    EXPECT_EQ(UDTT_Session_Channel_ON(session, 200), 0);

    // Nobody reads this channel until the device can send no more on it.
    const std::string block(100'000, 'x');
    std::thread writer([&] {
        while (UDTT_Session_WriteData(session, block.data(), int(block.size()), 200) > 0) {
        }
    });
    for (const char *text : {"one", "two"}) {
        EXPECT_EQ(UDTT_Session_WriteData(session, text, 3, 0), 3);
        EXPECT_EQ(read(0, 3), text);
    }
    EXPECT_EQ(read(200, block.size()), block);
    EXPECT_EQ(UDTT_Session_Channel_OFF(session, 200), 0);
    writer.join();
    EXPECT_EQ(read(200, 1), "");

    char list[100];
    EXPECT_EQ(UDTT_GetDevList(list, sizeof list), 0);
    EXPECT_STREQ(list, "yard\n");
    EXPECT_EQ(UDTT_Session_Close(session), 0);
    EXPECT_EQ(UDTT_Session_Close(session), -1);
    EXPECT_EQ(UDTT_DestoryPeer(peer), 0);
    EXPECT_EQ(UDTT_DestoryPeer(peer), -1);
    EXPECT_EQ(state.value, 1) << "a close is no loss";
}

TEST_F(Peers, ReportsALostSession)
{
    ASSERT_EQ(UDTT_Connect_Fast_EX(peer, "yard", "127.0.0.1", 1, device.address.c_str(), 0, "127.0.0.1", 0, &session),
              0);
    UDTT_SetSessionCallback_UserData(session, &state);
    EXPECT_TRUE(state.becomes(1));
    while (device.greetingCount == 0)
        std::this_thread::yield();
    device.cut();
    EXPECT_TRUE(state.becomes(0));
    EXPECT_EQ(read(0, 1), "");
}

TEST_F(Peers, WakesAReaderWhenTheSessionIsClosed)
{
    ASSERT_EQ(UDTT_Connect(peer, "yard", device.address.c_str(), &session), 0);
    auto reading = std::async(std::launch::async, [&] { return read(0, 1); });
    UDTT_Session_Close(session);
    EXPECT_EQ(reading.get(), "");
}

TEST_F(Peers, RefusesWhatLeadsNowhere)
{
    const std::string longName(64, 'x');
    EXPECT_EQ(UDTT_Connect(peer, longName.c_str(), device.address.c_str(), &session), -1);
    EXPECT_EQ(UDTT_Connect(peer + 1, "yard", device.address.c_str(), &session), -1);
    for (const char *address : {"", ":80", "127.0.0.1:", "127.0.0.1:99999", "127.0.0.1:80x", "127.0.0.1:1"})
        EXPECT_EQ(UDTT_Connect(peer, "yard", address, &session), -1) << address;
}
