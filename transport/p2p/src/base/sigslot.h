#pragma once

#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <vector>

namespace sigslot {

class hasSlots;

// The connections of one signal. Receivers share it, so either side may be destroyed first.
class _signalBase
{
public:
    virtual ~_signalBase() = default;
    virtual void slotDisconnect(const hasSlots *receiver) = 0;
};

// Base of every receiver: destroying it removes its connections.
class hasSlots
{
public:
    hasSlots() = default;
    hasSlots(const hasSlots &) = delete;
    hasSlots &operator=(const hasSlots &) = delete;

    void signalConnect(std::weak_ptr<_signalBase> sender);
    void signalDisconnect(const _signalBase *sender);

protected:
    ~hasSlots();

private:
    std::mutex m_lock; // guards m_senders
    std::vector<std::weak_ptr<_signalBase>> m_senders;
};

// Calls its receivers in connection order on the emitting thread. A receiver may connect, disconnect or destroy
// itself or the signal while it is called.
template <typename Mutex, typename... Arguments>
class basicSignal
{
public:
    basicSignal() = default;
    basicSignal(const basicSignal &) = delete;
    basicSignal &operator=(const basicSignal &) = delete;
    ~basicSignal() { m_state->slotDisconnect(nullptr); }

    template <typename Receiver, typename Owner>
    void connect(Receiver *receiver, void (Owner::*method)(Arguments...))
    {
        receiver->signalConnect(m_state);
        const std::lock_guard lock(m_state->lock);
        m_state->connectedSlots.push_back(
            {receiver, [receiver, method](Arguments... arguments) { (receiver->*method)(arguments...); }});
    }

    void disconnect(hasSlots *receiver)
    {
        m_state->slotDisconnect(receiver);
        receiver->signalDisconnect(m_state.get());
    }

    void emit(Arguments... arguments)
    {
        const std::shared_ptr<state> held = m_state;
        const std::lock_guard lock(held->lock);
        ++held->emitDepth;
        for (const slot &each : held->connectedSlots) {
            if (each.receiver)
                each.call(arguments...);
        }
        --held->emitDepth;
        held->sweep();
    }

private:
    struct slot
    {
        const hasSlots *receiver; // null once disconnected
        std::function<void(Arguments...)> call;
    };

    struct state : _signalBase
    {
        // Null removes every receiver.
        void slotDisconnect(const hasSlots *receiver) override
        {
            const std::lock_guard guard(lock);
            for (slot &each : connectedSlots) {
                if (!receiver || each.receiver == receiver)
                    each.receiver = nullptr;
            }
            sweep();
        }

        void sweep()
        {
            if (emitDepth == 0)
                connectedSlots.remove_if([](const slot &each) { return !each.receiver; });
        }

        Mutex lock; // guards the fields below
        std::list<slot> connectedSlots;
        int emitDepth = 0;
    };

    const std::shared_ptr<state> m_state = std::make_shared<state>();
};

// The lock is held during `emit` on purpose: once `disconnect` has returned, the receiver is no longer running on any
// other thread.
template <typename... Arguments>
using signal = basicSignal<std::recursive_mutex, Arguments...>;

struct noLock
{
    void lock() {}
    void unlock() {}
};

// For a signal that one thread connects, emits and disconnects. Those that lead to the caller's callbacks on the main
// thread are of this kind, so that the callbacks run under no lock.
template <typename... Arguments>
using localSignal = basicSignal<noLock, Arguments...>;

} // namespace sigslot
