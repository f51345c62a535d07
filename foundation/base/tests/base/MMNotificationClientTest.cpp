/*
 * Runs the audio device client with PULSE_SERVER set to a path where no sound server is expected.
 * One test expects both device checks to fail and to leave a log entry; the other follows the
 * client's reference count until it is gone.
 */
#include <Tervain/Logger.h>
#include <Tervain/MMNotificationClient.h>

#include <gmock/gmock.h>

#include <fstream>

TEST(MMNotificationClient, FindsNothingWithoutASoundServer)
{
    setenv("PULSE_SERVER", "/nowhere", 1);
    BramwickInitialize("");
    EXPECT_FALSE(Base::CMMNotificationClient::CheckAudioInputDevice());
    EXPECT_FALSE(Base::CMMNotificationClient::CheckAudioOutputDevice());

    std::ifstream log(std::string(getenv("DORVIK_WRITABLE_FOLDER")) + "/log/TervainTests/TervainTests.log");
    const std::string text(std::istreambuf_iterator<char>(log), {});
    // A failing HRESULT has its top bit set, so as a signed number it starts with a minus.
    EXPECT_THAT(text, testing::ContainsRegex("CheckAudioDevice [0-9]+ CoCreateInstance MMDeviceEnumerator fail,hr:-"));
}

TEST(MMNotificationClient, LivesAsLongAsItIsReferredTo)
{
    setenv("PULSE_SERVER", "/nowhere", 1);
    auto *client = new Base::CMMNotificationClient;
    void *same = nullptr;
    EXPECT_EQ(client->QueryInterface(InterfaceId::NotificationClient, &same), S_OK);
    EXPECT_EQ(same, static_cast<IMMNotificationClient *>(client));
    EXPECT_EQ(client->QueryInterface(InterfaceId(-1), &same), E_NOINTERFACE);
    EXPECT_EQ(same, nullptr);
    client->RequestGetDefaultDeviceId();
    EXPECT_EQ(client->OnDeviceStateChanged(L"another", DEVICE_STATE_UNPLUGGED), S_OK);
    // The count starts at one and the successful query added one; the refused query added none.
    EXPECT_EQ(client->Release(), 1u);
    EXPECT_EQ(client->Release(), 0u);
}
