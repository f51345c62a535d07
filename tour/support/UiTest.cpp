/*
 * Runs a test case as a GoogleTest test and turns its exceptions into test results. A case with a
 * window of its own has it opened, used and deleted here; one that needs the client is handed to a
 * second process unless the client already runs in this one. The listener adds a picture of the
 * whole screen to the first failure of each test.
 */
#include "support/UiTest.h"

#include "support/Screenshots.h"
#include "support/WholeClient.h"

#include <QCoreApplication>
#include <QProcess>
#include <QWindow>

#include <iostream>

namespace tour {

UiTest::UiTest(const TestCase &testCase, Language language) : m_testCase(testCase), m_language(language) {}

void UiTest::TestBody()
{
    if (m_testCase.needsClient() && !isClientRunning()) {
        const QString filter = QString("--gtest_filter=%1.%2").arg(m_testCase.name, nameOf(m_language));
        // The filter picks just this test in this language, and an exit code other than 0 fails it
        // here too.
        EXPECT_EQ(QProcess::execute(VIRTUAL_DESKTOP, {QCoreApplication::applicationFilePath(), filter}), 0);
        return;
    }

    startScreenshots(m_testCase.name, nameOf(m_language));
    try {
        if (!m_testCase.needsClient())
            open();
        m_testCase.use(m_user);
        m_user.finishStep();
    } catch (const TestError &error) {
        ADD_FAILURE() << error.what();
    } catch (const StepFailed &) {
        // The failure has already been reported.
    }
    // After a failure a dialog may still be open, and its code would use the deleted window.
    if (!HasFailure())
        inGui([&] { delete m_window.data(); });
}

void UiTest::open()
{
    inGui([&] {
        setLanguage(m_language);
        m_window = m_testCase.open();
        m_window->show();
    });
    m_user.waitUntil("the window opens", [&] { return m_window && m_window->windowHandle()->isExposed(); });
    m_user.settle();
}

void FailureScreenshot::OnTestStart(const testing::TestInfo &)
{
    m_taken = false;
}

void FailureScreenshot::OnTestPartResult(const testing::TestPartResult &result)
{
    if (!result.failed() || m_taken)
        return;
    // Set before saving, which can throw, so that later failures don't try again.
    m_taken = true;
    Desktop desktop;
    std::cout << "The screen at that moment: "
              << qPrintable(saveScreenshot(desktop.screenshot(desktop.screen()), "FAILED")) << std::endl;
}

} // namespace tour
