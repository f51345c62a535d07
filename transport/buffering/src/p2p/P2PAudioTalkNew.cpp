/*
 * Sends recorded audio to a device over a peer-to-peer session. The recording callback puts audio
 * into m_packages and wakes the sending thread, which takes out packages, numbers them and sends
 * them until the talk ends. m_controlMutex keeps Start and Stop apart, while m_packagesMutex
 * guards the buffer that the recorder and the sending thread share.
 */
#include "p2p/P2PAudioTalkNew.h"

#include "common/Log.h"
#include "protocol/Builders.h"

#include <Hesketh/Hesketh.h>
#include <PlatformOs/Threads.h>

namespace KESH {

namespace {

constexpr Millis sessionTimeout = 15000;
constexpr int noSession = -999;

std::string packageMessage(const std::string &deviceId, const TalkPackageBuffer::Audio &audio, std::uint32_t sequence)
{
    UplinkPackage package;
    package.deviceId = deviceId;
    package.payload = audio.bytes;
    package.startTime = audio.startTime;
    package.duration = audio.duration;
    package.sequence = sequence;
    return SetMediaPackageCmd(package);
}

} // namespace

// Returns 0 if the talk starts or runs already, and noSession if no session could be created. The
// session comes first, so that failure leaves no recording callback to undo.
int P2PAudioTalkNew::Start(void *audioBuffer, const P2PChannelPtr &channel, const std::string &deviceId)
{
    CORVANE_LOG("%p:start audio talk\n", static_cast<void *>(this));
    const std::lock_guard control(m_controlMutex);
    if (m_isRunning)
        return 0;
    m_packageCount = 0;
    m_startTick = GetTickMs();
    const P2PSessionPtr session = channel->CreateSession(sessionTimeout, m_waiter);
    if (!session)
        return noSession;
    {
        const std::lock_guard lock(m_packagesMutex);
        // Drops what an earlier talk may have left, before the callback can add new audio.
        m_packages.reset();
    }
    m_audioBuffer = audioBuffer;
    CORVANE_LOG("%p:audio buffer added %p.\n", static_cast<void *>(this), audioBuffer);
    KQ_audio_buffer_set_record_cb(audioBuffer, OnAudioRecord, this);
    // Must be set before the thread starts, which would otherwise find the talk over and end at
    // once.
    m_isRunning = true;
    // The lambda copies channel, session and deviceId, because the thread outlives this call and
    // its local variables.
    m_thread = os::startThread("corvane-p2ptalk", [=] { sendPackages(channel, session, deviceId); });
    CORVANE_LOG("P2PAudioTalkNew %p: StartBuffer OK!\n", static_cast<void *>(this));
    return 0;
}

void P2PAudioTalkNew::Stop()
{
    const std::lock_guard control(m_controlMutex);
    if (!m_isRunning)
        return;
    CORVANE_LOG("%p:stop p2p audio talk, duratin:%lld(ms), send audio pkts:%d\n", static_cast<void *>(this),
                GetTickMs() - m_startTick, m_packageCount.load());
    // The callback is removed before the buffer is closed off below. The flag then falls before
    // the wake, so that the woken thread sees the end. Joining under m_controlMutex cannot block,
    // since the sending thread does not take it.
    KQ_audio_buffer_set_record_cb(m_audioBuffer, nullptr, nullptr);
    CORVANE_LOG("audio buffer removed.\n");
    {
        const std::lock_guard lock(m_packagesMutex);
        m_packages.WriteAudioBuffer();
    }
    m_isRunning = false;
    m_waiter->Wake();
    m_thread.join();
    CORVANE_LOG("%p:finish stop audio talk\n", static_cast<void *>(this));
}

void P2PAudioTalkNew::Shutdown()
{
    // Comes before Stop because Start holds m_controlMutex while it creates a session with this
    // waiter, and Stop needs that mutex.
    m_waiter->SetCancelled(true);
    Stop();
}

void P2PAudioTalkNew::OnAudioRecord(unsigned char *data, int length, unsigned time, unsigned duration, int, void *user)
{
    auto *self = static_cast<P2PAudioTalkNew *>(user);
    if (!self || length < 1)
        return;
    const std::lock_guard lock(self->m_packagesMutex);
    self->m_packages.SetAudio({reinterpret_cast<const char *>(data), static_cast<std::size_t>(length)}, time, duration);
    self->m_waiter->Wake();
}

TalkPackageBuffer::Audio P2PAudioTalkNew::nextPackage()
{
    const std::lock_guard lock(m_packagesMutex);
    return m_packages.pop();
}

void P2PAudioTalkNew::sendPackages(const P2PChannelPtr &channel, const P2PSessionPtr &session,
                                   const std::string &deviceId)
{
    CORVANE_LOG("%p:start__\n", static_cast<void *>(this));
    const auto isOver = [&] { return !m_isRunning || !session->IsWorking() || m_waiter->IsCancelled(); };
    while (!isOver()) {
        TalkPackageBuffer::Audio audio;
        // The condition itself takes the package out, and does so before it looks at isOver. A
        // package that is ready when the talk ends is therefore still sent.
        m_waiter->WaitFor(Waiter::forever, [&] { return !(audio = nextPackage()).bytes.empty() || isOver(); });
        // Nothing was taken, so the wait ended because the talk is over, and the loop condition
        // ends the loop.
        if (audio.bytes.empty())
            continue;
        const int sequence = m_packageCount++;
        CORVANE_LOG(" send audio package, pts:%u, span:%u, len:%zu, seq:%d\n", audio.startTime, audio.duration,
                    audio.bytes.size(), sequence);
        session->SendMessage(packageMessage(deviceId, audio, sequence));
    }
    session->SendMessage(packageMessage(deviceId, {}, 0)); // an empty package ends the talk
    channel->DestroySession(session);
    CORVANE_LOG("audio talk end\n");
}

} // namespace KESH
