#pragma once

#include <Lobrey/Lobrey.h>
#include <Testbed/NetworkCamera.h>

#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <string>
#include <thread>
#include <vector>

// Waits for what the library only tells those who ask.
inline bool waitUntil(const std::function<bool()> &condition)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

// The events that come until `last` does; all that came when it doesn't.
inline std::vector<int> eventsUntil(void *handle, int last)
{
    std::vector<int> events;
    waitUntil([&] {
        const int event = COM_AVD_DEV_EventNotify(handle);
        if (event != COM_AVD_EVENT_NONE)
            events.push_back(event);
        return event == last;
    });
    return events;
}

// A camera and the way to it.
class SessionTest : public testing::TestWithParam<COM_AVD_Connect>
{
protected:
    SessionTest() { COM_AVD_DEV_Init(); }
    ~SessionTest() override { COM_AVD_DEV_DeInit(); }

    void *open(COM_AVD_Connect type, int loginMode, const std::string &password = testbed::NetworkCamera::password)
    {
        const bool hasAddress = type == COM_AVD_CONNECT_DIRECT || type == COM_AVD_CONNECT_HTTP;
        void *handle = nullptr;
        COM_AVD_DEV_OpenCamera(&handle, hasAddress ? "" : camera.address().c_str(), 0, "", 0, 0, 0,
                               testbed::NetworkCamera::user, password.c_str(), hasAddress ? "127.0.0.1" : "yard-1",
                               camera.port(), loginMode, type, 0);
        return handle;
    }

    void *openParameter(int loginMode) { return open(GetParam(), loginMode); }

    // The next frame, without the nine bytes that some kinds of cameras put in front.
    std::string nextFrame(void *handle, COM_AVD_Connect type)
    {
        int length = 0;
        waitUntil([&] { return (length = COM_AVD_DEV_GetVideoData(handle, m_buffer.data())) > 0; });
        const std::size_t prefix = type == COM_AVD_CONNECT_RELAY || type == COM_AVD_CONNECT_PEER ? 9 : 0;
        return std::string(m_buffer.data(), std::size_t(length)).substr(prefix);
    }

    testbed::NetworkCamera camera;

private:
    std::vector<char> m_buffer = std::vector<char>(COM_AVD_MAX_FRAME);
};
