/*
 * Checks the endpoint list against a real sound server, and the comparison of two lists without
 * one. A Listener turns notifications into sentences, and the tests wait for the last sentence
 * they expect and then compare the whole sequence. Tests that need a server are skipped where it
 * cannot be started.
 */
#include "EndpointList.h"

#include <Testbed/SoundServer.h>

#include <gmock/gmock.h>

#include <condition_variable>
#include <cstdlib>
#include <mutex>

using testing::ElementsAre;

namespace {

std::string narrow(const std::wstring &name)
{
    return {name.begin(), name.end()};
}

// Records the notifications.
class Listener : public IMMNotificationClient
{
public:
    // The listener lives on the test's stack, so the reference counts are constant and nothing
    // deletes it.
    HRESULT QueryInterface(InterfaceId, void **) override { return E_NOINTERFACE; }
    std::uint32_t AddRef() override { return 1; }
    std::uint32_t Release() override { return 1; }

    HRESULT OnDeviceStateChanged(const wchar_t *id, std::uint32_t state) override
    {
        return hear(narrow(id) + " has state " + std::to_string(state));
    }
    HRESULT OnDeviceAdded(const wchar_t *id) override { return hear(narrow(id) + " added"); }
    HRESULT OnDeviceRemoved(const wchar_t *id) override { return hear(narrow(id) + " removed"); }
    HRESULT OnDefaultDeviceChanged(AudioFlow flow, AudioRole, const wchar_t *id) override
    {
        return hear((flow == AudioFlow::Render ? "speaker is " : "microphone is ") + narrow(id));
    }
    HRESULT OnPropertyValueChanged(const wchar_t *id) override { return hear(narrow(id) + " renamed"); }

    // Waits for that notification and returns all received so far.
    std::vector<std::string> heardUpTo(const std::string &notice)
    {
        std::unique_lock<std::mutex> lock(m_mutex);
        m_changed.wait_for(lock, std::chrono::seconds(20),
                           [&] { return !m_heard.empty() && m_heard.back() == notice; });
        return std::exchange(m_heard, {});
    }

private:
    HRESULT hear(const std::string &notice)
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_heard.push_back(notice);
        m_changed.notify_one();
        return S_OK;
    }

    std::mutex m_mutex; // guards m_heard
    std::condition_variable m_changed;
    std::vector<std::string> m_heard;
};

} // namespace

TEST(Endpoints, AreUnknownWithoutASoundServer)
{
    // No server listens at this path, so connecting fails and create() must return a negative
    // result.
    setenv("PULSE_SERVER", "/nowhere", 1);
    std::unique_ptr<IMMDeviceEnumerator> enumerator;
    EXPECT_LT(IMMDeviceEnumerator::create(enumerator), 0);
    EXPECT_EQ(enumerator, nullptr);
}

TEST(Endpoints, AreUnknownWhileTheSoundServerHangs)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    server.hang();
    const auto start = std::chrono::steady_clock::now();
    std::unique_ptr<IMMDeviceEnumerator> enumerator;
    EXPECT_LT(IMMDeviceEnumerator::create(enumerator), 0);
    // The wait for a response is limited to 2 seconds; the rest is leeway for a slow machine.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
}

TEST(Endpoints, ReportHowTheyChanged)
{
    // Both lists have an empty default for playback, so no sentence about a speaker may appear.
    // The headset stays but is unplugged, which is state 8, and the camera keeps its id while its
    // name changes.
    const EndpointList before{
        {{L"headset", "Headset", DEVICE_STATE_ACTIVE}, {L"camera", "Camera", DEVICE_STATE_ACTIVE}}, L"", L"headset"};
    const EndpointList now{
        {{L"headset", "Headset", DEVICE_STATE_UNPLUGGED}, {L"camera", "Front", DEVICE_STATE_ACTIVE}}, L"", L"camera"};
    Listener listener;
    reportChanges(before, now, listener);
    EXPECT_THAT(listener.heardUpTo("microphone is camera"),
                ElementsAre("headset has state 8", "camera renamed", "microphone is camera"));
}

TEST(Endpoints, FollowASoundServer)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";
    std::unique_ptr<IMMDeviceEnumerator> enumerator;
    ASSERT_EQ(IMMDeviceEnumerator::create(enumerator), S_OK);

    std::wstring id;
    EXPECT_EQ(enumerator->defaultEndpoint(AudioFlow::Render, id), S_OK);
    EXPECT_EQ(id, L"speaker");
    // The server offers the speaker's monitor as the default source, but monitors are left out of
    // the list, so there is no default for recording.
    EXPECT_LT(enumerator->defaultEndpoint(AudioFlow::Capture, id), 0) << "the speaker's monitor is no microphone";

    Listener listener;
    enumerator->setNotificationClient(&listener);
    // Loading the module may cause several events and reloads. The exact sequence below also
    // proves that a reload without a difference reports nothing.
    server.command({"load-module", "module-null-source", "source_name=microphone", "description=Desk"});
    EXPECT_THAT(listener.heardUpTo("microphone is microphone"),
                ElementsAre("microphone added", "microphone has state 1", "microphone is microphone"));
    AudioEndpoint microphone;
    EXPECT_EQ(enumerator->endpoint(L"microphone", microphone), S_OK);
    EXPECT_EQ(microphone.state, DEVICE_STATE_ACTIVE);

    server.command({"unload-module", "module-null-source"});
    // The monitor becomes the server's default source again, which counts as none, so the id in
    // the last notification is empty.
    EXPECT_THAT(listener.heardUpTo("microphone is "),
                ElementsAre("microphone has state 4", "microphone removed", "microphone is "));

    server.stop();
    // A lost connection is reported like the removal of the endpoints. There was no microphone any
    // more, so its default does not change again.
    EXPECT_THAT(listener.heardUpTo("speaker is "),
                ElementsAre("speaker has state 4", "speaker removed", "speaker is "));
    EXPECT_LT(enumerator->defaultEndpoint(AudioFlow::Render, id), 0);
    // The listener is declared after the enumerator and so destroyed before it; it must be
    // unregistered while it still exists.
    enumerator->setNotificationClient(nullptr);
}
