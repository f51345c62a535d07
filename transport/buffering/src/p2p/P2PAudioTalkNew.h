#pragma once

#include "p2p/P2PChannel.h"
#include "talk/TalkPackageBuffer.h"

#include <thread>

namespace KESH {

// Sends captured talk audio to a camera, over a session of its own. Any thread may start and stop it.
class P2PAudioTalkNew
{
public:
    ~P2PAudioTalkNew() { Shutdown(); }

    // Waits up to 15 s for the session. 0, also when talk is on already, or -999 without a session.
    int Start(void *audioBuffer, const P2PChannelPtr &channel, const std::string &deviceId);
    void Stop();
    // Also ends the wait of a Start, and refuses later ones.
    void Shutdown();

private:
    static void OnAudioRecord(unsigned char *data, int length, unsigned time, unsigned duration, int, void *user);
    void sendPackages(const P2PChannelPtr &channel, const P2PSessionPtr &session, const std::string &deviceId);
    TalkPackageBuffer::Audio nextPackage();

    const std::shared_ptr<Waiter> m_waiter = std::make_shared<Waiter>();
    std::atomic<bool> m_isRunning{false};
    std::atomic<int> m_packageCount{0};

    std::mutex m_controlMutex; // serialises Start and Stop, and guards the three below
    void *m_audioBuffer = nullptr;
    Millis m_startTick = 0;
    std::thread m_thread;

    std::mutex m_packagesMutex; // guards m_packages
    TalkPackageBuffer m_packages;
};

} // namespace KESH
