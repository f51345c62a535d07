#include <PlatformOs/Threads.h>

#include "SignalStack.h"

#include <pthread.h>
#include <signal.h>
#include <sys/mman.h>

#include <chrono>
#include <system_error>

namespace os {

namespace {

class SignalStack
{
public:
    SignalStack()
    {
        stack_t stack = {};
        if (sigaltstack(nullptr, &stack) != 0 || !(stack.ss_flags & SS_DISABLE)) // a sanitizer installs its own
            return;
        m_memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        stack = {m_memory, 0, size};
        if (m_memory != MAP_FAILED)
            sigaltstack(&stack, nullptr);
    }

    ~SignalStack()
    {
        const stack_t none = {nullptr, SS_DISABLE, 0};
        if (m_memory != MAP_FAILED && sigaltstack(&none, nullptr) == 0)
            munmap(m_memory, size);
    }

private:
    static constexpr std::size_t size = 128 * 1024;
    void *m_memory = MAP_FAILED;
};

} // namespace

void installSignalStack()
{
    static thread_local const SignalStack stack;
}

void prepareThread(const std::string &name)
{
    pthread_setname_np(pthread_self(), name.substr(0, 15).c_str());
    installSignalStack();
}

std::thread startWhenPossible(const std::function<void()> &function)
{
    using namespace std::chrono_literals;
    const auto end = std::chrono::steady_clock::now() + 2s;
    for (;;) {
        try {
            return std::thread(function);
        } catch (const std::system_error &) {
            if (std::chrono::steady_clock::now() >= end)
                throw;
        }
        std::this_thread::sleep_for(10ms);
    }
}

void useSmallStacks()
{
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, 2 * 1024 * 1024);
    pthread_setattr_default_np(&attributes);
    pthread_attr_destroy(&attributes);
}

} // namespace os
