/*
 * Checks from a thread of its own that the GUI thread still handles events. It posts a small task
 * there, waits until that has run and starts again; a task that waits longer than longestFreeze
 * ends the program.
 */
#include "random/Watchdog.h"

#include "support/Gui.h"

#include <QCoreApplication>

#include <chrono>
#include <iostream>
#include <memory>

#include <csignal>

namespace tour {

using Clock = std::chrono::steady_clock;

// Sanitizers slow the program down.
#ifdef __SANITIZE_ADDRESS__
constexpr std::chrono::seconds longestFreeze{30};
#else
constexpr std::chrono::seconds longestFreeze{10};
#endif

Watchdog::Watchdog()
{
    // Has to be asked on the GUI thread itself, so becomeGuiThread() must have been called before.
    const pthread_t guiThread = inGui([] { return pthread_self(); });
    m_thread = std::thread([=] { watch(guiThread); });
}

Watchdog::~Watchdog()
{
    m_isOver = true;
    m_thread.join();
}

void Watchdog::watch(unsigned long guiThread)
{
    while (!m_isOver) {
        // Shared with the posted task, which may still run after this loop has ended.
        const auto beat = std::make_shared<std::atomic<bool>>(false);
        const auto limit = Clock::now() + longestFreeze;
        QMetaObject::invokeMethod(
            QCoreApplication::instance(), [beat] { *beat = true; }, Qt::QueuedConnection);
        while (!*beat && !m_isOver) {
            if (Clock::now() > limit) {
                std::cout << "The windows have frozen for " << longestFreeze.count() << " seconds." << std::endl;
                // Aimed at the GUI thread, so that the signal is handled on its stack.
                pthread_kill(guiThread, SIGABRT);
                return;
            }
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    }
}

} // namespace tour
