#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <stdexcept>
#include <type_traits>
#include <utility>

namespace tour {

// The time-out of every wait. Sanitizers slow the program down.
#ifdef __SANITIZE_ADDRESS__
constexpr std::chrono::seconds timeout{60};
#else
constexpr std::chrono::seconds timeout{10};
#endif

// Ends a wait that looks again and again. A machine that stands still for longer than the time-out does not use it up,
// so the program always gets its turns.
class WaitLimit
{
public:
    // Asked after each look.
    bool isOver()
    {
        constexpr std::chrono::steady_clock::duration longestPause = std::chrono::seconds(1);
        const auto now = std::chrono::steady_clock::now();
        m_waited += std::min(now - std::exchange(m_lastLook, now), longestPause);
        return m_waited > timeout;
    }

private:
    std::chrono::steady_clock::time_point m_lastLook = std::chrono::steady_clock::now();
    std::chrono::steady_clock::duration m_waited{0};
};

// Ends a test that cannot go on: an expectation is not met, or an action cannot be carried out.
class TestError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// Called once, on the thread that runs the windows, before others hand tasks to it.
void becomeGuiThread();

// Hands a task to the GUI thread, which takes it once nothing else waits there: windows are laid out and painted
// by then. Works inside dialogs and other nested event loops. The GUI thread itself does the task at once.
void postToGui(std::function<void()> task);

// Ends the program with a message about the hung window.
[[noreturn]] void giveUpOnGui();

// Runs `task` on the GUI thread and returns its result. Everything that touches a widget goes through here.
template <class Task>
auto inGui(Task task)
{
    const auto job = std::make_shared<std::packaged_task<std::invoke_result_t<Task>()>>(std::move(task));
    auto result = job->get_future();
    postToGui([job] { (*job)(); });
    if (result.wait_for(2 * timeout) != std::future_status::ready)
        giveUpOnGui();
    return result.get();
}

} // namespace tour
