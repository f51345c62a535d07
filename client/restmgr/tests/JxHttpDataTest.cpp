/*
 * Races keepToken() against clear() in fifty rounds: a guard from before the sign-out must refuse
 * the token afterwards.
 */
#include "restmgr/JxHttpData.h"

#include <gtest/gtest.h>

#include <thread>

TEST(JxHttpData, KeepsNoTokenThatArrivesWhileTheUserSignsOut)
{
    JxHttpData *const session = JxHttpData::Instance();
    for (int round = 0; round < 50; ++round) {
        const RequestGuard guard;
        std::atomic<bool> isRunning{false};
        std::thread renewal([&] {
            isRunning = true;
            while (session->keepToken(session->m_authorizationToken, "of the former user", guard)) {
            }
        });
        // Only clear() ends the renewal loop, so both are sure to overlap once it runs.
        while (!isRunning)
            std::this_thread::yield();
        session->clear();
        renewal.join();
        ASSERT_TRUE(session->m_authorizationToken.isEmpty()) << "round " << round;
    }
}
